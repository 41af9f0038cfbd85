#include "app/ui/popups/TopNotice.h"

#include <algorithm>

#include "app/ui/GuiUtils.h"
#include "app/ui/Swipe.h"
#include "document/core/RunAsync.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

// How far below the screen's upper edge it comes to rest. An upright screen has no room for it between the top bar's
// buttons, so there it rests below the bar and the strip of tabs or filters.
float Distance() {
    constexpr int kStrip = 56;
    return float(Device::IsPortrait() ? GuiUtils::TopMenuHeight() + kStrip : Device::TopOffset() + 12);
}

}  // namespace

void TopNotice::Open(Rectangle& layer, const std::string& templateName, const std::string& name, float seconds) {
    const auto panel = Templates::Instantiate(templateName, &layer.Owner());
    if (!panel) return;
    panel_ = panel;
    panel->SetName(name);
    Fill(*panel);
    Place(false);
    Device::ScreenResolutionChanged.Subscribe(*this, [this](Vec2) {
        if (panel_ && !isHiding_) Place(true);
    });
    // The panel keeps the notice alive.
    OnSwipe(*panel, [self = Ref(this)](Vec2 direction) {
        if (direction.y > 0 && self->HidesOnSwipe()) self->Hide();
    });
    if (seconds > 0) Hide(seconds);
}

// As wide as it was made, or as the screen allows.
void TopNotice::Place(bool isOpen) {
    Rectangle& area = *Rectangle::Of(panel_.Get());
    if (width_ == 0) width_ = area.Width();
    area.SetWidth(std::min(width_, GuiUtils::ScreenSize().x - 24));
    Layout::Now(area);
    auto* animator = panel_->GetOrAdd<Animator>();
    animator->SetDuration(kSlideSeconds);
    animator->SetSlide({0, area.Height() + 24}, {0, -Distance()});
    if (isOpen) return animator->ShowOpen();
    animator->ShowClosed();
    animator->Open();
}

void TopNotice::Hide(float delaySeconds) {
    if (!isHiding_) StartRoutine(RoutineHost(), Leaving(this, delaySeconds));
}

Routine TopNotice::Leaving(Ref<TopNotice> notice, float delay) {
    if (delay > 0) {
        co_await NextFrame();  // the one that opened it may have taken long, and nobody has seen it yet
        co_await Seconds(delay);
    }
    if (notice->isHiding_ || !notice->panel_) co_return;
    notice->isHiding_ = true;
    PopupsManager::RemovePopup(*notice);
    notice->Hiding();
    if (auto* animator = notice->panel_->Get<Animator>()) animator->Close();
    co_await Seconds(kSlideSeconds);
    notice->Remove();
    notice->Gone();
}

void TopNotice::Remove() {
    isHiding_ = true;
    PopupsManager::RemovePopup(*this);
    if (panel_) panel_->Destroy();
}

}  // namespace app
