/*
 * Each Create() builds a row from a named template, puts its controller on the row, connects the
 * widget found below it to the setter and reads the getter once. From then on RefreshValue()
 * copies the getter's answer into the row. Input fields and toggles are written with silent
 * setters, so that a refresh isn't taken for an edit and sent back to the setter. Buttons, labels
 * and tab strips have no getter; what they show comes from their arguments or their command.
 */
#include "app/asset_editor/dialog/AssetFormControls.h"

#include "app/asset_editor/categories/AssetCategoryPopup.h"
#include "app/ui/toolbars/ButtonController.h"
#include "app/ui/toolbars/TabCanvasController.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/core/I18n.h"
#include "engine/canvas/TextMarkup.h"
#include "engine/canvas/Toggle.h"

namespace app {

namespace {

// TabSwitcherController::Create() returns only the strip, so the controller of its tabs is kept
// here and disposed of together with the strip.
struct TabsOwner final : Component {
    Ref<TabCanvasController> tabs;
    void Destroyed() override { tabs->Dispose(); }
};

}  // namespace

// ---- InputFieldController ----

InputFieldController& InputFieldController::Create(SceneObject& parent, const std::string& label,
                                                   const std::string& hint, Binding binding, bool asArea) {
    SceneObject& row =
        CreateFormRow(asArea ? "input-area-with-label" : "input-field-with-label", parent, I18n::Translate(label));
    auto& field = *row.Add<InputFieldController>();
    field.binding_ = std::move(binding);
    InputField& input = *row.GetBelow<InputField>(true);
    input.Owner().SetName(label + " input");
    input.Placeholder()->SetText(I18n::Translate(hint));
    // Both sides are trimmed before they are compared: typing "Oak " over "Oak" calls no setter.
    // The refresh runs in either case, so the field drops the extra space, and shows the old text
    // again if the setter didn't take the new one.
    input.EditEnded.Subscribe(field, [&field](const std::string& typed) {
        const std::string text = Trimmed(typed);
        if (field.binding_.setText && text != Trimmed(field.binding_.text())) field.binding_.setText(text);
        field.RefreshValue();
    });
    field.RefreshValue();
    // Applies isVisible at once, so that a row that starts hidden isn't seen until the next frame.
    field.Step();
    return field;
}

void InputFieldController::RefreshValue() {
    InputField* input = Owner().GetBelow<InputField>(true);
    // A field that is being typed in is left alone, or a refresh caused by another control would
    // wipe the unfinished text.
    if (input && !input->IsFocused()) input->SetTextSilently(Trimmed(binding_.text()));
}

void InputFieldController::Step() {
    if (!binding_.isVisible) return;
    const bool isVisible = binding_.isVisible();
    // Only the children are switched. The row itself stays active, because this component sits on
    // it and its Step() has to go on running to show them again.
    for (const auto& child : Owner().Children()) child->SetActive(isVisible);
}

// ---- ToggleController ----

ToggleController& ToggleController::Create(SceneObject& parent, const std::string& label, std::function<bool()> getter,
                                           std::function<void(bool)> setter) {
    auto& field = *CreateFormRow("toggle-with-label", parent, I18n::Translate(label)).Add<ToggleController>();
    field.getter_ = std::move(getter);
    Toggle& toggle = *field.Owner().GetBelow<Toggle>(true);
    toggle.Owner().SetName(label + " switch");
    toggle.Changed.Subscribe(field, std::move(setter));
    field.RefreshValue();
    return field;
}

// The getter is called unchecked, so a toggle must be given one, unlike a checkbox.
void ToggleController::RefreshValue() { Owner().GetBelow<Toggle>(true)->SetOnSilently(getter_()); }

// ---- CategoryDropdownController ----

CategoryDropdownController& CategoryDropdownController::Create(SceneObject& parent, const std::string& title,
                                                               const std::string& hint, Binding binding) {
    SceneObject& row = CreateFormRow("category-with-label", parent, I18n::Translate(title));
    auto& field = *row.Add<CategoryDropdownController>();
    field.binding_ = std::move(binding), field.hint_ = I18n::Translate(hint);
    row.Find("CategoryButton")->Get<Button>()->Clicked.Subscribe(field, [&field] { field.Choose(); });
    ButtonController::Create(*row.Find("OptionsButton"), field.binding_.options);
    field.RefreshValue();
    return field;
}

void CategoryDropdownController::Choose() {
    const auto filter = Make<AssetCategorySearchFilter>(Make<AssetCategoryList>());
    // The handler is stored in the filter's own event, so it takes the filter by plain reference;
    // a Ref there would make the filter keep itself alive. Nothing is redrawn here: the row shows
    // the new category at its next RefreshValue().
    filter->CategorySelected.Subscribe(*this,
                                       [this, &search = *filter] { binding_.setCategory(search.GetSearchResult()); });
    AssetCategoryPopup::Show(filter);
}

void CategoryDropdownController::RefreshValue() {
    const AssetCategory chosen = binding_.category();
    std::vector<std::string> titles;
    if (chosen.category) {
        titles = {chosen.category->GetTranslatedTitle()};
        auto tags = chosen.GroupTags();
        // Of the group's tags only those that the item carries are looked up. With the group tags
        // "a" and "b" and an item tagged "b", the titles after the category's own come from "b"
        // alone.
        std::erase_if(
            tags, [&](const auto& tag) { return !chosen.item || std::ranges::count(chosen.item->Tags(), tag) == 0; });
        for (const auto& each : tags.empty() ? FurnitureCategoriesStorage::Categories()
                                             : FurnitureCategoriesStorage::GetCategoriesByTags(tags))
            if (!each->name.starts_with('-')) Unite(titles, {each->GetTranslatedTitle()});
    }
    // The label is filled as markup for the sake of the greyed hint, so real titles go through
    // Literal() to be shown as plain text.
    Owner()
        .Find("CategoryText")
        ->Get<Label>()
        ->SetMarkup(titles.empty() ? "<color=#ABABAB7F>" + hint_ + "</color>" : Literal(Join(titles, ", ")));
    // The placement becomes part of a translation key: "Floor" gives "#OnFloor".
    Owner()
        .Find("PlacementText")
        ->Get<Label>()
        ->SetText(I18n::Concat({"Placement", ":", " ", Caption::Key("#On" + binding_.placement())}));
}

// ---- Without a value ----

SceneObject& WideButton::Create(SceneObject& parent, const std::string& caption, Ref<Command> command, Color color) {
    SceneObject& button = CreateFormRow("wide-button", parent, caption);
    button.GetBelow<Label>(true)->SetColor(color);
    ButtonController::Create(button, std::move(command));
    return button;
}

Label& LabelController::Create(SceneObject& parent, const std::string& text) {
    return *CreateFormRow("label", parent, text).GetBelow<Label>(true);
}

SceneObject& TabSwitcherController::Create(SceneObject& parent, const Ref<ListCommand>& tabsCommand) {
    SceneObject& strip = Rectangle::Create("Tabs", &parent)->Owner();
    strip.Add<FlowGroup>()->SetSpacing({8, -8});
    strip.Add<TabsOwner>()->tabs = TabCanvasController::Create(tabsCommand, strip);
    return strip;
}

}  // namespace app
