/*
 * Fits a furniture item's asset to its size and places its scene object on the floor, ceiling or
 * wall face that the parent controller shows. The pose is set afresh from the document on each
 * update, so repeated calls add nothing up.
 */
#include "app/editor/scene/StandIns.h"

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/walls/WallSideController.h"

namespace app {

void SimpleFurnitureController::DomainUpdate() {
    AbstractController::DomainUpdate();
    const auto& item = Domain<Furniture>();
    const auto* plain = dynamic_cast<const BasePlainController*>(Parent());
    const auto* variation = item.Info();
    if (!plain || !variation || variation->item->IsPlinthOrCeilingMolding()) return;
    if (Asset() && Asset() != &Owner()) {
        MaterialUtils::SetMaterial(*Asset(), item, Assets());
        if (Assets()) {
            // The scale below is taken as absolute, which loses the sign of a negative width. This
            // brings it back: without an initial turn it is (-1, 1, 1).
            const Vec3 mirror = DomainScale().x < 0 ? Vec3(1) - 2.f * glm::abs(InitialRotation() * kRight) : Vec3(1);
            Asset()->SetLocalScale(mirror * InitialScale() *
                                   glm::abs(glm::inverse(InitialRotation()) * DomainScale()));
            Asset()->SetLocalPosition(DomainScale() * variation->item->position);
        }
    }
    // Normals point out of the room, so subtracting one moves an item into the room, and adding
    // one moves an opening into its wall.
    const bool isOnFloor = plain->Normal().y < 0, isOnCeiling = plain->Normal().y > 0;
    Owner().SetPosition(plain->ProjectTo3D(item.Position()) - plain->Normal() * item.PlaneOffset());
    if (isOnFloor) Owner().SetEuler({0, item.Rotation(), 0});
    else if (isOnCeiling) Owner().SetEuler({0, -item.Rotation(), 0});
    else Owner().SetRotation(LookRotation(-plain->Normal()) * FromEuler(0, 0, item.Rotation()));
    if (dynamic_cast<const Opening*>(&item)) {
        Owner().SetPosition(Owner().Position() + plain->Normal() * (plain->Domain<WallSide>().Thickness() / 2));
        static_cast<const WallSideController*>(plain)->UpdateReveal(*this);
    }
    Owner().SetLayer(isOnFloor ? Layers::FloorFurniture : isOnCeiling ? Layers::CeilingFurniture : Layers::WallFurniture, true);
}

}  // namespace app
