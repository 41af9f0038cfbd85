#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Mesh.h"

namespace app {

using namespace engine;

// The shapes of walls as meshes, in the frame of a wall's face: x to the right as seen from in front of it, y up from
// its foot, z into the wall. Texture coordinates count metres.

// The hole for a door or a window.
struct WallHole {
    float left, right, foot, top;
    friend bool operator==(const WallHole&, const WallHole&) = default;
};

// A piece of a face between two doors, or all of it.
struct WallStretch {
    float left, right;
    friend bool operator==(const WallStretch&, const WallStretch&) = default;
};
// What is left of the stretch beside the holes that reach lower than `height`.
std::vector<WallStretch> StretchesBeside(WallStretch whole, std::vector<WallHole> holes, float height);

struct WallMeshes {
    // A face with its holes. The texture's x is `textureX` at x = 0; a `picture` shows there once instead.
    static Ref<Mesh> Face(WallStretch face, float height, const std::vector<WallHole>& holes, float textureX = 0,
                          std::optional<WallStretch> picture = {});
    // An upright surface over the points of a line, which are (x, z); visible from where they run from left to right.
    static Ref<Mesh> Upright(const std::vector<Vec2>& line, float height, bool isStretched = false);
    // What stands on an outline, which runs clockwise: (x, z).
    static Ref<Mesh> Block(const std::vector<Vec2>& outline, float foot, float top);
    // The inner sides of a hole, that deep. Without a sill where the hole reaches the floor.
    static Ref<Mesh> Reveal(const WallHole& hole, float depth);

    // A strip of one profile along the face: a plinth or a moulding.
    struct Strip {
        WallStretch stretch;
        // How much later it begins, and earlier it ends, a metre in front of the face: at a corner it is cut at an
        // angle.
        float leftSlope = 0, rightSlope = 0;
    };
    // The profile's points are (distance from the face, height), from the foot to the top.
    static Ref<Mesh> Strips(const std::vector<Strip>& strips, const std::vector<Vec2>& profile);
    static std::vector<Vec2> PlinthProfile(float height, float depth);
    // Its top lies at `top`.
    static std::vector<Vec2> MoldingProfile(float height, float depth, float top);
};

}  // namespace app
