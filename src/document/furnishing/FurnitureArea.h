#pragma once

#include <array>
#include <optional>

#include "engine/base/Maths.h"

namespace document {

using namespace engine;

class Entity;
class Furniture;

// The space that something takes up: an upright box, turned about the vertical. Metres and degrees.
struct FurnitureArea {
    // In its own size, with the clearances that the catalog asks for.
    static FurnitureArea Of(const Furniture& item);

    Vec3 size{0};
    Vec3 position{0};  // the middle of its bottom
    float rotation = 0;
    // To be kept free beside it, along its own axes.
    struct Spacing {
        float left = 0, right = 0, back = 0, front = 0;
        bool operator==(const Spacing&) const = default;
    } spacing = {};
    static Spacing SpacingOf(const Entity& entity);

    // Of the box alone.
    std::array<Vec3, 8> Corners() const;

    // Its box with the clearances, and the other's box alone, overlap. Boxes that only touch don't.
    bool IntersectsWith(const FurnitureArea& other) const;
    // Between which distances they do, when the other moves along a line. None when it passes by.
    struct Stretch {
        float from, to;
    };
    std::optional<Stretch> Blocks(const FurnitureArea& other, Vec3 direction) const;
};

}  // namespace document
