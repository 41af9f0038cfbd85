/*
 * Adds screens of different kinds, painted test photos and a scripted photo picker to the
 * catalog's editor. A photo is painted, encoded and written to one file, which the recording
 * Native then gives as its answer; device, camera and Native are global and are put back at the
 * end.
 */
#pragma once

#include "app/editor/catalog_ui/CatalogEditor.h"
#include "engine/resources/Pictures.h"
#include "support/RecordingNative.h"

namespace app {

// The editor, and a person who has photos to pick.
class PhotoEditor : public CatalogEditor {
protected:
    // Popups go first, while the Native they may use is still there. The desktop screen is
    // restored for the tests that follow.
    ~PhotoEditor() override {
        PopupsManager::DestroyAll();
        Native::Use(nullptr);
        SetScreen(Device::Kind::Desktop, {1280, 800});
    }

    void SetScreen(Device::Kind kind, Vec2 pixels) {
        Device::SetKind(kind);
        Device::SetFacts({.dpi = kind == Device::Kind::Phone ? 326.f : 96.f});
        Camera::SetScreenSize(pixels);
        driver.Seconds(1);
    }

    // `figure` stands on `ground`.
    static Ref<Texture> Photo(Vec2 size, Color ground, const Rect& figure = {}, Color color = {0, 0, 1, 1}) {
        const auto photo = Make<Texture>(int(size.x), int(size.y));
        photo->hasAlpha = ground.a < 1;
        // Pixels are judged by their centres, so a figure from 0 to 10 covers pixels 0 to 9.
        for (int y = 0; y < photo->Height(); y++)
            for (int x = 0; x < photo->Width(); x++)
                photo->SetPixel(x, y, figure.Contains(Vec2(x, y) + .5f) ? color : ground);
        return photo;
    }
    // The file that the next question for a photo is answered with.
    Path WillPick(std::string_view bytes) {
        const Path file = folder.Get() / "picked.png";
        EXPECT_TRUE(WriteFile(file, bytes));
        RecordingNative::Use().files = {file};
        return file;
    }
    Path WillPick(const Ref<Texture>& photo) { return WillPick(Pictures::EncodePng(*photo)); }

    // The number of steps tells a case how many its actions made.
    static int UndoAll() {
        int steps = 0;
        for (; Session().History().CanUndo(); steps++) Session().History().Undo();
        return steps;
    }
};

}  // namespace app
