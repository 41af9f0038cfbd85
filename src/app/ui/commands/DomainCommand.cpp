/*
 * Keeps a command's view of the editor's selection current, from its making until it is disposed.
 */
#include "app/ui/commands/DomainCommand.h"

#include "app/state/EditorHelper.h"

namespace app {

void DomainCommand::Init() {
    if (SelectionManager* selection = EditorHelper::Selection()) {
        selection->SelectionChanged.Subscribe(*this, [this](const SelectionChange& change) {
            if (!IsDisposed()) Follow(change.newValue, change.clicked);
        });
        // The event only tells of later changes, so the present selection is taken over here.
        Follow(selection->Get(), selection->GetClicked());
    } else {
        OnSelectionChanged();
    }
}

void DomainCommand::Follow(const Ref<DomainObject>& selected, const Ref<DomainObject>& clicked) {
    SelectionManager* selection = EditorHelper::Selection();
    // All three fields are set before OnSelectionChanged(), whose overrides read them.
    selectedObject = selected, clickedObject = clicked;
    activeController = selection ? selection->ActiveController() : nullptr;
    OnSelectionChanged();
}

}  // namespace app
