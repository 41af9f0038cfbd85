#pragma once

#include <memory>

#include "engine/light/Surface.h"
#include "engine/scene/Camera.h"

namespace engine {

// Where a ray ends.
struct RayEnd {
    Vec3 place;
    Vec3 face;    // away from the triangle, on the side that the ray came from
    Vec3 normal;  // away from the round, embossed surface that the triangle is a part of
    float distance;
    const Surface* surface;
    Vec2 uv;
    bool isCut = false;  // within a body that is cut away for the eye, as the end of a wall at another one
};

// The scene's triangles as they stand now, for rays. Whatever is only hidden from the eye is still there for the light.
class LitScene {
public:
    // All that is active on the layers that the camera draws. What is on the layers `bodies` belongs to something
    // solid: one sees into that where it is cut away.
    explicit LitScene(const Camera& camera, uint32_t bodies = 0);
    ~LitScene();

    // What a mirror shows isn't cut away for the camera.
    enum class For { Eye, Mirror, Light };
    // Passes through holes, and through what isn't there for them.
    std::optional<RayEnd> Find(const Ray& ray, For whom) const;
    // The share of light, by colour, that comes along there without a bend.
    Vec3 Passage(const Ray& ray, float distance) const;

    struct Triangle {
        Vec3 a, b, c;
        const Surface* surface;  // the same one for all triangles of an object's part
    };
    size_t TriangleCount() const { return triangles_.size(); }
    Triangle At(size_t index) const;
    // `share`: how near that point is to the corners b and c.
    Vec2 UvAt(size_t triangle, Vec2 share) const;

private:
    class Rays;
    // What light needs to know of one beside its corners' places.
    struct Shading {
        Vec3 normals[3];
        Vec2 uvs[3];
        uint32_t surface;
    };
    void Add(const MeshRenderer& object, const Mesh& mesh, bool areSolid, bool isBody);

    std::vector<Vec3> corners_;  // three for each triangle
    std::vector<Shading> triangles_;
    std::vector<Surface> surfaces_;
    std::unique_ptr<Rays> rays_;
};

}  // namespace engine
