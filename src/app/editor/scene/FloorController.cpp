#include "app/editor/scene/FloorController.h"

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/MeshUtils.h"
#include "app/editor/scene/SceneTools.h"
#include "app/editor/state/EditorHelper.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

// The floor of a room within a room lies that much higher, so that it hides the larger one.
constexpr float kInscribedOffset = .003f;

Ref<Material> GroundMaterial() {
    static auto* material = new Ref<Material>([] {
        auto made = Make<Material>("Unlit/Color");
        made->SetMainColor(Color::Bytes(245, 245, 245));
        return made;
    }());
    return *material;
}

}  // namespace

void FloorController::Build(AbstractController* parent) {
    BasePlainController::Build(parent);
    // The ground of a level is only seen in the plan.
    const bool isGround = ParentRoom() && ParentRoom()->IsLevel();
    Owner().SetLayer(Layers::Floor3D);
    frontSide_ = SceneObject::Create("FRONT_SIDE", &Owner());
    frontSide_->SetLayer(isGround ? Layers::Floor2D : Layers::Floor3D);
    frontSide_->Add<MeshRenderer>()->SetShadows(isGround ? ShadowMode::Off : ShadowMode::On);
    frontSide_->Add<MeshCollider>();
    furniture_ = std::make_unique<CollectionController>(Plain().Furniture(), Shown::FloorFurniture, *this);
}

void FloorController::Dispose() {
    if (IsDisposed()) return;
    furniture_ = nullptr;
    BasePlainController::Dispose();
}

float FloorController::GetYPosition() const { return ParentLevel() ? ParentLevel()->GetAltitude() : 0; }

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
    Owner().SetPosition({0, GetYPosition() + (isInscribed ? kInscribedOffset : 0), 0});

    const auto mesh = MeshUtils::FromOutline(MeshUtils::WithoutLoops(Plain().Shape()));
    frontSide_->Get<MeshRenderer>()->SetSharedMesh(mesh);
    frontSide_->Get<MeshCollider>()->SetSharedMesh(mesh);
    SetInitialBounds(GetColliderBounds(*frontSide_));
    if (ParentRoom() && ParentRoom()->IsLevel()) frontSide_->Get<MeshRenderer>()->SetSharedMaterial(GroundMaterial());
    else if (Plain().Material()) MaterialUtils::SetMaterial(*frontSide_, Plain().Material());
}

bool FloorController::IsShownIn2D() const { return !EditorHelper::IsCeiling2D() && BasePlainController::IsShownIn2D(); }

bool FloorController::IsShownIn3D() const {
    const Camera* camera = Camera::Main();
    return BasePlainController::IsShownIn3D() && camera && camera->Owner().Position().y > 0;
}

}  // namespace app
