#pragma once

#include <filament/Scene.h>

#include <memory>
#include <vector>

#include "engine/render/FullScreen.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Renderers.h"

namespace engine {

// The coloured rims around objects with an Outline, over whatever stands before them.
class GpuOutlines {
public:
    // For what `camera` shows in the window. The answer tells whether the rims look different from before.
    bool Draw(const Camera& camera, bool hasChanged);

    // None while there are no outlines; else it fills a quad over the camera's picture.
    filament::MaterialInstance* Rims() const { return shown_.empty() ? nullptr : rims_.Get(); }
    // Where they are, in shares of the picture.
    const Rect& Area() const { return area_; }

private:
    struct Shown {
        const Renderer* renderer;
        Color color;

        friend bool operator==(const Shown&, const Shown&) = default;
    };

    void Build();
    void FindArea(const Camera& camera);

    std::vector<Shown> shown_;
    Rect area_;
    Own<filament::Scene> scene_;
    OwnEntity background_;
    Own<filament::MaterialInstance> nothing_;
    std::vector<std::unique_ptr<OwnEntity>> shapes_;
    std::vector<Own<filament::MaterialInstance>> colors_;
    int width_ = 0, height_ = 0;
    TargetTexture mask_;
    Own<filament::MaterialInstance> rims_;
};

}  // namespace engine
