/*
 * Takes one hint from waiting to removal. StartHint either waits in a routine for a quiet moment
 * or goes straight to OnStartHint, which builds the panel and notes shownAt_. From then on
 * IsActive judges from the panel, the close conditions and the timeout whether the hint is over.
 * Close only notes closedAt_ and starts the animation; the panel itself stays until EndHint
 * destroys it.
 */
#include "app/onboarding/hints/HintBlueCircleFlowItem.h"

#include "app/shell/App.h"
#include "app/ui/popups/Dialog.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Templates.h"
#include "engine/input/Input.h"

namespace app {

bool HintBlueCircleFlowItem::IsActive() {
    // No panel exists during the wait, so the item counts as active here, whatever dialogs are
    // open.
    if (waiting_.IsRunning()) return true;
    if (!isActiveState_) return IsAboveDialogs() || !Dialog::IsShown();
    // Once it is closing, only the animation's time counts: closed at 12.0, it is over from about
    // 12.8. Conditions and timeout are no longer asked.
    const bool isOver =
        closedAt_ ? Frame::Now() - *closedAt_ >= kAnimationSeconds
                  : CloseConditionsMatched() || (CloseTimeoutSeconds() > 0 && Age() >= float(CloseTimeoutSeconds()));
    if (!panel_ || isOver) isActiveState_ = false;
    return Visible();
}

void HintBlueCircleFlowItem::StartHint() {
    if (IsWaitIdleState()) waiting_ = StartRoutine(*this, StartingWhenIdle(this));
    else OnStartHint();
}

// A hint whose close conditions are met stops waiting too; OnStartHint then returns before it
// builds a panel.
Routine HintBlueCircleFlowItem::StartingWhenIdle(WeakRef<HintBlueCircleFlowItem> hint) {
    while (!App::IsReadyForPopups(kDelayBeforeShowing) && !hint->CloseConditionsMatched()) co_await NextFrame();
    hint->OnStartHint();
}

void HintBlueCircleFlowItem::OnStartHint() {
    BaseOnboardingFlowItem::StartHint();
    if (CloseConditionsMatched()) return;
    Rectangle& layer = IsAboveDialogs() ? Canvas::PopupLayer() : Canvas::ToolbarLayer();
    panel_ = Templates::Instantiate(HintTemplateName(), &layer.Owner());
    if (!panel_) return;
    panel_->SetName(panel_->Name() + " : " + ClassName(*this));
    shownAt_ = Frame::Now();
    SetContent(*panel_);
    if (const auto ground = panel_->Find("Background")) {
        // closedAt_ stays empty when the tap came too early. During the closing animation it is
        // set, so further taps are swallowed as well.
        ground->Get<Button>()->Clicked.Subscribe(*this, [this] {
            CloseOnTap();
            if (closedAt_) Input::SkipSecondPress();  // it isn't meant for what lies behind
        });
        ground->GetOrAdd<EventTrigger>()->On(PointerAction::Drag);  // a drag that slips over it is no tap
    }
    panel_->Get<Animator>()->ShowClosed();
    panel_->Get<Animator>()->Open();
    GuiRepaint();
}

void HintBlueCircleFlowItem::EndHint() {
    // An item that is ended while it still waits must not build its panel afterwards.
    waiting_.Stop();
    BaseOnboardingFlowItem::EndHint();
    if (panel_) panel_->Destroy();
}

void HintBlueCircleFlowItem::GuiRepaint() {
    // While it closes it keeps its last place.
    if (!panel_ || closedAt_) return;
    panel_->SetActive(true);  // so that it has its size
    panel_->SetActive(SetPosition(*Rectangle::Of(panel_.Get())));
}

void HintBlueCircleFlowItem::CloseOnTap() {
    if (Age() >= kAnimationSeconds && IsShown()) Close();
}

void HintBlueCircleFlowItem::Close() {
    if (!panel_ || closedAt_) return;
    // Keeps the item alive should OnClosing drop the last other reference to it.
    const Ref<HintBlueCircleFlowItem> self(this);
    closedAt_ = Frame::Now();
    panel_->Get<Animator>()->Close();
    OnClosing();
}

float HintBlueCircleFlowItem::Age() const { return float(Frame::Now() - shownAt_); }

void HintBlueCircleFlowItem::SetText(const SceneObject& panel, const char* part, const std::string& translated) {
    panel.Find(part)->GetBelow<Label>()->SetText(translated);
}

// Pixels divided by the canvas scale: at scale 2, a width of 300 pixels becomes 150 units.
std::optional<Rect> HintBlueCircleFlowItem::PlaceOf(const SceneObject* element) {
    if (!element || !element->IsActiveInHierarchy()) return {};
    const Rect pixels = Rectangle::Of(element)->ScreenRect();
    const float scale = Canvas::Scale();
    return Rect{pixels.x / scale, pixels.y / scale, pixels.width / scale, pixels.height / scale};
}

// A button without an item template has no place either.
std::optional<Rect> HintBlueCircleFlowItem::PlaceOf(const Ref<ToolbarButton>& button) {
    return PlaceOf(button && button->ItemTemplate() ? &button->ItemTemplate()->Owner() : nullptr);
}

}  // namespace app
