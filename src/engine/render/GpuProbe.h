#pragma once

#include <filament/Texture.h>

#include "engine/render/Gpu.h"
#include "engine/scene/Daylight.h"
#include "engine/scene/Renderers.h"

namespace engine {

// What the active ReflectionProbe saw around it when it was last asked. Smooth surfaces reflect that, instead of a room
// in general.
class GpuProbe {
public:
    // Takes the pictures if the probe was asked for new ones, or the daylight is another. They are meant for
    // surroundings that are turned by `turn` about up (radians) and `strength` times as bright. In a large home they
    // come one by one, with frames between them. The answer tells whether the reflections are others.
    bool Update(float turn, float strength);
    filament::Texture* Reflections() const { return reflections_.Get(); }

private:
    const ReflectionProbe* probe_ = nullptr;
    int requests_ = 0;
    Daylight daylight_;
    bool isDone_ = true;
    std::vector<Vec3> light_;  // of the pictures that are there
    Own<filament::Texture> reflections_;
};

}  // namespace engine
