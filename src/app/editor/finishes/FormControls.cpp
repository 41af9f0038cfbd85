/*
 * Builds form rows whose controls reach the edited finish only through the functions in their
 * Binding. Each Create makes the row, stores the binding and then refreshes, an order that matters
 * because refreshing calls the getters. After an edit the setter runs first and RefreshValue
 * follows, so the row shows what the getters now answer and not what was tapped or typed.
 */
#include "app/editor/finishes/FormControls.h"

#include <algorithm>

#include "app/editor/finishes/LoadCustomImage.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/toolbars/ButtonController.h"
#include "document/core/I18n.h"
#include "engine/base/Text.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

template <class T>
T& CreateField(const std::string& templateName, SceneObject& parent, const std::string& label) {
    // The component sits on the row itself, so Owner() is the row and finds the parts of its
    // template.
    return *CreateFormRow(templateName, parent, I18n::Translate(label)).Add<T>();
}

}  // namespace

SceneObject& CreateFormRow(const std::string& templateName, SceneObject& parent, const std::string& text) {
    const auto row = Templates::Instantiate("Popup/ImportDialogue/" + templateName, &parent);
    row->Find("Label")->Get<Label>()->SetText(text);
    return *row;
}

// ---- MaterialListController ----

MaterialListController& MaterialListController::Create(SceneObject& parent, const std::string& label, Binding binding) {
    auto& list = CreateField<MaterialListController>("color-list-with-label", parent, label);
    list.binding_ = std::move(binding);
    list.RefreshValue();
    // The selection must not be null, but its id may be missing from the items; then nothing is
    // scrolled. New swatches have no place before the layout has run.
    if (const Swatch* chosen = list.Find(list.binding_.selection()->id)) {
        Layout::Now();
        list.Owner().GetBelow<ScrollView>()->Reveal(*Rectangle::Of(chosen->button.Get()));
    }
    return list;
}

// The pointer leads into swatches_ and is good only until RefreshValue replaces that vector.
const MaterialListController::Swatch* MaterialListController::Find(const std::string& id) const {
    const auto found = std::ranges::find_if(swatches_, [&](const Swatch& each) { return each.item->id == id; });
    return found == swatches_.end() ? nullptr : &*found;
}

Ref<SceneObject> MaterialListController::CreateSwatch(const std::string& id) {
    const auto button =
        Templates::Instantiate("Galleries/icon-gallery-item-selectable-button", Owner().Find("Content").Get());
    // Keeps the id and not the item, because a refresh may put another item with the same id
    // behind this button.
    button->Get<Button>()->Clicked.Subscribe(*this, [this, id] {
        const auto& action = binding_.selection()->id != id ? binding_.select : binding_.open;
        // The action gets a reference of its own to the item, since it may refresh this list and
        // so do away with the swatch that `tapped` points to.
        if (const Swatch* tapped = Find(id); tapped && action) action(Item(tapped->item));
        RefreshValue();
    });
    return button;
}

void MaterialListController::AddButton(Ref<Command> command, const Caption& caption) {
    SceneObject& content = *Owner().Find("Content");
    if (content.GetBelow<ButtonController>(true)) return;
    const auto button = Templates::Instantiate("Popup/ImportDialogue/add-color-button", &content);
    button->GetBelow<Label>(true)->SetText(caption.Text());
    ButtonController::Create(*button, std::move(command));
}

