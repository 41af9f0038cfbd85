#pragma once

#include <optional>
#include <vector>

#include "engine/render/GpuObject.h"
#include "engine/scene/Camera.h"

namespace engine {

// Everything that wants to be drawn. Graphics memory holds only what a camera has shown; and of more than there is room
// for, what looks largest.
class GpuCrowd {
public:
    // Before these cameras draw: brings there what they show, as far as it fits. In a window, of more than that as much
    // as is drawn quickly: `seconds` is what the last drawing took. A picture may take its time.
    static void Show(const std::vector<Camera*>& cameras, std::optional<double> seconds = {});

    // It is active, and not there or no longer right.
    static void Await(GpuObject& object);
    static void Remove(GpuObject& object);
};

}  // namespace engine
