#pragma once

#include <vector>

#include "engine/scene/Renderers.h"

namespace app {

using namespace engine;

// Something drawn flat on the plan, with the colours exactly as they are given: areas, and lines whose width is meant
// on the screen, in interface units. What is added later lies on top.
//
//     PlanDrawing bed;
//     bed.Area(outline, white);
//     bed.Line(outline, grey, 1.3f, true);
//     bed.ShowOn(*object);
class PlanDrawing {
public:
    void Area(const std::vector<Vec2>& outline, Color color);
    void Line(const std::vector<Vec2>& points, Color color, float width, bool isClosed = false);

    // Plan points are x and z of the object. Its mesh also serves its collider, where it has one.
    void ShowOn(SceneObject& object) { Show(TakeMesh(), object); }
    // For what is shown in several places.
    Ref<Mesh> TakeMesh();
    static void Show(const Ref<Mesh>& mesh, SceneObject& object);

    // What an interface unit covers in the plan, in metres: whoever has drawings in a picture says so before.
    static void SetUnit(float metres);
    static float Unit() { return unit_; }

private:
    void Begin(Color color);
    uint32_t Add(Vec2 point, Vec2 toEdge, Color color);
    std::vector<uint32_t>& Triangles(Color color) { return mesh_->parts[color.a < 1]; }

    Ref<Mesh> mesh_ = Empty();
    static inline float unit_ = 0;
    Color last_;
    float height_ = 0;
    static Ref<Mesh> Empty();
};

}  // namespace app
