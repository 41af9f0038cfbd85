/*
 * Works out which walls bound which rooms of a level, from the outlines of the rooms' floors.
 * Changed() and Removed() only mark the result as old; queries such as Of() and Around() call
 * Update(), which runs Settle() once the history permits it. Settle() reads anew the rooms that
 * differ, matches walls to their edges, enters the rooms at both faces of those walls, and then
 * looks for walls that stand inside rooms. Meanwhile changedPart_ gathers the area that was
 * touched, and TellConcerned() reports the walls and rooms centred in it.
 */
#include "app/editor/scene/LevelPlan.h"

#include <algorithm>

#include "app/state/EditorHelper.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

// The edges of some rooms, to be found by the walls along them.
class Edges {
public:
    // The edge runs from corner `number` to the next one. The shape is pointed to, not copied, so
    // it must stay where it is until Place() has filled it in.
    struct Edge {
        RoomShape* shape;
        size_t number;
        float height;
    };

    void Add(RoomShape& shape, float height) {
        for (size_t i = 0; i < shape.shape.size(); i++)
            edges_[CellOf(shape.shape[i], Next(shape, i))].push_back({&shape, i, height});
    }
    // Puts the wall to all edges that it runs along. Outlines run clockwise.
    void Place(Wall& wall) const {
        // A cell only narrows the search, as different edges can have the same sum; the ends are
        // compared below.
        const auto found = edges_.find(CellOf(wall.Start(), wall.End()));
        if (found == edges_.end()) return;
        for (const Edge& edge : found->second) {
            const Vec2 from = edge.shape->shape[edge.number], to = Next(*edge.shape, edge.number);
            const bool isForward = VectorUtils::Equal(wall.Start(), from) && VectorUtils::Equal(wall.End(), to);
            const bool isBackward = VectorUtils::Equal(wall.End(), from) && VectorUtils::Equal(wall.Start(), to);
            // A wall lower than the room doesn't bound it, even if it runs exactly along the edge.
            if ((!isForward && !isBackward) || wall.Height() < edge.height) continue;
            edge.shape->walls[edge.number] = &wall;
            // With a clockwise outline, a wall that runs the same way has the room at its back. If
            // several walls fit, the last one placed stays.
            edge.shape->wallSides[edge.number] = isForward ? wall.Back() : wall.Front();
        }
    }

private:
    static Vec2 Next(const RoomShape& shape, size_t i) { return shape.shape[(i + 1) % shape.shape.size()]; }
    // The same for both directions: centimetres of the two ends' sum.
    static int64_t CellOf(Vec2 a, Vec2 b) {
        // Ends (1, 2) and (3, 2) add up to (4, 4), so both halves of the key are 400, whichever
        // end comes first. The unsigned cast keeps a negative lower half from overwriting the
        // upper one.
        return int64_t(std::lround((a.x + b.x) * 100)) << 32 | uint32_t(std::lround((a.y + b.y) * 100));
    }

    std::unordered_map<int64_t, std::vector<Edge>> edges_;
};

Vec3 InBox(Vec2 point) { return {point.x, 0, point.y}; }

// Takes in points up to a millimetre outside. The height plays no part, as the boxes are flat.
bool IsIn(const Box& box, Vec2 point) {
    constexpr float kNear = .001f;
    return point.x > box.min.x - kNear && point.x < box.max.x + kNear && point.y > box.min.z - kNear &&
           point.y < box.max.z + kNear;
}

// The middle of a room that goes round a corner lies in the next one: this is a point just beside one of its edges.
Vec2 PointWithin(const document::Outline& outline) {
    for (size_t i = 0; i < outline.size(); i++) {
        const Vec2 from = outline[i], way = Vec2(outline[(i + 1) % outline.size()]) - from;
        // One centimetre to the side: the edge from (0, 0) to (4, 0) gives (2, .01) and (2, -.01)
        // to try. For edges shorter than that the step shrinks along with them, and an edge
        // without length causes no division by zero.
        const Vec2 aside = Vec2(-way.y, way.x) * (.01f / std::max(glm::length(way), .01f));
        for (const Vec2 point : {from + way / 2.f + aside, from + way / 2.f - aside})
            if (VectorUtils::PolygonContainsPoint(outline, point)) return point;
    }
    // Reached only if no edge has a point beside it that lies inside.
    return VectorUtils::GetPolygonCenter(outline, VectorUtils::PolygonCenterFormula::Center);
}

