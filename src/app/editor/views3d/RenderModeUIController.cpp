/*
 * Lets a person pick photo or panorama in a bar in the bottom toolbar. The choice itself lives in
 * the shared order of RenderController, and a tap or a swipe both end in Choose, which changes the
 * order and tells the panorama view. LateStep then follows the order frame by frame and slides the
 * content until the chosen button is in the middle. Create replaces a bar that is already there.
 */
#include "app/editor/views3d/RenderModeUIController.h"

#include "app/editor/export/RenderController.h"
#include "app/editor/views3d/PanoramaView.h"
#include "app/shell/Main.h"
#include "app/ui/Swipe.h"
#include "app/ui/toolbars/ButtonController.h"
#include "app/ui/toolbars/ToolbarButtons.h"
#include "document/core/Device.h"

namespace app {

namespace {

// For the whole way from one button to the other.
constexpr float kAnimationDurationSeconds = .25f;
constexpr Color kActiveColor = Color::Bytes(243, 216, 24);

bool& IsPanorama() { return RenderController::RenderState->isPanoramaRender; }

RenderModeUIController* TheBar() {
    return Main::Instance() ? Main::BottomToolbar().Owner().GetBelow<RenderModeUIController>() : nullptr;
}

}  // namespace

// Starts from the photo, whatever was chosen in an earlier bar.
void RenderModeUIController::Create() {
    Dispose();
    IsPanorama() = false;
    const auto bar = Templates::Instantiate("Popup/render-mode-picker", &Main::BottomToolbar().Owner());
    bar->SetName("RenderModeUI");
    bar->Add<RenderModeUIController>();
}

void RenderModeUIController::Dispose() {
    if (auto* shown = TheBar()) shown->Owner().Destroy();
}

void RenderModeUIController::Created() {
    content_ = Rectangle::Of(Owner().Find("Content").Get());
    // The flag serves as the index: 0 is the photo, 1 the panorama.
    for (const bool isPanorama : {false, true}) {
        commands_[isPanorama] = Make<SelectableActionCommand>([this, isPanorama] { Choose(isPanorama); },
                                                              [isPanorama] { return IsPanorama() == isPanorama; },
                                                              isPanorama ? "PanoramaSelected" : "PhotoSelected");
        const auto button = Make<WhiteToolbarButton>(commands_[isPanorama], isPanorama ? "Panorama" : "Photo");
        button->color = Color(1, 1, 1), button->selectedColor = kActiveColor;
        buttons_[isPanorama] = Rectangle::Of(&ButtonController::Create(content_->Owner(), button)->Owner());
    }
    OnSwipe(Owner(), [this](Vec2 direction) {
        // The one that lies against the stroke comes to the middle.
        const float towardsPanorama = buttons_[1]->ScreenRect().x - buttons_[0]->ScreenRect().x;
        // With the panorama 120 pixels to the right, a stroke to the left gives a negative product
        // and chooses it. Where the buttons lie the other way round, both signs turn and the rule
        // still holds.
        const bool isPanorama = direction.x * towardsPanorama < 0;
        if (direction.x != 0 && isPanorama != IsPanorama()) commands_[isPanorama]->Click();
    });
}

// A switch also resets the quality, to FullHD for a panorama and HD for a photo, so one picked
// before is lost.
void RenderModeUIController::Choose(bool isPanorama) {
    if (isPanorama == IsPanorama()) return;
    IsPanorama() = isPanorama;
    RenderController::RenderState->renderQualityType = isPanorama ? RenderQualityType::FullHD : RenderQualityType::HD;
    if (auto* view = dynamic_cast<PanoramaView*>(BaseEditorView::Current())) view->SwitchToPanoramaPhoto(isPanorama);
}

void RenderModeUIController::LateStep() {
    // An upright phone has no room for it beside the joystick.
    Rectangle::Of(&Owner())->SetAnchoredPosition({0, Device::IsPortraitPhone() ? 40 : 4});
    const float wanted = IsPanorama(), step = Frame::Time() / kAnimationDurationSeconds;
    if (share_ == wanted) return;
    // The first time it jumps, as there is no share yet. After that a frame of .05 s moves it by
    // .2, and the clamp makes it land exactly on the wanted value, which ends the work above.
    share_ = share_ ? std::clamp(wanted, *share_ - step, *share_ + step) : wanted;
    // The screen rectangles read below must already reflect the position set above.
    Layout::Now();
    const float middle = glm::mix(buttons_[0]->ScreenRect().Center().x, buttons_[1]->ScreenRect().Center().x, *share_);
    const Rect bar = Rectangle::Of(&Owner())->ScreenRect();
    // From pixels to the units of the bar: if it is 800 pixels and 400 units wide, a middle 60
    // pixels left of the centre moves the content 30 units right.
    const float units = (bar.Center().x - middle) * Rectangle::Of(&Owner())->Width() / bar.width;
    content_->SetAnchoredPosition(content_->AnchoredPosition() + Vec2(units, 0));
}

}  // namespace app
