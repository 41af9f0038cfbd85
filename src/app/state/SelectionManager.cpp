/*
 * Keeps the clicked object, the object it selects and the controller that shows it in step. Set
 * changes them and raises SelectionChanged; a controller that then asks IsSelected for the clicked
 * object becomes the active one if there is none. A change of the active controller alone goes out
 * through the same event, with three equal values.
 */
#include "app/state/SelectionManager.h"

#include "app/state/EditorHelper.h"
#include "document/model/Level.h"
#include "document/model/Opening.h"

namespace app {

void SelectionManager::Set(Ref<DomainObject> object, Ref<IDomainController> controller) {
    if (isSettled_) return;
    aside_ = nullptr;
    // Built before the members are overwritten, since it carries the old selection.
    const SelectionChange change{selected_, SelectedFor(object, controller), object};
    // A click on a room's floor while the room is selected gives the same new value, yet counts as
    // a change because the clicked object differs.
    const bool isChanged = change.oldValue != change.newValue || object != clicked_;
    clicked_ = object;
    selected_ = change.newValue;
    // isSettled_ stays false on this path, so a listener can still become the active controller
    // during the event.
    if (!controller && object) {
        if (isChanged) SelectionChanged.Raise(change);
        return;
    }

    // Worked out before active_ is replaced, because the old controller's parts count too.
    const bool isAnotherPart =
        (active_ && active_->HasSelectableParts()) || (controller && controller->HasSelectableParts());
    active_ = controller;
    // Lowers the flag on every way out, even if a listener throws; left raised, it would make
    // later calls of Set do nothing.
    struct Guard {
        bool& flag;
        ~Guard() { flag = false; }
    } guard{isSettled_ = true};
    if (isAnotherPart) TellOfActive();
    if (isChanged) SelectionChanged.Raise(change);
}

Ref<IDomainController> SelectionManager::ActiveController() {
    if (active_ && active_->Domain() != selected_ && active_->Domain() != clicked_) Activate(nullptr);
    return active_;
}

void SelectionManager::LayAside() {
    // Fetched before Set, which clears both active_ and aside_; for the same reason aside_ is
    // filled after it.
    const Ref<IDomainController> meant = ControllerForAdding();
    Set(nullptr);
    aside_ = meant.Get();
}

Ref<IDomainController> SelectionManager::ControllerForAdding() {
    if (const auto active = ActiveController()) return active;
    return aside_ && !aside_->IsDisposed() ? aside_.Lock() : nullptr;
}

void SelectionManager::Activate(Ref<IDomainController> controller) {
    if (controller == active_ || isSettled_) return;
    active_ = controller;
    TellOfActive();
}

void SelectionManager::TellOfActive() {
    const auto shown = active_ && !active_->IsDisposed() ? active_->Domain() : nullptr;
    SelectionChanged.Raise({shown, shown, shown});
}

// Not a mere question: when the object matches and no controller is active, asking makes this one
// active and raises SelectionChanged.
bool SelectionManager::IsSelected(const Ref<DomainObject>& object, const Ref<IDomainController>& controller) {
    if (object != clicked_) return false;
    if (const auto active = ActiveController()) return active == controller;
    Activate(controller);
    return true;
}

void SelectionManager::SetIsSelected(const Ref<DomainObject>& object, const Ref<IDomainController>& controller,
                                     bool value) {
    if (IsSelected(object, controller) == value) return;
    if (value) Set(object, controller);
    else Set(nullptr);
}

Ref<DomainObject> SelectionManager::SelectedFor(const Ref<DomainObject>& clicked,
                                                const Ref<IDomainController>& controller) {
    Ref<DomainObject> object = clicked;
    if (controller && controller->Domain() == clicked) object = controller->SelectedByClick();
    const Ref<Level> level = EditorHelper::ViewedLevel();
    if (!object || !level) return object;

    // A floor stands for its room, a curtain for its window.
    if (object.As<Floor>()) {
        for (Room* room : level->Rooms())
            if (room->Floor() == object) return room;
        // Reached when no room of the level owns the floor.
        if (const Ref<Room> viewed = EditorHelper::ViewedRoom()) return viewed;
    } else if (object.As<Furniture>()) {
        for (const Ref<WallSide>& side : level->GetAllWalls())
            for (Opening* opening : side->Openings())
                if (opening->Curtain() == object) return opening;
    }
    return object;
}

}  // namespace app
