/*
 * Gives each tab of a list a TabCommand and puts the tabs as buttons into a
 * ToolbarCanvasController on the container. A click goes through TabCommand::Click to
 * SetSelection, which changes only the list; the list's SelectionChanged then brings ShowSelection
 * to light the right tab. When the items change, UpdateItems replaces the whole set of buttons.
 */
#include "app/ui/toolbars/TabCanvasController.h"

#include "app/ui/toolbars/TabItem.h"
#include "engine/canvas/Layout.h"

namespace app {

namespace {

// Both references are weak because the list owns the tab and the tab this command; a strong one
// back to the list would keep all three alive. Once the list is gone the tab counts as hidden and
// disabled.
class TabCommand final : public Command {
public:
    TabCommand(WeakRef<TabCanvasController> strip, WeakRef<ListCommand> list, int index)
        : strip_(std::move(strip)), list_(std::move(list)), index_(index) {}

    bool Visible() const override { return list_ && list_->Visible(); }
    bool Enabled() const override { return list_ && list_->Enabled(); }
    std::string GetLogEventId() const override { return list_ ? list_->GetLogEventId() : ""; }
    void Click() override {
        if (strip_) strip_->SetSelection(index_);
    }

private:
    WeakRef<TabCanvasController> strip_;
    WeakRef<ListCommand> list_;  // which owns the tab, and so this
    int index_;
};

}  // namespace

Ref<TabCanvasController> TabCanvasController::Create(Ref<ListCommand> command, SceneObject& container) {
    return Make<TabCanvasController>(std::move(command), container);
}

void TabCanvasController::Init() {
    // A container that brings its own layout group keeps it.
    if (!container_->Get<LayoutGroup>()) {
        auto* row = container_->Add<HorizontalGroup>();
        row->SetSpacing(8);
        row->SetAlignment(Align::Center);
    }
    command_->Shown();
    UpdateItems();
    command_->ItemsChanged.Subscribe(*this, [this] { UpdateItems(); });
    command_->SelectionChanged.Subscribe(*this, [this] { ShowSelection(); });
}

void TabCanvasController::UpdateItems() {
    if (isDisposed_ || !container_) return;
    if (buttons_) buttons_->Dispose();
    buttons_ = container_->Add<ToolbarCanvasController>();
    int index = 0;
    for (const auto& item : command_->Items())
        if (const auto tab = item.As<ToolbarButton>()) {
            tab->SetCommand(Make<TabCommand>(this, command_, index++));
            buttons_->AddButton(tab);
        }
    ShowSelection();
}

void TabCanvasController::ShowSelection() {
    if (isDisposed_) return;
    const auto selected = command_->SelectedItem();
    // SetActive redraws a tab, so only tabs whose state differs are touched. With nothing
    // selected, each active tab is switched off.
    for (const auto& item : command_->Items())
        if (const auto tab = item.As<TabItem>(); tab && tab->IsActive() != (item == selected))
            tab->SetActive(item == selected);
}

void TabCanvasController::SetSelection(int index) {
    if (index == SelectedIndex() && !command_->forceSelectionChanged) return;
    const auto& items = command_->Items();
    // An index outside the list clears the selection: with three items both -1 and 3 give nullptr.
    command_->SetSelectedItem(index >= 0 && index < int(items.size()) ? items[size_t(index)] : nullptr);
}

void TabCanvasController::Dispose() {
    if (std::exchange(isDisposed_, true)) return;
    command_->Hidden();
    if (!leaveCommandOnDispose) command_->Dispose();
    if (buttons_) buttons_->Dispose();
}

}  // namespace app
