#include "document/furnishing/FreePlace.h"

#include <algorithm>

#include "document/catalog/FurnitureInfo.h"
#include "document/furnishing/LevelFurniture.h"

namespace document {

namespace {

using Stretch = FurnitureArea::Stretch;
constexpr float kSillHeight = .8f, kTouchingRanges = .1f;

// The first whole step that lies beyond the distance.
float StepBeyond(float distance) { return (std::floor(distance / FreePlace::Step) + 1) * FreePlace::Step; }

// A bound is a slab: its thinnest side says how it lies.
bool LiesAcross(const FurnitureArea& bound, const std::vector<Vec3>& directions) {
    const bool isFlat = bound.size.y < std::min(bound.size.x, bound.size.z);
    const Vec3 normal = isFlat ? kUp : TurnAbout(kUp, bound.rotation) * kForward;
    return std::ranges::any_of(directions, [&](Vec3 each) { return std::abs(glm::dot(each, normal)) > .017f; });
}

// How far the box has to go that way. Each obstacle is asked once, however many steps that is.
std::optional<float> WayOut(const FurnitureArea& box, Vec3 direction, const FreePlace::Areas& obstacles,
                            const FreePlace::Areas& bounds) {
    std::vector<Stretch> blocked;
    for (const FurnitureArea& each : obstacles)
        if (const auto stretch = each.Blocks(box, direction); stretch && stretch->to > 0) blocked.push_back(*stretch);
    std::ranges::sort(blocked, {}, &Stretch::from);
    float way = FreePlace::Step;
    for (const Stretch& each : blocked)
        if (each.from < way && way < each.to) way = StepBeyond(each.to);
    for (const FurnitureArea& each : bounds)
        if (const auto stretch = each.Blocks(box, direction);
            stretch && stretch->from < way && stretch->to > FreePlace::Step)
            return {};
    return std::isfinite(way) ? std::optional(way) : std::nullopt;
}

bool StandsInRow(const Furniture& furniture) {
    const FurnitureInfo* item = CatalogItemOf(furniture);
    return item && item->IsSwappableFurniture() && item->IsFloorFurniture();
}

}  // namespace

bool FreePlace::Find(FurnitureArea& box, const std::vector<Vec3>& directions, const Areas& obstacles,
                     const Areas& bounds) {
    if (std::ranges::none_of(obstacles, [&](const FurnitureArea& each) { return each.IntersectsWith(box); }))
        return true;
    Areas across;
    for (const FurnitureArea& each : bounds)
        if (LiesAcross(each, directions)) across.push_back(each);
    std::optional<Vec3> best;
    for (const Vec3 direction : directions) {
        if (glm::length(direction) < 1e-4f) continue;
        const auto way = WayOut(box, direction, obstacles, across);
        if (way && (!best || *way < glm::length(*best) - Step / 2)) best = direction * *way;
    }
    if (best) box.position += *best;
    return best.has_value();
}

Point FreePlace::StartOnWall(const Furniture& furniture, const WallSide& side, Point wanted) {
    const FurnitureInfo* item = CatalogItemOf(furniture);
    const float height = furniture.Height() * furniture.Scale().y;
    const float aboveFoot = item && item->IsGap() ? height / 2 : 0;  // a gap's place is its middle
    if (item && item->IsFloorFurniture()) return {wanted.X, aboveFoot};
    const bool isOpening = dynamic_cast<const Opening*>(&furniture);
    if (!isOpening && std::abs(wanted.Y) >= 1e-4f) return wanted;
    const float halfway = side.Height() / 2 + (side.Plinth() ? side.Plinth()->Height() : 0);
    const float foot = isOpening ? kSillHeight : item && item->IsWallCabinet() ? WallCabinetHeight : halfway;
    return {wanted.X, std::min(foot, std::max(0.f, side.Height() - height)) + aboveFoot};
}

void FreePlace::PutBesideRow(Furniture& cabinet, const WallSide& side) {
    if (!StandsInRow(cabinet) || !CatalogItemOf(cabinet)->IsWallFurniture()) return;
    std::vector<Range> taken;
    for (const Furniture* each : side.Furniture()) {
        if (each == &cabinet || !StandsInRow(*each)) continue;
        Range range{each->Position().X - each->Width() / 2, each->Position().X + each->Width() / 2};
        for (const Range other : taken) {
            if (range.start > other.start && range.start < other.end) range.start = other.end;
            if (range.end > other.start && range.end < other.end) range.end = other.start;
        }
        taken.push_back(range);
    }
    if (taken.empty()) return;

    const float half = side.Length() / 2;
    std::optional<float> left, right;  // where the nearest gap on each side of the middle begins
    for (const Range each : FreeRanges(CombineRanges(std::move(taken)), {-half, half}, cabinet.Width())) {
        if (each.start > 0 && !right) right = each.start;
        if (each.end < 0) left = each.end;
    }
    if (!left || !right) return;
    const float x = -*left > *right ? *right + cabinet.Width() / 2 : *left - cabinet.Width() / 2;
    cabinet.SetPosition({x, cabinet.Position().Y});
}

std::vector<FreePlace::Range> FreePlace::CombineRanges(std::vector<Range> ranges) {
    std::ranges::stable_sort(ranges, {}, &Range::start);
    const auto combineOne = [&] {
        for (auto one = ranges.begin(); one != ranges.end(); ++one)
            for (auto other = ranges.begin(); other != ranges.end(); ++other) {
                if (one == other) continue;
                if (std::abs(one->end - other->start) < kTouchingRanges) {
                    one->end = other->end;
                    ranges.erase(other);
                    return true;
                }
                if (one->start >= other->start && one->end <= other->end) {
                    ranges.erase(one);
                    return true;
                }
            }
        return false;
    };
    while (combineOne()) {
    }
    return ranges;
}

std::vector<FreePlace::Range> FreePlace::FreeRanges(const std::vector<Range>& taken, Range whole, float width) {
    std::vector<Range> free;
    float from = whole.start;
    const auto add = [&](float to) {
        if (to - from >= width) free.push_back({from, to});
    };
    for (const Range each : taken) add(each.start), from = std::max(from, each.end);
    add(whole.end);
    return free;
}

}  // namespace document
