#pragma once

#include "engine/scene/Renderers.h"

namespace app {

using namespace engine;

// Traces outlines and creases of models, as a draughtsman would: seen straight from the front, a white door is
// otherwise lost on a white wall. What the models hide of the lines isn't seen.
class EdgeLines {
public:
    // For a camera without perspective that looks that way; `width` in metres.
    EdgeLines(Vec3 forward, float width) : forward_(forward), width_(width) {}
    ~EdgeLines();
    EdgeLines(const EdgeLines&) = delete;

    void Trace(const MeshRenderer& renderer);
    // They stand in the scene from now on, until this ends.
    void Show(int layer);

private:
    void AddLine(Vec3 corner, Vec3 along, Vec3 across);

    Vec3 forward_;
    float width_;
    Ref<Mesh> mesh_ = Make<Mesh>();
    std::vector<uint32_t> triangles_;
    Ref<SceneObject> object_;
};

}  // namespace app