std::vector<Vec2> EndsOf(const std::vector<Ref<Wall>>& walls) {
    std::vector<Vec2> ends;
    for (const auto& wall : walls) ends.insert(ends.end(), {wall->Start(), wall->End()});
    return ends;
}

bool IsReplaying() {
    const Ref<Project> project = EditorHelper::OpenProject();
    return project && project->history->IsLocked();
}

}  // namespace

// Costs little, so it can be called for each change of a collection; the work waits for Update().
void LevelPlan::Changed() {
    isOld_ = true;
    isReplayed_ = IsReplaying();  // what was taken back within an open step has settled when that is over
}

void LevelPlan::Update() {
    if (!isOld_) return;
    const Ref<Project> project = EditorHelper::OpenProject();
    // While a transaction is open, the earlier result keeps being served. Exceptions are a change
    // that came from a replay, and a plan that knows no rooms yet and so has nothing to serve.
    const bool isSettled = !project || project->history->TransactionClosed() || isReplayed_ || rooms_.empty();
    // While a step is replayed, a room may be there before its walls.
    if (isSettled && !IsReplaying()) Settle();
}

void LevelPlan::Settle() {
    if (!isOld_) return;
    // Cleared before the work starts: FindInnerFaces() calls Around(), which calls Update(), and
    // that would otherwise begin to settle again.
    isOld_ = false;
    inscribed_.clear();

    std::vector<Room*> changed;
    Edges edges;
    for (Room* room : level_->Rooms()) {
        const document::Outline outline = room->Floor()->Shape();
        const auto known = rooms_.find(room);
        // The outline may be the same while one of its walls has gone elsewhere and another one stands there.
        if (known != rooms_.end() && known->second.outline == outline &&
            known->second.wallEnds == EndsOf(known->second.shape.walls))
            continue;
        // Adds the old outline to the changed part, and the corners below add the new one, so that
        // both places are told when a room moves.
        Forget(*room);
        RoomWalls& walls = rooms_[room];
        walls.outline = outline;
        walls.shape.shape = outline;
        for (const Vec2 corner : walls.shape.shape) walls.box.Grow(InBox(corner)), changedPart_.Grow(InBox(corner));
        // Each edge starts out with no wall; what is still null after Place() is noticed below.
        walls.shape.walls.resize(outline.size()), walls.shape.wallSides.resize(outline.size());
        changed.push_back(room);
        edges.Add(walls.shape, room->Height());
    }
    // Each room of the level has its entry by now, so a surplus means that a room has gone, and
    // the search is bound to find one.
    while (int(rooms_.size()) > level_->Rooms().Count())
        Forget(*std::ranges::find_if(rooms_, [&](const auto& each) {
                    return level_->Rooms().IndexOf(each.first) < 0;
                })->first);
    if (!changed.empty())
        for (Wall* wall : level_->Walls()) edges.Place(*wall);

    for (Room* room : changed) {
        RoomShape& shape = rooms_[room].shape;
        if (std::ranges::find(shape.walls, nullptr) != shape.walls.end()) {
            // Walls that cross without a corner, as in older plans.
            shape = level_->GetRoomShape(*room);
            // When no single wall can be named, the faces are still taken, so that the room isn't
            // left without surroundings.
            if (shape.walls.empty()) shape.wallSides = level_->GetAllWalls(room);
        }
        rooms_[room].wallEnds = EndsOf(shape.walls);
        // Enters a room only once per face, and the first entry counts. The faces towards the room
        // therefore come first; when both faces of each wall follow as being behind, the ones
        // already entered stay as they are.
        const auto add = [&](const WallSide* face, bool isBehind) {
            auto& all = neighbours_[face];
            if (std::ranges::find(all, room, [](const auto& each) { return each.room.Raw(); }) == all.end())
                all.push_back({room, isBehind});
        };
        for (const auto& face : shape.wallSides) add(face.Raw(), false);
        for (const auto& wall : shape.walls) add(wall->Front().Raw(), true), add(wall->Back().Raw(), true);
    }

    std::vector<std::pair<const Wall*, Vec2>> places;
    for (const Wall* wall : level_->Walls()) places.emplace_back(wall, wall->Center());
    // Compares the former places with the present ones and stores the latter. This notices a
    // freestanding wall that was moved, which changes no room's outline.
    const bool areWallsSame = std::exchange(wallPlaces_, places) == places;
    if (!areWallsSame || !changedPart_.IsEmpty()) FindInnerFaces();
    TellConcerned();
}

