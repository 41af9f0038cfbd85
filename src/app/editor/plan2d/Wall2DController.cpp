/*
 * Draws a wall in the plan, with a dot at each end, and finds which part of it a touch holds. Hit
 * stores the held zone, from which the colour, the chosen dot and the dragged point follow.
 * DomainUpdate draws everything anew after a change of the wall, while UpdateMarkers draws only if
 * the colour, the viewed room or the hiding differs from what was drawn last. Walls that meet at a
 * corner each have a dot there, so a change of selection must reach the neighbours, too.
 */
#include "app/editor/plan2d/Wall2DController.h"

#include <numbers>

#include "app/editor/input/HitTest.h"
#include "app/editor/plan2d/MarkersController.h"
#include "app/editor/plan2d/WallDrag.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/MeshUtils.h"
#include "app/editor/scene/PlanDrawing.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/session/Screenshot.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/Pictured.h"
#include "app/state/SelectionManager.h"
#include "document/core/Device.h"
#include "document/core/RunAsync.h"
#include "document/core/VectorUtils.h"
#include "engine/physics/Colliders.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

// Metres.
constexpr float kAboveWall = .005f, kHiddenWidth = .06f, kDash = .12f;
constexpr float kDotAbove = 1.05f;  // the line around a selected room, too

// A rectangle along the wall: x runs from end to end with 0 in the middle, y across it.
std::vector<Vec2> Strip(float from, float to, float width) {
    return {{from, -width / 2}, {from, width / 2}, {to, width / 2}, {to, -width / 2}};
}

// A polygon of 36 points, one for every ten degrees.
std::vector<Vec2> Disc(float radius) {
    std::vector<Vec2> points;
    for (int turn = 0; turn < 360; turn += 10)
        points.emplace_back(radius * std::sin(ToRadians(float(turn))), radius * std::cos(ToRadians(float(turn))));
    return points;
}

// All dots share two meshes, a metre across.
void DrawDot(SceneObject& dot, bool isChosen) {
    static auto& meshes = *new std::array<Ref<Mesh>, 2>();
    // A dot without a renderer is drawn even if the mesh exists already, since drawing is what
    // gives it one. The shared mesh then takes the place of its own.
    if (!meshes[isChosen] || !dot.Get<MeshRenderer>()) {
        PlanDrawing drawing;
        drawing.Area(Disc(.5f), isChosen ? PlanLook::Corner : PlanLook::Wall);
        // The smaller disc lies on the larger and leaves a rim of .11 of the diameter: 2.2 cm for
        // a dot of 20 cm.
        drawing.Area(Disc(.39f), isChosen ? PlanLook::Active : PlanLook::Corner);
        drawing.ShowOn(dot);
        if (!meshes[isChosen]) meshes[isChosen] = dot.Get<MeshRenderer>()->SharedMesh();
    }
    dot.Get<MeshRenderer>()->SetSharedMesh(meshes[isChosen]);
}

}  // namespace

void Wall2DController::Build(AbstractController* parent) {
    AbstractController::Build(parent);
    Owner().SetName("Wall2D");
    Owner().SetLayer(Layers::Wall2D);
    Owner().Add<MeshCollider>();
    // Without the dots below, corners_ stays empty here, which UpdateCorners checks for.
    if (EditorHelper::IsVisitRoomMode()) return;
    // A picture of the view isn't of what one is working at.
    Screenshot::Taking.Subscribe(*this, [this] {
        // Asked before isPictured_ is set, as that changes the colours. A wall that is neither
        // marked nor has dots looks the same in the picture and is left alone.
        const bool isMarked = drawnIn_ == PlanLook::Active || IsSelected();
        if (!isMarked && !NeedShowCorners()) return;
        const auto update = [this, isMarked] {
            // If the selection is involved, the neighbours' dots are coloured for it as well, so
            // they must be updated along with this wall.
            isMarked || IsSelected() || drawnIn_ != GetColor() ? UpdateWithCorners() : UpdateCorners();
        };
        // The flag goes first, because the colours and dots are worked out from it. The plain look
        // lasts until the task below takes the flag back.
        isPictured_ = true, update();
        // It may have been selected meanwhile, or removed.
        RunAsync([wall = WeakRef(this), update] {
            if (wall && !wall->IsDisposed()) wall->isPictured_ = false, update();
        });
    });
    for (auto& corner : corners_) {
        corner = SceneObject::Create("Wall2DCorner", &Owner());
        corner->SetLayer(Layers::Wall2D);
        corner->SetActive(false);
        corner->Add<BoxCollider>(Box::Around(Vec3(0), {1, .01f, 1}));
    }
}

