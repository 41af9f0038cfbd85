/*
 * Decides how an item on a wall's face is drawn: its layer, whether it is seen in 2D and 3D, and
 * from which distance to the camera. Both visibility tests combine the base class's answer with
 * the state of the wall that carries the item, which they get from IsVisibleOnHiddenWall. Placing
 * a wall panel also passes its place on to the face.
 */
#include "app/editor/furniture/WallFurnitureController.h"

#include <algorithm>

#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "engine/scene/Camera.h"

namespace app {

int WallFurnitureController::GetLayer() const {
    return Info() && Info()->IsFloorFurniture() && !Info()->IsCurtains() ? Layers::FloorFurniture
                                                                         : Layers::WallFurniture;
}

void WallFurnitureController::ShowPlacement(const ItemPlacement& place) {
    VerticalFurnitureController::ShowPlacement(place);
    const auto* variation = Item().Info();
    const auto* face = dynamic_cast<const WallSideController*>(place.plain.Get());
    if (!face || !variation || !variation->IsWallPanel()) return;
    face->UpdatePanel(*this, place.point, place.offset);
    UpdateSymbol();  // which ends where the wall does, too
}

bool WallFurnitureController::IsVisibleOnHiddenWall() const {
    const auto* face = dynamic_cast<const WallSideController*>(ParentPlain());
    // An item on no wall face, or one that stands on the floor, doesn't depend on the wall. For
    // others both the face and its wall have to be showing.
    return !face || (Info() && Info()->IsFloorFurniture()) ||
           (face->Visible() && !face->Parent()->Domain<Wall>().IsHidden());
}

bool WallFurnitureController::IsShownIn2D() const {
    const bool isPrimitive = Info() && Info()->IsPrimitive();
    if (EditorHelper::IsFloor2D() && Info() && Info()->IsSloppedCeiling()) return false;
    // Before the other wall of its corner a cabinet is seen, too.
    const bool isInCorner = EditorHelper::IsWall2D() && Info() && Info()->IsCorner();
    return (Whole() || isInCorner || IsVisibleOnHiddenWall()) && VerticalFurnitureController::IsShownIn2D() &&
           (!EditorHelper::EditRoomModeStrict() || isPrimitive);
}

bool WallFurnitureController::IsShownIn3D() const {
    if (!VerticalFurnitureController::IsShownIn3D()) return false;
    const Camera* camera = Camera::Main();
    if (Whole() || !camera || !ParentPlain() || (Info() && Info()->IsAlwaysVisibleIn3dFurniture())) return true;
    if (!IsVisibleOnHiddenWall()) return false;
    // Seen from the side, a cabinet at the edge of the picture hides the room.
    const Vec3 forward = camera->Owner().Forward(), normal = ParentPlain()->Normal();
    const Vec3 across(forward.x, 0, forward.z);
    if (glm::length(across) < .01f) return true;  // from straight above nothing is in the way
    // Items look along the reversed normal, so 0 degrees is a wall faced head-on, and over 90 one
    // looked at from behind. A walker then loses only an item within 1 cm of the eye (.01 * .01 =
    // 1e-4); other views lose hanging cabinets beyond 110.
    const float turn = AngleBetween(across, normal);
    if (turn > 90 && EditorHelper::CurrentView() == EditorHelper::View::Walk) {
        const Vec3 eye = glm::inverse(Owner().Rotation()) * (camera->Owner().Position() - Owner().Position());
        return GetDimensions().SquaredDistance(eye) >= 1e-4f;  // unless the walker stands in it
    }
    return turn <= 110 || !Info() || !Info()->IsWallCabinet() || Info()->IsFloorFurniture();
}

float WallFurnitureController::GetMinVisibilityDistanceToCamera() const {
    constexpr float kTall = 1.2f, kNear = .3f;
    const FurnitureInfo* item = Info();
    const bool isLowKind = item && ((item->IsWallCabinet() && !item->IsFloorFurniture()) || item->IsBaseCabinet());
    if ((isLowKind && Item().Height() <= kTall) || EditorHelper::CurrentView() != EditorHelper::View::Panorama)
        return kNear;
    // Grows with the item's depth: .6 m gives .66, and from about .91 m on it stays at 1.
    return std::min(1.f, GetDimensions().Size().z * 1.1f);
}

bool WallFurnitureController::NeedShowMarkers(AbstractMarkers::Kind kind) const {
    if (kind != AbstractMarkers::Distance) return VerticalFurnitureController::NeedShowMarkers(kind);
    // In other 2D views only what stands on the floor shows its distances.
    return EditorHelper::Is3D() || EditorHelper::IsWall2D() ||
           (EditorHelper::Is2D() && Info() && Info()->IsFloorFurniture());
}

bool WallFurnitureController::ShouldBeHidden() const {
    // A cooker hood is exempt, whatever the base class decides.
    return (!Info() || !Info()->IsCookerHood()) && VerticalFurnitureController::ShouldBeHidden();
}

}  // namespace app
