/*
 * Searches for free places around a starting one by sliding a box in steps and asking each
 * obstacle which stretch of a row it blocks. Find goes through the rows across a surface,
 * FreeInRow clears one of them, and FindClosingUp runs Find in both directions to add places that
 * touch an obstacle. The rest chooses where on a wall to start, and moves a cabinet beside a row
 * by means of sorted ranges along the face, with zero in its middle.
 */
#include "document/furnishing/FreePlace.h"

#include <algorithm>

#include "document/catalog/FurnitureDimensions.h"
#include "document/furnishing/LevelFurniture.h"

namespace document {

namespace {

using Stretch = FurnitureArea::Stretch;
constexpr float kSillHeight = .8f, kTouchingRanges = .1f;

// There and back, the further the less exactly: a wall may have been drawn kilometres away.
std::vector<float> StepsWithin(float length) {
    // Up to 7.5 m the step stays at 0.15 m; beyond, it is 2% of the way, so a long wall takes few
    // steps. Zero is in the list even when the length is below one step.
    constexpr float kShare = .02f;
    std::vector<float> ways{0};
    for (float way = FreePlace::Step; way <= length; way += std::max(FreePlace::Step, way * kShare))
        ways.insert(ways.end(), {way, -way});
    return ways;
}

// How far the box can go along its row, there and back. Each obstacle is asked once, however many steps that is.
std::vector<float> FreeInRow(const FurnitureArea& box, const FreePlace::Field& field,
                             const FreePlace::Areas& obstacles) {
    std::vector<Stretch> blocked;
    for (const FurnitureArea& each : obstacles)
        if (const auto stretch = each.Blocks(box, field.along)) blocked.push_back(*stretch);
    std::vector<float> ways = StepsWithin(field.length);
    for (const Stretch& each : blocked)
        for (const float end : {each.from, each.to})
            if (field.closesUp && std::abs(end) <= field.length) ways.push_back(end);
    // A gap may be just wide enough, where rounding mustn't decide.
    constexpr float kRounding = 1e-4f;
    // The stretch counts as 0.1 mm shorter at both ends, so its own ends survive: with 0.4 to 1.2
    // blocked, 0.45 goes and 1.2 stays.
    std::erase_if(ways, [&](float way) {
        return std::ranges::any_of(
            blocked, [&](const Stretch& each) { return each.from + kRounding < way && way < each.to - kRounding; });
    });
    return ways;
}

// True implies that the catalog has the item; PutBesideRow relies on this when it uses
// CatalogItemOf without a check.
bool StandsInRow(const Furniture& furniture) {
    const FurnitureInfo* item = CatalogItemOf(furniture);
    return item && item->IsSwappableFurniture() && item->IsFloorFurniture();
}

}  // namespace

std::vector<Vec3> FreePlace::Find(const FurnitureArea& box, const Field& field, const Areas& obstacles) {
    std::vector<Vec3> places;
    for (const float row : StepsWithin(field.breadth)) {
        const Vec3 toRow = field.across * row;
        FurnitureArea moved = box;
        moved.position += toRow;
        for (const float way : FreeInRow(moved, field, obstacles)) places.push_back(toRow + field.along * way);
    }
    // Rounded to 0.1 mm, equally long ways compare as equal, and the stable sort leaves them in
    // the order of the loops: row zero first, and 0.15 before -0.15.
    std::ranges::stable_sort(places, {}, [](Vec3 way) { return std::round(glm::length(way) * 1e4f); });
    return places;
}

std::vector<Vec3> FreePlace::FindClosingUp(const FurnitureArea& box, Field field, const Areas& obstacles) {
    field.closesUp = true;
    std::vector<Vec3> ways = Find(box, field, obstacles);
    std::swap(field.along, field.across);
    std::swap(field.length, field.breadth);
    // Find closes up along the first direction alone, hence a second run with the two swapped. A
    // place that both runs find is in the result twice.
    std::ranges::copy(Find(box, field, obstacles), std::back_inserter(ways));
    std::ranges::stable_sort(ways, {}, [](Vec3 way) { return glm::length(way); });
    return ways;
}

std::optional<float> FreePlace::UsualHeight(const FurnitureInfo& kind) {
    if (kind.IsFloorFurniture()) return 0;
    // A towel rail may be a radiator, too.
    constexpr std::pair<std::string_view, float> kHeights[] = {{"WallCabinet", WallCabinetHeight},
                                                               {"CookerHood", 1.55f},
                                                               {"Toilet", .05f},
                                                               {"TowelRail", .6f},
                                                               {"Radiator", .1f},
                                                               {"WallOutlet", .3f},
                                                               {"WallSwitch", 1.f}};
    for (const auto& [tag, height] : kHeights)
        if (std::ranges::count(kind.Tags(), tag) > 0) return height;
    return {};
}

Point FreePlace::StartOnWall(const Furniture& furniture, const WallSide& side, Point wanted) {
    const FurnitureInfo* item = CatalogItemOf(furniture);
    const float height = furniture.Height() * furniture.Scale().y;
    const float aboveFoot = item && item->IsGap() ? height / 2 : 0;  // a gap's place is its middle
    if (item && item->IsFloorFurniture()) return {wanted.X, aboveFoot};
    const bool isOpening = dynamic_cast<const Opening*>(&furniture);
    // A height of about zero counts as not given. An opening goes to the height of a sill whatever
    // was wanted.
    if (!isOpening && std::abs(wanted.Y) >= 1e-4f) return wanted;
    const float halfway = side.Height() / 2 + (side.Plinth() ? side.Plinth()->Height() : 0);
    const float foot = isOpening ? kSillHeight : item ? UsualHeight(*item).value_or(halfway) : halfway;
    // On a face 2.5 m high, something 1.4 m high has its foot at 1.1 at most, even if it belongs
    // at 1.35. What is higher than the face starts from the floor.
    return {wanted.X, std::min(foot, std::max(0.f, side.Height() - height)) + aboveFoot};
}

void FreePlace::PutBesideRow(Furniture& cabinet, const WallSide& side) {
    if (!StandsInRow(cabinet) || !CatalogItemOf(cabinet)->IsWallFurniture()) return;
    std::vector<Range> taken;
    for (const Furniture* each : side.Furniture()) {
        if (each == &cabinet || !StandsInRow(*each)) continue;
        const float x = each->Position().X, reach = FurnitureDimensions::SizeOf(*each).x / 2;
        Range range{x - reach, x + reach};
        for (const Range other : taken) {
            // CombineRanges doesn't join ranges that partly overlap by more than 10 cm, so the
            // later one is cut back until they touch: after 0 to 0.6, a range from 0.4 to 1.1
            // becomes 0.6 to 1.1.
            if (range.start > other.start && range.start < other.end) range.start = other.end;
            if (range.end > other.start && range.end < other.end) range.end = other.start;
        }
        taken.push_back(range);
    }
    if (taken.empty()) return;

    const float half = side.Length() / 2, width = FurnitureDimensions::SizeOf(cabinet).x;
    std::optional<float> left, right;  // where the nearest gap on each side of the middle begins
    for (const Range each : FreeRanges(CombineRanges(std::move(taken)), {-half, half}, width)) {
        // The gaps come from left to right, so the first one right of the middle and the last one
        // left of it are the nearest. A gap that contains the middle counts for neither.
        if (each.start > 0 && !right) right = each.start;
        if (each.end < 0) left = each.end;
    }
    if (!left || !right) return;
    // With a row from -1 to 0.8 and a width of 0.6, the right end is nearer and the cabinet's
    // middle goes to 1.1. At equal distances it goes left.
    const float x = -*left > *right ? *right + width / 2 : *left - width / 2;
    cabinet.SetPosition({x, cabinet.Position().Y});
}

std::vector<FreePlace::Range> FreePlace::CombineRanges(std::vector<Range> ranges) {
    std::ranges::stable_sort(ranges, {}, &Range::start);
    // Changes one pair and starts over, because erase() invalidates the iterators of both loops.
    // Each success makes the list shorter by one, so the repetition ends.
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
    // Each gap runs from the furthest end so far to the next start, which is why the ranges must
    // be sorted. With -1 to 0.8 taken of -2 to 2 and a width of 0.6, this leaves -2 to -1 and 0.8
    // to 2.
    for (const Range each : taken) add(each.start), from = std::max(from, each.end);
    add(whole.end);
    return free;
}

}  // namespace document
