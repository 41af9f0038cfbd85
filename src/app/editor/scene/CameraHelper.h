#pragma once

#include "app/editor/scene/AbstractRoomController.h"

namespace app {

// How wide and how far cameras look on this screen. Degrees and metres.
class CameraHelper {
public:
    static constexpr float CameraAnimationTime = 1, SmallRoomCameraDistance = 5;

    static float GetHorizontalFOV(float vertical, float aspect);
    static float GetVerticalFOV(float horizontal, float aspect);

    // The widest vertical field of view for a room of that size: its longer side, height and area.
    static float GetMaxFieldOfView(float maxRoomSize, float roomHeight, float area);
    // At least so far from the middle of such a room a camera circles it.
    static float GetMinCameraDistance(Size size, float height, float area);
};

}  // namespace app
