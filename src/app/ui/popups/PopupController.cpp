/*
 * Builds a short message with an icon, slides it in from beyond the left edge and, with a show
 * time above 0, lets the routine Passing slide it out and destroy it.
 */
#include "app/ui/popups/PopupController.h"

#include "app/ui/GuiUtils.h"
#include "document/core/RunAsync.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

Routine Passing(Ref<SceneObject> panel, float animationDuration, float showTime) {
    // The slide in counts too: with the defaults it starts to close after 1.35 seconds and is
    // destroyed after 1.7.
    co_await Seconds(animationDuration + showTime);
    // Dispose may have destroyed the panel in the meantime.
    if (!panel) co_return;
    if (auto* animator = panel->Get<Animator>()) animator->Close();
    co_await Seconds(animationDuration);
    panel->Destroy();
}

}  // namespace

Ref<PopupController> PopupController::Create(const std::string& message, const std::string& icon,
                                             float animationDuration, float showTime) {
    const auto panel = Templates::Instantiate("popup/small-image-text-popup", &Canvas::PopupLayer().Owner());
    if (!panel) return nullptr;
    panel->SetName("small-image-text-popup");
    if (const auto part = panel->Find("Image")) GuiUtils::SetIcon(*part->GetOrAdd<Image>(), icon);
    if (auto* label = panel->GetBelow<Label>()) label->SetText(message);
    const float y = -60 - float(Device::TopOffset());
    auto* animator = panel->GetOrAdd<Animator>();
    animator->SetDuration(animationDuration);
    // It starts a whole screen width to the left and keeps its height: with a top offset of 20, y
    // is -80 at both ends.
    animator->SetSlide({-GuiUtils::ScreenSize().x, y}, {12 + float(Device::LeftOffset()), y});
    animator->ShowClosed();
    animator->Open();
    if (showTime > 0) StartRoutine(RoutineHost(), Passing(panel, animationDuration, showTime));
    return panel->Add<PopupController>();
}

}  // namespace app
