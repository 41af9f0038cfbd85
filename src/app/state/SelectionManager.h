#pragma once

#include "app/state/IDomainController.h"
#include "engine/base/Event.h"

namespace app {

struct SelectionChange {
    Ref<DomainObject> oldValue, newValue, clicked;
};

// What is selected in the open project: the object that was clicked, the object that this selects (its room, its wall,
// the window of a curtain), and the scene controller that carries its markers and its toolbar.
class SelectionManager final : public Object {
public:
    // Also raised, with three times the new one, when another controller becomes the active one.
    Event<const SelectionChange&> SelectionChanged;

    const Ref<DomainObject>& Get() const { return selected_; }
    const Ref<DomainObject>& GetClicked() const { return clicked_; }
    // Without a controller, whoever shows the object may become the active one while the event is raised. With one, or
    // to clear the selection, listeners can't change it again.
    void Set(Ref<DomainObject> object, Ref<IDomainController> controller = nullptr);

    // None when it no longer shows what is selected.
    Ref<IDomainController> ActiveController();

    // Clears the selection, since a thing is chosen that will be added.
    void LayAside();
    // For what is added: the active controller, or the one that was laid aside, until something else is selected.
    Ref<IDomainController> ControllerForAdding();

    // For controllers: whether this one shows the selection. It becomes the active one when there is none.
    bool IsSelected(const Ref<DomainObject>& object, const Ref<IDomainController>& controller);
    void SetIsSelected(const Ref<DomainObject>& object, const Ref<IDomainController>& controller, bool value);

    // Where the last touch ended, in pixels, and that place of the plan, which may have been moved or zoomed since.
    Vec2 lastTouchPosition{0};
    Vec3 lastTouchInPlan{0};

private:
    void Activate(Ref<IDomainController> controller);
    void TellOfActive();
    static Ref<DomainObject> SelectedFor(const Ref<DomainObject>& clicked, const Ref<IDomainController>& controller);

    Ref<DomainObject> selected_, clicked_;
    Ref<IDomainController> active_;
    WeakRef<IDomainController> aside_;
    bool isSettled_ = false;  // while a selection is told that listeners can't change
};

}  // namespace app
