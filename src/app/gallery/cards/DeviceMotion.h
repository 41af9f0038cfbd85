#pragma once

#include "engine/base/Maths.h"
#include "engine/base/PerRun.h"

namespace app {

using namespace engine;

// How the device is held, for looking around in a panorama by turning it.
class DeviceMotion {
public:
    // It stays off on a device that has none.
    static void EnableGyroscope(bool enable) { isWanted_ = enable; }
    static bool IsGyroscopeEnabled();
    // The turn of a camera that looks out of the device's back.
    static Quat GyroAttitude();
    // On a table rather than upright in the hand.
    static bool LiesFlat();

    // The screen stays as it is now, however the device is turned.
    static void DisableAutoRotation(bool disable);

private:
    static inline PerRun<bool> isWanted_;
};

}  // namespace app
