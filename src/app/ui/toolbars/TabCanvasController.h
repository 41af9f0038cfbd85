#pragma once

#include "app/ui/commands/ListCommand.h"
#include "app/ui/toolbars/ToolbarCanvasController.h"

namespace app {

// Shows a list as a strip of tabs, one for each item, and keeps the active tab and the list's selection in step. The
// items are TabItems.
class TabCanvasController final : public Object {
public:
    // The strip fills `container`. It ends with Dispose() or with the container.
    static Ref<TabCanvasController> Create(Ref<ListCommand> command, SceneObject& container);

    int SelectedIndex() const { return command_->SelectedIndex(); }
    // -1 clears the selection. The tab that is selected already counts only where the list wants that.
    void SetSelection(int index);
    ToolbarCanvasController* Buttons() const { return buttons_.Get(); }

    bool leaveCommandOnDispose = false;
    void Dispose();

protected:
    void Init() override;

private:
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    TabCanvasController(Ref<ListCommand> command, SceneObject& container)
        : command_(std::move(command)), container_(&container) {}
    void UpdateItems();
    void ShowSelection();

    Ref<ListCommand> command_;
    WeakRef<SceneObject> container_;
    WeakRef<ToolbarCanvasController> buttons_;
    bool isDisposed_ = false;
};

}  // namespace app
