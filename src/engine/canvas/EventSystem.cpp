/*
 * Turns raw pointer and key input into events for scene objects. Each pointer call first updates
 * that pointer's record and looks up what lies under it, then sends events to the nearest handlers
 * at or above that element. The record carries a press from Down through Move to Up and decides
 * whether it ends as a click, a long press or a drag. Long presses are found by a per-frame
 * subscription, and keys go to the focused object alone. Handlers may change the event, the focus
 * or the scene while they run, so state is usually cleared before sending and references are
 * tested again afterwards.
 */
#include "engine/canvas/EventSystem.h"

#include <algorithm>
#include <map>

#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Layout.h"
#include "engine/scene/Camera.h"

namespace engine {

namespace {

constexpr float kDoubleClick = 0.35f;  // seconds

struct Pointer {
    PointerEvent event;
    bool isDown = false, isDragging = false, mayClick = false, waitsForLongPress = false;
    Ref<SceneObject> clickable;             // what a click would go to
    std::vector<Ref<SceneObject>> hovered;  // the front-most element and all above it
    // With -1, a first press at time 0 comes a whole second after the last click, too late to
    // count as double.
    double pressTime = 0, clickTime = -1;
};

struct State {
    std::map<int, Pointer> pointers;
    Ref<SceneObject> focused;
    float dragThreshold = 10;
};

State& All() {
    static auto* state = [] {
        auto* made = new State();
        // A finger held still causes no calls from the window, so the time has to be checked every
        // frame.
        static const auto* longPresses = new Subscription(Frame::On(Frame::Phase::Gestures).Subscribe([made] {
            for (auto& [number, pointer] : made->pointers) {
                if (!pointer.isDown || !pointer.waitsForLongPress ||
                    Frame::Now() - pointer.pressTime < EventSystem::kLongPress)
                    continue;
                // Cleared whether or not anybody handles it, so each press is tried once. Without
                // a handler `mayClick` stays set, and a slow press still clicks.
                pointer.waitsForLongPress = false;
                if (SceneObject* handler =
                        EventSystem::HandlerAtOrAbove(pointer.event.under.Get(), PointerAction::LongPress)) {
                    pointer.mayClick = false;
                    EventSystem::Send(*handler, PointerAction::LongPress, pointer.event);
                }
            }
        }));
        (void)longPresses;
        return made;
    }();
    return *state;
}

// Adds an element before its children, so hits come out in drawing order, back to front. HitsAt()
// turns them round.
void CollectHits(const Rectangle& area, Vec2 pixels, bool isInWorld, std::vector<PointerHit>& hits) {
    const Vec3 scale = area.Owner().LocalScale();
    // Without extent in one direction nothing can be touched, and the screen point has no definite
    // place in the rectangle's space.
    if (scale.x == 0 || scale.y == 0) return;
    const Vec2 point = area.FromScreen(pixels);
    const bool isInside = area.LocalRect().Contains(point);
    bool isHit = false;
    for (const CanvasPart* part : area.Parts()) {
        const auto* group = dynamic_cast<const TransparencyGroup*>(part);
        // Leaves out the children too. Since hits are added only after this loop, the group's
        // place among the parts doesn't matter.
        if (group && group->IsEnabled() && !group->TakesTouches()) return;
        const auto* graphic = dynamic_cast<const Graphic*>(part);
        isHit |= isInside && graphic && graphic->IsEnabled() && graphic->CatchesTouches();
    }
    if (isHit) hits.push_back({&area.Owner()});
    // Outside an enabled mask the children are cut off, so they can't be touched there either.
    for (const CanvasPart* part : area.Parts())
        if (!isInside && part->IsEnabled() && dynamic_cast<const Mask*>(part)) return;
    // In the world each child has a plane of its own.
    const Rect near = isInWorld ? Rect{-1e9f, -1e9f, 2e9f, 2e9f} : Rect{point.x - .01f, point.y - .01f, .02f, .02f};
    // Reached also when the point is outside this rectangle and no mask cuts it off. On the screen
    // only a small box is searched: point (100, 50) gives one from (99.99, 49.99), 0.02 units wide
    // and high.
    area.ForEachChildIn(near, [&](Rectangle& child) { CollectHits(child, pixels, isInWorld, hits); });
}

// Tells elements that the pointer came or went.
void Hover(Pointer& pointer, SceneObject* front) {
    // Only the difference between the two chains is told. Going from a label in a button to an
    // icon beside that button sends Leave to label and button and Enter to the icon, while their
    // common parent hears nothing.
    std::vector<Ref<SceneObject>> now;
    for (SceneObject* object = front; object; object = object->Parent()) now.push_back(object);
    const auto before = std::exchange(pointer.hovered, now);
    for (const auto& object : before)
        if (object && std::ranges::find(now, object) == now.end())
            EventSystem::Send(*object, PointerAction::Leave, pointer.event);
    for (const auto& object : now)
        if (object && std::ranges::find(before, object) == before.end())
            EventSystem::Send(*object, PointerAction::Enter, pointer.event);
}

Pointer& Moved(int number, Vec2 pixels) {
    Pointer& pointer = All().pointers[number];
    pointer.event.pointer = number;
    // Has to come before the position is overwritten. For a pointer seen for the first time this
    // measures from (0, 0).
    pointer.event.delta = pixels - pointer.event.position;
    pointer.event.position = pixels;
    const auto hits = EventSystem::HitsAt(pixels);
    pointer.event.under = hits.empty() ? nullptr : hits.front().object;
    return pointer;
}

// The pressed element hears that the press is over, without a click.
void EndPress(Pointer& pointer) {
    pointer.mayClick = pointer.waitsForLongPress = false;
    // Emptied before sending, so a second EndPress() for the same press sends no second Up.
    if (const auto pressed = std::exchange(pointer.event.pressed, nullptr))
        EventSystem::Send(*pressed, PointerAction::Up, pointer.event);
}

}  // namespace

// ---- From the window ----

void EventSystem::Down(int number, Vec2 pixels, int button) {
    const Graveyard::Scope memory;
    Pointer& pointer = Moved(number, pixels);
    if (pointer.isDown) return;  // a second mouse button
    PointerEvent& event = pointer.event;
    SceneObject* front = event.under.Get();
    Hover(pointer, front);
    // Must be worked out while `pressPosition` still holds the previous press. The time runs from
    // the end of the last click to this press, and the distance allowed is twice the drag
    // threshold, 20 pixels by default. Further quick clicks go on counting: 3, 4 and so on.
    const bool isDouble = Frame::Now() - pointer.clickTime < kDoubleClick &&
                          glm::distance(event.pressPosition, pixels) < All().dragThreshold * 2;
    event.clicks = isDouble ? event.clicks + 1 : 1;
    event.button = button, event.pressPosition = pixels, event.delta = Vec2(0);
    event.camera = Canvas::ViewCamera();
    pointer.isDown = pointer.mayClick = pointer.waitsForLongPress = true;
    pointer.isDragging = false;
    pointer.pressTime = Frame::Now();

    // Done before Down is sent, so the old field hears that it lost the focus before the pressed
    // element can take it.
    if (All().focused && !(front && front->IsBelow(*All().focused))) SetFocused(nullptr);
    // The three searches may end at different objects: for a button in a scrolling list, the
    // button can take Down and Click while the list takes Drag.
    pointer.clickable = HandlerAtOrAbove(front, PointerAction::Click);
    event.pressed = HandlerAtOrAbove(front, PointerAction::Down);
    event.dragged = HandlerAtOrAbove(front, PointerAction::Drag);
    if (const auto pressed = event.pressed) Send(*pressed, PointerAction::Down, event);
    // Read again after Down was sent, because a handler gets the event itself and may have put
    // another object here, or none.
    if (const auto dragged = event.dragged) Send(*dragged, PointerAction::PotentialDrag, event);
}

void EventSystem::Move(int number, Vec2 pixels) {
    const Graveyard::Scope memory;
    Pointer& pointer = Moved(number, pixels);
    PointerEvent& event = pointer.event;
    // While a pointer is down, the hovered elements stay as they were.
    if (!pointer.isDown) return Hover(pointer, event.under.Get());
    const bool isFar = glm::distance(event.pressPosition, pixels) >= All().dragThreshold;
    // Moving far ends the wait for a long press even if nothing can be dragged. The click remains
    // possible in that case.
    if (isFar) pointer.waitsForLongPress = false;
    if (!event.dragged) return;
    if (!pointer.isDragging) {
        if (!isFar) return;
        pointer.isDragging = true;
        // The pressed element gets its Up before BeginDrag, and the release will not click.
        EndPress(pointer);
        // BeginDrag gets the whole way since the press, the Drag after it only the last step.
        // Pressed at x = 100 and moved to 106 and then 112 with a threshold of 10, the second move
        // sends BeginDrag with 12 and Drag with 6.
        const Vec2 step = std::exchange(event.delta, pixels - event.pressPosition);
        if (const auto dragged = event.dragged) Send(*dragged, PointerAction::BeginDrag, event);
        event.delta = step;
    }
    if (const auto dragged = event.dragged) Send(*dragged, PointerAction::Drag, event);
}

void EventSystem::Up(int number, Vec2 pixels) {
    const Graveyard::Scope memory;
    // Looked up without making an entry, so a release without a press does nothing.
    const auto known = All().pointers.find(number);
    if (known == All().pointers.end() || !known->second.isDown) return;
    Pointer& pointer = Moved(number, pixels);
    PointerEvent& event = pointer.event;
    pointer.isDown = false;
    // A click needs the same click handler under the release as under the press, though the
    // front-most element may differ. It is decided here because EndPress() clears `mayClick`.
    const bool isClick = pointer.mayClick && pointer.clickable &&
                         HandlerAtOrAbove(event.under.Get(), PointerAction::Click) == pointer.clickable.Get();
    const auto clicked = std::exchange(pointer.clickable, nullptr);
    EndPress(pointer);
    if (isClick) {
        pointer.clickTime = Frame::Now();
        // Tested again, since the Up just sent may have destroyed the object.
        if (clicked) Send(*clicked, PointerAction::Click, event);
    }
    // Cleared even if the drag never began; then no EndDrag is sent. Otherwise the object is put
    // back only while EndDrag runs, the last event after Up and a possible Click.
    const auto dragged = std::exchange(event.dragged, nullptr);
    if (std::exchange(pointer.isDragging, false) && dragged) {
        event.dragged = dragged;
        Send(*dragged, PointerAction::EndDrag, event);
        event.dragged = nullptr;
    }
    if (number > 0) Hover(pointer, nullptr);  // a finger that is lifted is nowhere
}

void EventSystem::Wheel(Vec2 notches, Vec2 pixels) {
    const Graveyard::Scope memory;
    Pointer& pointer = Moved(0, pixels);
    pointer.event.wheel = notches;
    if (SceneObject* handler = HandlerAtOrAbove(pointer.event.under.Get(), PointerAction::Wheel))
        Send(*handler, PointerAction::Wheel, pointer.event);
    // The event lives on in the pointer's record, so later events would otherwise still carry
    // these notches.
    pointer.event.wheel = Vec2(0);
    if (!pointer.isDown) Move(0, pixels);  // something else has come under the pointer
}

void EventSystem::Tap(Vec2 pixels) {
    Down(0, pixels);
    Up(0, pixels);
}

namespace {

// Works on copies of the focus and the component list, so a handler may move the focus or change
// its object's components without disturbing the loop.
template <class Action>
void ForFocused(Action&& action) {
    const Graveyard::Scope memory;
    const auto focused = All().focused;
    if (!focused) return;
    const auto components = focused->Components();
    for (const auto& component : components)
        if (auto* handler = dynamic_cast<KeyHandler*>(component.Get()))
            Guarded(ClassName(component), [&] { action(*handler); });
}

}  // namespace

void EventSystem::TypeText(std::string_view text) {
    ForFocused([&](KeyHandler& handler) { handler.OnText(text); });
}

void EventSystem::Press(EditKey key, bool extend, bool byWord) {
    ForFocused([&](KeyHandler& handler) { handler.OnKey(key, extend, byWord); });
}

// ---- Questions ----

std::vector<PointerHit> EventSystem::HitsAt(Vec2 pixels) {
    // Hits are tested against rectangles, so waiting layout changes have to be carried out first.
    Layout::Now();
    std::vector<PointerHit> onScreen, inWorld;
    for (const Canvas* canvas : Canvas::Active()) {
        const Camera* camera = canvas->IsInWorld() ? Canvas::ViewCamera() : nullptr;
        if (canvas->IsInWorld() && !camera) continue;
        std::vector<PointerHit> hits;
        CollectHits(canvas->Area(), pixels, canvas->IsInWorld(), hits);
        std::ranges::reverse(hits);
        float order = 0;
        for (PointerHit& hit : hits) {
            if (!camera) continue;
            // What belongs together stands at one distance, in drawing order.
            const SceneObject* marker = hit.object.Get();
            while (marker->Parent() && marker->Parent() != &canvas->Owner()) marker = marker->Parent();
            // The small step keeps the front-most first when sorting by distance: three hits under
            // a marker 5 metres away get about 5.0001, 5.0002 and 5.0003.
            hit.distance = glm::distance(camera->Owner().Position(), marker->Position()) + (order += 1e-4f);
        }
        auto& all = canvas->IsInWorld() ? inWorld : onScreen;
        all.insert(all.end(), hits.begin(), hits.end());
    }
    std::ranges::sort(inWorld, {}, &PointerHit::distance);
    // Whatever is hit on the screen comes before everything in the world, however near.
    onScreen.insert(onScreen.end(), inWorld.begin(), inWorld.end());
    return onScreen;
}

int EventSystem::PointersDown() {
    return int(std::ranges::count_if(All().pointers, [](const auto& each) { return each.second.isDown; }));
}

bool EventSystem::IsDragging() {
    return std::ranges::any_of(All().pointers, [](const auto& each) { return each.second.isDragging; });
}

// ---- Forwarding ----

SceneObject* EventSystem::HandlerAtOrAbove(SceneObject* object, PointerAction action) {
    for (; object; object = object->Parent())
        for (const auto& component : object->Components()) {
            const auto* handler =
                component && component->IsActive() ? dynamic_cast<PointerHandler*>(component.Get()) : nullptr;
            if (handler && handler->Handles(action)) return object;
        }
    return nullptr;
}

bool EventSystem::Send(SceneObject& object, PointerAction action, PointerEvent& event) {
    // Keeps a reference to the object while its handlers run, as one of them may destroy it. The
    // components are copied for the same reason, and each is tested just before its turn.
    const Ref<SceneObject> alive(&object);
    const auto components = object.Components();
    bool isHandled = false;
    for (const auto& component : components) {
        auto* handler = component && component->IsActive() ? dynamic_cast<PointerHandler*>(component.Get()) : nullptr;
        if (!handler || !handler->Handles(action)) continue;
        isHandled = true;
        Guarded(ClassName(component), [&] { handler->OnPointer(action, event); });
    }
    return isHandled;
}

void EventSystem::SendToAllAbove(const SceneObject& object, PointerAction action, PointerEvent& event) {
    // The chain is gathered before anything is sent, so a handler that moves an object to another
    // parent doesn't change who hears the event. The object itself is not included.
    std::vector<Ref<SceneObject>> above;
    for (SceneObject* parent = object.Parent(); parent; parent = parent->Parent()) above.push_back(parent);
    for (const auto& parent : above)
        if (parent) Send(*parent, action, event);
}

void EventSystem::EndDrag() {
    for (auto& [number, pointer] : All().pointers) {
        // Also taken from pointers that are down but not yet dragging, so their present press
        // can't start a drag any more.
        const auto dragged = std::exchange(pointer.event.dragged, nullptr);
        if (!std::exchange(pointer.isDragging, false) || !dragged) continue;
        pointer.event.dragged = dragged;
        Send(*dragged, PointerAction::EndDrag, pointer.event);
        pointer.event.dragged = nullptr;
    }
}

void EventSystem::CancelPress() {
    for (auto& [number, pointer] : All().pointers) EndPress(pointer);
}

// ---- Focus ----

Ref<SceneObject> EventSystem::Focused() { return All().focused; }

void EventSystem::SetFocused(SceneObject* object) {
    if (All().focused == object) return;
    // The old object hears of its loss while Focused() still returns it; the new one is told after
    // the change.
    ForFocused([](KeyHandler& handler) { handler.OnFocus(false); });
    All().focused = object;
    ForFocused([](KeyHandler& handler) { handler.OnFocus(true); });
}

void EventSystem::SetDragThreshold(float pixels) { All().dragThreshold = pixels; }
float EventSystem::DragThreshold() { return All().dragThreshold; }

// Nobody is told: no Up, Leave, EndDrag or OnFocus is sent.
void EventSystem::Reset() {
    All().pointers.clear();
    All().focused = nullptr;
}

}  // namespace engine