// Matches buttons to items by id, so ids have to differ. Going from a, b to b, c keeps the button
// of b at place 0, makes one for c at place 1 and destroys that of a. Kept buttons are filled in
// again too, as their item may have changed.
void MaterialListController::RefreshValue() {
    const std::string chosen = binding_.selection()->id;
    std::vector<Swatch> shown;
    for (const Item& item : binding_.items()) {
        const Swatch* before = Find(item->id);
        const Ref<SceneObject> button = before ? Ref(before->button.Get()) : CreateSwatch(item->id);
        // A new swatch is created as the last child, behind the add button if there is one; its
        // index moves it in front.
        button->SetSiblingIndex(int(shown.size()));
        MaterialListItem::SetImageMaterial(*button->Find("Image")->Get<Image>(), item->GetMaterialData());
        button->Find("outline")->SetActive(item->IsWhite());
        button->Find("selected-mark")->SetActive(item->id == chosen);
        button->Find("Label")->Get<Label>()->SetText(GuiUtils::GetTruncatedTitle(item->caption.Text(), 25));
        shown.push_back({item, button});
    }
    // The exchange is done before the loop starts, so Find already searches the new swatches, and
    // an old one it misses is no longer wanted.
    for (const Swatch& old : std::exchange(swatches_, std::move(shown)))
        if (!Find(old.item->id)) old.button->Destroy();
}

// ---- InputFieldControllerColor ----

InputFieldControllerColor& InputFieldControllerColor::Create(SceneObject& parent, const std::string& label,
                                                             const std::string& hint, Binding binding) {
    auto& field = CreateField<InputFieldControllerColor>("input-field-with-label-color", parent, label);
    field.binding_ = std::move(binding);
    InputField& input = *field.Owner().GetBelow<InputField>();
    input.Placeholder()->SetText(I18n::Translate(hint));
    input.SetSelectsOnEntry(true);
    input.EditEnded.Subscribe(field, [&field](const std::string& typed) {
        // Spaces around the text are no edit: " red " over "red" doesn't call the setter. The
        // refresh follows in either case.
        if (const std::string text = Trimmed(typed); text != field.binding_.text()) field.binding_.setText(text);
        field.RefreshValue();
    });
    field.RefreshValue();
    return field;
}

void InputFieldControllerColor::RefreshValue() {
    InputField* input = Owner().GetBelow<InputField>(true);
    if (!input) return;  // it lost the focus by going away
    // Text that is being typed isn't overwritten, and a text set here raises no edit of its own.
    // The colour beside it is updated even during typing.
    if (!input->IsFocused()) input->SetTextSilently(binding_.text());
    Owner().Find("Swatch")->Get<Image>()->SetColor(binding_.color());
}

// ---- TextureButton ----

TextureButton& TextureButton::Create(SceneObject& parent, const std::string& label, Binding binding) {
    auto& field = CreateField<TextureButton>("texture-button-with-label", parent, label);
    field.binding_ = std::move(binding);
    field.Owner().GetBelow<Button>()->Clicked.Subscribe(field, [&field] { field.Pick(); });
    field.RefreshValue();
    return field;
}

void TextureButton::AddButton(const Caption& caption, Ref<Command> command) {
    const auto button = Make<ToolbarButton>(std::move(command), caption);
    button->color = Colors::kAccent;
    ButtonController::Create(*Owner().Find("Row"), button);
}

void TextureButton::Pick() {
    // The photo may arrive when the field is long gone, so it is held weakly. It is checked again
    // before the refresh, because setPicture may have rebuilt the form.
    const auto take = [field = WeakRef(this)](const std::string& path, int width, int height, const std::string&) {
        if (field) field->binding_.setPicture(path, width, height);
        if (field) field->RefreshValue();
    };
    // Asked at each tap, so the answer may change during the life of the field.
    if (binding_.isSeeThrough()) LoadCustomImage(take);
    else LoadCustomFinish(take);
}

void TextureButton::RefreshValue() {
    const std::string path = binding_.path();
    Owner().Find("icon")->SetActive(path.empty());
    Image& swatch = *Owner().Find("TextureSwatch")->Get<Image>();
    MaterialListItem::SetImageMaterial(swatch, path.empty() ? nullptr : Make<MaterialData>(path, 100.f, 100.f));
    // Comes after SetImageMaterial, which works on the same image, so that an empty swatch ends up
    // light grey.
    if (path.empty()) swatch.SetColor({.94f, .94f, .94f, 1});
}

}  // namespace app
