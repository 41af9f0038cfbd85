/*
 * Feeds fingers, mouse and wheel into the input frame by frame and checks which gestures come out.
 * The fixture subscribes to the events of GestureSystem and turns them into short notes, sums and
 * last values. Tests move fingers through the driver, the Fingers helper or Input itself, then
 * compare the notes, which are emptied by reading them. Sums such as turned and pinched go on
 * growing through a test until it sets them to zero.
 */
#include "app/shell/gestures/GestureSystem.h"

#include <gtest/gtest.h>

#include "document/core/Device.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "support/Driver.h"

using namespace app;
using document::Device;

namespace {

// Writes down the gestures of a person, as "Tap1", "Drag 3 0", ...
class Gestures : public testing::Test {
protected:
    void SetUp() override {
        // A fixed density makes pixels and millimetres comparable on every machine: at 96 dpi, 20
        // pixels are about 5.3 mm.
        Device::SetFacts({.dpi = 96});
        GestureSystem::Start();
        GestureSystem::Tap.Subscribe(*owner_, [this](const TouchInfo& touch) { Note("Tap", touch.tapCount); });
        GestureSystem::Drag.Subscribe(*owner_, [this](const TouchInfo& touch) {
            // Adds up every step, so a test can tell whether any part of the way was lost or
            // counted twice.
            dragged += touch.delta;
            lastDrag = touch.position;
            Note("Drag");
        });
        GestureSystem::Rotate.Subscribe(*owner_, [this](float degrees) { turned += degrees; });
        GestureSystem::Pinch.Subscribe(*owner_, [this](const PinchEvent& event) { pinched += event.delta; });
        GestureSystem::TwoFinger.Subscribe(*owner_, [this](TwoFingerAction action) { Note("Two", int(action)); });
        GestureSystem::Swipe.Subscribe(*owner_, [this](const SwipeEvent& event) { Note("Swipe", int(event.type)); });
        GestureSystem::Pattern.Subscribe(*owner_, [this](const PatternEvent& event) { pattern = event.pattern; });
        GestureSystem::TouchBegan.Subscribe(*owner_,
                                            [this](const TouchEvent& event) { Note("Down", event.touch.finger); });
        GestureSystem::TouchEnded.Subscribe(*owner_,
                                            [this](const TouchEvent& event) { Note("Up", event.touch.finger); });
    }
    // A note equal to the one before it is dropped, so a drag over many frames is a single "Drag".
    // Two single taps in a row likewise leave one "Tap1". A negative number means that the word
    // stands alone.
    void Note(const char* what, int number = -1) {
        const std::string word = number < 0 ? what : Concat(what, number);
        if (notes.empty() || notes.back() != word) notes.push_back(word);
    }
    // Takes the notes away as it returns them, so each check sees only what came since the last
    // one.
    std::string Notes() { return Join(std::exchange(notes, {}), " "); }

    // Each finger goes along its way, all at once, within so many frames.
    struct Way {
        Vec2 from, to;
    };
    // The number of frames sets the speed: 100 pixels in 8 frames are 12.5 a frame, in 40 frames
    // only 2.5. All fingers are moved before the frame runs, so the gestures see them move
    // together.
    void Fingers(const std::vector<Way>& ways, int frames = 12) {
        for (int finger = 0; finger < int(ways.size()); finger++)
            Input::FingerDown(finger + 10, ways[size_t(finger)].from);
        driver.Frames();
        // Starts at 1 and includes the last frame, so the final move lands exactly on the end of
        // the way, where the finger is then lifted.
        for (int i = 1; i <= frames; i++) {
            for (int finger = 0; finger < int(ways.size()); finger++) {
                const Way& way = ways[size_t(finger)];
                Input::FingerMove(finger + 10, glm::mix(way.from, way.to, float(i) / float(frames)));
            }
            driver.Frames();
        }
        for (int finger = 0; finger < int(ways.size()); finger++) Input::FingerUp(finger + 10, ways[size_t(finger)].to);
        driver.Frames(2);
    }

    Driver driver;
    std::vector<std::string> notes;
    Vec2 dragged{0}, lastDrag{0};
    float turned = 0, pinched = 0;
    std::string pattern;

private:
    struct Owner : Object {};
    // Passed with every subscription. As the last member it is released first, before the notes
    // and sums that the handlers write to.
    Ref<Owner> owner_ = Make<Owner>();
};

}  // namespace

