/*
 * Remembers how a level's walls, furniture and picture offsets stood, so that after a change of
 * the walls the rest can be brought after them. The constructor takes the record, so it has to run
 * before the walls change; the other methods compare it with the level as it is then. They mark
 * steps between walls that were in line, join pieces, and move the furniture and the picture.
 */
#include "app/editor/plan2d/WallsBefore.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/WallCorners.h"
#include "document/model/FloorOutline.h"

namespace app {

namespace {

// Most of the walls across that axis are at least so far off their places in the picture.
float OffPicture(const Level& level, int axis) {
    // Only the part of a wall that runs across the axis counts: for axis 0 its extent along y,
    // since a wall along x says nothing about a shift in x.
    std::vector<std::pair<float, float>> ways;  // and how much of the walls' length is off by that
    float all = 0;
    for (const Wall* wall : level.Walls()) {
        const float length = wall->Length() * std::abs(wall->Vector()[1 - axis]);
        ways.emplace_back(wall->OffPicture()[axis], length), all += length;
    }
    std::ranges::sort(ways);
    const auto at = [&](float share) {
        float sum = 0;
        const auto found =
            std::ranges::find_if(ways, [&](const auto& way) { return (sum += way.second) > share * all; });
        return found == ways.end() ? 0 : found->first;
    };
    // The result is 0 unless both shares lie on the same side of zero, and then it is the one
    // nearer to zero. With lengths 3, 4 and 3 off by 0, .2 and .5, the sums 3 and 7 pass both 4
    // and 6 at .2, so it is .2. Without walls it is 0.
    return std::max(at(.4f), 0.f) + std::min(at(.6f), 0.f);
}

}  // namespace

WallsBefore::WallsBefore(LevelController& level)
    : shown_(level), level_(level.GetLevel()), onWalls_(level_), corners_(WallCorners::WithinWalls(level_)) {
    for (const RoomItems::Place& room : Rooms()) items_.PickUp(room);
    items_.PickUp({&level_});
    for (Wall* wall : level_.Walls()) {
        for (const auto& face : {wall->Front(), wall->Back()})
            for (Furniture* item : face->Furniture())
                if (const auto* shown = AbstractController::For<DraggableFurnitureController>(item);
                    shown && shown->ParentPlain())
                    hung_.emplace_back(item, shown->DomainPosition());
        centers_.emplace_back(wall, wall->Center());
        // Each wall notes its own neighbours in line, so a pair is found in either order later.
        for (const ClickZone end : {ClickZone::Start, ClickZone::End})
            for (const WallTip& next : WallTip{wall, end}.Siblings())
                if (AreParallel(*next.wall, *wall)) lines_.emplace_back(wall, next.wall);
    }
}

void WallsBefore::NoteSteps() const {
    // A wall is a step if it now links two walls that met in one line before, and the one at its
    // start is square to it.
    for (Wall* wall : level_.Walls())
        for (const WallTip& one : WallTip{wall, ClickZone::Start}.Siblings())
            for (const WallTip& other : WallTip{wall, ClickZone::End}.Siblings())
                if (AreSquare(*one.wall, *wall) && std::ranges::count(lines_, InLine(one.wall, other.wall)))
                    wall->SetIsTypedStep(true);
}

void WallsBefore::JoinPieces() const { WallCorners::JoinPieces(level_, corners_); }

std::vector<RoomItems::Place> WallsBefore::Rooms() const {
    shown_.Plan().Settle();
    std::vector<RoomItems::Place> rooms;
    for (Room* room : level_.Rooms()) {
        const RoomShape& shape = shown_.Plan().Of(*room).shape;
        // The outline takes in the depths of the walls, so a change of thickness alone counts too.
        rooms.push_back({room, FloorOutline(shape.shape, DepthsOf(shape.walls)).Corners()});
    }
    return rooms;
}

void WallsBefore::MoveFurniture(bool hasStayed) {
    const std::vector<RoomItems::Place> rooms = Rooms();
    // This comes before the hung items are compared below, so that what it moves is among the
    // differences.
    PlanEdit::Try([&] { return onWalls_.FollowAnew(items_.SlidesTo(rooms)); });
    std::vector<std::pair<Ref<Furniture>, Vec3>> moved;
    for (const auto& [item, place] : hung_)
        if (const auto* shown = AbstractController::For<DraggableFurnitureController>(item.Get());
            shown && shown->ParentPlain() && glm::distance(shown->DomainPosition(), place) > .001f)
            moved.emplace_back(item, shown->DomainPosition() - place);
    hasStayed ? items_.PutDown(rooms, level_, moved) : items_.PutDownAnew(rooms, level_, moved);
}

// Call it once per record: the way each wall's centre has gone is added to its offset, and a
// second call would add it again. When it returns false, those offsets have already been changed.
bool WallsBefore::MovePicture() const {
    const auto& picture = level_.Blueprint();
    if (!picture) return true;
    for (const auto& [wall, center] : centers_)
        if (level_.Walls().Contains(wall)) wall->SetOffPicture(wall->OffPicture() + wall->Center() - center);
    const Vec2 way(OffPicture(level_, 0), OffPicture(level_, 1));
    if (way == Vec2(0)) return true;
    if (picture->Position().Y + way.y < Furniture::kLeastY) return false;
    picture->MoveBy(way);
    // What the picture has moved is no longer owed by the walls: after a move by .2, a wall that
    // was off by .5 is off by .3.
    for (Wall* wall : level_.Walls()) wall->SetOffPicture(wall->OffPicture() - way);
    return true;
}

}  // namespace app
