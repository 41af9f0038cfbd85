#include "engine/render/Shaders.h"

#include <shaders.h>

#include <array>

namespace engine {

namespace {

struct Package {
    const uint8_t* data;
    int size;
};

#define PACKAGE(name) Package{SHADERS_##name##_DATA, SHADERS_##name##_SIZE}
// In the order of Shader.
Package PackageOf(Shader shader) {
    const Package packages[] = {
        PACKAGE(LIT_OPAQUE),   PACKAGE(LIT_MASKED),   PACKAGE(LIT_FADE),  PACKAGE(LIT_TRANSPARENT),
        PACKAGE(RICH_OPAQUE),  PACKAGE(RICH_MASKED),  PACKAGE(RICH_FADE), PACKAGE(RICH_TRANSPARENT),
        PACKAGE(UNLIT_OPAQUE), PACKAGE(UNLIT_MASKED), PACKAGE(UNLIT_TRANSPARENT),
        PACKAGE(PANORAMA),     PACKAGE(LINE),         PACKAGE(HIDDEN),    PACKAGE(SKY),
        PACKAGE(AVERAGE),      PACKAGE(SMOOTH),
        PACKAGE(FLAT),         PACKAGE(RIM),          PACKAGE(SHADOW)};
    return packages[size_t(shader)];
}
#undef PACKAGE

std::array<filament::Material*, size_t(Shader::Shadow) + 1> built{};

}  // namespace

filament::Material* Shaders::Get(Shader shader) {
    filament::Material*& material = built[size_t(shader)];
    if (!material) {
        const Package package = PackageOf(shader);
        material = filament::Material::Builder().package(package.data, size_t(package.size)).build(Gpu::Engine());
    }
    return material;
}

void Shaders::ForgetAll() {
    for (filament::Material*& material : built)
        if (material) Gpu::Engine().destroy(std::exchange(material, nullptr));
}

}  // namespace engine
