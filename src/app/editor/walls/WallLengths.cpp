/*
 * Decides from the selection, the view and the geometry which lengths a wall shows in the plan,
 * and on which side. Nothing is kept between calls: the answers follow the selection and the view
 * as EditorHelper gives them at that moment. `ShowsStretches` is the base for a wall's own flags
 * and for the search for neighbours on its line. The questions about rooms go through the visible
 * faces from `OthersInRoom` and compare their ends, normals and openings.
 */
#include "app/editor/walls/WallLengths.h"

#include <algorithm>

#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/RoomController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"

namespace app {

namespace {

constexpr float kNear = .001f;

// Null while there is no selection, so callers have to test it.
IDomainController* Selected() {
    return EditorHelper::Selection() ? EditorHelper::Selection()->ActiveController().Get() : nullptr;
}

// The wall that is selected, or that carries the selected opening.
WallController* SelectedWall(IDomainController* selected) {
    if (auto* wall = WallController::FindIn(selected)) return wall;
    auto* part = dynamic_cast<AbstractController*>(selected);
    // An opening has no wall of its own to be found in, so the search starts from the parent of
    // its controller.
    return part && part->Domain().As<Opening>() ? WallController::FindIn(part->Parent()) : nullptr;
}

bool HasOpenings(const WallSideController* face) { return face && face->Side().Openings().Count() > 0; }

// In a design project each wall does. Elsewhere the front face needs an opening, and either this
// wall or its opening is selected, or a corner that it shares with the selected wall is held.
bool ShowsStretches(const WallController& wall) {
    if (EditorHelper::isDesignProject2D) return true;
    IDomainController* selected = Selected();
    if (!selected || !HasOpenings(wall.Front())) return false;
    auto* inPlan = dynamic_cast<IWallInPlan*>(selected);
    const WallController* owner = SelectedWall(selected);
    if (owner == &wall) return inPlan || selected->Domain().As<Opening>();
    // Held at its middle, the selected wall shows stretches for itself alone; held at a corner,
    // also for the walls that end there.
    if (!owner || !inPlan || inPlan->HeldAt() == ClickZone::Center) return false;
    const Vec2 corner = inPlan->HeldAt() == ClickZone::Start ? owner->GetWall().Start() : owner->GetWall().End();
    return glm::distance(corner, wall.GetWall().Start()) < kNear || glm::distance(corner, wall.GetWall().End()) < kNear;
}

// The line has no ends here: with a start of (0, 0) and an end of (4, 0), the point (9, .0005) is
// on it. As `along` has length 1, the cross product is the distance from the line.
bool IsOnLine(Vec2 point, Vec2 start, Vec2 end) {
    const Vec2 along = Normalized(end - start), way = point - start;
    return std::abs(along.x * way.y - along.y * way.x) < kNear;
}

Vec2 InPlan(Vec3 point) { return {point.x, point.z}; }

// Says nothing about a gap between them: callers that need the faces to touch test that
// themselves.
bool AreOnOneLine(const WallSideController& a, const WallSideController& b) {
    const Vec2 start = InPlan(a.Start3()), end = InPlan(a.End3());
    return IsOnLine(InPlan(b.Start3()), start, end) && IsOnLine(InPlan(b.End3()), start, end);
}

// The other visible faces of the room that this one looks into.
std::vector<WallSideController*> OthersInRoom(const WallSideController& face) {
    std::vector<WallSideController*> others;
    const auto* room = face.ParentRoom();
    if (!room) return others;
    for (const auto& side : room->WallSides())
        if (auto* other = AbstractController::For<WallSideController>(side.Get()))
            if (other != &face && !other->ParentWall()->GetWall().IsHidden()) others.push_back(other);
    return others;
}

}  // namespace

WallLengths WallLengths::Of(const WallController& wall) {
    WallLengths lengths;
    const Ref<Room> viewed = EditorHelper::ViewedRoom();
    // Outside design projects only a wall of full height qualifies, and then one reason is enough:
    // it is selected, it is an exterior wall while the level is viewed, or it has an active room
    // side.
    lengths.any =
        EditorHelper::isDesignProject2D ||
        (EditorHelper::IsFloor2D() && wall.IsFullHeight() &&
         (SelectedWall(Selected()) == &wall || (viewed.As<Level>() && wall.IsExteriorWall()) || wall.ActiveRoomSide()));
    lengths.partial = ShowsStretches(wall);
    // Needs `partial` from the line above. The total gives way only for an inner wall that shows
    // stretches outside a design project.
    lengths.total = EditorHelper::isDesignProject2D || !lengths.partial || wall.IsExteriorWall();
    lengths.secondary = wall.HasSecondaryLength() || wall.IsFloorplanInnerWall();
    return lengths;
}

bool WallLengths::IsForward(const WallController& wall, const WallSideController* face) {
    if (wall.IsFloorplanInnerWall()) return true;
    // With the whole level in view `face` doesn't count: only an exterior wall whose back exists
    // and isn't an inner side is forward.
    if (EditorHelper::ViewedRoom().As<Level>() && EditorHelper::HasRooms())
        return wall.IsExteriorWall() && wall.Back() && !wall.Back()->IsInnerSide();
    return face == wall.Front();
}

bool WallLengths::HasNeighbourWithStretches(const WallController& wall) {
    const Wall& own = wall.GetWall();
    const auto isSuch = [&](const Wall* other) {
        const auto* controller = AbstractController::For<WallController>(other);
        return controller && controller != &wall && controller->Visible() && ShowsStretches(*controller) &&
               IsOnLine(own.Start(), other->Start(), other->End()) && IsOnLine(own.End(), other->Start(), other->End());
    };
    if (EditorHelper::isDesignProject2D) {
        const auto& walls = wall.ParentLevel()->GetLevel().Walls();
        return std::any_of(walls.Items().begin(), walls.Items().end(),
                           [&](const Ref<Object>& each) { return isSuch(static_cast<const Wall*>(each.Raw())); });
    }
    // Outside design projects only the selected wall and those at its held corner can show
    // stretches, so there is no need to go through the whole level.
    const WallController* selected = SelectedWall(Selected());
    if (!selected) return false;
    const auto around = selected->Map().Touching(selected->GetWall());
    return isSuch(&selected->GetWall()) || std::any_of(around.begin(), around.end(), isSuch);
}

WallSideController* WallLengths::Across(const WallSideController& face) {
    const Vec2 along = Normalized(InPlan(face.End3() - face.Start3()));
    for (auto* other : OthersInRoom(face)) {
        // Faces that look at each other run in opposite directions, so the end of one lies across
        // from the start of the other. For a face from (0, 0) to (4, 0) and another from (4, 3) to
        // (0, 3), the way between those points is (0, 3), which has no part along the face.
        const bool isOpposite = AlmostEqual(other->Normal(), -face.Normal()) &&
                                std::abs(glm::dot(along, InPlan(other->End3() - face.Start3()))) < .016f;
        if (isOpposite && std::abs(other->Side().Length() - face.Side().Length()) < .016f) return other;
    }
    return nullptr;
}

bool WallLengths::GoesOnInRoom(const WallSideController& face, bool asInnerWall) {
    // Ends may be apart by half the thickness of the wall: .1001 for a depth of .2.
    const float reach = face.ParentWall()->GetWall().Depth() / 2 + 1e-4f;
    const auto others = OthersInRoom(face);
    return std::any_of(others.begin(), others.end(), [&](const auto* other) {
        // Only an end against a start counts, as for faces that follow each other in the same
        // direction.
        const bool isTouching =
            glm::distance(other->Start3(), face.End3()) < reach || glm::distance(other->End3(), face.Start3()) < reach;
        return isTouching && AreOnOneLine(*other, face) &&
               (!asInnerWall || other->ParentWall()->IsFloorplanInnerWall());
    });
}

bool WallLengths::HasOpeningOnLine(const WallSideController& face) {
    const auto others = OthersInRoom(face);
    return HasOpenings(&face) || std::any_of(others.begin(), others.end(), [&](const auto* other) {
               return HasOpenings(other) && AreOnOneLine(*other, face);
           });
}

bool WallLengths::CanLeaveOutTotal(const WallSideController& face) {
    if (!EditorHelper::isDesignProject2D || !EditorHelper::ViewedRoom().As<Level>() ||
        face.ParentWall()->IsExteriorWall())
        return false;
    const auto* room = face.ParentRoom();
    const auto* across = room && !room->IsLevel() ? Across(face) : nullptr;
    if (!across) return false;
    // `Of` gives an exterior wall its total in any case, so this face can do without. Otherwise
    // the one with openings yields to the one without.
    if (across->ParentWall()->IsExteriorWall() || (HasOpenings(&face) && !HasOpenings(across))) return true;
    // For two faces without openings the position decides, so that they don't both yield: with
    // centres at x + z of 2 and 5, the one at 5 leaves its total out. Equal sums keep both.
    const Vec3 own = face.Center3(), other = across->Center3();
    return other.x + other.z < own.x + own.z;
}

}  // namespace app
