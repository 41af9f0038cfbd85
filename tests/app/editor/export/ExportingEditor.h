/*
 * Gives export tests a furnished editor with a fixed clock, a temporary folder for pictures and a
 * recorder in place of the native functions. The clock and the native functions are global, so the
 * destructor takes them back. Renders are made by NewRender, may then be changed, and reach the
 * storage only through Store.
 */
#pragma once

#include "app/editor/export/ExportedFiles.h"
#include "app/editor/furnishing/FurnishedEditor.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Settings.h"
#include "document/core/TextureUtils.h"
#include "engine/base/Clock.h"
#include "support/RecordingNative.h"

namespace app::test {

using Names = std::vector<std::string>;

// The editor on 5 March 2024 at 14:07:09, for somebody who has no folder of pictures yet.
class ExportingEditor : public FurnishedEditor {
protected:
    ExportingEditor() {
        native.pictures = folder / "Pictures";
        SetTime(14);
    }
    // Without this the next test would run with a fixed time, and with a recorder that belongs to
    // this one.
    ~ExportingEditor() override {
        Native::Use(nullptr), Clock::SetUtcNow(nullptr);
        Device::SetKind(Device::Kind::Desktop);
    }

    // The time is given as local and turned into UTC, so file names with the hour are the same in
    // each time zone.
    static void SetTime(int hour) {
        Clock::SetUtcNow([hour] { return Clock::ToUtc(Clock::Join({2024, 3, 5, hour, 7, 9})); });
    }
    void Tap(const std::string& what, float seconds = 1) {
        ASSERT_TRUE(driver.Tap(what));
        driver.Seconds(seconds);
    }
    // The name of a toolbar's button ends with that of its command.
    static std::string ButtonOf(const std::string& command) {
        // If no button matches, the command itself comes back, and the Tap that follows fails with
        // a name one can read.
        for (const Button* button : Canvas::Screen().Owner().GetAllBelow<Button>(false))
            if (button->Owner().Name().ends_with("-" + command)) return button->Owner().Name();
        return command;
    }
    static Ref<Texture> Plain(Color color, int width = 40, int height = 20) {
        return TextureUtils::CreateTexture(color, width, height);
    }
    // A finished photo of what is viewed, not yet stored.
    static Ref<ProjectData> NewRender(const Ref<Texture>& picture) {
        const auto record = Session().CreateProjectData();
        record->directoryPath = "", record->renderingStatus = RenderingStatus::Complete;
        record->screenshot = TextureUtils::SaveAsPng(picture);
        return record;
    }
    static Ref<ProjectData> Store(const Ref<ProjectData>& record) {
        EXPECT_TRUE(MyProjectsStorage::Instance().SaveProjectData(record, false, true));
        return record;
    }
    Path Exports() const { return native.pictures / "Quenderby"; }

    RecordingNative& native = RecordingNative::Use();
};

}  // namespace app::test
