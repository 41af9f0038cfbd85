#include "app/editor/furniture/VerticalFurnitureController.h"

#include <algorithm>

#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "document/model/WallSide.h"

namespace app {

Vec3 VerticalFurnitureController::GetPosition(Point point, const BasePlainController& plain, float planeOffset) const {
    // What is made to stand in a room has its origin in its middle; its back comes to the wall.
    const FurnitureInfo* item = Info();
    const bool isTopToWall = TurnsWithPlane() && GetNativePlane() == NativePlane::Ceiling;
    if (item && !isTopToWall &&
        (item->IsPrimitive() || item->IsTableTopFurniture() ||
         (item->IsFloorFurniture() && !item->IsOpening() && !item->IsCurtains() && !item->IsFireplace()))) {
        const Box box = GetDimensions();
        planeOffset += box.Extents().z - box.Center().z;
    }
    return DraggableFurnitureController::GetPosition(point, plain, planeOffset);
}

Quat VerticalFurnitureController::GetRotation(const BasePlainController& plain, float rotation, float) const {
    Vec3 turn(0, 0, rotation);
    if (TurnsWithPlane() && GetNativePlane() == NativePlane::Ceiling) turn.x = 270;  // its top to the wall
    return LookRotation(-plain.Normal()) * FromEuler(turn);
}

// At the left end of its face a corner cabinet stands in the other corner of the room, with its side to this wall. On a
// short wall both ends are near.
DraggableFurnitureController::Pose VerticalFurnitureController::PoseAt(const ItemPlacement& place) const {
    const Pose pose = DraggableFurnitureController::PoseAt(place);
    if (!Info() || !Info()->IsCorner()) return pose;
    const Box box = GetDimensions();
    const Vec3 size = box.Size();
    const float half = place.plain->Size().Width / 2;
    const auto* face = dynamic_cast<const WallSideController*>(place.plain.Get());
    const WallStretch free = face ? face->Extent() : WallStretch{-half, half};
    if (place.point.X >= std::min(std::max(size.x, size.z) - half, (free.left + free.right) / 2)) return pose;
    const Vec3 middle = pose.position + pose.rotation * (box.Center() + Vec3(0, 0, (size.x - size.z) / 2));
    const Quat turned = pose.rotation * FromEuler(0, -90, 0);
    return {middle - turned * box.Center(), turned};
}

float VerticalFurnitureController::GetDefaultMaxLength(Dimension which) const {
    const auto* plain = ParentPlain();
    if (!plain || which == PlaneOffset) return DraggableFurnitureController::GetDefaultMaxLength(which);
    // What can be seen of the wall, without its corners.
    if (const auto* face = dynamic_cast<const WallSideController*>(plain); which == Length && face) {
        const WallStretch free = Info() && Info()->IsOpening() ? face->HoleExtent() : face->ExtentInLine();
        return free.right - free.left;
    }
    return which == Length   ? plain->Size().Width
           : which == Height ? plain->Size().Height
                             : 2 * InitialBounds().Size().z;
}

std::vector<Vec2> VerticalFurnitureController::GetBaseResizeMarkers() const {
    if (EditorHelper::IsFloor2D()) return {{-1, 0}, {1, 0}};
    if (Info() && Info()->IsBaseCabinet()) return {{0, 1}, {-1, 0}, {1, 0}};
    return DraggableFurnitureController::GetBaseResizeMarkers();
}

bool VerticalFurnitureController::NeedShowMarkers(AbstractMarkers::Kind kind) const {
    if (kind == AbstractMarkers::Move && EditorHelper::Is3D() && Info() && Info()->IsFloorFurniture()) return false;
    return DraggableFurnitureController::NeedShowMarkers(kind);
}

Vec3 VerticalFurnitureController::GetSymbolPosition() const {
    Vec3 place = DraggableFurnitureController::GetSymbolPosition();
    // From the back to the middle.
    if (ParentPlain()) place += Owner().Rotation() * Vec3(0, 0, GetDimensions().Center().z);
    return place;
}

}  // namespace app