TEST_F(Gestures, TapsComeOnceAndDoubleTapsInPlaceOfTwo) {
    driver.TapAt({100, 100});
    EXPECT_EQ(Notes(), "Down0 Up0");
    // A single tap is told only when no second one can follow any more; until then there are just
    // the down and the up.
    driver.Seconds(GestureSystem::TimeBetweenTaps());
    EXPECT_EQ(Notes(), "Tap1");

    driver.TapAt({100, 100});
    // Three pixels away still counts as the same place, so one Tap2 comes and no Tap1. The 300
    // pixels further below make two separate taps.
    driver.TapAt({103, 100});
    driver.Seconds(1);
    EXPECT_EQ(Notes(), "Down0 Up0 Down0 Up0 Tap2");

    driver.TapAt({100, 100});
    driver.TapAt({400, 100});
    driver.Seconds(1);
    EXPECT_EQ(Notes(), "Down0 Up0 Down0 Up0 Tap1");  // the same note twice
}

TEST_F(Gestures, DragsFollowTheFingerHoweverSlowly) {
    // Four pixels are too few for a drag.
    driver.DragFrom({100, 100}, {104, 100}, 4);
    EXPECT_EQ(Notes(), "Down0 Up0");
    // Lets a tap that may still be pending come out, so that it can be thrown away before the next
    // drag.
    driver.Seconds(1);
    Notes();
    driver.DragFrom({100, 100}, {160, 130}, 60);  // a pixel in each frame
    EXPECT_EQ(Notes(), "Down0 Drag Up0");
    // The drag begins only after some pixels, but those are made up for: the steps add up to the
    // whole way.
    EXPECT_EQ(dragged, Vec2(60, 30));
    EXPECT_EQ(lastDrag, Vec2(160, 130));
}

TEST_F(Gestures, AFingerMoreOrLessDoesntMoveWhatIsDragged) {
    Input::FingerDown(1, {100, 100});
    driver.Frames();
    Input::FingerMove(1, {120, 100});
    driver.Frames();
    Input::FingerDown(2, {500, 400});
    driver.Frames(2);
    Input::FingerMove(1, {130, 100}), Input::FingerMove(2, {510, 400});
    driver.Frames();
    // The second finger came down far away at (500, 400), yet the position goes on from 120 to
    // 130, by the ten pixels that both moved.
    EXPECT_EQ(lastDrag, Vec2(130, 100));
    Input::FingerUp(1, {130, 100});
    driver.Frames(3);
    Input::FingerMove(2, {520, 400});
    driver.Frames();
    // The remaining finger is at 520, but the drag continues from 130 by its ten pixels and
    // doesn't jump to it.
    EXPECT_EQ(lastDrag, Vec2(140, 100));
    // It went without being lifted: the window lost it.
    Notes();
    Input::Reset();
    driver.Frames();
    // The finger left was given to Input as 2 but is noted as 1: the notes don't use the numbers
    // of Input.
    EXPECT_TRUE(Notes().starts_with("Up1"));
}

TEST_F(Gestures, TwoFingersMeanOneThing) {
    struct Case {
        std::vector<Way> ways;
        TwoFingerAction action;
    };
    const Vec2 a(500, 400), b(700, 400);
    for (const Case& each :
         std::vector<Case>{{{{a, a - Vec2(100, 0)}, {b, b + Vec2(100, 0)}}, TwoFingerAction::Pinch},
                           {{{a, a + Vec2(0, 100)}, {b, b + Vec2(0, 100)}}, TwoFingerAction::DragVertically},
                           {{{a, a + Vec2(100, 0)}, {b, b + Vec2(100, 0)}}, TwoFingerAction::DragHorizontally},
                           {{{a, a + Vec2(0, 60)}, {b, b - Vec2(0, 60)}}, TwoFingerAction::Rotate}}) {
        Fingers(each.ways);
        // The spaces around both make the number match as a whole word, so that a 1 isn't found in
        // a 10.
        EXPECT_TRUE(Contains(" " + Notes() + " ", Concat(" Two", int(each.action), " "))) << int(each.action);
    }
    turned = pinched = 0;
    Fingers({{a, a + Vec2(0, 60)}, {b, b - Vec2(0, 60)}});  // clockwise
    // The fingers were 200 pixels apart across and end 120 apart in height as well: the arctangent
    // of 120/200 is 30.96 degrees.
    EXPECT_NEAR(turned, 30.96f, .1f);
    Fingers({{a, a - Vec2(30, 0)}, {b, b + Vec2(30, 0)}});
    // The sum still holds the turn before, which also moved the fingers apart, from 200 to 233.24
    // pixels. With the 60 of the spread that makes 93.24.
    EXPECT_NEAR(pinched, 2 * (std::hypot(100.f, 60.f) - 100) + 60, .1f);
}