void LevelPlan::FindInnerFaces() {
    // From left to right, so that a room looks only at those between its own ends.
    std::vector<std::pair<Vec2, Wall*>> walls;
    // A wall without both faces can't be listed as an inner one.
    for (Wall* wall : level_->Walls())
        if (wall->Front() && wall->Back()) walls.emplace_back(wall->Center(), wall);
    const auto xOf = [](const auto& each) { return each.first.x; };
    std::ranges::stable_sort(walls, {}, xOf);
    for (auto& [room, around] : rooms_) {
        around.innerFaces.clear(), around.covered.clear();
        const Box& box = around.box;
        // Only a room that is larger than its own can lie around a wall.
        const auto isWithin = [&](const Neighbour& each) {
            // Strictly larger on all four sides, so a room never lies around its own walls by this
            // test. A wall that bounds no room passes, having no neighbours to check.
            const Box& own = rooms_.at(each.room.Raw()).box;
            return own.min.x > box.min.x && own.max.x < box.max.x && own.min.z > box.min.z && own.max.z < box.max.z;
        };
        // For a room from x = 2 to x = 5, the search starts at the first wall centred at 2 or more
        // and ends at the first one beyond 5.
        for (auto each = std::ranges::lower_bound(walls, box.min.x, {}, xOf); each != walls.end(); ++each) {
            const auto& [center, wall] = *each;
            if (center.x > box.max.x) break;
            if (IsIn(box, center) && std::ranges::all_of(Around(wall->Front().Raw()), isWithin) &&
                VectorUtils::PolygonContainsPoint(around.shape.shape, center)) {
                around.innerFaces.insert(around.innerFaces.end(), {wall->Front(), wall->Back()});
                // Only a visible wall as high as the level hides the floor beneath it; a lower one
                // is an inner wall but covers nothing.
                if (!wall->IsHidden() && wall->Height() >= level_->Height())
                    around.covered.push_back(GroundUnder(*wall));
            }
        }
    }
}

void LevelPlan::TellConcerned() {
    // Taken out before anybody is told, so that changes reported during the calls gather in a
    // fresh box. Without a listener it is emptied all the same.
    const Box part = std::exchange(changedPart_, Box());
    if (!concerns_ || part.IsEmpty()) return;
    for (Wall* wall : level_->Walls())
        if (IsIn(part, wall->Center())) concerns_(*wall);
    for (Room* room : level_->Rooms())
        if (const Vec3 center = rooms_.at(room).box.Center(); IsIn(part, {center.x, center.z})) concerns_(*room);
}

// Undoes what Settle() entered for the room. Faces left without neighbours lose their entry, which
// Around() answers with an empty list.
void LevelPlan::Forget(const Room& room) {
    const auto found = rooms_.find(&room);
    if (found == rooms_.end()) return;
    const auto leave = [&](const Ref<WallSide>& face) {
        const auto around = neighbours_.find(face.Raw());
        if (around == neighbours_.end()) return;
        std::erase_if(around->second, [&](const Neighbour& each) { return each.room.Raw() == &room; });
        if (around->second.empty()) neighbours_.erase(around);
    };
    for (const auto& face : found->second.shape.wallSides) leave(face);
    for (const auto& wall : found->second.shape.walls) leave(wall->Front()), leave(wall->Back());
    for (const Vec2 corner : found->second.shape.shape) changedPart_.Grow(InBox(corner));
    // Comes last, because the loops above read the shape that is erased here.
    rooms_.erase(found);
}

