#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/base/Object.h"
#include "engine/scene/Mirror.h"

namespace engine {

// Triangles in metres. The visible side of a triangle is where (p2 - p1) x (p3 - p1) points; the other isn't drawn.
// Write the lists freely, then call Changed(): renderers and colliders follow, the next ray too.
class Mesh : public Object {
public:
    std::string name;
    std::vector<Vec3> positions;
    std::vector<Vec3> normals;                    // empty, or one a position
    std::vector<Vec2> uvs;                        // empty, or one a position
    std::vector<Vec4> tangents;                   // empty, or one a position; w tells the side of the bitangent
    std::vector<Color> colors;                    // empty, or one a position
    std::vector<std::vector<uint32_t>> parts{1};  // for each material a list of triangles

    void Changed() { ++version_, ++changes_, areBoundsOld_ = true, mirror.Changed(); }
    int Version() const { return version_; }
    // Of all meshes together: while it stands still, nobody needs to look for newer versions.
    static int64_t Changes() { return changes_; }
    const Box& Bounds() const;
    int TriangleCount() const;

    // Smooth across triangles that share a position's index.
    void RecalculateNormals();
    Ref<Mesh> Copy() const;
    // Adds `other`, moved by `place`; each of its parts goes into this mesh's part of the same number, or all into
    // `part`.
    void Append(const Mesh& other, const Mat4& place, int part = -1);

    // 1 x 1 x 1 around the origin, each face with the whole texture.
    static Ref<Mesh> Cube();
    // 1 x 1 in x and y, seen from -z by a viewer who looks along +z.
    static Ref<Mesh> Quad();

    MirrorSlot mirror;

private:
    void OnDestroy() override { mirror.Set(nullptr); }

    inline static int64_t changes_ = 0;
    int version_ = 0;
    mutable bool areBoundsOld_ = true;
    mutable Box bounds_;
};

}  // namespace engine
