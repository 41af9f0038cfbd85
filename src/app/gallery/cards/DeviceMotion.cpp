/*
 * Turns the attitude that the platform reports into a camera's rotation and a flat-or-upright
 * answer, and locks the screen's orientation.
 */
#include "app/gallery/cards/DeviceMotion.h"

#include "document/core/Device.h"
#include "engine/native/Native.h"

namespace app {

namespace {

Quat Attitude() { return Native::Get().Attitude().value_or(kNoTurn); }

}  // namespace

bool DeviceMotion::IsGyroscopeEnabled() { return isWanted_ && Native::Get().Attitude(); }

Quat DeviceMotion::GyroAttitude() {
    const Quat attitude = Attitude();  // right-handed, z up
    return FromEuler(90, 0, 0) * Quat(-attitude.w, attitude.x, attitude.y, -attitude.z);
}

// Without a reading z is -1, so the device counts as flat; 0.75 is a tilt of about 41 degrees.
bool DeviceMotion::LiesFlat() { return std::abs((glm::inverse(Attitude()) * Vec3(0, 0, -1)).z) > 0.75f; }

void DeviceMotion::DisableAutoRotation(bool disable) {
    using Orientation = Native::Orientation;
    const Orientation present = document::Device::IsLandscape() ? Orientation::Landscape : Orientation::Portrait;
    Native::Get().LockOrientation(disable ? present : Orientation::Any);
}

}  // namespace app