// ---- Where it is held ------------------------------------------------------------------------------------------

bool Wall2DController::Hit(Vec2 pixels) {
    const Camera* camera = Camera::Main();
    if (!camera || EditorHelper::Is3D()) return false;
    const Wall& wall = GetWall();
    const Vec3 world = camera->ScreenToWorld({pixels, 0});
    const float tolerance = Device::TapPositionToleranceMeters();
    // A very short wall can still be touched over the length of the tolerance.
    const float length = std::max(wall.Length(), tolerance);
    // Who is asked to drag a wall takes it by the dots that show it, and these are wider than it is; or misses a thick
    // one by a little.
    const bool isMeant = IsSelected() || HitTest::AreWallsMeant();
    // For a wall of 10 cm and a tolerance of 8 cm, this is 10 cm normally, 16 cm when it is
    // selected, and 18 cm when walls are meant.
    const float depth =
        std::max(wall.Depth() + (HitTest::AreWallsMeant() ? tolerance : 0), isMeant ? 2 * tolerance : tolerance);
    const float dot =
        HitTest::AreWallsMeant() ? CornerSize() : std::min(2 * ModelSettings::DefaultWallThickness(), 4 * tolerance);
    // A corner that is already held gets a larger square, so that it is easily taken again.
    const float square = std::max(dot, IsSelected() && IsCornerClicked() ? 2 * tolerance : tolerance);
    const Vec2 way = Vec2(world.x, world.z) - wall.Center();
    // A quick refusal by distance from the centre. The radius covers the whole strip and both
    // squares, so nothing that would hit below is lost.
    if (glm::length(way) > length / 2 + depth + square) return false;

    // A wall without length has no direction to measure along, so the offset from its centre is
    // taken as it is.
    const Vec2 at = wall.Length() > 0 ? Vec2(WallFrame(wall).ToFootprint({world.x, world.z})) : way;
    const auto isOnCorner = [&](ClickZone end) {
        return std::abs(at.x - CornerPlace(end, length, square)) <= square / 2 && std::abs(at.y) <= square / 2;
    };
    // Near its ends, too; but not a metre from the dot of a long one, where its corner would slant the room. Who is
    // asked to drag a wall takes a corner only by its dot.
    const float middle = length / 2 - (HitTest::AreWallsMeant() ? 0 : std::min(.1f * length, 2 * tolerance));
    ClickZone zone = at.x < -middle ? ClickZone::Start : at.x > middle ? ClickZone::End : ClickZone::Center;
    // The squares reach beyond the strip, so they are asked before a point outside it is refused.
    // Where they overlap on a short wall, the start wins.
    if (isOnCorner(ClickZone::Start)) zone = ClickZone::Start;
    else if (isOnCorner(ClickZone::End)) zone = ClickZone::End;
    else if (std::abs(at.x) > length / 2 || std::abs(at.y) > depth / 2) return false;
    // A low wall can be held only as a whole. A miss returns earlier and leaves the zone held
    // before.
    HoldAt(ParentWall().IsFullHeight() ? zone : ClickZone::Center);
    return true;
}

void Wall2DController::HoldAt(ClickZone zone) {
    heldAt_ = zone;
    Place();
}

Vec2 Wall2DController::HeldPoint() const {
    // IsChosen compares this point with the corners of other walls to colour their dots.
    return IsCornerClicked() ? WallTip{&GetWall(), heldAt_}.Point() : GetWall().Center();
}

Drag* Wall2DController::GetDrag() const { return IsDisposed() ? nullptr : &WallDrag::Of(*ParentLevel()); }

// A touch on another part of the selected wall selects anew.
bool Wall2DController::ForceProcessSelection(bool wasSelected, bool isSelected) {
    // The exchange must stay in front: it notes the zone at each call, even if the answer is
    // false. Otherwise a later call would compare with an outdated zone.
    return std::exchange(shownHeldAt_, heldAt_) != heldAt_ && wasSelected && isSelected;
}

void Wall2DController::SelectionMoved() {
    if (IsDisposed()) return;
    UpdateWithCorners();
    UpdateOpeningHandles();
}

// The walls that share its corners have dots there, too.
void Wall2DController::UpdateWithCorners() {
    if (IsDisposed()) return;
    UpdateMarkers();
    for (const Vec2 end : {GetWall().Start(), GetWall().End()})
        for (const Wall* other : ParentWall().Map().EndingAt(end, &GetWall()))
            if (auto* shown = For<Wall2DController>(other)) shown->UpdateMarkers();
}

// Doors and windows move along with a wall that goes across itself, and aren't told.
void Wall2DController::UpdateOpeningHandles() const {
    for (const WallSideController* face : {ParentWall().Front(), ParentWall().Back()})
        if (face)
            for (AbstractController* opening : face->Openings().All()) opening->UpdateMarkersLater();
}

