/*
 * Gathers what the devices report in a queue and shows it to the program frame by frame. The Input
 * functions only add to the queue; once a frame, Step clears what lasted one frame, raises polling
 * and applies the queue from its front. A happening that this frame can't show without hiding
 * another one answers false and waits with all behind it, so the order holds and no quick tap is
 * lost. What is applied changes the one shared State, which the questions of Input read, and goes
 * on to EventSystem.
 */
#include "engine/input/Input.h"

#include <algorithm>
#include <array>
#include <bitset>
#include <deque>
#include <map>
#include <optional>

#include "engine/base/Frame.h"
#include "engine/canvas/EventSystem.h"

namespace engine {

namespace {

constexpr float kTapPause = 0.35f;  // seconds between quick taps
constexpr float kTapDistance = 30;  // pixels

// What can be held: shown as "went down" and "went up" once a frame each.
template <size_t Count>
struct Switches {
    std::bitset<Count> down, held, up;

    // False when this frame already shows the same for it.
    bool Set(size_t index, bool isDown) {
        if (held[index] == isDown) return true;
        // Down and up fit into one frame, but not down, up, down: the second press is refused and
        // comes with the next frame. held has then stayed as the release left it.
        if ((isDown ? down : up)[index]) return false;
        (isDown ? down : up)[index] = true;
        held[index] = isDown;
        return true;
    }
    void NextFrame() { down.reset(), up.reset(); }
};

struct Happening {
    enum class Kind {
        FingerDown,
        FingerMove,
        FingerUp,
        MouseMove,
        MouseDown,
        MouseUp,
        Wheel,
        KeyDown,
        KeyAgain,
        KeyUp,
        Text,
        LetGo
    };

    Kind kind;
    int64_t which = 0;  // finger of the device, button or key
    // Pixels for fingers and the mouse, notches for the wheel. Mouse buttons carry no place; they
    // happen where the mouse was last.
    Vec2 at{0};
    std::string text = {};
};

// What a key does in a text field. With control, some letters do something too.
std::optional<EditKey> ToEditKey(Key key, bool withControl) {
    static const std::map<Key, EditKey> plain = {
        {Key::Left, EditKey::Left},     {Key::Right, EditKey::Right},         {Key::Up, EditKey::Up},
        {Key::Down, EditKey::Down},     {Key::Home, EditKey::Home},           {Key::End, EditKey::End},
        {Key::Delete, EditKey::Delete}, {Key::Backspace, EditKey::Backspace}, {Key::Return, EditKey::Enter},
        {Key::Tab, EditKey::Tab},       {Key::PadEnter, EditKey::Enter},      {Key::Escape, EditKey::Escape}};
    static const std::map<Key, EditKey> controlled = {
        {Key::A, EditKey::SelectAll}, {Key::C, EditKey::Copy}, {Key::X, EditKey::Cut}, {Key::V, EditKey::Paste}};
    if (const auto found = plain.find(key); found != plain.end()) return found->second;
    const auto found = controlled.find(key);
    // Without control these letters do nothing here and arrive only as typed text.
    return withControl && found != controlled.end() ? std::optional(found->second) : std::nullopt;
}

struct State {
    std::deque<Happening> waiting;
    Event<> polling;
    Subscription frame;

    static constexpr int64_t kMouse = -1;  // the finger that the mouse stands for
    // Each touch has its entry in fingers, under its own number; the two are added and removed
    // together.
    std::vector<TouchInfo> touches;
    std::map<int, int64_t> fingers;  // the device's number of each of ours
    TouchInfo lastTap{.finger = -1};
    // Early enough that a touch at time 0 doesn't count as a second tap.
    double lastTapTime = -1;
    bool mouseIsFinger = false, skipsPresses = false;
    // frames is at least 1 before anything is applied, so a dragStart of 0 means that there is no
    // drag.
    int64_t frames = 0, dragStart = 0;  // the frame in which the last press has become a drag
    Vec2 lastPress{0}, skippedPlace{0};
    double skippedUntil = 0;
    float moveTime = Frame::Time(), waitingTime = 0;  // in which what is shown has happened, and what waits

    Vec2 mouse{0}, wheel{0};
    Switches<3> buttons;
    Switches<size_t(Key::Count)> keys;
    std::vector<Key> keysDown;
    std::string text;
    std::map<std::string, float, std::less<>> axes;

    State() {
        frame = Frame::On(Frame::Phase::Input).Subscribe([this] { Step(); });
    }

