/*
 * Builds compiled materials on first request and recycles their instances. Get() fills one slot of
 * `built` per Shader; NewInstance() takes an instance that an earlier owner gave up, or creates
 * one. When an Own of an instance lets go, Destroy() puts it on its material's list instead of
 * destroying it, so the lists shrink only through reuse or ForgetAll().
 */
#include "engine/render/Shaders.h"

#include <shaders.h>

#include <array>
#include <unordered_map>

namespace engine {

namespace {

struct Package {
    const uint8_t* data;
    int size;
};

#define PACKAGE(name) \
    Package { SHADERS_##name##_DATA, SHADERS_##name##_SIZE }
// In the order of Shader.
Package PackageOf(Shader shader) {
    // Picked by the enum's number alone, so a new Shader needs its package at the same position:
    // UnlitOpaque is 8 and finds the ninth entry.
    const Package packages[] = {PACKAGE(LIT_OPAQUE),
                                PACKAGE(LIT_MASKED),
                                PACKAGE(LIT_FADE),
                                PACKAGE(LIT_TRANSPARENT),
                                PACKAGE(RICH_OPAQUE),
                                PACKAGE(RICH_MASKED),
                                PACKAGE(RICH_FADE),
                                PACKAGE(RICH_TRANSPARENT),
                                PACKAGE(UNLIT_OPAQUE),
                                PACKAGE(UNLIT_MASKED),
                                PACKAGE(UNLIT_TRANSPARENT),
                                PACKAGE(DRAWING_OPAQUE),
                                PACKAGE(DRAWING_TRANSPARENT),
                                PACKAGE(PANORAMA),
                                PACKAGE(LINE),
                                PACKAGE(HIDDEN),
                                PACKAGE(SKY),
                                PACKAGE(AVERAGE),
                                PACKAGE(SMOOTH),
                                PACKAGE(FLAT),
                                PACKAGE(RIM),
                                PACKAGE(SHADOW), PACKAGE(MIRROR)};
    return packages[size_t(shader)];
}
#undef PACKAGE

// Sized by the last enumerator; one added behind Mirror would index past the end unless this
// changes too.
std::array<filament::Material*, size_t(Shader::Mirror) + 1> built{};

std::unordered_map<const filament::Material*, std::vector<filament::MaterialInstance*>>& Unused() {
    static auto* unused = new std::unordered_map<const filament::Material*, std::vector<filament::MaterialInstance*>>();
    return *unused;
}

}  // namespace

template <>
void Own<filament::MaterialInstance>::Destroy(void* raw) {
    auto* instance = static_cast<filament::MaterialInstance*>(raw);
    Unused()[instance->getMaterial()].push_back(instance);
}

Own<filament::MaterialInstance> Shaders::NewInstance(Shader shader) {
    auto& unused = Unused()[Get(shader)];
    if (unused.empty()) return Get(shader)->createInstance();
    filament::MaterialInstance* instance = unused.back();
    unused.pop_back();
    return instance;
}

Own<filament::MaterialInstance> Shaders::NewUnlit(Shader shader) {
    auto instance = NewInstance(shader);
    // Recycled instances keep their old values, so even plain defaults are written out here.
    instance->setParameter("color", filament::math::float4(1));
    instance->setParameter("place", filament::math::float4(1, 1, 0, 0));
    for (const char* flag : {"vertexColors", "shadow", "multiplied"}) instance->setParameter(flag, 0.f);
    return instance;
}

filament::Material* Shaders::Get(Shader shader) {
    filament::Material*& material = built[size_t(shader)];
    if (!material) {
        const Package package = PackageOf(shader);
        material = filament::Material::Builder().package(package.data, size_t(package.size)).build(Gpu::Engine());
    }
    return material;
}

void Shaders::ForgetAll() {
    // Instances go before their materials, as the library demands. Those still held by an Own are
    // not on these lists, so their owners have to let go first.
    for (const auto& [material, instances] : std::exchange(Unused(), {}))
        for (filament::MaterialInstance* instance : instances) Gpu::Engine().destroy(instance);
    for (filament::Material*& material : built)
        if (material) Gpu::Engine().destroy(std::exchange(material, nullptr));
}

}  // namespace engine
