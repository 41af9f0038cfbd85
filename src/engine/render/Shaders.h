#pragma once

#include <filament/Material.h>
#include <filament/MaterialInstance.h>

#include "engine/render/Gpu.h"

namespace engine {

// The compiled materials of the folder "shaders". Blended ones stand in the order of Material::Blend.
enum class Shader {
    LitOpaque, LitMasked, LitFade, LitTransparent,      // one picture
    RichOpaque, RichMasked, RichFade, RichTransparent,  // with bumps, detail and occlusion
    UnlitOpaque, UnlitMasked, UnlitTransparent,
    Panorama, Line, Hidden, Sky, Average, Smooth, Flat, Rim, Shadow
};

class Shaders {
public:
    static filament::Material* Get(Shader shader);
    static Own<filament::MaterialInstance> NewInstance(Shader shader) { return Get(shader)->createInstance(); }
    static void ForgetAll();
};

}  // namespace engine
