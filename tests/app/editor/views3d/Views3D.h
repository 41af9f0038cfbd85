/*
 * Opens projects in a chosen view and sends keys and touches to it, for tests of walking and
 * looking around. Plan positions are Vec2 with the world's z as their y. View and Walk cast the
 * current view by reference, so the cast throws when another kind of view is open. The input
 * helpers also run frames or seconds, so their effect can be checked on return.
 */
#pragma once

#include "app/editor/OpenHome.h"
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/views3d/WalkView.h"
#include "app/editor/walls/RoomSearch.h"

namespace app {

// The editor with all its own views.
class Views3D : public FurnishedEditor {
protected:
    Views3D() { AppScreen::RegisterView<PanoramaView>(); }

    void OpenIn(const char* view, const Ref<Project>& project) {
        Open(project, Concat("ScreenView=", view));
        ASSERT_TRUE(driver.WaitFor([] { return Session().info.allFurnitureDownloaded; }));
    }
    void Switch(const char* view) {
        App::CurrentScreen()->SetCurrentView(view);
        driver.Seconds(1.2f);
    }
    static std::string ViewName() { return App::CurrentScreen()->CurrentViewName(); }
    static PanoramaView& View() { return dynamic_cast<PanoramaView&>(*BaseEditorView::Current()); }
    static WalkView& Walk() { return dynamic_cast<WalkView&>(*BaseEditorView::Current()); }
    static SceneObject& Eye() { return Main::MainCamera().Owner(); }
    static Vec2 Place() { return {Eye().Position().x, Eye().Position().z}; }
    static Vec2 OnScreen(Vec3 world) { return Vec2(Main::MainCamera().WorldToScreen(world)); }

    // On foot, without walking there.
    void StandAt(Vec2 place, float angle) {
        Walk().position = {place.x, 0, place.y};
        Walk().SetHorizAngle(angle), Walk().SetVertAngle(0);
        // A move of zero length brings the camera to the position and angles just set.
        Walk().MoveCamera(Vec3(0));
        driver.Seconds(.4f);
    }
    void Hold(Key key, float seconds) {
        Input::KeyDown(key), driver.Seconds(seconds);
        Input::KeyUp(key), driver.Frames();
    }
    void Flick() {
        Input::FingerDown(1, {100, 300});
        for (int i = 1; i <= 8; i++) driver.Frames(), Input::FingerMove(1, {100 + 60 * i, 300});
        driver.Frames(), Input::FingerUp(1, {640, 300});
    }
    void DoubleTap(Vec3 world) {
        // Worked out once, so both taps hit the same pixel even if the first one moves the camera.
        const Vec2 pixels = OnScreen(world);
        driver.TapAt(pixels), driver.TapAt(pixels);
        driver.Seconds(1.6f);
    }
};

}  // namespace app