// ---- Drawing ---------------------------------------------------------------------------------------------------

void Wall2DController::DomainUpdate() {
    AbstractController::DomainUpdate();
    const Wall& wall = GetWall();
    // A hidden wall counts only as wide as its dashes, whatever its depth.
    SetInitialBounds(Box::Around(Vec3(0), {wall.Length(), 0, wall.IsHidden() ? kHiddenWidth : wall.Depth()}));
    Place();
    Draw();
    UpdateCorners();
    UpdateOpeningHandles();
}

// Who looks at a ceiling from below sees the walls before it.
void Wall2DController::Place() {
    const Wall& wall = GetWall();
    const float height = EditorHelper::IsCeiling2D() ? -kAboveWall : wall.Height() + kAboveWall;
    // Before the walls of other rooms, and a coloured one before all.
    const float before = isBad_ || IsSelected() ? kAboveWall * .8f : IsInView() ? kAboveWall * .4f : 0;
    const SceneObject& standing = ParentWall().Owner();
    // The dots are children of this object and follow it, so they need no placing of their own
    // when the wall moves.
    Owner().SetPosition(standing.Position() + kUp * (height + (height < 0 ? -before : before)));
    Owner().SetRotation(standing.Rotation() * FromEuler(0, 180, 0));
    Owner().SetLocalScale(standing.LocalScale());
}

void Wall2DController::Draw() {
    const Wall& wall = GetWall();
    // Noted for UpdateMarkers, which compares them to tell whether the drawing is outdated.
    drawnIn_ = GetColor(), drawnFor_ = EditorHelper::ViewedRoom(), drawnHidden_ = wall.IsHidden();
    PlanDrawing drawing;
    if (wall.IsHidden()) {
        // A dash takes two thirds of a step. A wall of 1.8 m gets 10 dashes with steps of about
        // 18.6 cm, and the last one ends at 1.8 m. A very short wall gets a single dash over its
        // full length.
        const float half = wall.Length() / 2, count = std::max(1.f, std::round(wall.Length() / kDash / 1.5f));
        const float step = wall.Length() / (count - 1.f / 3);  // it ends with a dash
        for (float i = 0; i < count; i++)
            drawing.Area(Strip(step * i - half, step * (i + 2.f / 3) - half, kHiddenWidth), drawnIn_);
        drawing.ShowOn(Owner());
        // The collider is one unbroken strip, so the gaps between the dashes count as the wall,
        // too.
        return Owner().Get<MeshCollider>()->SetSharedMesh(
            MeshUtils::CreateMeshFromVertices(Strip(-half, half, kHiddenWidth)));
    }
    std::vector<Vec2> outline;
    for (const FootprintPoint point : ParentWall().Footprint().Outline()) outline.emplace_back(point);
    const bool isFull = ParentWall().IsFullHeight();
    // A low wall is filled in a colour of its own; its state shows in the line around it.
    drawing.Area(outline, isFull ? drawnIn_ : PlanLook::LowWall);
    if (!isFull) drawing.Line(outline, drawnIn_, PlanLook::WallLine, true);
    else if ((drawnIn_ == PlanLook::Wall || Pictured::now) && !IsAllInView()) drawing.Area(Band(), drawnIn_);
    drawing.ShowOn(Owner());
}

// Its full width from end to end, with the corners that it has with others of the viewed room: there the walls of other
// rooms leave off.
std::vector<Vec2> Wall2DController::Band() const {
    const Wall& wall = GetWall();
    const auto beyond = [&](Vec2 end) {
        float depth = 0;
        for (const Wall* other : ParentWall().Map().EndingAt(end, &wall)) {
            const auto* shown = For<Wall2DController>(other);
            // Hidden walls, those out of view and those that meet at a slant add nothing, as a
            // straight strip would stick out there.
            if (shown && shown->IsInView() && !other->IsHidden() && AreSquare(*other, wall))
                depth = std::max(depth, other->Depth() / 2);
        }
        return depth;
    };
    const float half = wall.Length() / 2;
    // A wall of 4 m that meets one of 20 cm at its start runs from -2.1 to 2.
    return Strip(-half - beyond(wall.Start()), half + beyond(wall.End()), wall.Depth());
}

void Wall2DController::UpdateMarkers() {
    if (IsDisposed()) return;
    MarkersController::WallChanged(GetWall());
    Place();
    // A new length or depth isn't noticed here; that is drawn by DomainUpdate.
    if (drawnIn_ != GetColor() || drawnFor_ != EditorHelper::ViewedRoom() || drawnHidden_ != GetWall().IsHidden())
        Draw();
    UpdateCorners();
}

