/*
 * Adds a text field to the message box and hands what was typed to the clicked button. Fill sets
 * the field up, Keep saves its text and selection before the panel goes, and Answer checks the
 * text once the box is hidden. A text that fails the check leads to an error box, whose button
 * opens a new input box with the same parameters.
 */
#include "app/ui/popups/InputBox.h"

#include "app/ui/popups/MessageBox.h"
#include "document/core/Device.h"
#include "document/core/ReadingOrder.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Layout.h"

namespace app {

using namespace document;

namespace {

class InputBoxCanvas final : public MessageBoxCanvas {
public:
    explicit InputBoxCanvas(InputBoxParameters parameters)
        : MessageBoxCanvas(parameters, "BuyDialog/input-box"), input_(std::move(parameters)) {
        isActiveFirst_ = true;
    }
    using MessageBoxCanvas::Open;

private:
    static InputField* FieldOf(const SceneObject& panel) {
        const auto object = panel.Find("InputField");
        return object ? object->Get<InputField>() : nullptr;
    }

    void Fill(SceneObject& panel) override {
        InputField* field = FieldOf(panel);
        if (!field) return;
        const bool isSecret =
            input_.inputStyle == InputStyle::SecureTextInput || input_.inputStyle == InputStyle::LoginAndPasswordInput;
        field->SetMasked(isSecret);
        field->SetManyLines(input_.inputStyle == InputStyle::TextArea);
        if (field->HasManyLines()) field->Owner().GetOrAdd<LayoutElement>()->SetPreferredHeight(120);
        if (Label* placeholder = field->Placeholder()) placeholder->SetText(input_.inputPlaceholder.Text());
        field->SetText(ToReadingOrder(input_.inputValue));
        if (Device::IsLandscapePhone()) {  // the keyboard takes the lower half
            Rectangle& area = *Rectangle::Of(&panel);
            area.SetAnchors({.5f, 1}, {.5f, 1});
            area.SetPivot({.5f, 1});
            area.SetAnchoredPosition({0, -8});
        }
        field->Activate();
        // A box that was rebuilt gets back the selection that Keep saved. On first opening all is
        // selected, so typing replaces the initial value.
        if (selection_) field->Select(selection_->first, selection_->second);
        else field->SelectAll();
        field->Submitted.Subscribe(*field, [this](const std::string&) { Answer(parameters_.ActiveButton()); });
    }

    bool TakesReturn() const override {
        const InputField* field = panel_ ? FieldOf(*panel_) : nullptr;
        return field && field->HasManyLines();
    }

    void Keep(SceneObject& panel) override {
        const InputField* field = FieldOf(panel);
        if (!field) return;
        input_.inputValue = field->Text();
        selection_ = {field->SelectionStart(), field->SelectionEnd()};
    }

    // Buttons are told apart by address, so the pointer has to point into parameters_, as those
    // from ActiveButton and BuildButtons do. The cancel button skips the check and gets an empty
    // text.
    void Answer(const DialogButton* button) override {
        if (!panel_) return;
        const bool isCancel = !button || (parameters_.cancelButton && button == &*parameters_.cancelButton);
        if (isCancel) {
            const Ref<MessageBoxCanvas> self = this;
            Hide();
            if (button) ClickLater(*button, "");
            return;
        }
        // Has to come before Hide, which destroys the panel and the field in it.
        Keep(*panel_);
        const Ref<MessageBoxCanvas> self = this;
        Hide();
        if (!input_.validate || input_.validate(input_.inputValue)) return ClickLater(*button, input_.inputValue);
        // The copy of input_ holds the text just typed, so the next box starts with it. Its title
        // is still whole, since SplitTitle changed parameters_ alone.
        MessageBox::Show(
            input_.validationErrorMessage, "", [input = input_] { InputBox::Show(input); }, input_.hidePopups);
    }

    InputBoxParameters input_;
    std::optional<std::pair<int, int>> selection_;  // once the box was made anew: who types goes on
};

}  // namespace

void InputBox::Show(InputBoxParameters parameters) { Make<InputBoxCanvas>(std::move(parameters))->Open(); }

}  // namespace app
