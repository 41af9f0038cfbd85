/*
 * Keeps the button in sight by moving the area's children, not the area itself, whose place is
 * what the lift is measured from.
 */
#include "app/ui/widgets/StickyButtonController.h"

#include <algorithm>
#include <utility>

namespace app {

void StickyButtonController::Started() {
    if (auto* scroll = Owner().GetAbove<ScrollView>()) scroll->Scrolled.Subscribe(*this, [this](Vec2) { Update(); });
}

void StickyButtonController::Update() {
    const auto* scroll = Owner().GetAbove<ScrollView>();
    if (!scroll) return;
    const Rectangle& view = scroll->Viewport();
    const Rect seen = view.LocalRect(), place = Area().LocalRect();
    // With the view's lower edge at 10 in the area's coordinates and the area starting at -20, the
    // lift is 10 + 20 + 20 = 50.
    const float lift = std::max(0.f, view.PointIn(Area(), {seen.x, seen.y}).y + kMargin - place.y);
    Rectangle* background = gradient.In(Owner());
    if (background) background->Owner().SetActive(lift > 0);
    const Vec2 step(0, lift - std::exchange(lift_, lift));
    if (step.y == 0) return;
    for (Rectangle* part : Area().Children())
        if (part != background) part->SetAnchoredPosition(part->AnchoredPosition() + step);
}

}  // namespace app
