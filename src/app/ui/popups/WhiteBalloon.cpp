/*
 * Places a balloon beside its target and turns a small square into its arrow. Created sets up the
 * anchors and the arrow once; Place runs at each late step and works out the position from the
 * current sizes, so it needs no notice of changes.
 */
#include "app/ui/popups/WhiteBalloon.h"

#include <algorithm>

#include "app/ui/GuiUtils.h"
#include "engine/canvas/Layout.h"

namespace app {

namespace {

constexpr float kMargin = 8, kGap = 14, kArrow = 16, kRadius = 14;

}  // namespace

void WhiteBalloon::Created() {
    Rectangle& area = *Rectangle::Of(&Owner());
    area.SetAnchors({0, 0}, {0, 0});
    area.SetPivot({.5f, .5f});
    Owner().GetOrAdd<Image>()->SetCornerRadius(kRadius);
    arrow_ = Rectangle::Create("Arrow", &Owner());
    arrow_->SetSize(Vec2(kArrow));
    SceneObject& arrow = arrow_->Owner();
    arrow.SetLocalEuler({0, 0, 45});
    arrow.SetAsFirstSibling();
    arrow.Add<LayoutElement>()->SetIgnored(true);
    arrow.Add<Image>()->SetColor(Owner().Get<Image>()->GetColor());
}

void WhiteBalloon::Place() {
    Layout::Now();
    Rectangle& area = *Rectangle::Of(&Owner());
    const Vec2 screen = GuiUtils::ScreenSize(), half = area.Size() / 2.f;
    // Where its middle may be.
    const Vec2 low = Vec2(Device::LeftOffset(), Device::BottomOffset()) + half + kMargin,
               high = glm::max(low, screen - Vec2(Device::RightOffset(), Device::TopOffset()) - half - kMargin);
    Vec2 center = glm::clamp(Vec2(screen.x / 2, float(GuiUtils::BottomMenuHeight()) + half.y), low, high);
    bool points = false;
    if (target_) {
        // From pixels with y down to interface units with y up: for a height of 1000 and a scale
        // of 2, y 200 becomes 400.
        const Vec2 aim = Vec2(target_->Center().x, float(Device::Height()) - target_->Center().y) / Device::DpiScale();
        const Vec2 reach = target_->Size() / 2.f / Device::DpiScale() + kGap + half;
        // Tried in this order: below, above, right, left. The first with room wins.
        for (const Vec2 side : {Vec2(0, -1), Vec2(0, 1), Vec2(1, 0), Vec2(-1, 0)}) {
            const Vec2 wish = aim + side * reach, possible = glm::clamp(wish, low, high);
            // Being pushed along the target's edge is fine; being pushed back toward the target
            // means that this side lacks room.
            if (std::abs(glm::dot(possible - wish, side)) > .5f) continue;
            const int axis = side.x != 0 ? 0 : 1;
            // Keeps the arrow off the round corners: a half width of 100 lets it move 70 either
            // way.
            const Vec2 straight = glm::max(half - kRadius - kArrow, Vec2(0));
            Vec2 tip = glm::clamp(aim - possible, -straight, straight);
            // On the edge that faces the target: a balloon below it has its arrow at the top, at
            // +half.y.
            tip[axis] = -side[axis] * half[axis];
            arrow_->SetAnchoredPosition(tip);
            center = possible, points = true;
            break;
        }
    }
    arrow_->Owner().SetActive(points);
    area.SetAnchoredPosition(center);
}

}  // namespace app
