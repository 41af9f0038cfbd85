/*
 * Gives a scroll view's one child the full width and the height it wants, while the view itself
 * asks for no more than its limit.
 */
#include "app/ui/ContentView.h"

#include <algorithm>

namespace app {

void ContentView::FitInto(Rectangle& panel, float height) {
    // The limit is lifted to measure what stands around the view: a panel of 900 with a view of
    // 700 leaves 200, so a height of 600 gives a limit of 400.
    SetMaxHeight(1e6f);
    Layout::Now(panel);
    SetMaxHeight(std::max(60.f, height - (panel.Height() - Area().Height())));
    Layout::Now(panel);
}

Wanted ContentView::Measure(int axis) const {
    const auto content = Arranged();
    if (content.empty()) return {};
    const float wanted = content.front()->WantedAlong(axis).preferred;
    return {0, axis == 0 ? wanted : std::min(wanted, maxHeight_), 0};
}

void ContentView::Arrange(int axis) {
    const auto content = Arranged();
    if (content.empty()) return;
    Rectangle& child = *content.front();
    if (axis == 0) return Place(child, 0, 0, Area().Width());
    // Held at the top, so that it stays where it was scrolled to.
    child.SetAnchors({child.AnchorMin().x, 1}, {child.AnchorMax().x, 1});
    child.SetPivot({child.Pivot().x, 1});
    child.SetSizeAlong(1, child.WantedAlong(1).preferred);
}

}  // namespace app
