/*
 * Tells whether one turned box gets in the way of another, and along which stretch of a movement.
 * Each box becomes a TurnedBox with axes, half sizes and a centre; Blocks compares their reaches
 * along five axes, and IntersectsWith asks the same without any movement. Clearances count for the
 * box that is asked, not for the other one, so swapping the two can change the answer.
 */
#include "document/furnishing/FurnitureArea.h"

#include <algorithm>

#include "document/catalog/FurnitureDimensions.h"
#include "document/furnishing/LevelFurniture.h"
#include "engine/base/Numbers.h"

namespace document {

namespace {

constexpr float kTouching = .0005f;

struct TurnedBox {
    TurnedBox(const FurnitureArea& area, const FurnitureArea::Spacing& spacing) {
        const float sin = std::sin(ToRadians(area.rotation)), cos = std::cos(ToRadians(area.rotation));
        right = {cos, 0, -sin}, front = {sin, 0, cos};
        half = (area.size + Vec3(spacing.left + spacing.right, 0, spacing.back + spacing.front)) / 2.f;
        // A clearance on one side shifts the centre: for a width of 0.6 with 0.4 kept free on the
        // right, half.x is 0.5 and the centre lies 0.2 to the right.
        center = area.position + kUp * half.y + right * ((spacing.right - spacing.left) / 2) +
                 front * ((spacing.front - spacing.back) / 2);
    }
    // Half the length of the box's shadow on an axis of length one.
    float ReachAlong(Vec3 axis) const {
        return half.x * std::abs(glm::dot(axis, right)) + half.y * std::abs(axis.y) +
               half.z * std::abs(glm::dot(axis, front));
    }
    Vec3 right, front, half, center;
};

}  // namespace

FurnitureArea FurnitureArea::Of(const Furniture& item) {
    FurnitureArea area{FurnitureDimensions::SizeOf(item)};
    if (const FurnitureInfo* kind = CatalogItemOf(item); kind && kind->entity) area.spacing = SpacingOf(*kind->entity);
    return area;
}

FurnitureArea::Spacing FurnitureArea::SpacingOf(const Entity& entity) {
    Spacing spacing;
    for (const auto& [name, text] : entity.attributes) {
        if (!name.starts_with("Spacing")) continue;
        // The attributes are in centimetres; text that is no number counts as 0.
        const float metres = ParseFloat(text).value_or(0) / 100;
        // Sets all four and so overrides sides read before it, while those read after it stand.
        if (name == "Spacing") spacing = {metres, metres, metres, metres};
        else if (name == "SpacingLeft") spacing.left = metres;
        else if (name == "SpacingRight") spacing.right = metres;
        else if (name == "SpacingTop" || name == "SpacingBack") spacing.back = metres;
        else if (name == "SpacingBottom" || name == "SpacingFront") spacing.front = metres;
    }
    return spacing;
}

std::array<Vec3, 8> FurnitureArea::Corners() const {
    const TurnedBox box(*this, {});
    auto corners = Box::Around(Vec3(0), Vec3(2)).Corners();
    for (Vec3& corner : corners)
        corner = box.center + box.right * (corner.x * box.half.x) + kUp * (corner.y * box.half.y) +
                 box.front * (corner.z * box.half.z);
    return corners;
}

bool FurnitureArea::IntersectsWith(const FurnitureArea& other) const { return Blocks(other, Vec3(0)).has_value(); }

// Two upright boxes overlap while they do so along the vertical and along the sides of both.
std::optional<FurnitureArea::Stretch> FurnitureArea::Blocks(const FurnitureArea& other, Vec3 direction) const {
    const TurnedBox own(*this, spacing), moving(other, {});
    Stretch stretch{-INFINITY, INFINITY};
    for (const Vec3 axis : {kUp, own.right, own.front, moving.right, moving.front}) {
        const float reach = own.ReachAlong(axis) + moving.ReachAlong(axis) - kTouching;
        const float apart = glm::dot(own.center - moving.center, axis), speed = glm::dot(direction, axis);
        if (reach <= 0) return {};
        // Without movement along this axis, they overlap on it all the way or never.
        if (std::abs(speed) < 1e-5f) {
            if (std::abs(apart) >= reach) return {};
            continue;
        }
        // They overlap while apart - way * speed is smaller than the reach either way. Two boxes 1
        // m wide, with centres 3 m apart along the movement, give 2.0005 to 3.9995, so at 2 m they
        // touch without blocking. All axes must overlap at once, hence the intersection of the
        // stretches.
        const float one = (apart - reach) / speed, another = (apart + reach) / speed;
        stretch = {std::max(stretch.from, std::min(one, another)), std::min(stretch.to, std::max(one, another))};
        if (stretch.from >= stretch.to) return {};
    }
    return stretch;
}

}  // namespace document
