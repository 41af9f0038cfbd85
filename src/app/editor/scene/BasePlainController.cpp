/*
 * Finds the room a surface belongs to from its parent, and snaps world points to the surface by
 * way of its 2D frame.
 */
#include "app/editor/scene/BasePlainController.h"

#include "app/editor/scene/AbstractRoomController.h"

namespace app {

AbstractRoomController* BasePlainController::ParentRoom() const {
    return dynamic_cast<AbstractRoomController*>(Parent());
}

Vec3 BasePlainController::ProjectToSurface(Vec3 world) const {
    if (!IsDisposed()) return ProjectTo3D(ProjectTo2D(world));
    LogDisposedError("ProjectToSurface");
    return Vec3(0);
}

}  // namespace app
