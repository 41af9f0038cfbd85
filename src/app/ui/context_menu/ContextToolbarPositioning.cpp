/*
 * Works out rectangles for the parts of the menu from the object's rectangle, the screen size and
 * the device's edge offsets, and holds no state, so a result lasts only as long as the screen
 * stays as it is. For a small object, RingRect gives the ring that IsEllipse tests and that the
 * ellipse, corner and row functions build on. For a large or low one, a bar is placed first and
 * its rectangle leads to the row beside it. KeepClear can then move a wanted place off the object
 * and off other rectangles. Offsets named y up are turned over before they enter a rectangle.
 */
#include "app/ui/context_menu/ContextToolbarPositioning.h"

#include <algorithm>
#include <optional>

#include "app/ui/GuiUtils.h"

namespace app::ContextToolbarPositioning {

namespace {

constexpr float kRing = 56;   // what the ring needs around its object
constexpr float kLeast = 50;  // of the ring's sides
constexpr float kGap = 8;     // to whatever is avoided

Vec2 Screen() { return GuiUtils::ScreenSize(); }
float Below(const Rect& area) { return area.y + area.height; }
Rect Around(Vec2 center, Vec2 size) { return {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y}; }
bool IsTop(VerticalAlign align) { return align == VerticalAlign::Top || align == VerticalAlign::OuterTop; }
bool IsBottom(VerticalAlign align) { return align == VerticalAlign::Bottom || align == VerticalAlign::OuterBottom; }

// How far a ring would reach beyond the screen: to the left and up, to the right and down.
Vec2 LackBefore(const Rect& object) {
    // An object at x = 20 with no left offset lacks 36 units; at x = 100 the difference is
    // negative and counts as 0.
    return glm::max(Vec2(0), Vec2(kRing - object.x + float(Device::LeftOffset()), kRing - object.y));
}
Vec2 LackBehind(const Rect& object) {
    // On a screen 1000 wide without an offset, an object ending at 970 lacks 970 + 56 - 1000 = 26
    // units.
    return glm::max(Vec2(0), Vec2(object.Right() + float(Device::RightOffset()), Below(object)) + kRing - Screen());
}

// The button's upper right corner as seen from the ring's lower left one, y up.
Vec2 AtLeftCorner(VerticalAlign vAlign, const Rect& ring, bool captions) {
    const bool isMiddle = vAlign == VerticalAlign::Middle;
    Vec2 place = Vec2(0, ButtonSize / 2) + ButtonPadding;
    float rank = 0;
    // The rank counts how many gaps the button is lifted by in a column: bottom 1, middle 2, top
    // 3. Captions thus spread the buttons without changing their order.
    if (IsTop(vAlign)) place += Vec2(-20, 55), rank = 3;
    else if (isMiddle) place += Vec2(-10, captions ? -4 : 0), rank = 2;
    else if (IsBottom(vAlign)) place += Vec2(50, -30), rank = 1;

    const float leftRoom = place.x + ring.Center().x - float(Device::LeftOffset()) - ButtonSize;
    // This depends on the ring alone, so the buttons at this corner are lifted by the same amount.
    // On a screen 800 high, a ring 100 high with its centre at 700 gives -50, and each goes up 50.
    // The room on the left differs from button to button.
    const float bottomRoom = Screen().y - ring.height - ring.Center().y - 50 - float(Device::BottomOffset());
    if (bottomRoom < 0) place.y -= bottomRoom;
    if (bottomRoom < 0 && leftRoom > 0) place.x = -10;
    else if (leftRoom < 0) place.x -= leftRoom;
    else return place;
    // They have become a column, and need more room between them.
    const float gap = captions ? 10 : 0;
    // With captions, Bottom rises by 10, Middle by 20 + 23 = 43 and Top by 30 + 20 = 50. Without
    // them only Middle (13) and Top (10) move.
    place.y += gap * rank + (isMiddle ? gap + 13 : vAlign == VerticalAlign::Top ? gap + 10 : 0);
    return place;
}

// The button's lower left corner as seen from the ring's upper right one, y up.
Vec2 AtRightCorner(VerticalAlign vAlign, const Rect& ring, bool captions) {
    const bool isMiddle = vAlign == VerticalAlign::Middle;
    Vec2 place = Vec2(0, -ButtonSize / 2) - ButtonPadding;
    if (IsTop(vAlign)) place += Vec2(-40, 30);
    else if (isMiddle) place += Vec2(10, captions ? 4 : 0);
    else if (IsBottom(vAlign)) place += Vec2(20, -55);

    // Positive when the button's right edge would pass the usable screen; the button is then moved
    // left by just that much.
    const float beyond = place.x + ring.Right() + float(Device::RightOffset()) + ButtonSize - Screen().x;
    const float topRoom = ring.Center().y - float(Device::TopOffset()) - 50;
    // A negative room lowers the button, since y points up here.
    if (topRoom < 0) place.y += topRoom;
    if (topRoom < 0 && beyond < 0) place.x = 10;
    else if (beyond > 0) place.x -= beyond;
    else return place;
    if (isMiddle) place.y -= 15;
    return place;
}

// Only beside the edges of what is in the way can a nearest place lie.
std::optional<Rect> NearestFree(const Rect& wanted, const std::vector<Rect>& taken) {
    const Rect safe = SafeScreen();
    // Each area adds two coordinates per axis, one on either side of it, so n areas give (2n + 1)
    // squared candidates, 9 for a single one. The wanted place comes first and wins if it is free.
    std::vector<float> xs{wanted.x}, ys{wanted.y};
    for (const Rect& area : taken) {
        xs.insert(xs.end(), {area.x - kGap - wanted.width, area.Right() + kGap});
        ys.insert(ys.end(), {area.y - kGap - wanted.height, Below(area) + kGap});
    }
    // The margin shrinks to half the room when there is little, so that the limits never cross.
    // With a room of 10 both limits are from + 5; with -20, for something too wide, both are from
    // - 10. Either way it ends up centred.
    const auto within = [](float value, float from, float room) {
        const float margin = std::min(kGap, room / 2);
        return std::max(from + margin, std::min(value, from + room - margin));
    };
    std::optional<Rect> best;
    const auto way = [&](const Rect& place) { return glm::distance(place.Center(), wanted.Center()); };
    for (const float x : xs)
        for (const float y : ys) {
            const Rect place{within(x, safe.x, safe.width - wanted.width),
                             within(y, safe.y, safe.height - wanted.height), wanted.width, wanted.height};
            // The cheap distance test goes first, and equal distances keep the earlier candidate.
            // Overlap is tested after the shift onto the screen, because that shift can push a
            // place back over an area. Without any areas there is always a result.
            if (best && way(*best) <= way(place)) continue;
            if (std::ranges::none_of(taken, [&](const Rect& area) { return area.Overlaps(place); })) best = place;
        }
    return best;
}

}  // namespace

Rect SafeScreen() {
    const Vec2 first(Device::LeftOffset(), Device::TopOffset());
    const Vec2 size = Screen() - first - Vec2(Device::RightOffset(), Device::BottomOffset());
    return {first.x, first.y, size.x, size.y};
}

// ---- The ring ----

bool NeedsBar(const Rect& object) {
    // Both sides over 350 are too much, or one over 450: 400 x 300 keeps the ring, 400 x 360 does
    // not. The last test is met when the object's bottom is lower than 6 units above the screen's
    // end.
    return std::max(object.width, object.height) > 450 || std::min(object.width, object.height) > 350 ||
           LackBehind(object).y > 50;
}

Rect RingRect(const Rect& object) {
    const Vec2 before = LackBefore(object), behind = LackBehind(object);
    // Shifting the centre by half the difference while shrinking by the sum cuts off just the
    // sides that lack room. An object from 20 to 220 that lacks 36 on the left becomes 164 wide
    // around 138, thus 56 to 220. The minimum size grows evenly around that centre.
    return Around(object.Center() + (before - behind) / 2.f, glm::max(Vec2(kLeast), object.Size() - before - behind));
}

bool IsEllipse(Vec2 ringSize) {
    const float longer = std::max(ringSize.x, ringSize.y), shorter = std::min(ringSize.x, ringSize.y);
    // The last test allows a longer side of about 78.5: 50 x 78 passes with a ratio of 1.56. The
    // division needs a shorter side above 0, which RingRect's minimum ensures.
    return shorter / 2 <= 50 && longer / shorter < 1.6f && longer * .8660254f <= 68;
}

// Multiplies by the whole ring size, not half of it, so the buttons stand outside the ring: at 30
// degrees a 60 x 60 ring gives about (52, 30), while its edge is 30 from the middle.
Vec2 GetEllipsePosition(HorizontalAlign align, VerticalAlign vAlign, Vec2 ringSize) {
    // Degrees, by vAlign.
    constexpr float kLeft[] = {0, 90, 150, 210, 270, 330}, kRight[] = {0, 150, 90, 30, 330, 270};
    // The enum's numeric value picks the angle, so the tables must follow the order of
    // VerticalAlign.
    const float angle = glm::radians(align == HorizontalAlign::Left    ? kLeft[int(vAlign)]
                                     : align == HorizontalAlign::Right ? kRight[int(vAlign)]
                                                                       : 0);
    return ringSize * Vec2(std::cos(angle), std::sin(angle));
}

Rect PositionToEllipse(HorizontalAlign align, VerticalAlign vAlign, const Rect& ring, Vec2 button) {
    return Around(ring.Center() + GetEllipsePosition(align, vAlign, ring.Size()) * Vec2(1, -1), button);
}

Rect PositionToCorners(HorizontalAlign align, VerticalAlign vAlign, const Rect& ring, Vec2 button, bool captions) {
    if (align == HorizontalAlign::Left) {
        // For a ring at (100, 100) of 60 x 60 with room around it, Bottom gives (55, -5). A 40 x
        // 40 button then lies at x = 100 + 55 - 40 = 115 and y = 160 + 5 = 165.
        const Vec2 place = AtLeftCorner(vAlign, ring, captions);
        return {ring.x + place.x - button.x, Below(ring) - place.y, button.x, button.y};
    }
    if (align != HorizontalAlign::Right) return Around(ring.Center(), button);
    const Vec2 place = AtRightCorner(vAlign, ring, captions);
    return {ring.Right() + place.x, ring.y - place.y - button.y, button.x, button.y};
}

// ---- The bar ----

Rect PositionHorizontally(Vec2 bar, const Rect& object, bool prefersBelow, bool isClose) {
    const float nearer = isClose ? 25 : 0, middle = Screen().y / 2 + 25;
    const bool isAbove = prefersBelow ? Below(object) > Screen().y - 70 : object.y >= 74;
    // This is the bar's edge that faces the object: its lower one above, its upper one below.
    // Hence the bar's height is subtracted at the end only when it is above.
    float y = isAbove ? object.y - 34 + nearer : Below(object) + 25 - nearer;
    // What fills the screen has its bar in the middle.
    if (isAbove && y < 0) y = middle;
    if (!isAbove && y + 25 > Screen().y) y = middle - nearer;
    const float reach = std::max(object.width, bar.x) / 2 + nearer;
    // The right limit is applied last and wins when reach exceeds half the screen. std::clamp
    // would not allow such crossed limits.
    const float x = std::min(std::max(object.Center().x, reach), Screen().x - reach);
    return {x - bar.x / 2, isAbove ? y - bar.y : y, bar.x, bar.y};
}

Rect PositionVertically(Vec2 bar, const Rect& object, bool toTheRight, bool captions) {
    const bool isRight = toTheRight ? object.Right() <= Screen().x - 60 : object.x < 70;
    // On the left, the bar's right edge stays at 50 or more, even if that brings it closer to the
    // object than 30 units.
    const float x = isRight ? object.Right() + 30 : std::max(50.f, object.x - 30) - bar.x;
    const float margin = captions ? 60 : 40;
    // A bar too tall for the safe screen is centred below the top offset. Others follow the
    // object's middle, but keep 15 units above and 60 below with captions, or 10 and 40 without.
    const float y = bar.y >= SafeScreen().height
                        ? (Screen().y + float(Device::TopOffset()) - bar.y) / 2
                        : std::min(std::max(object.Center().y - bar.y / 2, margin / 4), Screen().y - margin - bar.y);
    return {x, y, bar.x, bar.y};
}

// ---- The row ----

Rect PositionRowAtRing(Vec2 row, const Rect& ring, bool captions) {
    const Rect safe = SafeScreen();
    const float gap = captions ? 70 : 60;
    // A row wider than the safe screen must not reach std::clamp, whose lower limit would then
    // exceed the upper one; it is centred and overhangs on both sides.
    const float x = row.x > safe.width ? (Screen().x - row.x) / 2
                                       : std::clamp(ring.Center().x - row.x / 2, safe.x, safe.Right() - row.x);
    if (Below(ring) + gap + row.y < Below(safe)) return {x, Below(ring) + gap, row.x, row.y};
    if (ring.y - gap - row.y > safe.y) return {x, ring.y - gap - row.y, row.x, row.y};
    return PositionRowAtScreenBottom(row);
}

Rect PositionRowAtBar(Vec2 row, const Rect& bar, bool isBarAbove) {
    const Rect safe = SafeScreen();
    const Rect beside{bar.Center().x - row.x / 2,
                      isBarAbove ? bar.y - HorToolbarPadding - row.y : Below(bar) + HorToolbarPadding, row.x, row.y};
    // Without room beyond the bar, the row goes to the opposite end of the screen, away from the
    // bar.
    if (isBarAbove) return beside.y > safe.y ? beside : PositionRowAtScreenBottom(row);
    return Below(beside) < Below(safe) ? beside : Rect{(Screen().x - row.x) / 2, safe.y, row.x, row.y};
}

Rect PositionRowAtScreenBottom(Vec2 row) {
    return {(Screen().x - row.x) / 2, Below(SafeScreen()) - 12 - row.y, row.x, row.y};
}

Rect KeepClear(const Rect& wanted, const Rect& object, const std::vector<Rect>& taken) {
    std::vector<Rect> all = taken;
    all.push_back(object);
    if (const auto place = NearestFree(wanted, all)) return *place;
    // The second search gives up only the object. The last one has nothing to avoid, so it always
    // finds a place and can be dereferenced: the wanted one, moved onto the safe screen.
    return NearestFree(wanted, taken).value_or(*NearestFree(wanted, {}));
}

}  // namespace app::ContextToolbarPositioning
