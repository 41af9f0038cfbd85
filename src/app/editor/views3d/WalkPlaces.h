#pragma once

#include "app/editor/views3d/PanoramaView.h"

namespace app {

class DraggableFurnitureController;

// Where a walker stands: within a room, or before something that is to fill the picture. Points of the world, metres.
class WalkPlaces {
public:
    // `target` itself when it is well within the room. Else the place where the line of the look enters the room, else
    // before one of its walls, else its middle.
    static Vec3 MoveCameraToRoomBounds(const AbstractRoomController& room, Vec3 target, Quat rotation);

    // It has a front from which it is looked at; to other items one just walks.
    static bool RequireFaceView(const DraggableFurnitureController& item);
    // Face-on, within its room and with no wall in between. `touched`: a point on it; `eyes`: their height;
    // `look`: from where one comes, which chooses the side of an item that stands with its back to one.
    static PanoramaView::Pose Framing(const DraggableFurnitureController& item, Vec3 touched, float eyes, Vec3 look);
    static PanoramaView::Pose Framing(const WallSideController& face, Vec3 touched, float eyes);
    // From which something of that width and height fills the screen.
    static float DistanceToFitViewport(Vec2 size);
};

}  // namespace app
