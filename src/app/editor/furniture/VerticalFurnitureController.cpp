#include "app/editor/furniture/VerticalFurnitureController.h"

#include <algorithm>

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
    const auto tags = Info() ? Info()->Tags() : std::vector<std::string>();
    if (std::find(tags.begin(), tags.end(), "Corner") != tags.end()) {
        // At the left end of the face it stands in the other corner of the room.
        const Vec3 size = GetDimensions().Size();
        if (plain.ProjectTo2D(Owner().Position()).X < std::max(size.x, size.z) - plain.Size().Width / 2) turn.y = -90;
    }
    return LookRotation(-plain.Normal()) * FromEuler(turn);
}

float VerticalFurnitureController::GetDefaultMaxLength(Dimension which) const {
    const auto* plain = ParentPlain();
    if (!plain || which == PlaneOffset) return DraggableFurnitureController::GetDefaultMaxLength(which);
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
