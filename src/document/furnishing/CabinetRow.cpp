#include "document/furnishing/CabinetRow.h"

#include <algorithm>
#include <numeric>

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
    const auto find = [&](float in) -> std::optional<float> {
        std::vector<Rect> taken;
        for (const Cabinet& each : cabinets_)
            if (each.kind != IsFlat)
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
    for (const float in : {kTight, kNearly})
        if (const auto way = find(in)) return way;
    return {};
}

std::optional<float> CabinetRow::MakeRoomFor(Rect added) {
    std::optional<std::vector<float>> best;
    const auto effort = [](const std::vector<float>& ways) {
        return std::accumulate(ways.begin(), ways.end(), 0.f, [](float sum, float way) { return sum + std::abs(way); });
    };
    for (const float side : {1.f, -1.f})
        if (auto ways = PushedBy(added, side); ways && (!best || effort(*ways) < effort(*best))) best = std::move(ways);
    if (!best) return {};
    for (size_t i = 0; i < cabinets_.size(); i++) cabinets_[i].shift = (*best)[i + 1];
    return best->front();
}

std::optional<std::vector<float>> CabinetRow::PushedBy(Rect added, float side) const {
    constexpr float kTight = .002f;
    // Along that side each has a start and an end.
    const auto startOf = [&](const Rect& each) { return side * each.Center().x - each.width / 2; };
    const auto areLevel = [](const Rect& a, const Rect& b) { return a.y < b.Top() - kTight && b.y < a.Top() - kTight; };
    std::vector<size_t> ahead;
    float start = std::max(startOf(added), side > 0 ? left_ : -right_);
    for (size_t i = 0; i < cabinets_.size(); i++) {
        const Rect& home = cabinets_[i].home;
        if (cabinets_[i].kind == IsFlat || !areLevel(home, added)) continue;
        if (startOf(home) + home.width / 2 > startOf(added) + added.width / 2) ahead.push_back(i);
        else start = std::max(start, startOf(home) + home.width);
    }
    std::ranges::sort(ahead, {}, [&](size_t i) { return startOf(cabinets_[i].home); });
    std::vector<float> ways(cabinets_.size() + 1);
    ways[0] = side * (start - startOf(added));
    float end = start + added.width;
    for (const size_t i : ahead) {
        const Cabinet& each = cabinets_[i];
        const float push = end - startOf(each.home);
        if (push < kTight) break;
        if (each.kind != GivesWay) return {};
        ways[i + 1] = side * push, end += each.home.width;
    }
    if (end > (side > 0 ? right_ : -left_) + kTight) return {};
    // A high one doesn't come below wall cabinets.
    for (const size_t i : ahead) {
        const Rect& home = cabinets_[i].home;
        const Rect there{home.x + ways[i + 1] + kTight, home.y + kTight, home.width - 2 * kTight,
                         home.height - 2 * kTight};
        const auto isIn = [&](const Cabinet& other) { return other.kind == Stays && there.Overlaps(other.home); };
        if (ways[i + 1] != 0 && std::ranges::any_of(cabinets_, isIn)) return {};
    }
    return ways;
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
