/*
 * Carries the partitions inside a room along when the room as a whole has been shifted. The
 * constructor finds the shifts of each room from its walls' former ends and gathers its inner
 * walls into connected groups. Slide then asks Moves for the new place of each end, drops the
 * groups that would turn a wall outside the groups, and only then moves anything.
 */
#include "app/editor/plan2d/InnerWalls.h"

#include <algorithm>

#include "document/core/VectorUtils.h"

namespace app {

namespace {

constexpr float kSame = 1e-3f;  // metres

}  // namespace

InnerWalls::InnerWalls(LevelController& level, const std::vector<WallEnds>& changed)
    : level_(level), changed_(changed) {
    for (const Room* room : level.GetLevel().Rooms())
        if (const auto& known = level.Plan().Of(*room); !known.innerFaces.empty()) AddGroups(known);
}

// Each way in which all walls of the room have moved alike, but for those that run so.
std::vector<Vec2> InnerWalls::ShiftsOf(const LevelPlan::RoomWalls& room) {
    const auto& walls = room.shape.walls;
    if (walls.empty()) return {};
    Vec2 along(1, 0);
    // One wall along the axes is enough to use them; otherwise the longest wall sets the
    // direction.
    if (std::ranges::none_of(walls, [](const auto& wall) { return IsOrthogonal(*wall); }))
        along = (*std::ranges::max_element(walls, {}, [](const auto& wall) { return wall->Length(); }))->Vector();
    std::vector<Vec2> shifts;
    for (const Vec2 axis : {along, Vec2(-along.y, along.x)}) {
        std::vector<float> ways;
        for (size_t i = 0; i < walls.size(); i++) {
            // A wall that runs along the axis says nothing about a shift that way, as its ends
            // also move when a neighbour does.
            if (std::abs(glm::dot(walls[i]->End() - walls[i]->Start(), Vec2(-axis.y, axis.x))) < kSame) continue;
            ways.push_back(glm::dot(walls[i]->Start() - room.wallEnds[2 * i], axis));
            ways.push_back(glm::dot(walls[i]->End() - room.wallEnds[2 * i + 1], axis));
        }
        const auto isSame = [&](float way) { return std::abs(way - ways[0]) < kSame; };
        // If the left and right walls both went .5 to the right, the shift is .5. If only one did,
        // the room has grown, the ways differ, and its partitions stay.
        if (!ways.empty() && std::abs(ways[0]) > kSame && std::ranges::all_of(ways, isSame))
            shifts.push_back(axis * ways[0]);
    }
    return shifts;
}

void InnerWalls::AddGroups(const LevelPlan::RoomWalls& room) {
    const std::vector<Vec2> shifts = ShiftsOf(room);
    if (shifts.empty()) return;
    auto left = level_.GetLevel().Walls().FindAll(
        [&](const Wall& wall) { return std::ranges::count(room.innerFaces, wall.Front()) > 0; });
    while (!left.empty()) {
        Group group{{left.back()}, shifts};
        left.pop_back();
        // The list grows while it is walked, so walls that are joined through others are found
        // too. Erasing from the rest lets each wall join only once.
        for (size_t i = 0; i < group.walls.size(); i++)
            for (const ClickZone end : {ClickZone::Start, ClickZone::End})
                for (const auto& next : WallsOf(WallTip{group.walls[i], end}.Siblings()))
                    if (std::erase(left, next)) group.walls.push_back(next);
        groups_.push_back(std::move(group));
    }
}

WallEnds InnerWalls::Before(const Ref<Wall>& wall) const {
    const auto changed = std::ranges::find(changed_, wall, &WallEnds::wall);
    return changed == changed_.end() ? WallEnds{wall, wall->Start(), wall->End()} : *changed;
}

Vec2 InnerWalls::PlaceOf(const WallTip& tip, const Group& group) const {
    const WallEnds before = Before(tip.wall);
    Vec2 place = tip.Point();
    for (const Vec2 shift : group.shifts) {
        const Vec2 way = place - (tip.end == ClickZone::Start ? before.start : before.end);
        // An end that has already gone the whole way stays. With a shift of .5 to the right, one
        // that was and still is at 2 goes to 2.5, and one that is at 2.5 already isn't moved
        // twice.
        if (std::abs(glm::length(shift) - glm::dot(way, Normalized(shift))) > kSame) place += shift;
    }
    return place;
}

std::vector<InnerWalls::Move> InnerWalls::Moves() const {
    std::vector<Move> moves;
    for (const Group& group : groups_)
        for (const auto& wall : group.walls)
            for (const WallTip& tip : {WallTip{wall, ClickZone::Start}, WallTip{wall, ClickZone::End}}) {
                const Vec2 to = PlaceOf(tip, group);
                if (to == tip.Point()) continue;
                moves.push_back({tip, to, &group});
                // Ends that meet this one go along, also those of walls outside the group, so that
                // the joint holds.
                for (const WallTip& other : tip.Siblings()) moves.push_back({other, to, &group});
            }
    return moves;
}

const InnerWalls::Group* InnerWalls::FindBlocked(const std::vector<Move>& moves) const {
    const auto placeOf = [&](const WallTip& tip) {
        const auto move = std::ranges::find(moves, tip, &Move::tip);
        return move == moves.end() ? tip.Point() : move->to;
    };
    for (const Move& move : moves) {
        const Ref<Wall>& wall = move.tip.wall;
        if (std::ranges::any_of(groups_, [&](const Group& each) { return std::ranges::count(each.walls, wall) > 0; }))
            continue;
        const WallEnds before = Before(wall);
        const Vec2 now = placeOf({wall, ClickZone::End}) - placeOf({wall, ClickZone::Start});
        // Such a wall may get longer or shorter, but must keep its former direction to within
        // about .8 degrees.
        if (glm::dot(Normalized(before.end - before.start), Normalized(now)) < .9999f) return move.group;
    }
    return nullptr;
}

void InnerWalls::Slide(std::vector<Vec2>& freeEnds) {
    std::vector<Move> moves = Moves();
    while (const Group* blocked = FindBlocked(moves)) {
        // Erasing shifts the groups that the moves point to, so the moves have to be worked out
        // anew. Each round removes one group, so the loop ends.
        groups_.erase(groups_.begin() + (blocked - groups_.data()));
        moves = Moves();
    }
    for (const auto& [tip, to, group] : moves) {
        // This has to be asked before the end moves, while its point is still the old one.
        if (std::ranges::any_of(freeEnds, [&](Vec2 end) { return VectorUtils::Equal(end, tip.Point()); }))
            freeEnds.push_back(to);
        tip.MoveTo(to);
    }
}

}  // namespace app
