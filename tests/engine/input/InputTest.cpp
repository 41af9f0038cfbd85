/*
 * Sends mouse, key and finger events to the input and checks what a program can ask of it frame by
 * frame. Events wait in order until a frame runs, and a frame stops at one that would hide a state
 * it has yet to show; that one and those after it wait for the next frame. So a quick burst of
 * events is spread over several frames, and the tests count them. The input is static, hence the
 * reset before and after each test.
 */
#include "engine/input/Input.h"

#include <gtest/gtest.h>

#include "engine/base/Frame.h"
#include "engine/base/Numbers.h"

using namespace engine;

namespace {

class InputTest : public testing::Test {
protected:
    void SetUp() override { Input::Reset(); }
    void TearDown() override { Input::Reset(); }

    // "finger phase x,y (dx,dy) taps" of each touch after one more frame.
    static std::string NextTouches() {
        // At a tenth of a second per frame, taps in successive frames are close enough to count as
        // a double tap.
        Frame::Run(0.1f);
        std::string text;
        for (const TouchInfo& touch : Input::Touches())
            text += Concat(text.empty() ? "" : "; ", touch.finger, " ", int(touch.phase), " ", touch.position.x, ",",
                           touch.position.y, " (", touch.delta.x, ",", touch.delta.y, ") ", touch.tapCount);
        return text;
    }
};

}  // namespace

TEST_F(InputTest, FingersShowEachPhaseForAFrame) {
    Input::FingerDown(77, {10, 10});
    Input::FingerMove(77, {12, 10});
    Input::FingerMove(77, {15, 11});
    // The finger is shown where it came down; its moves wait a frame. They then arrive as one,
    // from 10,10 to 15,11, which gives the delta 5,1. The system's finger 77 is shown as 0, and
    // the phases run from 0 for coming down over 1 for moving and 2 for resting to 3 for lifting.
    EXPECT_EQ(NextTouches(), "0 0 10,10 (0,0) 1");
    EXPECT_EQ(NextTouches(), "0 1 15,11 (5,1) 1");
    Input::FingerDown(99, {50, 60});
    EXPECT_EQ(NextTouches(), "0 2 15,11 (0,0) 1; 1 0 50,60 (0,0) 1");
    // Lifted a little further on than last seen, so even the last phase has a delta: 16 - 15 = 1.
    Input::FingerUp(77, {16, 11});
    EXPECT_EQ(NextTouches(), "0 3 16,11 (1,0) 1; 1 2 50,60 (0,0) 1");
    // A quick second tap, come and gone between two frames.
    Input::FingerDown(78, {17, 11});
    Input::FingerUp(78, {17, 11});
    Input::FingerUp(99, {50, 60});
    // Finger 99 still rests, as its release came after that of finger 78, which has to wait until
    // its press was shown. The new finger gets the free number 0 again but stands behind finger 1,
    // because touches are listed in the order they came.
    EXPECT_EQ(NextTouches(), "1 2 50,60 (0,0) 1; 0 0 17,11 (0,0) 2");
    EXPECT_EQ(NextTouches(), "1 3 50,60 (0,0) 1; 0 3 17,11 (0,0) 2");
    EXPECT_EQ(NextTouches(), "");
}

TEST_F(InputTest, APressAndReleaseInOneFrameBothShow) {
    Input::MouseMove({5, 6});
    Input::MouseDown(MouseButton::Left);
    Input::MouseUp(MouseButton::Left);
    // A second press can't be shown in the frame of the first, so it waits, and the key behind it
    // waits as well to keep the order.
    Input::MouseDown(MouseButton::Left);
    Input::KeyDown(Key::W);
    Frame::Run();
    EXPECT_EQ(Input::MousePosition(), Vec2(5, 6));
    EXPECT_TRUE(Input::WentDown(MouseButton::Left) && Input::WentUp(MouseButton::Left) &&
                !Input::IsHeld(MouseButton::Left));
    EXPECT_FALSE(Input::IsHeld(Key::W));  // came after what had to wait
    Frame::Run();
    EXPECT_TRUE(Input::WentDown(MouseButton::Left) && !Input::WentUp(MouseButton::Left) &&
                Input::IsHeld(MouseButton::Left));
    EXPECT_TRUE(Input::WentDown(Key::W));
    EXPECT_EQ(Input::KeysWentDown(), std::vector{Key::W});
    // A repeat from a key held down: the key stays held without going down anew.
    Input::KeyDown(Key::W, true);
    Input::MouseWheel({0, 2});
    Input::Type("\xc3\xa4");
    Frame::Run();
    EXPECT_TRUE(Input::IsHeld(Key::W) && !Input::WentDown(Key::W) && Input::KeysWentDown().empty());
    // The axis is a tenth of the wheel's steps: 2 becomes 0.2. Like typed text, it lasts one
    // frame.
    EXPECT_FLOAT_EQ(Input::Axis("Mouse ScrollWheel"), 0.2f);
    EXPECT_EQ(Input::TypedText(), "\xc3\xa4");
    Frame::Run();
    EXPECT_EQ(Input::Axis("Mouse ScrollWheel"), 0);
    EXPECT_EQ(Input::TypedText(), "");
}

