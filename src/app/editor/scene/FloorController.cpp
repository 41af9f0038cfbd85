/*
 * Builds the touchable and visible shapes of a floor and chooses what the plan shows of it.
 * Build() creates the scene objects once; DomainUpdate() gives them a mesh made from the floor's
 * outline, and ends with UpdateMarkers(), which only picks the plan's material and can therefore
 * run by itself when the view changes. A ground has a collider but neither renderer nor plan
 * object, so a null inPlan_ marks it in the methods that deal with the plan.
 */
#include "app/editor/scene/FloorController.h"

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/MeshUtils.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/scene/SceneTools.h"
#include "app/editor/scene/Viewpoint.h"
#include "app/state/Pictured.h"

namespace app {

namespace {

// The floor of a room within a room lies that much higher, so that it hides the larger one.
constexpr float kInscribedOffset = .003f;

// In the plan, a menu beside the floor keeps clear of its walls and their lengths; metres.
constexpr float kPlanMargin = .6f;

// One sees through it to the picture that is traced and furnished on, and to the grid while walls are drawn.
Ref<Material> DrawingFloor() {
    // Made at the first call and shared by the floors from then on. PlanMaterial() recognises it
    // by identity, so it has to stay a single object.
    static auto* material = new Ref<Material>([] {
        auto made = Make<Material>("Unlit/Drawing");
        made->SetBlendMode(Material::Blend::Fade);
        made->SetMainColor(PlanLook::DrawingFloor);
        return made;
    }());
    return *material;
}

// Makes a new material at each call; the two callers below keep theirs in a static.
Ref<Material> Filling(Color color) {
    auto made = Make<Material>("Unlit/Drawing");
    made->SetMainColor(color);
    return made;
}

// What the floors of other rooms look like while one is viewed.
Ref<Material> OtherFloor() {
    static auto* material = new Ref<Material>(Filling(PlanLook::OtherFloor));
    return *material;
}

Ref<Material> PlainFloor() {
    static auto* material = new Ref<Material>(Filling(PlanLook::PlainFloor));
    return *material;
}

}  // namespace

// The 3D finish and the plan's picture are separate objects on separate layers, so each can have
// its own material on the same mesh. A ground's front side goes on the plan's layer instead, as it
// has no picture there.
void FloorController::Build(AbstractController* parent) {
    BasePlainController::Build(parent);
    Owner().SetLayer(Layers::Floor3D);
    frontSide_ = SceneObject::Create("FRONT_SIDE", &Owner());
    frontSide_->SetLayer(IsGround() ? Layers::Floor2D : Layers::Floor3D);
    if (IsGround()) {
        frontSide_->SetLocalPosition({0, -.05f, 0});  // so that a touch finds the rooms first
    } else {
        frontSide_->Add<MeshRenderer>();
        inPlan_ = SceneObject::Create("Floor2D", &Owner());
        inPlan_->SetLayer(Layers::Floor2D);
        inPlan_->Add<MeshRenderer>()->SetShadows(ShadowMode::Off);
        inPlan_->Add<MeshCollider>();
    }
    frontSide_->Add<MeshCollider>();
    furniture_ = std::make_unique<CollectionController>(Plain().Furniture(), Shown::FloorFurniture, *this);
}

// The furniture's controllers go before the floor they were created for.
void FloorController::Dispose() {
    if (IsDisposed()) return;
    furniture_ = nullptr;
    BasePlainController::Dispose();
}

float FloorController::GetYPosition() const { return ParentLevel() ? ParentLevel()->GetAltitude() : 0; }

// The plan's y is the world's z; the height is the level's altitude, without the small lift of an
// inscribed room.
std::vector<Vec3> FloorController::Shape() const {
    std::vector<Vec3> shape;
    for (const Vec2 point : Plain().Shape()) shape.emplace_back(point.x, GetYPosition(), point.y);
    return shape;
}

Vec3 FloorController::Center3() const {
    const auto* room = ParentRoom();
    return ProjectTo3D(room && room->IsLevel() ? room->GetRoom().Center() : Plain().Center());
}

void FloorController::DomainUpdate() {
    BasePlainController::DomainUpdate();
    const bool isInscribed = ParentRoom() && ParentRoom()->IsInscribedRoom();
    // With an altitude of 2.8, an inscribed room's floor is put at 2.803, while GetYPosition()
    // still answers 2.8.
    Owner().SetPosition({0, GetYPosition() + (isInscribed ? kInscribedOffset : 0), 0});

    const auto mesh = MeshUtils::CreateMeshFromVertices(MeshUtils::WithoutSpikes(Plain().Shape()));
    // The collider needs its new mesh first, since the bounds on the next line are read from it.
    frontSide_->Get<MeshCollider>()->SetSharedMesh(mesh);
    SetInitialBounds(GetColliderBounds(*frontSide_));
    if (IsGround()) return;
    frontSide_->Get<MeshRenderer>()->SetSharedMesh(mesh);
    inPlan_->Get<MeshRenderer>()->SetSharedMesh(mesh);
    inPlan_->Get<MeshCollider>()->SetSharedMesh(mesh);
    if (Plain().Material()) MaterialUtils::SetMaterial(*frontSide_, Plain().Material());
    UpdateMarkers();
    // Doorways take on its finish. Not at each new shape: a refresh costs as much as the home is large.
    const Ref<MaterialData> before = std::exchange(finish_, Plain().Material());
    // Compares references: another finish object counts as a change, an edit within the same one
    // doesn't. The first update of a floor with a finish counts too, as finish_ starts out null.
    if (before != finish_ && ParentLevel()) ParentLevel()->UpdateRoomMarkersLater();
}

// ---- In the plan -----------------------------------------------------------------------------------------------

bool FloorController::IsGround() const { return ParentRoom() && ParentRoom()->IsLevel(); }

// With no room viewed, or a whole level, every floor is in view; otherwise only that of the viewed
// room.
bool FloorController::IsInView() const {
    const Ref<Room> viewed = EditorHelper::ViewedRoom();
    return !viewed || viewed.As<Level>() || (ParentRoom() && ParentRoom()->Domain() == viewed);
}

// The first case that applies wins: the real estate plan is plain whatever else holds, a
// see-through floor comes before the question of which room is viewed, and the finish is what
// remains. While Pictured::now is set, the see-through case is passed over, so floors are opaque.
void FloorController::UpdateMarkers() {
    if (!inPlan_) return;
    const float veil = EditorHelper::EditRoomModeStrict() ? PlanLook::EditingVeil : 0;
    auto* renderer = inPlan_->Get<MeshRenderer>();
    const auto picture = ParentLevel() ? ParentLevel()->GetLevel().Blueprint() : nullptr;
    const bool isSeenThrough = EditorHelper::DrawWallsMode() || (picture && picture->Visible());
    if (EditorHelper::IsRealEstate2D()) renderer->SetSharedMaterial(PlainFloor());
    else if (isSeenThrough && !Pictured::now) renderer->SetSharedMaterial(DrawingFloor());
    else if (!IsInView()) renderer->SetSharedMaterial(OtherFloor());
    else renderer->SetSharedMaterial(PlanFinish(Plain().Material(), veil));
}

// The mean of the three colour channels decides how pale the finish gets, and the veil moves that
// towards 1. If FloorPaleness() gives .4, a veil of .5 makes it .4 + .6 * .5 = .7, and a veil of 1
// makes it 1. Without an average colour, that of a default Color is used.
Ref<Material> FloorController::PlanFinish(const Ref<MaterialData>& finish, float veil) {
    const Color mean = MaterialUtils::GetAverageColor(finish).value_or(Color());
    const float paleness = glm::mix(PlanLook::FloorPaleness((mean.r + mean.g + mean.b) / 3), 1.f, veil);
    const auto material = MaterialUtils::CreateMaterial(finish, nullptr, [=](Material& copy) {
        copy.SetShader("Unlit/Drawing");
        copy.SetBlendMode(Material::Blend::Opaque);
        copy.SetFloat("_Paleness", paleness);
    });
    // A finish from which no material can be made looks like the floor of a room that isn't
    // viewed.
    return material ? material : OtherFloor();
}

// The translucent floor is exchanged for an opaque one, because a wall it is drawn over would show
// through.
Ref<Material> FloorController::PlanMaterial() const {
    const auto materials = inPlan_ ? inPlan_->Get<MeshRenderer>()->SharedMaterials() : std::vector<Ref<Material>>();
    return materials.empty() ? nullptr : materials[0] == DrawingFloor() ? OtherFloor() : materials[0];
}

bool FloorController::IsShownIn2D() const { return !EditorHelper::IsCeiling2D() && BasePlainController::IsShownIn2D(); }

bool FloorController::IsShownIn3D() const { return BasePlainController::IsShownIn3D() && Viewpoint::IsAbove(0); }

// In the plan, two opposite corners of the widened bounding box stand for the floor: one from (0,
// 0) to (4, 3) gives (-.6, -.6) and (4.6, 3.6). In 3D, or without an outline, the points are
// returned as they are.
std::vector<Vec3> FloorController::ScreenPoints() const {
    std::vector<Vec3> points = Shape();
    if (!EditorHelper::Is2D() || points.empty()) return points;
    Box box;
    for (const Vec3 point : points) box.Grow(point);
    const Vec3 margin(kPlanMargin, 0, kPlanMargin);
    return {box.min - margin, box.max + margin};
}

}  // namespace app