    void Step() {
        NextFrame();
        // What waited happened in an earlier frame, so its time counts if it was longer: after a
        // frame of 0.2 seconds, one of 0.016 still gives 0.2. Otherwise a movement divided by the
        // time would look far too fast.
        moveTime = std::max(Frame::Time(), std::exchange(waitingTime, 0.f));
        // Before the queue is applied, so what the handlers add still counts for this frame.
        polling.Raise();
        // A release without its press does nothing.
        if (std::exchange(skipsPresses, false))
            std::erase_if(waiting, [](const Happening& each) {
                return each.kind == Happening::Kind::MouseDown || each.kind == Happening::Kind::FingerDown;
            });
        while (!waiting.empty()) {
            const Happening happening = std::move(waiting.front());
            // Taken out before it is applied, because Apply searches the queue for what comes
            // later.
            waiting.pop_front();
            if (Apply(happening)) continue;
            waiting.push_front(happening);  // the rest waits as well, to stay in order
            waitingTime = moveTime;
            break;
        }
    }

    void NextFrame() {
        frames++;
        buttons.NextFrame(), keys.NextFrame();
        keysDown.clear(), text.clear();
        wheel = Vec2(0);
        // An ended touch has been visible for one whole frame. Erasing its number gives 1, so the
        // condition holds and both entries go.
        std::erase_if(touches, [this](const TouchInfo& touch) {
            return touch.phase == TouchInfo::Phase::Ended && fingers.erase(touch.finger);
        });
        for (TouchInfo& touch : touches) touch.delta = Vec2(0), touch.phase = TouchInfo::Phase::Stationary;
    }

    TouchInfo* Find(int64_t device) {
        for (TouchInfo& touch : touches)
            if (fingers[touch.finger] == device) return &touch;
        return nullptr;
    }

    // Elsewhere, a quick press is meant for what has come.
    bool SkipsPress(Vec2 at) {
        // With skips until 10.35, a press applied at 10.4 in a frame of 0.1 seconds counts as 10.3
        // and is skipped.
        const bool isQuick = Frame::Now() - Frame::Time() < skippedUntil;  // it may have come early in a slow frame
        const float near =
            std::max(kTapDistance, EventSystem::DragThreshold());  // on a dense screen a finger misses by more
        // True means done: the press is dropped, and lastPress stays at the one before.
        if (isQuick && glm::distance(skippedPlace, at) < near) return true;
        // Drags are measured from here, and SkipSecondPress takes this place.
        lastPress = at;
        return false;
    }

    // Each answers whether the present frame can show it.
    bool FingerDown(int64_t device, Vec2 at) {
        // A repeated press of a finger that is down is ignored. If the finger was lifted in this
        // frame, the new press waits until the old touch is gone.
        if (const TouchInfo* touch = Find(device)) return touch->phase != TouchInfo::Phase::Ended;
        // Takes the first number that is free, so numbers are used again after a touch has ended.
        TouchInfo touch{.position = at};
        while (fingers.contains(touch.finger)) touch.finger++;
        // Counts from the last release, not from the press before. A third quick tap at the same
        // place therefore gets a tapCount of 3.
        const bool isAgain =
            Frame::Now() - lastTapTime < kTapPause && glm::distance(lastTap.position, at) < kTapDistance;
        touch.tapCount = isAgain ? lastTap.tapCount + 1 : 1;
        fingers[touch.finger] = device;
        touches.push_back(touch);
        dragStart = 0;
        // Shifted by one, since EventSystem knows the mouse as 0.
        EventSystem::Down(touch.finger + 1, at);
        return true;
    }
    void NoteMove(Vec2 at) {
        // Notes only the first frame in which the distance is reached; later moves of the same
        // drag leave it.
        if (!dragStart && glm::distance(lastPress, at) >= EventSystem::DragThreshold()) dragStart = frames;
    }

    bool FingerMove(int64_t device, Vec2 at) {
        TouchInfo* touch = Find(device);
        if (!touch || touch->phase == TouchInfo::Phase::Ended || touch->position == at) return true;
        // Began must be seen for a frame, so the move waits instead of overwriting the phase.
        if (touch->phase == TouchInfo::Phase::Began) return false;
        NoteMove(at);
        // Several moves in a frame add up: 3 and then 4 pixels give 7.
        touch->delta += at - touch->position;
        touch->position = at, touch->phase = TouchInfo::Phase::Moved;
        EventSystem::Move(touch->finger + 1, at);
        return true;
    }
    bool FingerUp(int64_t device, Vec2 at) {
        TouchInfo* touch = Find(device);
        if (!touch || touch->phase == TouchInfo::Phase::Ended) return true;
        // A tap shorter than a frame takes two: it begins in one and ends in the next.
        if (touch->phase == TouchInfo::Phase::Began) return false;
        touch->delta += at - touch->position;
        touch->position = at, touch->phase = TouchInfo::Phase::Ended;
        // Keeps the tapCount as well, from which the next quick tap goes on counting.
        lastTap = *touch, lastTapTime = Frame::Now();
        EventSystem::Up(touch->finger + 1, at);
        return true;
    }

