/*
 * Drives the camera inputs of the plan, panorama and walk views with a simulated mouse and reads
 * the inertia value each one steers. The tests make the inputs themselves, so the fixture updates
 * them by hand after each frame; speed, gliding and waiting are therefore counted in frames.
 */
#include "app/editor/input/ViewInputs.h"

#include "app/editor/OpenEditor.h"

using namespace app;
using namespace app::test;

namespace {

class ViewInputs : public EditorTest {
protected:
    // Presses, goes there in so many frames, rests, and lifts the finger.
    void Drag(InertiaInput& input, Vec2 from, Vec2 to, int frames, int rest = 0) {
        Input::MouseMove(from);
        Input::MouseDown(MouseButton::Left);
        Frames(input, 1);
        for (int i = 1; i <= frames; i++) {
            Input::MouseMove(glm::mix(from, to, float(i) / float(frames)));
            Frames(input, 1);
        }
        Frames(input, rest);
        Input::MouseUp(MouseButton::Left);
        Frames(input, 1);
    }
    void Frames(InertiaInput& input, int count) {
        for (int i = 0; i < count; i++) driver.Frames(), input.OnUpdate();
    }
};

}  // namespace

TEST_F(ViewInputs, ThePlanFollowsTheFingerAndGlidesOn) {
    Open(PlanOfRooms(), "ScreenView=Plan2DView");
    Plan2DInput input(InertiaInput::Axis::Horizontal);
    float& x = input.inertia->value;
    x = 2;
    const Vec2 from(700, 400);
    Drag(input, from, from - Vec2(100, 0), 40, 20);  // it rests before it is lifted
    // 100 pixels to the left are one metre to the right, from 2 to 3. The 20 frames of rest use up
    // the speed, so nothing glides afterwards.
    EXPECT_NEAR(x, 3, .01f);
    Frames(input, 30);
    EXPECT_NEAR(x, 3, .01f);
    EXPECT_FALSE(Session().input->isCameraMoving);

    x = 2;
    Drag(input, from, from - Vec2(100, 0), 5);
    EXPECT_GT(x, 3);
    const float lifted = x;
    Frames(input, 3);
    EXPECT_GT(x, lifted + .1f);
    driver.TapAt(from);  // holds it fast, and selects nothing
    EXPECT_TRUE(Session().input->isCameraMoving);
    EXPECT_FALSE(Session().selection->Get());

    x = 2;
    const Vec2 bar(600, 780);
    ASSERT_TRUE(GestureSystem::IsOverInterface(bar));
    // From (700, 400) to the bar at (600, 780): it begins off the interface, so the full 100
    // pixels count.
    Drag(input, bar - Vec2(-100, 380), bar, 1, 20);  // all of it in one frame
    EXPECT_NEAR(x, 3, .01f) << "wherever it ends";

    // The room is 4 m wide and the picture 12.8: half of the room stays in sight. Farther than that it resists, and
    // comes back.
    x = 0;
    for (int i = 0; i < 5; i++) Drag(input, {100, 400}, {1200, 400}, 20, 20);
    EXPECT_LT(x, input.inertia->minValue);
    Frames(input, 120);
    // The room's middle is at 2 and half the picture is 6.4 m, which puts the limit at -4.4.
    EXPECT_NEAR(x, 2 - 6.4f, .2f);
}

TEST_F(ViewInputs, TheCameraTurnsWithTheFingerAndTiltsWhenAsked) {
    Open(PlanOfRooms());
    Main::MainCamera().Owner().SetPosition({2, 3, -6});
    Main::MainCamera().Owner().SetRotation(LookRotation(Vec3(2, 1, 2) - Vec3(2, 3, -6)));
    PanoramaViewHorizontalInput turn(std::make_shared<Inertia>(.98f));
    // Screen heights grow upwards. A swipe to the right turns one way at the height of the room's
    // middle and the other way below it.
    const float middle = Main::MainCamera().WorldToScreen({2, 1, 2}).y,
                below = Main::MainCamera().WorldToScreen({2, 0, 2}).y - 50;
    const auto turned = [&](float y) {
        turn.inertia->value = 0;
        Drag(turn, {600, y}, {700, y}, 20, 20);
        return turn.inertia->value;
    };
    EXPECT_LT(turned(middle), -5);
    EXPECT_GT(turned(below), 5);

    PanoramaViewVerticalInput tilt;
    Drag(tilt, {500, 400}, {800, 420}, 20, 20);  // along the horizon
    EXPECT_EQ(tilt.inertia->value, 0);
    for (int i = 0; i < 40; i++) Drag(tilt, {600, 200}, {600, 650}, 10, 20);
    // The limits differ by direction, 90 above zero and 45 below, and 40 long drags are enough to
    // reach one.
    EXPECT_EQ(std::abs(tilt.inertia->value), tilt.inertia->value > 0 ? 90 : 45);
    tilt.isLevelling = true;
    Frames(tilt, 120);
    EXPECT_NEAR(tilt.inertia->value, 0, .5f);

    WalkViewHorizontalInput walk(std::make_shared<Inertia>(.98f));
    Drag(walk, {200, 400}, {840, 400}, 60, 20);  // half the picture
    // 640 of 1280 pixels turn the view by half its field of view, against the finger.
    EXPECT_NEAR(walk.inertia->value, -Main::MainCamera().HorizontalFieldOfView() / 2, 1);
}

TEST_F(ViewInputs, TheCameraGoesOnTheSameWayWhileTheRoomsMiddlePassesTheFinger) {
    Open(PlanOfRooms());
    SceneObject& camera = Main::MainCamera().Owner();
    const auto standAt = [&](float distance) {
        camera.SetPosition({2, 1.5f, 2 - distance});
        camera.SetRotation(Quat(1, 0, 0, 0));
        return Main::MainCamera().WorldToScreen({2, 0, 2}).y;
    };
    PanoramaViewHorizontalInput turn(std::make_shared<Inertia>(.98f));
    const auto swiped = [&](float y) {
        turn.inertia->value = 0;
        Drag(turn, {600, y}, {700, y}, 20, 20);
        return turn.inertia->value;
    };
    // The camera is left at 4 m, where the floor's middle appears lower than from 6 m. The height
    // between them is thus above the middle now and below it after stepping back.
    const float far = standAt(6), near = standAt(4), between = (near + far) / 2;
    EXPECT_LT(swiped(between), -5);
    standAt(6);
    // From 6 m this height alone would turn the camera the other way, but a recent swipe keeps its
    // direction. It still holds after 200 frames and is forgotten after 1000 more.
    EXPECT_LT(swiped(between + 10), -5);
    Frames(turn, 200);  // one looks
    EXPECT_LT(swiped(between), -5);
    Frames(turn, 1000);
    EXPECT_GT(swiped(between), 5) << "they have begun anew";

    // The stick turns as it is pushed, whatever the last swipe did.
    Input::SetAxis("Horizontal", 1);
    turn.inertia->value = 0;
    turn.HandleDrag(Vec2(640, 400), {10, 0});
    EXPECT_GT(turn.inertia->value, 0);
    // The axis is shared state and would otherwise stay pushed for later tests.
    Input::SetAxis("Horizontal", 0);
}