void LevelPlan::Removed(const Wall& wall) {
    Changed();
    // Makes the places of the remaining walls count as new, so that inner faces are searched for
    // again.
    wallPlaces_.clear();
    // Another one may take its place along the same outline.
    for (const auto& face : {wall.Front(), wall.Back()})
        if (const auto found = neighbours_.find(face.Raw()); found != neighbours_.end())
            for (const Neighbour& each : found->second) rooms_.at(each.room.Raw()).outline = {};
}

// For a room the plan doesn't know, the answer is an empty entry. The reference leads into the
// plan's own data, which a later Settle() may replace, so it shouldn't be kept across changes.
const LevelPlan::RoomWalls& LevelPlan::Of(const Room& room) {
    static const RoomWalls kNone;
    Update();
    const auto found = rooms_.find(&room);
    return found == rooms_.end() ? kNone : found->second;
}

// May answer from before the latest change while Update() is still waiting for a transaction to
// close. The list is the plan's own, as with Of().
const std::vector<LevelPlan::Neighbour>& LevelPlan::Around(const WallSide* face) {
    static const std::vector<Neighbour> kNone;
    Update();
    const auto found = neighbours_.find(face);
    return found == neighbours_.end() ? kNone : found->second;
}

bool LevelPlan::IsSeparateWall(const Wall& wall) {
    return Around(wall.Front().Raw()).empty() && Around(wall.Back().Raw()).empty();
}

bool LevelPlan::IsExteriorWall(const Wall& wall) {
    // One face is enough to ask, since Settle() enters a room at both faces of each wall that
    // bounds it. If there is none, the wall stands free, and is exterior unless some room lies
    // around it.
    const auto& front = Around(wall.Front().Raw());
    if (front.empty()) return !RoomAt(wall.Center());
    // A long wall may have several rooms beside each other on its one side.
    for (const Neighbour& each : front)
        if (each.isBehind != front[0].isBehind) return false;
    // The walls around an inscribed room have the larger room on their other side, so they aren't
    // exterior either.
    return !IsInscribed(*front[0].room);
}

// The answer is kept until the next Settle(), and is entered as false until a larger room around
// it is found. Areas must differ: of two rooms with the same outline, neither is inscribed in the
// other.
bool LevelPlan::IsInscribed(const Room& room) {
    Update();
    const auto [entry, isNew] = inscribed_.try_emplace(&room, false);
    if (!isNew) return entry->second;
    const document::Outline own = room.Shape();
    const float area = VectorUtils::GetPolygonArea(own);
    const Vec2 within = PointWithin(own);
    for (const Room* other : level_->Rooms()) {
        if (other == &room) continue;
        const document::Outline around = other->Shape();
        if (VectorUtils::PolygonContainsPoint(around, within) && VectorUtils::GetPolygonArea(around) > area)
            return entry->second = true;
    }
    return false;
}

// Free walls alone don't count: some inner face must have a room beside it.
bool LevelPlan::HasRoomsWithin(const Room& room) {
    return std::ranges::any_of(Of(room).innerFaces, [&](const auto& face) { return !Around(face.Raw()).empty(); });
}

// The corners follow each other round the rectangle. A wall from (0, 0) to (4, 0) with a depth of
// .2 and the normal (0, 1) gives (0, -.1), (0, .1), (4, .1), (4, -.1).
std::vector<Vec2> LevelPlan::GroundUnder(const Wall& wall) {
    const Vec2 half = wall.Normal() * (wall.Depth() / 2);
    return {wall.Start() - half, wall.Start() + half, wall.End() + half, wall.End() - half};
}

// Reads the rooms directly, without waiting for Update(). Where one room lies within another, both
// contain the point and the smaller one is meant; outside the rooms the result is null.
Ref<Room> LevelPlan::RoomAt(Vec2 point) {
    Ref<Room> smallest;
    float least = 0;
    for (Room* room : level_->Rooms()) {
        const document::Outline outline = room->Shape();
        if (!VectorUtils::PolygonContainsPoint(outline, point)) continue;
        const float area = VectorUtils::GetPolygonArea(outline);
        if (!smallest || area < least) smallest = room, least = area;
    }
    return smallest;
}

}  // namespace app
