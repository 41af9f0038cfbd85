/*
 * Turns touches, the mouse and the wheel into gesture events, once a frame. Step decides whether a
 * mouse button counts as held; Recognize then has ReadTouches merge real and mouse-made fingers,
 * compares them with the frame before, and feeds the recognizers. All of them share one State,
 * whose touches are also what the public getters read. Within a frame, beginnings are told first,
 * then movement, then endings. The measures at the end decide what counts as a drag, a pause or a
 * place over the interface.
 */
#include "app/shell/gestures/GestureSystem.h"

#include <algorithm>

#include "app/shell/Main.h"
#include "app/shell/gestures/FingerMarks.h"
#include "app/shell/gestures/Recognizers.h"
#include "app/state/EditorHelper.h"
#include "app/ui/GuiUtils.h"
#include "document/core/Device.h"
#include "document/core/Settings.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/canvas/EventSystem.h"
#include "engine/scene/Camera.h"

namespace app {

using namespace document;

namespace {

struct State {
    Subscription frame;
    Touches touches;
    Vec2 jump{0};
    TapRecognizer tap;
    DragRecognizer drag;
    MultiDragRecognizer multiDrag;
    TwoFingerRecognizer twoFinger;
    PatternRecognizer pattern;
    SwipeRecognizer swipe;
    FingerMarks marks;
};

State& Get() {
    static auto* state = new State();
    return *state;
}

// Where the fingers are that the mouse stands for: itself, and what keys add to it.
std::vector<Vec2> PlacesOfMouse() {
    const Vec2 mouse = Input::MousePosition(), middle = glm::floor(Camera::ScreenSize() / 2.f);
    const auto turned = [&](float degrees) {
        return middle + Vec2(TurnAbout(kForward, degrees) * Vec3(mouse - middle, 0));
    };
    const bool isControl = Input::IsHeld(Key::LeftControl), isAlt = Input::IsHeld(Key::LeftAlt);
    // Three fingers on a circle about the middle of the screen, a third of a turn apart.
    if (isControl && isAlt) return {mouse, turned(120), turned(240)};
    // The second finger lies opposite the mouse, so moving the mouse turns or spreads the pair
    // about the middle of the screen.
    if (isControl) return {mouse, turned(180)};
    // One finger rests in the middle, the other is twice as far out as the mouse: with the middle
    // at (400, 300) and the mouse at (500, 300), it lies at (600, 300). The mouse is thus the
    // centre of the two.
    if (isAlt) return {mouse * 2.f - middle, middle};
    // Two fingers a fixed distance apart: they move together, without turning or spreading.
    if (Input::IsHeld(Key::LeftShift) || Input::IsHeld(MouseButton::Middle) || Input::WentDown(MouseButton::Middle))
        return {mouse, mouse + Vec2(1, -1) * Device::FingerSizeInPixels()};
    return {mouse};
}

Touches ReadTouches(const Touches& before, bool isMouseDown) {
    // Gives the finger as it was in the frame before. One that had ended counts as absent, so its
    // number can be used by a new finger.
    const auto lastOf = [&](int finger) {
        const auto found = std::ranges::find(before, finger, &TouchInfo::finger);
        return found == before.end() || found->phase == TouchInfo::Phase::Ended ? nullptr : &*found;
    };
    Touches now = Input::Touches();
    auto places = isMouseDown ? PlacesOfMouse() : std::vector<Vec2>();
    // A mouse that is a finger by itself stands for several while a key is held.
    if (Input::MouseIsFinger() && Input::IsHeld(MouseButton::Left) && now.size() == 1) {
        places = PlacesOfMouse();
        // The real touch gives way only when keys add fingers to it. Otherwise the made place is
        // dropped, or the same finger would count twice.
        if (places.size() > 1) now.clear();
        else places.clear();
    }
    Get().marks.Show(places);
    for (const Vec2 place : places) {
        // Made fingers are numbered on from the touches already listed: beside one real touch, the
        // first of them is 1. The number is what links a finger to its frame before.
        TouchInfo touch{.finger = int(now.size()), .position = place};
        if (const TouchInfo* last = lastOf(touch.finger)) {
            touch.delta = place - last->position;
            touch.phase = touch.delta == Vec2(0) ? TouchInfo::Phase::Stationary : TouchInfo::Phase::Moved;
        }
        now.push_back(touch);
    }
    // However a finger goes, it is told that it went: a drag never stays open.
    for (TouchInfo touch : before)
        if (lastOf(touch.finger) && std::ranges::find(now, touch.finger, &TouchInfo::finger) == now.end()) {
            touch.delta = Vec2(0), touch.phase = TouchInfo::Phase::Ended;
            // A lone finger let go with the mouse button ends where the mouse is now, not where it
            // last was. If the button is down again in the same frame, the mouse's place may
            // belong to the new press, and the old one is kept.
            if (before.size() == 1 && !Input::MouseIsFinger() && Input::WentUp(MouseButton::Left) &&
                !Input::WentDown(MouseButton::Left))
                touch.position = Input::MousePosition();
            now.push_back(touch);
        }
    return now;
}

void TurnWheel() {
    const float notches = Input::Wheel().y;
    if (notches == 0 || GestureSystem::IsOverScreenCanvas(Input::MousePosition())) return;
    // The action is announced before its amounts. One notch up then gives both a turn of -4 and a
    // pinch of 10, and listeners take what they need.
    GestureSystem::Raise(GestureSystem::TwoFinger, TwoFingerAction::Rotate);
    GestureSystem::Raise(GestureSystem::Rotate, notches * -4);
    GestureSystem::Raise<const PinchEvent&>(GestureSystem::Pinch, {notches * 10});
}

void Recognize(bool isMouseDown) {
    State& state = Get();
    // The new touches are read while the old ones are still in the state, and stored before an
    // event is raised. Handlers that ask for Touches or TouchCount therefore see the present
    // frame.
    const Touches before = std::exchange(state.touches, ReadTouches(state.touches, isMouseDown)), now = state.touches;
    const auto isOver = [](const TouchInfo& touch) { return touch.phase == TouchInfo::Phase::Ended; };

    // So that the dragged point starts at the first finger and doesn't jump with the fingers' number.
    const TouchInfo* first = BeginningIn(now);
    // The jump takes up shifts of the centre: when a finger leaves and the centre goes from x =
    // 150 to 100, it drops by 50, so the centre less the jump stays where it was.
    if (now.empty()) state.jump = Vec2(0);
    else if (first || before.empty()) state.jump = CenterOf(now) - (first ? *first : now[0]).position;
    else if (before.size() != now.size()) state.jump += CenterOf(now) - CenterOf(before);
    const TouchFrames frames{before, now, state.jump};

    for (const TouchInfo& touch : now) {
        if (touch.phase != TouchInfo::Phase::Began) continue;
        state.tap.Began(touch, GestureSystem::TouchCount() == 1);
        state.pattern.Began(touch);
        if (GestureSystem::TouchCount() > 1) state.twoFinger.Began();
        GestureSystem::Raise<const TouchEvent&>(GestureSystem::TouchBegan, {touch, CenterOf(now)});
    }
    // Drag, turn and pinch are all measured before the first of them is raised, and the same
    // results go to the two-finger recognizer below.
    const auto drag = state.drag.Step(frames);
    const float turn = TurnOf(frames);
    const auto pinch = PinchOf(frames);
    if (drag) GestureSystem::Raise<const TouchInfo&>(GestureSystem::Drag, *drag);
    if (turn != 0) GestureSystem::Raise(GestureSystem::Rotate, turn);
    if (pinch) GestureSystem::Raise<const PinchEvent&>(GestureSystem::Pinch, *pinch);
    state.pattern.Step(now);
    state.multiDrag.Step(frames);
    state.twoFinger.Step(drag, turn, pinch);
    // Comes after its step, so that the frame in which a finger leaves is still taken into
    // account.
    if (GestureSystem::TouchCount() < 2) state.twoFinger.Ended();
    for (const TouchInfo& touch : now) {
        if (!isOver(touch)) continue;
        // Endings follow the movement of the same frame, so a listener gets the last drag before
        // it hears that the finger went.
        GestureSystem::Raise<const TouchEvent&>(GestureSystem::TouchEnded, {touch, CenterOf(now)});
        state.pattern.Ended(touch);
        state.tap.Ended(touch);
    }
    state.swipe.Step(frames);
}

void Step() {
    if (Settings::IsDebug() && (Input::WentDown(Key::D) || Input::WentUp(Key::D)))
        Settings::IsDebugDMode = Input::IsHeld(Key::D);

    // The left button is left out when the mouse already arrives as a finger among the touches;
    // the middle one counts either way.
    const auto either = [](bool (*is)(MouseButton)) {
        return is(MouseButton::Middle) || (!Input::MouseIsFinger() && is(MouseButton::Left));
    };
    const bool isHeld = either(Input::IsHeld);
    // A button can go down and up, or up and down, between two frames: a touchpad's tap, a slow frame.
    if (either(Input::WentDown) && either(Input::WentUp) && Input::Touches().empty()) Recognize(!isHeld);
    // After a press and release within one frame, isHeld is false: the pass above began the finger
    // and this one ends it. A release and new press run the other way round.
    Recognize(isHeld);
    Get().tap.Step();
    TurnWheel();
}

}  // namespace

void GestureSystem::Start() {
    // Replaced as a whole, so no finger or half-done gesture is carried over from before.
    Get() = State();
    Get().frame = Frame::On(Frame::Phase::Gestures).Subscribe([] { Guarded("gestures", Step); });
}

const std::vector<TouchInfo>& GestureSystem::Touches() { return Get().touches; }
int GestureSystem::TouchCount() {
    // Ended fingers stay listed for the frame in which they go, so they have to be left out here.
    return int(std::ranges::count_if(Touches(),
                                     [](const TouchInfo& touch) { return touch.phase != TouchInfo::Phase::Ended; }));
}
Vec2 GestureSystem::PointerPosition() { return Touches().empty() ? Input::MousePosition() : Touches()[0].position; }

// ---- Measures ----

float GestureSystem::TimeBetweenTaps() { return Device::IsMobile() ? .32f : .65f; }

bool GestureSystem::IsDragged(Vec2 move, float seconds, Direction direction) {
    const Vec2 size = glm::abs(move);
    // A diagonal with equal sides passes for both directions. Past the direction test, half a
    // second is enough however short the move: (3, 1) after .6 s is a horizontal drag, but never a
    // vertical one.
    if (direction == Direction::Horizontal && size.x < size.y) return false;
    if (direction == Direction::Vertical && size.y < size.x) return false;
    return seconds > .5f || glm::dot(move, move) >= float(GuiUtils::DragSqrMagnitude());
}

bool GestureSystem::IsTapped(Vec2 move) { return GuiUtils::IsTapped(move); }

bool GestureSystem::IsPause(double seconds) {
    const int rate = Main::Fps();
    // At 60 frames a second 1.2 / 59 is about .02, so .13 decides; at 5 it is 1.2 / 4 = .3, longer
    // than a frame of .2, and a slow frame isn't taken for a pause. Rates of 0 and 1 would divide
    // badly and are kept out.
    return seconds > std::max(.13, rate > 1 ? 1.2 / (rate - 1) : 0);
}

// Something that takes touches lies there. The handle that moves the selection belongs to the scene, like the selection
// itself. One that resizes it counts: while something covers it, it isn't shown and takes none.
bool GestureSystem::IsOverInterface(Vec2 pixels) {
    const auto hits = EventSystem::HitsAt(pixels);
    if (hits.empty()) return false;
    // Only the front hit is judged, by the name of its parent; one without a parent counts as
    // interface.
    const SceneObject* around = hits.front().object->Parent();
    return !around || !Contains(around->Name(), "MoveMarker");
}

bool GestureSystem::IsOverScreenCanvas(Vec2 pixels) {
    const auto hits = EventSystem::HitsAt(pixels);
    // A front hit at a distance other than 0 doesn't count here, though IsOverInterface may accept
    // it.
    return !hits.empty() && hits.front().distance == 0 && IsOverInterface(pixels);
}

bool GestureSystem::AllowDoubleTap() {
    // With no view current, a double tap is allowed anywhere; in a view, only off the interface.
    return EditorHelper::CurrentView() == EditorHelper::View::None || !IsOverInterface();
}

}  // namespace app
