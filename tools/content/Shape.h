#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Mesh.h"

// The kit of shapes that furniture is made of. Lengths are centimetres. A new shape stands on y = 0 with its middle at
// x = z = 0; its front looks along +z.
namespace content {

using namespace engine;

// Numbers that are the same on every run.
class Dice {
public:
    explicit Dice(uint32_t seed) : state_(seed * 2654435761u + 1) {}
    uint32_t Next() {
        state_ ^= state_ << 13, state_ ^= state_ >> 17, state_ ^= state_ << 5;
        return state_;
    }
    float Between(float low, float high) { return low + (high - low) * float(Next() >> 8) / float(1 << 24); }

private:
    uint32_t state_;
};

// A surface of triangles. A triangle's visible side is where (p2 - p1) x (p3 - p1) points.
//
// The order of work on a new one: Map(), then what bends it, then Shade(), then moving, turning, mirroring and adding.
class Shape {
public:
    std::vector<Vec3> points;
    std::vector<Vec2> uvs;      // metres; empty before Map()
    std::vector<Vec3> normals;  // empty before Shade()
    std::vector<uint32_t> triangles;

    int TriangleCount() const { return int(triangles.size() / 3); }
    Box Bounds() const;

    Shape& Add(const Shape& other);
    Shape& Move(Vec3 by);
    Shape& Turn(Vec3 degrees);  // about z, then x, then y
    Shape& Mirror(int axis);
    Shape& Scale(Vec3 by);  // by positive numbers
    // Both sides can be seen afterwards.
    Shape& TwoSided();

    // Takes each point somewhere else. Drops the normals.
    Shape& Warp(const std::function<Vec3(Vec3)>& place);
    // Bends the width (x) towards the front around an upright axis, by that angle in all. The middle stays.
    Shape& BendWidth(float degrees);
    // Bends the height (y) towards the front; the foot stays.
    Shape& BendHeight(float degrees);
    // The top's width and depth, as a share of the bottom's.
    Shape& Taper(float x, float z);
    // Moves the top sideways and lets the rest follow, like a leg that stands out.
    Shape& Lean(float x, float z);

    // Lays the surface out from six sides in metres. The first coordinate runs along `grain` (0 = x, 1 = y, 2 = z; -1
    // the longest side), so that wood runs along a board. `seed` moves the picture, so that no two boards are alike.
    Shape& Map(int grain, uint32_t seed);
    // The same for something round that stands upright: its picture runs around it, with the grain along its height.
    Shape& MapAround(uint32_t seed);
    // Smooth where the surface turns by less than `crease` degrees. Broad faces count more than narrow ones, so they
    // stay flat beside a round edge.
    Shape& Shade(float crease);
};

// ---- Solids ------------------------------------------------------------------------------------------------------

// Even round edges. `steps` divide a quarter turn; the cuts divide the flat parts, for bending.
Shape RoundedBox(Vec3 size, float radius, int steps, glm::ivec3 cuts = {1, 1, 1});

// A closed outline at one height.
struct Ring {
    float y = 0, width = 0, depth = 0;
    float roundness = 1;  // 1: an ellipse; towards 0: a rectangle
    float x = 0, z = 0;   // its middle
};
// A skin over outlines, from the first to the last. Where the height turns back, an inside follows the outside, so a
// bowl is one row of rings. `smooth` adds that many outlines between two.
Shape Loft(std::vector<Ring> rings, int sides, int smooth, bool capStart = true, bool capEnd = true);

// A rod along a path. Corners are rounded with `bend`. `size` is its thickness in two directions; four sides give a
// flat bar with sharp edges.
Shape Tube(std::vector<Vec3> path, Vec2 size, float bend, int sides, bool isClosed = false);

// ---- Soft things -------------------------------------------------------------------------------------------------

struct CushionForm {
    Vec3 size{0};
    float radius = 4;   // of its edges
    float puff = 1.5f;  // how far each broad face rises in its middle, within the size
    float pipe = 0;     // thickness of the piping along its seams
    float soft = 0;     // height of the dents that use leaves
    float pinch = 0;    // a stuffed cover with pointed corners: the share by which its sides curve in
    int steps = 2, cuts = 4;
};
Shape Cushion(const CushionForm& form, uint32_t seed);

// Cloth that hangs from y = size.y in folds, seen from both sides.
Shape HangingCloth(Vec3 size, int folds, uint32_t seed);

// A blanket or sheet that lies over a box of that size and hangs down at the front and the sides, not at the back.
Shape Blanket(Vec3 size, float thickness, uint32_t seed);

// ---- Small things ------------------------------------------------------------------------------------------------

// Books that stand in a row `size` wide. Their backs take their colours from a picture of 8 x 8 book covers.
Shape Books(Vec3 size, uint32_t seed);

// A leaf from its stem at the origin along +z. `droop` bends it down over its length, `fold` lifts its halves.
Shape Leaf(float length, float width, float droop, float fold, int steps = 5);

// One flat side, standing on y = 0 and looking along +z. Its picture covers it once when `isWhole`, else it is laid out
// in metres with `middle` in its middle. `cut` leaves out a corner: 1 the lower one at x > 0, 2 the upper one.
Shape Face(Vec2 size, bool isWhole, Vec2 middle, int cut);
// A round one that lies flat. Its picture covers it once.
Shape Disc(float width, int sides);

// In metres.
Ref<Mesh> ToMesh(const Shape& shape);

}  // namespace content
