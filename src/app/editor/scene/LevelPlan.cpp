#include "app/editor/scene/LevelPlan.h"

#include <algorithm>

#include "app/editor/state/EditorHelper.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

// Finds the wall between two corners of the plan.
class WallsByCorner {
public:
    explicit WallsByCorner(const Level& level) {
        for (Wall* wall : level.Walls()) walls_[CellOf(wall->Start())].push_back(wall), walls_[CellOf(wall->End())].push_back(wall);
    }

    Wall* Between(Vec2 from, Vec2 to, float height) const {
        const auto found = walls_.find(CellOf(from));
        if (found == walls_.end()) return nullptr;
        for (Wall* wall : found->second) {
            const bool isForward = VectorUtils::Equal(wall->Start(), from) && VectorUtils::Equal(wall->End(), to);
            const bool isBackward = VectorUtils::Equal(wall->End(), from) && VectorUtils::Equal(wall->Start(), to);
            if ((isForward || isBackward) && wall->Height() >= height) return wall;
        }
        return nullptr;
    }

private:
    static int64_t CellOf(Vec2 point) {
        return int64_t(std::lround(point.x * 100)) << 32 | uint32_t(std::lround(point.y * 100));
    }

    std::unordered_map<int64_t, std::vector<Wall*>> walls_;
};

// The walls along the room's outline, which runs clockwise.
RoomShape ShapeOf(const Level& level, const Room& room, const WallsByCorner& walls) {
    RoomShape shape;
    shape.shape = room.Shape();
    for (size_t i = 0; i < shape.shape.size(); i++) {
        const Vec2 from = shape.shape[i], to = shape.shape[(i + 1) % shape.shape.size()];
        Wall* wall = walls.Between(from, to, room.Height());
        if (!wall) {
            // Walls that cross without a corner, as in older plans.
            shape = level.GetRoomShape(room);
            if (shape.walls.empty()) shape.wallSides = level.GetAllWalls(&room);
            return shape;
        }
        shape.walls.emplace_back(wall);
        shape.wallSides.push_back(glm::dot(wall->Vector(), to - from) > 0 ? wall->Back() : wall->Front());
    }
    return shape;
}

}  // namespace

void LevelPlan::Update() {
    const Ref<Project> project = EditorHelper::OpenProject();
    const bool isSettled = !project || (project->history->TransactionClosed() && !project->history->IsLocked());
    if (!isOld_ || (!isSettled && !rooms_.empty())) return;
    isOld_ = false;
    rooms_.clear(), neighbours_.clear(), inscribed_.clear();
    const WallsByCorner walls(*level_);
    for (Room* room : level_->Rooms()) {
        const RoomShape& shape = rooms_[room].shape = ShapeOf(*level_, *room, walls);
        const auto add = [&](const WallSide* face, bool isBehind) {
            auto& all = neighbours_[face];
            const bool isKnown = std::any_of(all.begin(), all.end(), [&](const auto& each) { return each.room == room; });
            if (!isKnown) all.push_back({room, isBehind});
        };
        for (const auto& face : shape.wallSides) add(face.Raw(), false);
        for (const auto& wall : shape.walls) add(wall->Front().Raw(), true), add(wall->Back().Raw(), true);
    }
    for (Wall* wall : level_->Walls())
        if (IsSeparate(*wall))
            if (const auto room = RoomAt(wall->Center())) {
                auto& faces = rooms_[room.Raw()].innerFaces;
                faces.insert(faces.end(), {wall->Front(), wall->Back()});
            }
}

const LevelPlan::RoomWalls& LevelPlan::Of(const Room& room) {
    static const RoomWalls kNone;
    Update();
    const auto found = rooms_.find(&room);
    return found == rooms_.end() ? kNone : found->second;
}

const std::vector<LevelPlan::Neighbour>& LevelPlan::Around(const WallSide* face) {
    static const std::vector<Neighbour> kNone;
    Update();
    const auto found = neighbours_.find(face);
    return found == neighbours_.end() ? kNone : found->second;
}

bool LevelPlan::IsSeparate(const Wall& wall) { return Around(wall.Front().Raw()).empty() && Around(wall.Back().Raw()).empty(); }

bool LevelPlan::IsExterior(const Wall& wall) {
    const auto& front = Around(wall.Front().Raw());
    if (front.empty()) return !RoomAt(wall.Center());
    // A long wall may have several rooms beside each other on its one side.
    for (const Neighbour& each : front)
        if (each.isBehind != front[0].isBehind) return false;
    return !IsInscribed(*front[0].room);
}

bool LevelPlan::IsInscribed(const Room& room) {
    Update();
    const auto [entry, isNew] = inscribed_.try_emplace(&room, false);
    if (!isNew) return entry->second;
    const std::vector<Vec2> outline = room.Shape();
    const float area = VectorUtils::GetPolygonArea(outline);
    for (Room* other : level_->Rooms()) {
        if (other == &room) continue;
        const std::vector<Vec2> around = other->Shape();
        if (VectorUtils::PolygonContainsPoint(around, room.Center()) && VectorUtils::GetPolygonArea(around) > area)
            return entry->second = true;
    }
    return false;
}

Ref<Room> LevelPlan::RoomAt(Vec2 point) {
    Ref<Room> smallest;
    float least = 0;
    for (Room* room : level_->Rooms()) {
        const std::vector<Vec2> outline = room->Shape();
        if (!VectorUtils::PolygonContainsPoint(outline, point)) continue;
        const float area = VectorUtils::GetPolygonArea(outline);
        if (!smallest || area < least) smallest = room, least = area;
    }
    return smallest;
}

}  // namespace app
