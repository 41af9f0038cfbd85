/*
 * Draws a wall's footprint as a flat shape just above its top, or just below the level's floor
 * when the ceiling is viewed. A domain update places and redraws it; a change of markers,
 * selection or badness goes through UpdateMarkers, which places it again but redraws only if the
 * colour or the viewed room differs from what Draw last noted. The colour depends on whether the
 * wall belongs to what is viewed.
 */
#include "app/editor/plan2d/WallInPlanController.h"

#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/PlanDrawing.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/scene/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "engine/physics/Colliders.h"

namespace app {

namespace {

constexpr float kAboveWall = .005f;

}  // namespace

void WallInPlanController::Build(AbstractController* parent) {
    AbstractController::Build(parent);
    Owner().SetName("Wall2D");
    Owner().SetLayer(Layers::Wall2D);
    Owner().Add<MeshCollider>();
}

void WallInPlanController::DomainUpdate() {
    if (ParentLevel()->isBackward) return;
    AbstractController::DomainUpdate();
    Place();
    Draw();
}

// Who looks at a ceiling from below sees the walls before it.
void WallInPlanController::Place() {
    // With a wall 2.7 high at altitude 0, walls of other rooms are drawn at 2.705 and those in
    // view at 2.7075. From below the signs turn, -.005 and -.0075, so the walls in view are nearer
    // to the viewer both ways.
    const float height = EditorHelper::IsCeiling2D() ? -kAboveWall : ParentWall().GetWall().Height() + kAboveWall;
    const float before = IsInView() ? kAboveWall / 2 : 0;  // the walls of other rooms
    Owner().SetPosition({0, ParentLevel()->GetAltitude() + height + (height < 0 ? -before : before), 0});
}

void WallInPlanController::Draw() {
    // Noted before the early return for hidden walls too, since UpdateMarkers compares with both
    // to decide whether to draw again.
    drawnIn_ = GetColor(), drawnFor_ = EditorHelper::ViewedRoom();
    const Wall& wall = ParentWall().GetWall();
    PlanDrawing drawing;
    if (wall.IsHidden()) {
        drawing.DashedLine(wall.Start(), wall.End(), drawnIn_, PlanLook::WallLine, .12f);
        return drawing.ShowOn(Owner());
    }
    const WallFrame frame(wall);
    std::vector<Vec2> outline;
    for (const FootprintPoint point : ParentWall().Footprint().Outline()) outline.push_back(frame.ToPlan(point));
    const bool isFull = ParentWall().IsFullHeight();
    drawing.Area(outline, isFull ? drawnIn_ : PlanLook::LowWall);
    if (!isFull) drawing.Line(outline, drawnIn_, PlanLook::WallLine, true);
    else if (drawnIn_ == PlanLook::Wall && !IsAllInView()) drawing.Area(Band(), drawnIn_);
    drawing.ShowOn(Owner());
}

// Its full width from end to end, with the corners that it has with others of the viewed room: there the walls of other
// rooms leave off.
std::vector<Vec2> WallInPlanController::Band() const {
    // The corners count only where a wall in view meets this one at a right angle, and the
    // thickest one decides. A wall of length 4 between two such walls .2 thick gets a band from
    // -2.1 to 2.1.
    const Wall& wall = ParentWall().GetWall();
    const auto beyond = [&](Vec2 end) {
        float depth = 0;
        for (const Wall* other : ParentWall().Map().EndingAt(end, &wall)) {
            const auto* shown = For<WallInPlanController>(other);
            if (shown && shown->IsInView() && std::abs(glm::dot(other->Vector(), wall.Vector())) < .01f)
                depth = std::max(depth, other->Depth() / 2);
        }
        return depth;
    };
    const float half = wall.Length() / 2, start = -half - beyond(wall.Start()), end = half + beyond(wall.End());
    const WallFrame frame(wall);
    std::vector<Vec2> band;
    for (const FootprintPoint corner :
         {FootprintPoint(start, -wall.Depth() / 2), FootprintPoint(start, wall.Depth() / 2),
          FootprintPoint(end, wall.Depth() / 2), FootprintPoint(end, -wall.Depth() / 2)})
        band.push_back(frame.ToPlan(corner));
    return band;
}

void WallInPlanController::UpdateMarkers() {
    if (IsDisposed()) return;
    Place();
    // The room is compared besides the colour, because the band depends on it even where the
    // colour stays the same.
    if (drawnIn_ != GetColor() || drawnFor_ != EditorHelper::ViewedRoom()) Draw();
}

void WallInPlanController::SetBad(bool bad) {
    isBad_ = bad;
    UpdateMarkers();
}

bool WallInPlanController::IsAllInView() {
    const Ref<Room> viewed = EditorHelper::ViewedRoom();
    return !viewed || viewed.As<Level>();
}

bool WallInPlanController::IsInView() const {
    if (IsAllInView() || ParentWall().IsInActiveRoom()) return true;
    const auto* room = RoomSearch::Of(&ParentWall());
    return room && room->IsLevel();
}

Color WallInPlanController::GetColor() const {
    // The order is the precedence: a bad wall shows as bad even while it is selected.
    if (EditorHelper::IsRealEstate2D()) return Color(0, 0, 0);
    if (isBad_) return PlanLook::Bad;
    if (IsSelected()) return PlanLook::Active;
    return IsInView() ? PlanLook::Wall : PlanLook::OtherWall;
}

bool WallInPlanController::IsShownIn2D() const {
    return AbstractController::IsShownIn2D() && !EditorHelper::IsWall2D();
}

}  // namespace app
