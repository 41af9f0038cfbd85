/*
 * Adapts the placing, materials and visibility of draggable furniture to a ceiling. Position and
 * rotation are computed in the ceiling's upside-down frame and handed to the base class or its
 * callers. In the floor plan visibility is shared: one selected item reveals all that hang from
 * the same ceiling, so selecting or deselecting one refreshes them all.
 */
#include "app/editor/furniture/CeilingFurnitureController.h"

#include <algorithm>

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/scene/CeilingController.h"
#include "app/state/EditorHelper.h"
#include "document/core/Device.h"

namespace app {

// A lamp may take up at most the ceiling's height divided by 2.5. Under a ceiling of 2.5 m that is
// 1 m, so a lamp of 1.2 m has its offset reduced by .2. Primitives get a tenth of a millimetre
// instead, which keeps their face out of the ceiling's own plane.
Vec3 CeilingFurnitureController::GetPosition(Point point, const BasePlainController& plain, float planeOffset) const {
    const bool isOnItsBack = TurnsWithPlane() && GetNativePlane() == NativePlane::Wall;
    // A lamp's cord is shortened in a low room.
    if (Info() && Info()->IsCeilingLamp() && !isOnItsBack)
        planeOffset -= std::max(0.f, Item().Height() - plain.Domain<Ceiling>().Height() / 2.5f);
    else if (Info() && Info()->IsPrimitive() && !isOnItsBack) planeOffset += .0001f;
    return DraggableFurnitureController::GetPosition(point, plain, planeOffset);
}

Quat CeilingFurnitureController::GetRotation(const BasePlainController&, float rotation, float tilt) const {
    // In the ceiling's own frame, which is upside down.
    Vec3 turn(Info() && Info()->SupportsTiltByAxisX() ? tilt : 0, rotation, 180);
    // An item made for walls loses its tilt here, as the same axis lays it on its back. A cube
    // made for floors drops one of the two half turns and so ends up upside down.
    if (TurnsWithPlane()) {
        const NativePlane native = GetNativePlane();
        if (native == NativePlane::Wall) turn.x = 270;  // its back to the ceiling
        else if (native == NativePlane::Floor && Info()->IsCube()) turn.z = 0;
    }
    // Without rotation and tilt the two half turns about Z cancel, and the item hangs upright.
    return FromEuler(0, 0, 180) * FromEuler(turn);
}

void CeilingFurnitureController::ShowPlacement(const ItemPlacement& place) {
    DraggableFurnitureController::ShowPlacement(place);
    // Comes after the base has placed the item, so that the room's light is updated for the new
    // place.
    if (auto* room = ParentPlain() ? ParentPlain()->ParentRoom() : nullptr) room->UpdateLightPosition();
}

std::function<void(Material&)> CeilingFurnitureController::GetAdjustment() const {
    // An empty function means that materials stay as they are.
    if (Device::SupportsPointLights()) return {};
    return [](Material& material) { MaterialUtils::AdjustLightness(material, 2); };
}

bool CeilingFurnitureController::NeedShowMarkers(AbstractMarkers::Kind kind) const {
    return kind == AbstractMarkers::Distance ? EditorHelper::Is3D() || EditorHelper::IsCeiling2D()
                                             : DraggableFurnitureController::NeedShowMarkers(kind);
}

std::vector<AbstractController*> CeilingFurnitureController::LampsOfCeiling() const {
    // None while it has no parent or hangs from something else; otherwise the item itself is among
    // them.
    const auto* ceiling = dynamic_cast<CeilingController*>(ParentPlain());
    return ceiling ? ceiling->Furniture().All() : std::vector<AbstractController*>();
}

bool CeilingFurnitureController::IsShownIn2D() const {
    const auto isSelected = [](const AbstractController* lamp) { return lamp->IsSelected(); };
    return DraggableFurnitureController::IsShownIn2D() &&
           (!EditorHelper::IsFloor2D() || EditorHelper::IsRealEstate2D() ||
            std::ranges::any_of(LampsOfCeiling(), isSelected));
}

// IsShownIn2D of each lamp depends on the selection of the others, so this one alone is not enough
// to refresh.
void CeilingFurnitureController::ShowSelection() {
    for (auto* lamp : LampsOfCeiling()) lamp->UpdateVisibleState();
    DraggableFurnitureController::ShowSelection();
}

void CeilingFurnitureController::HideSelection() {
    DraggableFurnitureController::HideSelection();
    // Follows the base's hiding, the reverse of the order in ShowSelection.
    for (auto* lamp : LampsOfCeiling()) lamp->UpdateVisibleState();
}

}  // namespace app
