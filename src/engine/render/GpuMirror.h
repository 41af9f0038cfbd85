#pragma once

#include "engine/render/FullScreen.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Renderers.h"

namespace engine {

// A flat mirror: one part of a mesh. Before a camera draws, each mirror that it sees takes a picture from the eye's
// place behind the glass.
class GpuMirror {
public:
    // None for a part that isn't flat.
    static std::unique_ptr<GpuMirror> For(const MeshRenderer& object, const std::vector<uint32_t>& part);
    ~GpuMirror();

    filament::MaterialInstance* Material() const { return material_.Get(); }
    // The alpha is the reflection's share; the rest shows the colour.
    void SetGlass(Color glass) { material_->setParameter("glass", ToFloat4(glass)); }

    // Each draws the home once more, so whatever changes costs only the largest at once, and the others follow a few at
    // a time. One that is further down the list than kMost keeps what it showed first.
    static constexpr size_t kAtOnce = 2, kMost = 24;

    // Brings those up to date that the camera sees, the largest first, but for the first `right`: `count` of them.
    // Answers how many are right now, or kMost when that is all. `pixels`: the height of the camera's whole picture.
    static size_t DrawSome(const Camera& camera, float pixels, size_t right, size_t count);

private:
    GpuMirror(const MeshRenderer& object, const Box& box, int thin);
    void Draw(const Camera& camera, float pixels);

    const MeshRenderer& object_;
    Box box_;   // in the object's own coordinates
    int thin_;  // the axis across the glass
    int width_ = 0, height_ = 0;
    TargetTexture picture_;
    Own<filament::MaterialInstance> material_;
};

}  // namespace engine
