#pragma once

#include <filament/Fence.h>
#include <filament/Texture.h>

#include "engine/render/Exposure.h"
#include "engine/scene/Daylight.h"
#include "engine/scene/Renderers.h"

namespace engine {

// What the active ReflectionProbe saw around it when it was last asked. Smooth surfaces reflect that, instead of a room
// in general.
class GpuProbe {
public:
    // Takes the pictures if the probe was asked for new ones, or the daylight is another. They are meant for
    // surroundings that are turned by `turn` about up (radians) and `strength` times as bright. What isn't there
    // `patience` seconds after that comes one by one, while frames go on. The answer tells whether the reflections are
    // others.
    bool Update(float turn, float strength, double patience);
    bool IsDrawing() const { return bool(drawn_); }
    filament::Texture* Reflections() const { return reflections_.Get(); }

private:
    void DrawSide(float turn);
    void ReadSide(float strength);
    // The pictures that are there so far.
    void Forget();

    WeakRef<ReflectionProbe> probe_;  // another one may get the same address
    int requests_ = 0;
    Daylight daylight_;
    double beganAt_ = 0;
    bool isDone_ = true;
    std::vector<Vec3> light_;     // of the pictures that are there
    Exposure side_;               // the next one
    Own<filament::Fence> drawn_;  // once it is there
    Own<filament::Texture> reflections_;
};

}  // namespace engine
