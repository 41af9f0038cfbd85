/*
 * Finds the walls that meet at a point of the plan through a grid of square cells, and works out
 * from them how each wall's ends are cut. The map listens to its walls: before and after a change
 * that matters to joints it calls `joinAnew_` for the neighbours, and in between it puts the wall
 * into its new cells. A lookup reads a single cell, which is enough because `Place` also enters a
 * wall into cells that it nearly touches. `FootprintOf` starts from the joints at both ends and
 * then corrects the faces beside very short walls, whose own faces may be used up by their
 * corners.
 */
#include "app/editor/walls/WallMap.h"

#include <algorithm>

#include "app/editor/walls/WallController.h"

namespace app {

namespace {

constexpr float kCell = 2, kTouch = .001f;  // metres

// The cast to unsigned keeps the sign of a negative y out of the upper half, which belongs to x:
// (1, -1) becomes 0x1FFFFFFFF.
int64_t CellAt(int x, int y) { return int64_t(x) << 32 | uint32_t(y); }
// Rounds down, not towards zero: -.5 belongs to cell -1. A plain cast would put it into cell 0
// together with .5.
int Number(float value) { return int(std::floor(value / kCell)); }

bool IsSamePoint(Vec2 a, Vec2 b) { return std::abs(a.x - b.x) < kTouch && std::abs(a.y - b.y) < kTouch; }

// The point lies on the wall's middle line between its ends.
bool IsAlong(const Wall& wall, Vec2 point) {
    // The ends themselves are left out, so that a wall from (0, 0) to (4, 0) passes (2, 0) but
    // ends at (4, 0). `JointOf` relies on this to tell the two apart.
    const Vec2 way = point - wall.Start(), along = wall.Vector();
    const float distance = glm::dot(way, along);
    return distance > kTouch && distance < wall.Length() - kTouch &&
           std::abs(along.x * way.y - along.y * way.x) < kTouch;
}

// Half of the thickest wall may reach beyond it.
bool IsStub(const Wall& wall) { return wall.Length() < .5f; }

// The floor goes on beneath a hidden one that bounds no room.
bool EndsFloor(const Wall& wall) {
    const auto* shown = AbstractController::For<WallController>(&wall);
    return !shown || !shown->IsSeparateWall();
}

// These are what `JointOf` reads of a wall. One that it reads but that is missing here would leave
// the neighbours with old cuts.
bool MattersToJoints(std::string_view property) {
    return property == "Start" || property == "End" || property == "Depth" || property == "Height" ||
           property == "IsHidden";
}

}  // namespace

// All callers for one level share a map, which lives as long as one of them holds it. Only the
// first caller's `joinAnew` is used; it is dropped when the map exists already.
std::shared_ptr<WallMap> WallMap::Of(Level& level, std::function<void(Wall&)> joinAnew) {
    static auto* maps = new std::unordered_map<const Level*, std::weak_ptr<WallMap>>();
    std::erase_if(*maps, [](const auto& entry) { return entry.second.expired(); });
    auto map = (*maps)[&level].lock();
    if (!map) {
        map = std::make_shared<WallMap>(std::move(joinAnew));
        // Neighbours are joined while the map fills: each wall calls `joinAnew` for those before
        // it that it touches. The map is registered only afterwards.
        for (Wall* wall : level.Walls()) map->Add(*wall);
        (*maps)[&level] = map;
    }
    return map;
}

void WallMap::Add(Wall& wall) {
    const auto [found, isNew] = entries_.try_emplace(&wall);
    if (!isNew) return;
    Entry& entry = found->second;
    Place(wall, entry);
    // Before the change, since those at the old place may not touch the wall any more once it has
    // moved.
    entry.changing = wall.PropertyChanging.Subscribe([this](DomainObject& changed, std::string_view name) {
        if (MattersToJoints(name)) JoinNeighboursAnew(static_cast<Wall&>(changed));
    });
    entry.changed = wall.PropertyChanged.Subscribe([this](DomainObject& changed, const PropertyChange& change) {
        if (!MattersToJoints(change.name)) return;
        Wall& moved = static_cast<Wall&>(changed);
        Entry& own = entries_.at(&moved);
        // Lifted and placed before the neighbours are looked up, because `Touching` goes by the
        // cells of the entry.
        Lift(moved, own);
        Place(moved, own);
        JoinNeighboursAnew(moved);
    });
    JoinNeighboursAnew(wall);
}

void WallMap::Remove(Wall& wall) {
    const auto found = entries_.find(&wall);
    if (found == entries_.end()) return;
    // Must come before the wall is lifted: without its cells `Touching` would find no neighbours.
    // The wall is still in the map while `joinAnew_` runs.
    JoinNeighboursAnew(wall);
    Lift(wall, found->second);
    entries_.erase(found);
}

// Into every cell that the wall passes, and those that it nearly touches.
void WallMap::Place(Wall& wall, Entry& entry) {
    Vec2 from = wall.Start(), to = wall.End();
    if (from.x > to.x) std::swap(from, to);
    // A wall that runs nearly straight up the plan gets 0 as well, and then its whole range of y
    // in each column; this avoids a division by almost nothing.
    const float slope = to.x - from.x > kTouch ? (to.y - from.y) / (to.x - from.x) : 0;
    for (int x = Number(from.x - kTouch); x <= Number(to.x + kTouch); x++) {
        float a = from.y, b = to.y;
        if (slope != 0) {
            // Only the part within this column. For a wall from (1, 1) to (5, 5), column 1 reaches
            // from x = 2 to 4, so a = 2 and b = 4, and with the margin the rows are 0 to 2.
            a = from.y + slope * (std::max(from.x, float(x) * kCell) - from.x);
            b = from.y + slope * (std::min(to.x, float(x + 1) * kCell) - from.x);
        }
        for (int y = Number(std::min(a, b) - 2 * kTouch); y <= Number(std::max(a, b) + 2 * kTouch); y++) {
            entry.cells.push_back(CellAt(x, y));
            cells_[entry.cells.back()].push_back(&wall);
        }
    }
}

void WallMap::Lift(Wall& wall, Entry& entry) {
    // By the cells noted in `Place`, not by the ends of the wall, which have changed already when
    // it has moved.
    for (const Cell cell : entry.cells) {
        const auto found = cells_.find(cell);
        std::erase(found->second, &wall);
        if (found->second.empty()) cells_.erase(found);
    }
    entry.cells.clear();
}

// Only candidates: whoever shares the cell, near the point or not, so callers test each one. The
// reference doesn't outlast a change of the map.
const std::vector<Wall*>& WallMap::At(Vec2 point) const {
    static const std::vector<Wall*> kNone;
    const auto found = cells_.find(CellAt(Number(point.x), Number(point.y)));
    return found == cells_.end() ? kNone : found->second;
}

std::vector<WallEnd> WallMap::JointOf(const Wall& wall, bool atStart, Hidden hidden) const {
    const Vec2 point = atStart ? wall.Start() : wall.End();
    // The wall's own end has to be the first: `WallFootprint` cuts that one.
    std::vector<WallEnd> joint{{atStart ? wall.Vector() : -wall.Vector(), wall.Depth() / 2, wall.Height()}};
    for (const Wall* other : At(point)) {
        // One without length has no direction to be cut against.
        if (other == &wall || other->Length() < kTouch ||
            (other->IsHidden() && (hidden == Hidden::Ignored || !EndsFloor(*other))))
            continue;
        WallEnd end{other->Vector(), other->Depth() / 2, other->Height()};
        // A wall that passes gives two ends, one each way: at (2, 0) a wall from (0, 0) to (4, 0)
        // adds (1, 0) and (-1, 0).
        end.passes = IsAlong(*other, point);
        if (end.passes || IsSamePoint(other->Start(), point)) joint.push_back(end);
        end.away = -end.away;
        if (end.passes || IsSamePoint(other->End(), point)) joint.push_back(end);
    }
    return joint;
}

WallFootprint WallMap::FootprintOf(const Wall& wall, Hidden hidden) const {
    WallFootprint footprint = CutAtJoints(wall, hidden);
    for (const bool atStart : {true, false}) {
        const Vec2 point = atStart ? wall.Start() : wall.End();
        for (const Wall* stub : At(point)) {
            if (stub == &wall || !IsStub(*stub) || stub->IsHidden() || stub->Length() < kTouch) continue;
            if (!IsSamePoint(stub->Start(), point) && !IsSamePoint(stub->End(), point)) continue;
            // The cosine between both: near 0 the stub stands across this wall, near 1 or -1 it
            // lies in its line.
            const float alike = glm::dot(stub->Vector(), wall.Vector());
            if (std::abs(alike) < .001f) PassStub(wall, atStart, *stub, hidden, footprint);
            if (std::abs(alike) < .999f) continue;
            const WallFootprint beyond = CutAtJoints(*stub, hidden);
            const auto shorten = [&](WallFootprint::Span& face, float turn, WallFootprint::Span next) {
                // How far the stub's face runs backwards: from .1 to .04 it lacks .06, which this
                // wall's face gives up at that end. Only a face that goes straight on, within 3
                // degrees, is shortened.
                const float lack = next.from - next.to;
                if (lack > 0 && std::abs(turn - 180) < 3) atStart ? face.from += lack : face.to -= lack;
            };
            // If the stub runs the other way, its back continues this wall's front.
            shorten(footprint.front, atStart ? footprint.frontStartTurn : footprint.frontEndTurn,
                    alike > 0 ? beyond.front : beyond.back);
            shorten(footprint.back, atStart ? footprint.backStartTurn : footprint.backEndTurn,
                    alike > 0 ? beyond.back : beyond.front);
        }
    }
    return footprint;
}

// Nothing is left of the stub's face in that corner: this wall's face ends at the one that goes on in the stub's line.
void WallMap::PassStub(const Wall& wall, bool atStart, const Wall& stub, Hidden hidden,
                       WallFootprint& footprint) const {
    const bool isMetAtStart = IsSamePoint(stub.Start(), atStart ? wall.Start() : wall.End());
    // Both point away from the joint, whichever way the walls themselves run.
    const Vec2 away = isMetAtStart ? stub.Vector() : -stub.Vector(), along = atStart ? wall.Vector() : -wall.Vector();
    const auto isFront = [](const Wall& each, Vec2 way) {
        return each.Vector().x * way.y - each.Vector().y * way.x > 0;
    };
    const bool isAtFront = isFront(wall, away);
    const float turn = isAtFront ? (atStart ? footprint.frontStartTurn : footprint.frontEndTurn)
                                 : (atStart ? footprint.backStartTurn : footprint.backEndTurn);
    const WallFootprint cut = CutAtJoints(stub, hidden);
    // The face of the stub that is turned towards this wall. Unless it is used up, the ordinary
    // cut stands.
    const auto& covered = isFront(stub, along) ? cut.front : cut.back;
    if (std::abs(turn - 90) > 3 || covered.from <= covered.to) return;
    for (const Wall* next : EndingAt(isMetAtStart ? stub.End() : stub.Start(), &stub)) {
        if (next->IsHidden() || std::abs(glm::dot(next->Vector(), stub.Vector())) < .999f) continue;
        // Half the difference in thickness. With a stub of .3 and a next wall of .2, the next face
        // lies .05 farther back, so this face becomes longer by .05: `from` goes down at the
        // start, `to` goes up at the end.
        const float by = (stub.Depth() - next->Depth()) / (atStart ? -2 : 2);
        auto& face = isAtFront ? footprint.front : footprint.back;
        // The start is listed from back to front and the end from front to back, so the front
        // corner is the last of the one and the first of the other.
        auto& corners = atStart ? footprint.start : footprint.end;
        (atStart ? face.from : face.to) += by;
        // Behind a thicker one it fills the corner as before.
        if (stub.Depth() > next->Depth()) (isAtFront == atStart ? corners.back() : corners.front()).x += by;
    }
}

std::vector<Wall*> WallMap::Touching(const Wall& wall) const {
    std::vector<Wall*> touching;
    const auto entry = entries_.find(&wall);
    if (entry == entries_.end()) return touching;
    for (const Cell cell : entry->second.cells)
        for (Wall* other : cells_.at(cell)) {
            // Two walls may share several cells, but each is listed once.
            if (other == &wall || std::find(touching.begin(), touching.end(), other) != touching.end()) continue;
            bool isTouching = false;
            for (const Vec2 end : {other->Start(), other->End()})
                isTouching |= IsSamePoint(end, wall.Start()) || IsSamePoint(end, wall.End()) || IsAlong(wall, end);
            // An end of either wall must lie on the other. Walls that merely cross in the middle
            // don't count.
            if (isTouching || IsAlong(*other, wall.Start()) || IsAlong(*other, wall.End())) touching.push_back(other);
        }
    return touching;
}

// Unlike `EndingAt`, this also counts a wall that passes the point. Neither leaves out hidden
// walls.
bool WallMap::IsMetAt(Vec2 point, const Wall& except) const {
    return std::ranges::any_of(At(point), [&](const Wall* wall) {
        return wall != &except &&
               (IsSamePoint(wall->Start(), point) || IsSamePoint(wall->End(), point) || IsAlong(*wall, point));
    });
}

std::vector<Wall*> WallMap::EndingAt(Vec2 point, const Wall* except) const {
    std::vector<Wall*> ending;
    for (Wall* wall : At(point))
        if (wall != except && (IsSamePoint(wall->Start(), point) || IsSamePoint(wall->End(), point)))
            ending.push_back(wall);
    return ending;
}

std::vector<Wall*> WallMap::EndingNear(Vec2 point, const Wall& except) const {
    std::vector<Wall*> ending = EndingAt(point, &except);
    // The count is taken before anything is added, so the search goes across one stub and not on
    // from the walls behind it.
    for (size_t i = 0, count = ending.size(); i < count; i++) {
        const Wall& stub = *ending[i];
        if (!IsStub(stub) || stub.IsHidden()) continue;
        const auto beyond = EndingAt(IsSamePoint(stub.Start(), point) ? stub.End() : stub.Start(), &stub);
        ending.insert(ending.end(), beyond.begin(), beyond.end());
    }
    return ending;
}

// Goes one step beyond a stub, since `FootprintOf` also reads the stub's own cuts, which depend on
// both its ends. The wall itself isn't joined here, and a neighbour may get more than one call.
void WallMap::JoinNeighboursAnew(const Wall& wall) const {
    for (Wall* neighbour : Touching(wall)) {
        joinAnew_(*neighbour);
        if (!IsStub(*neighbour)) continue;
        for (Wall* beyond : Touching(*neighbour))
            if (beyond != &wall) joinAnew_(*beyond);
    }
}

}  // namespace app