TEST_F(Gestures, TheMouseStandsForSeveralFingers) {
    struct Case {
        Key key;
        MouseButton button;
        std::vector<Vec2> places;
    };
    const Vec2 mouse(740, 400);  // a hundred pixels right of the middle
    const float finger = Device::FingerSizeInPixels();
    const std::vector<Case> cases{{Key::Space, MouseButton::Left, {mouse}},
                                  {Key::LeftControl, MouseButton::Left, {mouse, {540, 400}}},
                                  {Key::LeftShift, MouseButton::Left, {mouse, mouse + Vec2(finger, -finger)}},
                                  {Key::Space, MouseButton::Middle, {mouse, mouse + Vec2(finger, -finger)}}};
    // Each case runs twice, first with the mouse as a mouse and then as a finger.
    for (size_t i = 0; i < 2 * cases.size(); i++) {
        const Case& each = cases[i / 2];
        Input::SetMouseIsFinger(i % 2);  // as on a phone
        Input::MouseMove(mouse);
        Input::KeyDown(each.key);
        Input::MouseDown(each.button);
        driver.Frames();
        ASSERT_EQ(GestureSystem::Touches().size(), each.places.size());
        for (size_t k = 0; k < each.places.size(); k++)
            EXPECT_LT(glm::distance(GestureSystem::Touches()[k].position, each.places[k]), .01f);
        Input::KeyUp(each.key);  // the second finger is lifted
        driver.Frames(2);
        // Not for the middle button, whose second finger doesn't hang on the key.
        if (each.button == MouseButton::Left) EXPECT_EQ(GestureSystem::TouchCount(), 1);
        Input::MouseUp(each.button);
        driver.Frames(2);
        EXPECT_TRUE(GestureSystem::Touches().empty());
    }
    Input::KeyDown(Key::LeftControl);
    driver.DragFrom(mouse, mouse + Vec2(50, 0));
    // The mouse goes 50 pixels right and its mirror image 50 left, so the distance grows by 100.
    EXPECT_NEAR(pinched, 100, .1f);
    Input::KeyUp(Key::LeftControl);
    Input::SetMouseIsFinger(false);
    driver.Frames();
    turned = pinched = 0;
    driver.Wheel({0, 1}, mouse);
    // One step of the wheel is told both as a turn and as a pinch.
    EXPECT_EQ(std::pair(turned, pinched), std::pair(-4.f, 10.f));
}

TEST_F(Gestures, SwipesAndPatterns) {
    Fingers({{{300, 300}, {300, 400}}}, 8);
    EXPECT_TRUE(Contains(Notes(), "Swipe0"));
    Fingers({{{300, 300}, {200, 310}}}, 8);
    EXPECT_TRUE(Contains(Notes(), "Swipe2"));
    Fingers({{{300, 300}, {200, 310}}}, 40);  // too slow
    EXPECT_FALSE(Contains(Notes(), "Swipe"));
    // No swipe, but the stroke to the left still counts as a pattern.
    EXPECT_EQ(pattern, "L");
    driver.DragFrom({300, 300}, {330, 300}, 8);  // a click that slips
    EXPECT_FALSE(Contains(Notes(), "Swipe"));
    Fingers({{{300, 300}, {320, 302}}}, 8);  // a tap that slips, 5 mm
    EXPECT_FALSE(Contains(Notes(), "Swipe"));
    Input::FingerDown(1, {100, 600}), Input::FingerDown(2, {200, 700}), driver.Frames(3);
    // The new finger lands 300 pixels from where the first was lifted while the other stays down.
    // Taken for one finger, the two would look like a quick move.
    Input::FingerUp(1, {100, 600}), driver.Frames(3), Input::FingerDown(1, {400, 600}), driver.Frames(3);
    Input::FingerUp(1, {400, 600}), Input::FingerUp(2, {200, 700}), driver.Frames(3);
    EXPECT_FALSE(Contains(Notes(), "Swipe")) << "none of them has moved";
}