void Wall2DController::SetBad(bool bad) {
    isBad_ = bad;
    UpdateMarkers();
}

bool Wall2DController::IsAllInView() {
    const Ref<Room> viewed = EditorHelper::ViewedRoom();
    // With no room viewed, or the level itself, no wall is set back behind others.
    return !viewed || viewed.As<Level>();
}

bool Wall2DController::IsInView() const {
    if (IsAllInView() || ParentWall().InActiveRoom()) return true;
    const auto* room = RoomSearch::GetRoomByController(&ParentWall());
    // A wall that belongs to the level rather than to one of its rooms stays in view whichever
    // room is viewed.
    return room && room->IsLevel();
}

// The order decides: a picture hides both bad and selected, and bad hides selected. A wall held by
// its corner keeps its usual colour, since then only the dot is marked.
Color Wall2DController::GetColor() const {
    if (EditorHelper::IsRealEstate2D()) return Color(0, 0, 0);
    if (Pictured::now || isPictured_) return PlanLook::Wall;
    if (isBad_) return PlanLook::Bad;
    if ((IsSelected() && !IsCornerClicked()) || ParentWall().IsSelected()) return PlanLook::Active;
    return IsInView() ? PlanLook::Wall : PlanLook::OtherWall;
}

bool Wall2DController::IsShownIn2D() const { return AbstractController::IsShownIn2D() && !EditorHelper::IsWall2D(); }

// ---- Corners ---------------------------------------------------------------------------------------------------

float Wall2DController::CornerSize() {
    const float thickness = ModelSettings::DefaultWallThickness();
    // The dot doubles when it would be small for a finger. With walls of 10 cm, it is 10 cm at a
    // tolerance of 10 cm, but 20 cm at one of 20 cm.
    return 2 * thickness > 1.4f * Device::TapPositionToleranceMeters() ? thickness : 2 * thickness;
}

float Wall2DController::CornerPlace(ClickZone end, float length, float size) const {
    // At a shared corner the dot is centred on the tip, so those of the walls that meet lie on
    // each other. At a free end it moves inwards: one of 20 cm by about 7 cm. Hit asks here as
    // well, so the touched square follows the drawn dot.
    const bool isFree = WallTip{&GetWall(), end}.Siblings().empty();
    const float distance = length / 2 - (isFree ? size / 2 / std::numbers::sqrt2_v<float> : 0);
    return end == ClickZone::Start ? -distance : distance;
}

bool Wall2DController::NeedShowCorners() const {
    return !isPictured_ && EditorHelper::EditRoomMode() && !EditorHelper::DrawWallsMode() &&
           !EditorHelper::IsRealEstate2D() && !EditorHelper::isDesignProject2D && IsShown() &&
           ParentWall().IsFullHeight() && IsInView() && WallLengths::Of(ParentWall()).any;
}

// The selected corner, or one of the selected wall.
bool Wall2DController::IsChosen(Vec2 corner) {
    SelectionManager* selection = EditorHelper::Selection();
    const auto selected = selection ? selection->ActiveController().As<Wall2DController>() : nullptr;
    if (!selected || selected->IsDisposed() || selected->isPictured_) return false;
    // Compared by place, not by wall, so that all dots lying on one corner are coloured alike.
    // With a corner held only that one is chosen, otherwise both ends of the selected wall.
    if (selected->IsCornerClicked()) return VectorUtils::Equal(selected->HeldPoint(), corner);
    return VectorUtils::Equal(selected->GetWall().Start(), corner) ||
           VectorUtils::Equal(selected->GetWall().End(), corner);
}

void Wall2DController::UpdateCorners() {
    if (!corners_[0]) return;
    const bool areShown = NeedShowCorners();
    const float size = areShown ? CornerSize() : 0;
    for (const ClickZone end : {ClickZone::Start, ClickZone::End}) {
        // The start has the first dot, the end the second.
        SceneObject& dot = *corners_[end == ClickZone::End];
        dot.SetActive(areShown);
        if (!areShown) continue;
        const bool isChosen = IsChosen(WallTip{&GetWall(), end}.Point());
        // Must come before the renderer is used below, as a new dot gets it here.
        DrawDot(dot, isChosen);
        dot.Get<MeshRenderer>()->SetEnabled(true);
        dot.SetLocalPosition({CornerPlace(end, GetWall().Length(), size), kDotAbove, 0});
        // The shared mesh is a metre across, so the scale is the diameter in metres. The box for
        // touches grows with it.
        dot.SetLocalScale({size, 1, size});
    }
}

}  // namespace app
