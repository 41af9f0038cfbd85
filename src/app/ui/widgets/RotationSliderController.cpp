/*
 * Joins a slider, a text and an input field so that they show the same angle. The slider holds the
 * value: typing moves the slider, and its Changed event updates the texts and tells the caller.
 * SetValue goes round that event.
 */
#include "app/ui/widgets/RotationSliderController.h"

#include <algorithm>

#include "engine/base/Numbers.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

// Fractions are cut off, not rounded: 89.9 shows as 89. The field is set silently, or its own
// Changed handler would take this for typing.
void ShowAngle(const SceneObject& row, float degrees) {
    row.Find("TextInfo")->Get<Label>()->SetText(ToText(int(degrees)) + "°");
    row.Find("Input")->Get<InputField>()->SetTextSilently(ToText(int(degrees)));
}

}  // namespace

RotationSliderController::RotationSliderController(SceneObject& parent, std::function<void(int)> onValueChanged,
                                                   float initialValue,
                                                   std::function<void(const std::string&)> onInputValueEnd,
                                                   float maxValue)
    : instance_(Templates::Instantiate("rotation-slider", &parent)) {
    if (!instance_) return;
    SetTitle("Rotation");
    auto* slider = instance_->Find("Slider")->Get<Slider>();
    auto* info = instance_->Find("TextInfo")->Get<Label>();
    auto* input = instance_->Find("Input")->Get<InputField>();
    info->Owner().SetActive(!onInputValueEnd);
    input->Owner().SetActive(bool(onInputValueEnd));
    input->SetSelectsOnEntry(true);

    const auto show = [row = instance_.Get()](float degrees) { ShowAngle(*row, degrees); };
    slider->Changed.Subscribe(*instance_, [show, onValueChanged = std::move(onValueChanged)](float degrees) {
        show(degrees);
        if (onValueChanged) onValueChanged(int(degrees));
    });
    // Shared by the two handlers below, which outlive the constructor. It lets a visit to the
    // field without typing end unreported.
    const auto isTyped = std::make_shared<bool>(false);
    input->Changed.Subscribe(*instance_, [show, slider, input, isTyped](const std::string& text) {
        *isTyped = true;
        const bool isEmptied = text.empty();
        // 400 becomes 359, and a text that is no number becomes 0.
        slider->SetValue(float(std::clamp(ParseInt(text).value_or(0), 0, 359)));
        // Needed although a move of the slider shows the angle too: if it stands at 359 and 400 is
        // typed, it doesn't move, but the field must be corrected.
        show(slider->Value());
        if (isEmptied) input->SelectAll();  // the 0 that came there makes way for what is typed next
    });
    if (onInputValueEnd)
        input->EditEnded.Subscribe(*instance_, [isTyped, onInputValueEnd](const std::string& text) {
            if (std::exchange(*isTyped, false)) onInputValueEnd(text);
        });

    // The range comes before the value, which has to fit into it. The handlers are already
    // subscribed, so they hear of the initial value.
    if (maxValue > 0) slider->SetRange(0, maxValue);
    show(0);
    slider->SetValue(initialValue);
}

void RotationSliderController::SetTitle(const document::Caption& title) {
    if (instance_) instance_->Find("Title")->Get<Label>()->SetText(title.Text());
}

void RotationSliderController::SetValue(int degrees) {
    if (!instance_) return;
    auto* slider = instance_->Find("Slider")->Get<Slider>();
    slider->SetValueSilently(float(degrees));
    // Shows what the slider holds after the call, not the argument.
    ShowAngle(*instance_, slider->Value());
}

}  // namespace app