    bool Press(const Happening& happening, bool isDown) {
        const auto button = MouseButton(happening.which);
        const bool isFinger = mouseIsFinger && button == MouseButton::Left;
        // The finger goes first; if it can't be shown, the button stays untouched and both are
        // tried again. Repeating is harmless, since a finger that is already down or gone answers
        // true.
        if (isFinger && !(isDown ? FingerDown(kMouse, mouse) : FingerUp(kMouse, mouse))) return false;
        // A click may close what it is meant for. This frame must still find that under the press, not the scene.
        if (!isDown && !isFinger && buttons.down[size_t(button)] && EventSystem::IsOverInterface(mouse)) return false;
        // Must be read before Set changes held. A second report of the same state then reaches
        // neither dragStart nor EventSystem.
        const bool changes = buttons.held[size_t(button)] != isDown;
        if (!buttons.Set(size_t(button), isDown)) return false;
        if (changes && isDown) dragStart = 0;
        if (changes && !isFinger) isDown ? EventSystem::Down(0, mouse, int(button)) : EventSystem::Up(0, mouse);
        return true;
    }

    bool LetGo() {
        EventSystem::CancelPress();  // nobody has chosen the button under it
        bool isDone = true;
        // &= always calls the right side, so one finger that must wait doesn't keep the others
        // from ending. The next try finds those done and gets true for them.
        for (const TouchInfo& touch : touches) isDone &= FingerUp(fingers[touch.finger], touch.position);
        for (const MouseButton button : {MouseButton::Left, MouseButton::Middle, MouseButton::Right})
            isDone &= Press({Happening::Kind::MouseUp, int64_t(button)}, false);
        return isDone;
    }

    // False keeps the happening at the front of the queue, and it comes here again in the next
    // frame. So a branch that refuses must leave nothing that would count twice.
    bool Apply(const Happening& happening) {
        using Kind = Happening::Kind;
        const auto key = Key(happening.which);
        // However quick a drag was, there is a frame between its beginning and its end. But when the window goes, what
        // is stored after this frame holds no half of it.
        const bool isRelease = happening.kind == Kind::FingerUp || happening.kind == Kind::MouseUp;
        // A drag that begins in frame 12 holds its release back while frames is 12; in frame 13 it
        // passes.
        if (isRelease && dragStart == frames &&
            std::ranges::find(waiting, Kind::LetGo, &Happening::kind) == waiting.end())
            return false;
        switch (happening.kind) {
            case Kind::FingerDown: return SkipsPress(happening.at) || FingerDown(happening.which, happening.at);
            case Kind::FingerMove: return FingerMove(happening.which, happening.at);
            case Kind::FingerUp: return FingerUp(happening.which, happening.at);
            case Kind::MouseMove:
                // A slow frame still shows where a button went down or up.
                if ((buttons.down | buttons.up).any() && mouse != happening.at) return false;
                // Without a finger that stands for the mouse, this finds no touch and answers
                // true.
                if (!FingerMove(kMouse, happening.at)) return false;
                NoteMove(happening.at);
                mouse = happening.at;
                if (!mouseIsFinger) EventSystem::Move(0, mouse);
                return true;
            case Kind::MouseDown: return SkipsPress(mouse) || Press(happening, true);
            case Kind::MouseUp: return Press(happening, false);
            case Kind::Wheel:
                wheel += happening.at;
                EventSystem::Wheel(happening.at, mouse);
                return true;
            case Kind::KeyDown:
                // Asked before Set changes both switches. A press that Set refuses isn't listed
                // now, only when it is applied.
                if (!keys.held[size_t(key)] && !keys.down[size_t(key)]) keysDown.push_back(key);
                if (!keys.Set(size_t(key), true)) return false;
                // The first press edits just as its repeats do; repeats leave the switches alone.
                [[fallthrough]];
            case Kind::KeyAgain: {
                const bool withControl =
                    IsHeld(Key::LeftControl, Key::RightControl) || IsHeld(Key::LeftCommand, Key::RightCommand);
                if (const auto edit = ToEditKey(key, withControl))
                    EventSystem::Press(*edit, IsHeld(Key::LeftShift, Key::RightShift), withControl);
                return true;
            }
            case Kind::KeyUp: return keys.Set(size_t(key), false);
            case Kind::Text:
                text += happening.text;
                EventSystem::TypeText(happening.text);
                return true;
            case Kind::LetGo: return LetGo();
        }
        return true;
    }

