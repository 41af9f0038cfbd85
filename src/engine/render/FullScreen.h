#pragma once

#include <filament/RenderTarget.h>
#include <filament/Texture.h>

#include "engine/render/Shaders.h"

namespace engine {

// One triangle over the whole picture, for materials that draw in screen coordinates.
class FullScreen {
public:
    // Makes `entity` such a triangle, behind everything else.
    static void Build(const OwnEntity& entity, filament::MaterialInstance* material);
    // Fills `target` with what the material draws, now.
    static void Draw(filament::MaterialInstance* material, filament::RenderTarget* target, int width, int height);
    static void ForgetAll();
};

// A texture that can be drawn into.
class TargetTexture {
public:
    TargetTexture() = default;
    TargetTexture(int width, int height, filament::Texture::InternalFormat format, bool hasDepth = false);

    filament::Texture* Picture() const { return picture_.Get(); }
    filament::RenderTarget* Target() const { return target_.Get(); }
    explicit operator bool() const { return bool(target_); }

private:
    Own<filament::Texture> picture_, depth_;
    Own<filament::RenderTarget> target_;
};

}  // namespace engine
