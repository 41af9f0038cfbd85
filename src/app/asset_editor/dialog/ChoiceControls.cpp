/*
 * Adds to forms a checkbox, a list that unfolds and a button with an image for hovering. In the
 * dropdown everything goes by shown_, the place of the option on display: a tap on an option goes
 * through Choose(), which shows it, tells the setter, reads the getter back and then raises
 * ValueChanged. The option rows are clones of the first child of "Options", which stays there as
 * their pattern.
 */
#include "app/asset_editor/dialog/ChoiceControls.h"

#include "document/core/I18n.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Toggle.h"

namespace app {

// ---- CheckboxController ----

CheckboxController& CheckboxController::Create(SceneObject& parent, const std::string& label,
                                               std::function<bool()> getter, std::function<void(bool)> setter) {
    auto& field = *CreateFormRow("checkbox-with-label", parent, I18n::Translate(label)).Add<CheckboxController>();
    field.getter_ = std::move(getter);
    Toggle& box = *field.Owner().GetBelow<Toggle>();
    box.Owner().SetName(label + " box");
    if (setter) box.Changed.Subscribe(field, std::move(setter));
    field.RefreshValue();
    return field;
}

void CheckboxController::RefreshValue() {
    if (getter_) Owner().GetBelow<Toggle>()->SetOnSilently(getter_());
}

// ---- DropdownController ----

DropdownController& DropdownController::Create(SceneObject& parent, const std::string& label,
                                               std::vector<std::string> options, std::function<int()> getter,
                                               std::function<void(int)> setter) {
    auto& field = *CreateFormRow("dropdown-with-label", parent, I18n::Translate(label)).Add<DropdownController>();
    field.options_ = std::move(options), field.getter_ = std::move(getter), field.setter_ = std::move(setter);
    for (int i = 0; i < int(field.options_.size()); i++) field.AddOption(i);
    field.Owner().Find("Chosen")->Get<Button>()->Clicked.Subscribe(field, [&field] {
        const auto list = field.Owner().Find("Options");
        list->SetActive(!list->IsActive());
    });
    // Gives a dropdown without a getter its first option; with a getter the next line replaces it.
    // Both need the option rows to exist already, since Show() ticks them.
    field.Show(0);
    field.RefreshValue();
    return field;
}

// Show() expects option i to be child i + 1, so options have to be added in order, behind the
// pattern.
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
    if (index == shown_) return;
    Show(index);
    // The setter may destroy this row, for instance by having the form rebuilt, so nothing of it
    // is touched afterwards unless it is still there.
    const Ref<DropdownController> self = this;
    if (setter_) setter_(index);
    if (!self) return;
    // The getter has the last word on what is shown, but the event carries the choice: if 2 was
    // chosen and the getter still answers 0, the row shows option 0 and listeners get 2.
    RefreshValue();
    ValueChanged.Raise(index);
}

void DropdownController::RefreshValue() {
    if (getter_) Show(getter_());
}

// With three options, -1 and 3 both become 0. With no options shown_ is 0 and the text stays as it
// was.
void DropdownController::Show(int index) {
    if (index < 0 || index >= int(options_.size())) index = 0;
    shown_ = index;
    if (!options_.empty()) Owner().Find("Chosen")->GetBelow<Label>()->SetText(options_[size_t(index)]);
    const auto& rows = Owner().Find("Options")->Children();  // the first is the pattern of the others
    // Child 0 is skipped, so for index 1 the tick goes to child 2.
    for (int i = 1; i < int(rows.size()); i++) rows[size_t(i)]->Find("Tick")->SetActive(i == index + 1);
}

// ---- HoverButton ----

void HoverButton::Initialize(PartBelow<Image> hoverImage, std::function<void()> click) {
    hoverImage_ = std::move(hoverImage);
    if (Image* image = hoverImage_.In(Owner())) image->SetEnabled(false);
    auto& clicked = Owner().GetOrAdd<Button>()->Clicked;
    // Initializing again replaces the click instead of adding a second one. It also drops what
    // others had subscribed to this button before.
    clicked.Clear();
    clicked.Subscribe(*this, std::move(click));
}

bool HoverButton::Handles(PointerAction action) const {
    return action == PointerAction::Enter || action == PointerAction::Leave;
}

void HoverButton::OnPointer(PointerAction action, PointerEvent& /*event*/) {
    // Handles() lets only Enter and Leave through, so whatever isn't Enter hides the image.
    if (Image* image = hoverImage_.In(Owner())) image->SetEnabled(action == PointerAction::Enter);
}

}  // namespace app
