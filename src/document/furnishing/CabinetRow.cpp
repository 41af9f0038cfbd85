#include "document/furnishing/CabinetRow.h"

#include <algorithm>

namespace document {

namespace {

constexpr float kTouching = .08f;
// An edge counts as passed only this far beyond it, either way: a trembling finger moves nothing.
constexpr float kClearly = .03f;

bool IsLevelWith(Rect a, Rect b) { return std::abs(a.Center().y - b.Center().y) < std::max(a.height, b.height) / 2; }

}  // namespace

void CabinetRow::Leave() {
    for (Cabinet& each : cabinets_) each.shift = 0, each.side = 0;
}

void CabinetRow::Follow(Rect dragged) {
    const float x = dragged.Center().x;
    std::vector<Cabinet*> passed;
    for (Cabinet& each : cabinets_) {
        const float side = float(each.side), beyondEdge = (each.home.Center().x - x) * side + each.home.width / 2;
        if (each.kind != GivesWay || !IsLevelWith(each.home, dragged)) each.shift = 0, each.side = 0;
        else if (each.side == 0 || IsBeyondGroup(each, dragged))
            each.shift = 0, each.side = x < each.home.x ? -1 : x > each.home.Right() ? 1 : 0;
        else if (beyondEdge < -kClearly) each.shift = 0;
        else if (beyondEdge > kClearly && each.shift == 0) passed.push_back(&each);
    }
    // In the order in which they were passed: each makes room for the next.
    std::ranges::sort(passed, {}, [](const Cabinet* each) { return -float(each->side) * each->home.x; });
    for (Cabinet* each : passed) each->shift = ShiftFor(*each, dragged.width);
}

// By the width of the dragged one, but not beyond the face, and never into another cabinet.
float CabinetRow::ShiftFor(const Cabinet& cabinet, float width) const {
    const Rect& home = cabinet.home;
    const float before = cabinet.side < 0 ? home.x - left_ : right_ - home.Right();
    const float behind = RoomBehind(cabinet);
    // At the end of the row it only leaves room for the dragged one.
    const float shift = float(cabinet.side) * std::min(std::max(before, 0.f), behind < width ? width - behind : width);
    const Rect there{home.x + shift + kClearly, home.y + kClearly, home.width - 2 * kClearly,
                     home.height - 2 * kClearly};
    const bool isTaken = std::ranges::any_of(cabinets_, [&](const Cabinet& other) {
        return &other != &cabinet &&
               there.Overlaps({other.home.x + other.shift, other.home.y, other.home.width, other.home.height});
    });
    return isTaken ? 0 : shift;
}

// To the end of the face or to what stays where it is. The next one that gives way makes room itself.
float CabinetRow::RoomBehind(const Cabinet& cabinet) const {
    const Rect& home = cabinet.home;
    const Cabinet* next = nullptr;
    float room = cabinet.side < 0 ? right_ - home.Right() : home.x - left_;
    for (const Cabinet& other : cabinets_) {
        const float apart = cabinet.side < 0 ? other.home.x - home.Right() : home.x - other.home.Right();
        if (&other == &cabinet || other.kind == IsFlat || apart < -kClearly || apart > room ||
            other.home.y > home.Top() - kClearly || other.home.Top() < home.y + kClearly)
            continue;
        next = &other, room = std::max(apart, 0.f);
    }
    return next && next->kind == GivesWay ? INFINITY : room;
}

std::optional<float> CabinetRow::WayOut(Rect dragged) const {
    constexpr float kTight = .002f, kNearly = .02f;
    const auto find = [&](float in, bool heedsFlat) -> std::optional<float> {
        std::vector<Rect> taken;
        for (const Cabinet& each : cabinets_)
            if (heedsFlat || each.kind != IsFlat)
                taken.push_back({each.home.x + each.shift + in, each.home.y + in, each.home.width - 2 * in,
                                 each.home.height - 2 * in});
        const auto isFree = [&](float way) {
            const Rect there{dragged.x + way, dragged.y, dragged.width, dragged.height};
            return std::ranges::none_of(taken, [&](const Rect& each) { return each.Overlaps(there); });
        };
        if (isFree(0)) return 0;
        std::optional<float> best;
        for (const Rect& each : taken)
            for (const float way : {each.Right() + in - dragged.x, each.x - in - dragged.Right()})
                if (std::abs(way) < std::abs(best.value_or(INFINITY)) && dragged.x + way > left_ - in &&
                    dragged.Right() + way < right_ + in && isFree(way))
                    best = way;
        return best;
    };
    for (const bool heedsFlat : {true, false})
        for (const float in : {kTight, kNearly})
            if (const auto way = find(in, heedsFlat)) return way;
    return {};
}

bool CabinetRow::IsBeyondGroup(const Cabinet& cabinet, Rect dragged) const {
    const float way = -float(cabinet.side);
    const Cabinet* last = &cabinet;
    for (bool hasGrown = true; hasGrown;) {
        const auto next = std::ranges::find_if(cabinets_, [&](const Cabinet& other) {
            const float apart = (other.home.Center().x - last->home.Center().x) * way;
            return other.kind == GivesWay && apart > 0 && IsLevelWith(other.home, dragged) &&
                   std::abs(apart - (other.home.width + last->home.width) / 2) < kTouching;
        });
        if ((hasGrown = next != cabinets_.end())) last = &*next;
    }
    // There the dragged one stands beside the last, or nearly: its magnet finds them at home.
    return (dragged.Center().x - last->home.Center().x) * way > (last->home.width + dragged.width) / 2 - 2 * kClearly;
}

}  // namespace document
