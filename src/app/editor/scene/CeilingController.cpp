/*
 * Hangs a ceiling at its height, keeps the controllers of its lamps and decides what of it is
 * seen. Build() places the wrapper and then makes the lamps; each DomainUpdate() places it again
 * and renews mesh, collider, bounds and material from the plan. SetVisible() works out a separate
 * answer for the furniture, which can be seen where the ceiling isn't. In 3D that rests on
 * IsOpenAir(), which looks at the room's type, size and walls, and at the rooms next to it.
 */
#include "app/editor/scene/CeilingController.h"

#include <algorithm>

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/MeshUtils.h"
#include "app/editor/scene/SceneTools.h"
#include "app/editor/scene/Viewpoint.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/PolyLabel.h"
#include "document/model/ModelServices.h"
#include "document/model/ModelSettings.h"
#include "document/model/RoomTypes.h"

namespace app {

namespace {

// The ceiling of a room within a room hangs that much lower, so that it hides the larger one.
constexpr float kInscribedOffset = .003f;

}  // namespace

void CeilingController::Build(AbstractController* parent) {
    BasePlainController::Build(parent);
    Owner().Add<MeshRenderer>();
    Owner().Add<MeshCollider>();
    Owner().SetLocalEuler({0, 0, 180});
    Owner().SetLayer(Layers::Ceiling3D);
    frontSide_ = &Owner();
    Place();  // before its lamps, which hang where it is now
    furniture_ = std::make_unique<CollectionController>(Plain().Furniture(), Shown::CeilingFurniture, *this);
    // The plan shows them while one is selected, which may have gone.
    furniture_->CollectionChanged.Subscribe(*this, [this](const CollectionChange&) {
        for (auto* lamp : furniture_->All()) lamp->UpdateVisibleState();
    });
}

void CeilingController::Dispose() {
    if (IsDisposed()) return;
    furniture_ = nullptr;
    BasePlainController::Dispose();
}

float CeilingController::GetYPosition() const {
    // Without a level the height counts from zero.
    return (ParentLevel() ? ParentLevel()->GetAltitude() : 0) + Domain<Ceiling>().Height();
}

std::vector<Vec3> CeilingController::Shape() const {
    std::vector<Vec3> shape;
    for (const Vec2 point : Plain().Shape()) shape.emplace_back(point.x, GetYPosition(), point.y);
    return shape;
}

Vec3 CeilingController::Center3() const {
    const auto* room = ParentRoom();
    const Vec2 center = room && room->IsLevel() ? room->GetRoom().Center() : Plain().Center();
    return {center.x, GetYPosition(), center.y};
}

void CeilingController::Place() {
    const bool isInscribed = ParentRoom() && ParentRoom()->IsInscribedRoom();
    // The offset is in the wrapper's position alone: GetYPosition(), and with it Shape() and
    // ProjectTo3D(), leave it out.
    Owner().SetPosition({0, GetYPosition() - (isInscribed ? kInscribedOffset : 0), 0});
}

void CeilingController::DomainUpdate() {
    BasePlainController::DomainUpdate();
    Place();

    // The wrapper hangs upside down.
    std::vector<Vec2> outline = MeshUtils::WithoutSpikes(Plain().Shape());
    // A plan point (2, 3) becomes (-2, 3) in the mesh, and the wrapper's half turn about z brings
    // it back to x = 2.
    for (Vec2& point : outline) point.x = -point.x;
    const auto mesh = MeshUtils::CreateMeshFromVertices(outline);
    Owner().Get<MeshRenderer>()->SetSharedMesh(mesh);
    Owner().Get<MeshCollider>()->SetSharedMesh(mesh);
    SetInitialBounds(GetColliderBounds(Owner()));
    MaterialUtils::SetMaterial(Owner(), Plain().Material() ? Plain().Material() : Make<MaterialData>(Color()));
}

void CeilingController::SetVisible(bool visible) {
    BasePlainController::SetVisible(visible);
    // The plan has symbols of them, and a pergola stands in the open air.
    const bool isInOpenAir = !visible && EditorHelper::Is3D() && IsSeenFromBelow();
    const bool areShown = visible || isInOpenAir || (EditorHelper::IsFloor2D() && BasePlainController::IsShownIn2D());
    if (furniture_)
        for (auto* item : furniture_->All())
            item->SetParentVisible(areShown && !(isInOpenAir && IsDefaultLight(item->Domain<document::Furniture>())));
}

// The mesh sits on the wrapper itself, so the object passed in isn't needed. Only the renderer is
// switched; the collider stays as it is.
void CeilingController::HideShowObject(SceneObject&, bool visible) { Owner().Get<MeshRenderer>()->SetEnabled(visible); }

bool CeilingController::IsShownIn2D() const {
    return ParentRoom() && !ParentRoom()->IsLevel() && BasePlainController::IsShownIn2D() && !EditorHelper::IsFloor2D();
}

// Leaves the question of open air out, so that SetVisible() can still show furniture where
// IsShownIn3D() says no.
bool CeilingController::IsSeenFromBelow() const {
    return ParentRoom() && !ParentRoom()->IsLevel() && BasePlainController::IsShownIn3D() &&
           Viewpoint::IsBelow(Owner().Position().y);
}

// The order matters: the first test makes sure that there is a parent room before it is
// dereferenced.
bool CeilingController::IsShownIn3D() const { return IsSeenFromBelow() && !IsOpenAir(*ParentRoom()); }

bool CeilingController::IsOpenAir(const AbstractRoomController& room, bool isNeighbour) {
    const std::string type = room.GetRoom().RoomType();
    const bool isGarden = type == document::RoomTypes::Outdoor;
    // As a neighbour only a garden counts; the room first asked about may also have no type.
    if (!isGarden && (isNeighbour || !type.empty())) return false;
    constexpr float kLargestTerrace = 40;  // square metres; what is larger, as half of a garden, has no roof
    LevelPlan& plan = room.ParentLevel()->Plan();
    if (isGarden && (room.GetArea() > kLargestTerrace || plan.HasRoomsWithin(room.GetRoom()))) return true;
    const auto leadsToGarden = [&](const auto& wall) {
        for (const float side : {-1.f, 1.f}) {
            // Probes both sides of the wall, so it doesn't matter which way the normal points; the
            // room itself is skipped below.
            const auto other = plan.RoomAt(wall->Center() + side * wall->Depth() * wall->Normal());
            const auto* shown = AbstractController::For<AbstractRoomController>(other.Get());
            // Passing true ends the recursion after one step, since a neighbour doesn't ask its
            // own neighbours. Two adjoining gardens would otherwise ask each other without end.
            if (shown && shown != &room && IsOpenAir(*shown, true)) return true;
        }
        return false;
    };
    const auto isHidden = [](const auto& wall) { return wall->IsHidden(); };
    const auto leadsOutside = [&](const auto& wall) {
        return isHidden(wall) && (plan.IsExteriorWall(*wall) || (!isNeighbour && leadsToGarden(wall)));
    };
    const auto walls = room.GetBoundingWalls();
    // For a garden one hidden wall that leads outside is enough. A room without a type needs all
    // its walls hidden and one of them towards a garden; with no walls at all the second test
    // fails, so it isn't in the open air.
    return isGarden ? std::ranges::any_of(walls, leadsOutside)
                    : std::ranges::all_of(walls, isHidden) && std::ranges::any_of(walls, leadsToGarden);
}

void CeilingController::AddDefaultLight() {
    const Room* room = ParentRoom() ? &ParentRoom()->GetRoom() : nullptr;
    if (!room || furniture_->Count() > 0) return;
    const auto lamp = ModelServices::Instance().createFurniture(ModelSettings::DefaultLampId);
    if (!lamp) return;
    // The middle of a room that goes round a corner lies in a wall, or outside.
    const std::vector<Vec2> outline = room->Shape();
    Vec2 center = room->Center();
    // The distance is negative outside the outline, so this catches both a middle that lies
    // outside and one within half a metre of an edge. The replacement is the inner point farthest
    // from the edges, to within 0.05.
    if (PolyLabel::PointToPolygonDist(center, outline) < .5f) center = PolyLabel::GetPolyLabel(outline, .05f);
    // From the plan into the ceiling's mirrored frame: a middle at (2, 3) is stored as (-2, 3).
    lamp->SetPosition({-center.x, center.y});
    Project::CalculateCeilingLight(*lamp);
    // The lamp goes into the plan only; its controller follows from the collection's change event.
    room->Ceiling()->Furniture().Add(lamp);
}

bool CeilingController::IsDefaultLight(const document::Furniture& lamp) {
    // Compares catalog items, so a lamp of this model that the user hung counts as well.
    return lamp.Info() && lamp.Info()->item == FurnitureCatalog::GetFurnitureById(ModelSettings::DefaultLampId);
}

}  // namespace app