TEST_F(InputTest, ASlowFrameShowsWhereAButtonWentUpBeforeTheNextDragBegins) {
    Input::MouseDown(MouseButton::Left);
    Frame::Run();
    // The second frame takes this movement with the button still held, the third the release at
    // 45. The movement to 90 has to wait for the fourth, or the release would seem to have
    // happened there.
    Input::MouseMove({45, 6});
    Input::MouseUp(MouseButton::Left);
    Input::MouseMove({90, 6});
    Input::MouseDown(MouseButton::Left);
    Frame::Run();
    EXPECT_TRUE(Input::IsHeld(MouseButton::Left)) << "a drag has a middle, too";
    Frame::Run();
    EXPECT_EQ(Input::MousePosition(), Vec2(45, 6));
    EXPECT_TRUE(Input::WentUp(MouseButton::Left) && !Input::WentDown(MouseButton::Left));
    Frame::Run();
    EXPECT_EQ(Input::MousePosition(), Vec2(90, 6));
    EXPECT_TRUE(Input::WentDown(MouseButton::Left) && !Input::WentUp(MouseButton::Left));
}

TEST_F(InputTest, OnPhonesTheMouseIsAFinger) {
    Input::SetMouseIsFinger(true);
    Input::MouseMove({5, 6});
    // A mouse that moves without a button pressed is no finger.
    EXPECT_EQ(NextTouches(), "");
    Input::MouseDown(MouseButton::Left);
    Input::MouseMove({27, 6});
    Input::MouseUp(MouseButton::Left);
    EXPECT_EQ(NextTouches(), "0 0 5,6 (0,0) 1");
    EXPECT_EQ(NextTouches(), "0 1 27,6 (22,0) 1");
    // The movement to 27 was shown a frame earlier, so the release has no delta left.
    EXPECT_EQ(NextTouches(), "0 3 27,6 (0,0) 1");
    EXPECT_EQ(NextTouches(), "");
}

TEST_F(InputTest, LettingGoLiftsWhateverIsHeldAfterItsLastMovement) {
    Input::SetMouseIsFinger(true);
    Input::MouseDown(MouseButton::Left);
    Input::FingerDown(7, {1, 1});
    Frame::Run();
    Input::FingerMove(7, {5, 1});
    Input::LetGo();
    Frame::Run();
    ASSERT_EQ(Input::Touches().size(), 2u);
    for (const TouchInfo& touch : Input::Touches()) EXPECT_EQ(touch.phase, TouchInfo::Phase::Ended);
    // The mouse was pressed first and is touch 0. The finger's last movement isn't lost: it shows
    // in the same frame as the lifting.
    EXPECT_EQ(Input::Touches()[1].position, Vec2(5, 1));
    EXPECT_TRUE(Input::WentUp(MouseButton::Left));
    Frame::Run();
    EXPECT_FALSE(Input::IsAnythingHeld());
}

TEST_F(InputTest, PressesFromBeforeTheFrameWasShownAreSkippedButNoRelease) {
    Input::MouseDown(MouseButton::Left);
    Frame::Run();
    Input::SkipPressesUntilShown();
    Input::MouseUp(MouseButton::Left);
    Input::MouseDown(MouseButton::Left);
    Input::MouseUp(MouseButton::Left);
    Input::FingerDown(7, {1, 1});
    EXPECT_EQ(NextTouches(), "");
    // The press from before the skip was seen, so its release must be seen too, or the button
    // would stay held. The later press, its release and the finger are dropped.
    EXPECT_TRUE(Input::WentUp(MouseButton::Left) && !Input::WentDown(MouseButton::Left));
    // Lifting a finger whose press was skipped must not show up as a touch, either.
    Input::FingerUp(7, {1, 1});
    Input::MouseDown(MouseButton::Left);
    Input::MouseUp(MouseButton::Left);
    EXPECT_EQ(NextTouches(), "");
    EXPECT_FALSE(Input::WentDown(MouseButton::Left)) << "the second of a double click";
    Input::MouseMove({90, 0});
    Input::MouseDown(MouseButton::Left);
    Input::MouseUp(MouseButton::Left);
    Frame::Run();
    EXPECT_TRUE(Input::WentDown(MouseButton::Left)) << "quick, but elsewhere";
    Frame::Run(0.4f);
    Input::MouseDown(MouseButton::Left);
    EXPECT_EQ(NextTouches(), "");
    EXPECT_TRUE(Input::WentDown(MouseButton::Left));
}

TEST_F(InputTest, OnlyTheSecondPressAtOnePlaceIsSkipped) {
    const auto taps = [](Vec2 at) {
        Input::MouseMove(at);
        Input::MouseDown(MouseButton::Left), Input::MouseUp(MouseButton::Left);
        // A whole second passes with each tap, so here the place alone decides, not the time.
        Frame::Run(1);  // however slow it is
        return Input::WentDown(MouseButton::Left);
    };
    EXPECT_TRUE(taps({5, 6}));
    Input::SkipSecondPress();
    EXPECT_FALSE(taps({5, 6}));
    // One call skips one press; the next at the same place counts again.
    EXPECT_TRUE(taps({5, 6}));
    Input::SkipSecondPress();
    // A frame without a press doesn't use up the skip.
    Frame::Run();
    EXPECT_FALSE(taps({5, 6})) << "the slow frame comes later";
    Input::SkipSecondPress();
    EXPECT_TRUE(taps({90, 6}));
    EXPECT_TRUE(taps({90, 6})) << "two quick ones elsewhere";
}
