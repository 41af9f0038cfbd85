/*
 * Places a speech bubble beside its target and puts the translated text in. SetPosition measures
 * the panel and the free part of the screen, lets Place choose side, body and arrow tip by plain
 * geometry, and then pins the panel by that tip.
 */
#include "app/onboarding/hints/BalloonHint.h"

#include "app/ui/GuiUtils.h"
#include "document/core/I18n.h"
#include "engine/canvas/Layout.h"

namespace app {

namespace {

constexpr float kGap = 16, kMargin = 8;
constexpr float kCorner = 22;  // the arrow keeps that far from the body's ends

// As near to `value` as the two allow, also when they leave no room.
float Between(float value, float low, float high) { return std::max(low, std::min(value, high)); }

}  // namespace

BalloonHint::Placement BalloonHint::Place(Vec2 size, const Rect& target, BalloonSide side, float gap,
                                          const Rect& screen) {
    // The range for the body's lower left corner, not for its middle.
    const Vec2 low(screen.x, screen.y), high = low + screen.Size() - size;
    const auto axisOf = [](BalloonSide each) {
        return each == BalloonSide::Left || each == BalloonSide::Right ? 0 : 1;
    };
    const auto isBeyond = [](BalloonSide each) { return each == BalloonSide::Above || each == BalloonSide::Right; };
    const auto cornerAt = [&](BalloonSide each) {
        const int axis = axisOf(each);
        Vec2 corner = target.Center() - size / 2.f;
        // Half of both sizes plus the gap parts the two middles. Above a target 40 high with its
        // middle at 200, a body 60 high starts at 170 + 50 + 16 = 236, which is 16 over the
        // target's top.
        corner[axis] += (isBeyond(each) ? 1 : -1) * ((target.Size()[axis] + size[axis]) / 2 + gap);
        return corner;
    };
    const auto fits = [&](BalloonSide each) {
        const int axis = axisOf(each);
        return isBeyond(each) ? cornerAt(each)[axis] <= high[axis] : cornerAt(each)[axis] >= low[axis];
    };
    // Relies on the order of the enum: ^1 gives the opposite side, ^2 and ^3 the other axis. Left
    // (2) tries Right, Above, then Below. If none fits, the preferred side stays and the body is
    // pushed onto the screen.
    const BalloonSide sides[] = {side, BalloonSide(int(side) ^ 1), BalloonSide(int(side) ^ 2),
                                 BalloonSide(int(side) ^ 3)};
    if (const auto found = std::ranges::find_if(sides, fits); found != std::end(sides)) side = *found;

    const Vec2 wanted = cornerAt(side), corner(Between(wanted.x, low.x, high.x), Between(wanted.y, low.y, high.y));
    const int axis = axisOf(side), along = 1 - axis;
    Vec2 arrow = corner;
    if (!isBeyond(side)) arrow[axis] += size[axis];
    arrow[along] = Between(target.Center()[along], corner[along] + kCorner, corner[along] + size[along] - kCorner);
    return {{corner.x, corner.y, size.x, size.y}, arrow};
}

void BalloonHint::SetContent(SceneObject& panel) { SetText(panel, "Text", I18n::Translate(text_)); }

bool BalloonHint::SetPosition(Rectangle& panel) {
    const auto target = Target();
    if (!target) return false;
    const Vec2 low = Vec2(Device::LeftOffset(), Device::BottomOffset()) + kMargin;
    const Vec2 room = GuiUtils::ScreenSize() - Vec2(Device::RightOffset(), Device::TopOffset()) - kMargin - low;
    // The panel's size is read next and has to match its text already.
    Layout::Now();
    const auto [body, tip] = Place(panel.Size(), *target, Side(), kGap, {low.x, low.y, room.x, room.y});
    // It grows out of its arrow.
    const Vec2 share = (tip - Vec2(body.x, body.y)) / body.Size();
    // With the pivot at the tip, the anchored position is the tip itself.
    panel.SetAnchors(Vec2(0), Vec2(0));
    panel.SetPivot(share);
    panel.SetAnchoredPosition(tip);
    Rectangle::Of(panel.Owner().Find("Arrow").Get())->SetAnchors(share, share);
    return true;
}

}  // namespace app
