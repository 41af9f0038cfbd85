/*
 * Converts fields of view between the screen's two axes, and picks camera limits from a room's
 * proportions and the screen's shape.
 */
#include "app/editor/scene/CameraHelper.h"

#include <algorithm>

#include "document/core/Device.h"

namespace app {

float CameraHelper::GetHorizontalFOV(float vertical, float aspect) {
    // The tangent of the half angle scales with the aspect, not the angle: 90 degrees at aspect 2
    // give about 127.
    return ToDegrees(2 * std::atan(std::tan(ToRadians(vertical) / 2) * aspect));
}

float CameraHelper::GetVerticalFOV(float horizontal, float aspect) { return GetHorizontalFOV(horizontal, 1 / aspect); }

float CameraHelper::GetMaxFieldOfView(float maxRoomSize, float roomHeight, float area) {
    const float screen = float(Device::Width()) / float(Device::Height());
    const bool isNarrow = maxRoomSize / roomHeight < 0.5f;
    if (Device::IsLandscape()) return isNarrow ? 70 : screen < 1.35f ? 80 : 75;
    if (isNarrow) return screen < 0.5f ? 80 : 70;
    if (!Device::IsWideAspectRatio()) return 80;
    return area < 2 ? 70 : area < 3.5f ? 75 : area < 5 ? 80 : area < 6 ? 90 : 100;
}

float CameraHelper::GetMinCameraDistance(Size size, float height, float area) {
    if (size.Max() / height < 0.5f) return height * 1.8f;
    if (area < 5 && Device::IsPortrait()) return SmallRoomCameraDistance;
    // A shorter side of 2 gives 3.6; from about 2.8 on, the limit of 5 holds.
    return std::clamp(size.Min() * 1.8f, 3.f, 5.f);
}

}  // namespace app
