#pragma once

#include <filament/Material.h>
#include <filament/MaterialInstance.h>

#include "engine/render/Gpu.h"

namespace engine {

// The compiled materials of the folder "shaders". Blended ones stand in the order of Material::Blend.
// clang-format off
enum class Shader {
    LitOpaque, LitMasked, LitFade, LitTransparent,      // one picture
    RichOpaque, RichMasked, RichFade, RichTransparent,  // with bumps, detail and occlusion
    UnlitOpaque, UnlitMasked, UnlitTransparent,
    DrawingOpaque, DrawingTransparent,
    Panorama, Line, Hidden, Sky, Average, Smooth, Flat, Rim, Shadow, Mirror
};
// clang-format on

class Shaders {
public:
    static filament::Material* Get(Shader shader);
    // Set every parameter: it may have served before.
    static Own<filament::MaterialInstance> NewInstance(Shader shader);
    // An unlit one with its parameters set, but for the picture: white, without vertex colours.
    static Own<filament::MaterialInstance> NewUnlit(Shader shader);
    static void ForgetAll();
};

// Instances are kept for their next use. The graphics library must not destroy them: it goes on believing that the last
// one drawn is in place, and when the next gets the same number from the driver, it is drawn black.
template <>
void Own<filament::MaterialInstance>::Destroy(void* raw);

}  // namespace engine
