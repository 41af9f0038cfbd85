#include "app/asset_editor/dialog/ChoiceControls.h"

#include "document/core/I18n.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Templates.h"
#include "engine/canvas/Toggle.h"

namespace app {

namespace {

SceneObject& CreateRow(const std::string& templateName, SceneObject& parent, const std::string& label) {
    const auto row = Templates::Instantiate("Popup/ImportDialogue/" + templateName, &parent);
    row->Find("Label")->Get<Label>()->SetText(I18n::Translate(label));
    return *row;
}

}  // namespace

// ---- CheckboxController ----

CheckboxController& CheckboxController::Create(SceneObject& parent, const std::string& label,
                                               std::function<bool()> getter, std::function<void(bool)> setter) {
    auto& field = *CreateRow("checkbox-with-label", parent, label).Add<CheckboxController>();
    field.getter_ = std::move(getter);
    Toggle& box = *field.Owner().GetBelow<Toggle>();
    box.Owner().SetName(label + " box");
    box.Changed.Subscribe(field, std::move(setter));
    field.RefreshValue();
    return field;
}

void CheckboxController::RefreshValue() { Owner().GetBelow<Toggle>()->SetOnSilently(getter_()); }

// ---- DropdownController ----

DropdownController& DropdownController::Create(SceneObject& parent, const std::string& label,
                                               std::vector<std::string> options, std::function<int()> getter,
                                               std::function<void(int)> setter) {
    auto& field = *CreateRow("dropdown-with-label", parent, label).Add<DropdownController>();
    field.options_ = std::move(options), field.getter_ = std::move(getter), field.setter_ = std::move(setter);
    for (int i = 0; i < int(field.options_.size()); i++) field.AddOption(i);
    field.Owner().Find("Chosen")->Get<Button>()->Clicked.Subscribe(field, [&field] {
        const auto list = field.Owner().Find("Options");
        list->SetActive(!list->IsActive());
    });
    field.RefreshValue();
    return field;
}

void DropdownController::AddOption(int index) {
    const auto pattern = Owner().Find("Options")->Children()[0];
    const auto option = pattern->Clone();
    option->SetName(options_[size_t(index)]);
    option->GetBelow<Label>()->SetText(options_[size_t(index)]);
    option->Get<Button>()->Clicked.Subscribe(*this, [this, index] { Choose(index); });
    option->SetActive(true);
}

void DropdownController::Choose(int index) {
    Owner().Find("Options")->SetActive(false);
    if (index == Index()) return;
    const Ref<DropdownController> self = this;
    setter_(index);
    if (!self) return;
    RefreshValue();
    ValueChanged.Raise(index);
}

int DropdownController::Index() const {
    const int index = getter_();
    return index > 0 && index < int(options_.size()) ? index : 0;
}

void DropdownController::RefreshValue() {
    const int index = Index();
    if (index < int(options_.size())) Owner().Find("Chosen")->GetBelow<Label>()->SetText(options_[size_t(index)]);
    const auto& rows = Owner().Find("Options")->Children();  // the first is the pattern of the others
    for (int i = 1; i < int(rows.size()); i++) rows[size_t(i)]->Find("Tick")->SetActive(i == index + 1);
}

// ---- HoverButton ----

void HoverButton::Initialize(PartBelow<Image> hoverImage, std::function<void()> click) {
    hoverImage_ = std::move(hoverImage);
    if (Image* image = hoverImage_.In(Owner())) image->SetEnabled(false);
    auto& clicked = Owner().GetOrAdd<Button>()->Clicked;
    clicked.Clear();
    clicked.Subscribe(*this, std::move(click));
}

bool HoverButton::Handles(PointerAction action) const {
    return action == PointerAction::Enter || action == PointerAction::Leave;
}

void HoverButton::OnPointer(PointerAction action, PointerEvent& /*event*/) {
    if (Image* image = hoverImage_.In(Owner())) image->SetEnabled(action == PointerAction::Enter);
}

}  // namespace app
