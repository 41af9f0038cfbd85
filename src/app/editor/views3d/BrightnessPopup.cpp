/*
 * Shows a slider from 0 to 100 that changes the render's brightness as it moves. Each value goes
 * into the shared render state, then to the ambient light, then to the label as a distance from
 * neutral, so neutral itself reads 0.
 */
#include "app/editor/views3d/BrightnessPopup.h"

#include "app/editor/export/RenderController.h"
#include "app/ui/GuiUtils.h"
#include "document/core/I18n.h"
#include "engine/canvas/Slider.h"

namespace app {

void BrightnessPopup::Init() {
    BottomSheetPopup::Init();
    GetToolbar().Owner().SetActive(false);
    const auto content = Templates::Instantiate("Render/brightness-content", &ContentContainer());
    content->Find("dark-text")->Get<Label>()->SetText(document::I18n::Translate("Dark"));
    content->Find("light-text")->Get<Label>()->SetText(document::I18n::Translate("Light"));
    auto* slider = Templates::Instantiate("Widgets/slider", content->Find("Slider").Get())->Get<Slider>();
    const auto follow = [text = content->Find("CurValue")->Get<Label>()](float value) {
        RenderController::RenderState->brightness = int(value);
        RenderController::UpdateAmbientLight(true);
        text->SetText(ToText(int(value) - RenderController::kNeutralBrightness));
    };
    const float brightness = float(RenderController::RenderState->brightness);
    slider->SetRange(0, 100);
    // Set before subscribing and without an event; the direct call of `follow` below then brings
    // label and light in line.
    slider->SetValueSilently(brightness);
    slider->Changed.Subscribe(*this, follow);
    follow(brightness);

    // The balloon's place is computed once from the screen size, so a new size needs a new popup.
    Device::ScreenResolutionChanged.Subscribe(*this, [this](Vec2) {
        if (Instance() && !IsClosing()) DestroyPopup(), Make<BrightnessPopup>();
    });
    // Converts interface units to pixels: a bar of 50 on an 800 high interface and a 1600 pixel
    // screen ends at 100.
    const float barBottom = float(GuiUtils::TopMenuHeight()) * float(Device::Height()) / GuiUtils::ScreenSize().y;
    PlaceAsBalloon(Rect{float(Device::Width()) / 2, 0, 0, barBottom});
    Show(Behind::Covered);  // not dimmed: the light is what one wants to see
}

}  // namespace app
