#pragma once

#include <filament/RenderTarget.h>
#include <filament/Texture.h>
#include <filament/TextureSampler.h>

#include "engine/render/Gpu.h"
#include "engine/render/Kept.h"
#include "engine/scene/Texture.h"

namespace engine {

// A texture in graphics memory, in up to two forms.
class GpuTexture : public Kept {
public:
    explicit GpuTexture(Texture& texture) : Kept(texture.mirror), texture_(texture) {}

    // For surfaces in light: what is read from it is light.
    filament::Texture* ForLight();
    // For unlit surfaces and the interface: the numbers as they stand.
    filament::Texture* AsItIs();
    filament::TextureSampler Sampler() const;
    // For cameras; only of a RenderTexture.
    filament::RenderTarget* Target();

    // Whether any has other pixels since the last question.
    static bool TakeChanged() { return std::exchange(hasAnyChanged_, false); }
    // 1 x 1, for materials that have none.
    static Texture& White();
    static Texture& FlatNormal();
    static Texture& MidGrey();

private:
    void Update(bool isOnlyMoved) override;
    Own<filament::Texture> Make(bool isForLight) const;

    static inline bool hasAnyChanged_ = false;
    Texture& texture_;
    int width_ = 0, height_ = 0;
    Own<filament::Texture> forLight_, asItIs_;
    Own<filament::RenderTarget> target_;
};

}  // namespace engine