    bool IsHeld(Key left, Key right) const { return keys.held[size_t(left)] || keys.held[size_t(right)]; }
};

// Made on first use, which also subscribes to the frame, and never destroyed, so static objects
// may still ask while the program ends.
State& All() {
    static auto* state = new State();
    return *state;
}

using Kind = Happening::Kind;
void Add(Happening happening) { All().waiting.push_back(std::move(happening)); }

}  // namespace

void Input::FingerDown(int64_t device, Vec2 pixels) { Add({Kind::FingerDown, device, pixels}); }
void Input::FingerMove(int64_t device, Vec2 pixels) { Add({Kind::FingerMove, device, pixels}); }
void Input::FingerUp(int64_t device, Vec2 pixels) { Add({Kind::FingerUp, device, pixels}); }
void Input::MouseMove(Vec2 pixels) {
    // A quick mouse tells of many places in a frame; where it ends is enough.
    auto& waiting = All().waiting;
    // Only a move at the very end is replaced. One before a click stays, as it says where the
    // click was.
    if (!waiting.empty() && waiting.back().kind == Kind::MouseMove) waiting.pop_back();
    Add({Kind::MouseMove, 0, pixels});
}
void Input::MouseDown(MouseButton button) { Add({Kind::MouseDown, int64_t(button)}); }
void Input::MouseUp(MouseButton button) { Add({Kind::MouseUp, int64_t(button)}); }
void Input::MouseWheel(Vec2 notches) { Add({Kind::Wheel, 0, notches}); }
void Input::KeyDown(Key key, bool isRepeated) { Add({isRepeated ? Kind::KeyAgain : Kind::KeyDown, int64_t(key)}); }
void Input::KeyUp(Key key) { Add({Kind::KeyUp, int64_t(key)}); }
void Input::Type(std::string text) { Add({Kind::Text, 0, {}, std::move(text)}); }
void Input::LetGo() { Add({Kind::LetGo}); }

const std::vector<TouchInfo>& Input::Touches() { return All().touches; }
bool Input::MouseIsFinger() { return All().mouseIsFinger; }
void Input::SetMouseIsFinger(bool is) { All().mouseIsFinger = is; }

Vec2 Input::MousePosition() { return All().mouse; }
bool Input::WentDown(MouseButton button) { return All().buttons.down[size_t(button)]; }
bool Input::WentUp(MouseButton button) { return All().buttons.up[size_t(button)]; }
bool Input::IsHeld(MouseButton button) { return All().buttons.held[size_t(button)]; }
Vec2 Input::Wheel() { return All().wheel; }

bool Input::WentDown(Key key) { return All().keys.down[size_t(key)]; }
bool Input::WentUp(Key key) { return All().keys.up[size_t(key)]; }
bool Input::IsHeld(Key key) { return All().keys.held[size_t(key)]; }
const std::vector<Key>& Input::KeysWentDown() { return All().keysDown; }
const std::string& Input::TypedText() { return All().text; }
// A touch that ended in this frame still counts; a button or key that went up doesn't.
bool Input::IsAnythingHeld() { return !All().touches.empty() || All().buttons.held.any() || All().keys.held.any(); }
float Input::MoveTime() { return All().moveTime; }

float Input::Axis(std::string_view name) {
    // Worked out from the wheel, one notch as 0.1, so a value set under this name is never read
    // here.
    if (name == "Mouse ScrollWheel") return All().wheel.y * 0.1f;
    const auto found = All().axes.find(name);
    // An unknown axis reads as 0; HasAxis tells the two apart.
    return found == All().axes.end() ? 0 : found->second;
}
void Input::SetAxis(std::string_view name, float value) { All().axes[std::string(name)] = value; }
bool Input::HasAxis(std::string_view name) { return All().axes.contains(name); }
void Input::RemoveAxis(std::string_view name) {
    if (const auto found = All().axes.find(name); found != All().axes.end()) All().axes.erase(found);
}

Event<>& Input::Polling() { return All().polling; }
// For the next 0.35 seconds, presses near the last one are dropped; those further away go through.
void Input::SkipSecondPress() {
    State& state = All();
    state.skippedPlace = state.lastPress;
    state.skippedUntil = Frame::Now() + kTapPause;
}
// Drops the presses that wait when the next step begins, then quick ones near the last press as
// well.
void Input::SkipPressesUntilShown() { All().skipsPresses = true, SkipSecondPress(); }

// Empties the queue and all that is held, with no releases shown. The subscription to the frame
// and the handlers of polling stay.
void Input::Reset() {
    State& state = All();
    state.waiting.clear(), state.touches.clear(), state.fingers.clear(), state.keysDown.clear(), state.text.clear(),
        state.axes.clear();
    state.lastTap = {.finger = -1}, state.lastTapTime = -1;
    state.buttons = {}, state.keys = {};
    state.mouse = state.wheel = state.lastPress = Vec2(0);
    state.mouseIsFinger = state.skipsPresses = false, state.skippedUntil = 0, state.waitingTime = 0;
    EventSystem::Reset();
}

}  // namespace engine
