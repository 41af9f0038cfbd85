#include "app/editor/plan2d/WallInPlanController.h"

#include "app/editor/plan2d/PlanDrawing.h"
#include "app/editor/plan2d/PlanLook.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/RoomSearch.h"
#include "app/editor/state/EditorHelper.h"
#include "app/editor/walls/WallSideController.h"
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
    Owner().SetPosition({0, ParentLevel()->GetAltitude() + ParentWall().GetWall().Height() + kAboveWall, 0});
    drawnIn_ = GetColor();
    Draw();
}

void WallInPlanController::Draw() {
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
    drawing.ShowOn(Owner());
}

void WallInPlanController::UpdateMarkers() {
    if (IsDisposed() || drawnIn_ == GetColor()) return;
    drawnIn_ = GetColor();
    Draw();
}

void WallInPlanController::SetBad(bool bad) {
    isBad_ = bad;
    UpdateMarkers();
}

bool WallInPlanController::IsInView() const {
    const Ref<Room> viewed = EditorHelper::ViewedRoom();
    if (!viewed || viewed.As<Level>() || ParentWall().IsInActiveRoom()) return true;
    const auto* room = RoomSearch::Of(&ParentWall());
    return room && room->IsLevel();
}

Color WallInPlanController::GetColor() const {
    if (EditorHelper::IsRealEstate2D()) return Color(0, 0, 0);
    if (isBad_) return PlanLook::Bad;
    if (IsSelected()) return PlanLook::Active;
    return IsInView() ? PlanLook::Wall : PlanLook::OtherWall;
}

bool WallInPlanController::IsShownIn2D() const {
    return AbstractController::IsShownIn2D() && !EditorHelper::IsWall2D();
}

}  // namespace app
