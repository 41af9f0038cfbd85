/*
 * Works out the flat rectangle on which an item's handles are laid, from the item's box and the
 * surface it is seen on. Across() picks the side of the box that lies across a normal and measures
 * it through the box's middle. On() and ForSize() then slide that rectangle to the depth where it
 * is to be seen. Nothing is remembered, so a frame fits only the pose and size the item had when
 * it was made.
 */
#include "app/editor/furniture_edit/markers/HandleFrame.h"

#include <cmath>

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/state/EditorHelper.h"
#include "document/core/VectorUtils.h"
#include "engine/physics/Colliders.h"

namespace app {

namespace {

constexpr float kClear = .01f;  // of the surface that it lies on

// Through the middle of the box, seen along `normal`. `half`: from there to the box's sides.
HandleFrame Across(const DraggableFurnitureController& item, Vec3 normal, float& half) {
    const Quat turn = item.Owner().Rotation();
    const Vec3 size = item.GetDimensions().Size(), along = glm::abs(glm::inverse(turn) * normal);
    // The box's axis nearest to the normal is the one looked through; on a tie height wins over
    // depth, and depth over width. Looking through the height leaves width and depth, so `sizes`
    // is {0, 2}.
    const int through = along.y >= along.x && along.y >= along.z ? 1 : along.z >= along.x ? 2 : 0;
    const std::array<int, 2> sizes{through == 0 ? 2 : 0, through == 1 ? 2 : 1};
    const auto axis = [&](int index) { return turn * Vec3(index == 0, index == 1, index == 2); };
    const bool isUpright = std::abs(normal.y) < .5f;  // then one looks at its front, and its right is on the left
    half = size[through] / 2;
    HandleFrame frame{.center = item.Owner().Position() + turn * HandleFrame::BoxCenterOf(item),
                      .normal = normal,
                      .axes = {axis(sizes[0]) * (isUpright ? -1.f : 1.f), axis(sizes[1])},
                      .sizes = sizes,
                      .size = {size[sizes[0]], size[sizes[1]]}};

    const FurnitureInfo* kind = item.Info();
    if (sizes[1] == 1 && kind && kind->IsWallFurniture() && kind->IsFloorFurniture() && !kind->IsPrimitive()) {
        const float height = VectorUtils::RotateAbsolute(kind->Size(), kind->rotation).y * item.DomainScale().y;
        if (height <= 0) return frame;
        // The lower edge stays where it was. With a box 1.2 high and a cabinet of .9, the middle
        // goes down by .15 and the ratio becomes 1.33.
        frame.center -= frame.axes[1] * (frame.size.y - height) / 2.f;
        frame.heightRatio = frame.size.y / height;
        frame.size.y = height;
    }
    return frame;
}

}  // namespace

Vec3 HandleFrame::BoxCenterOf(const DraggableFurnitureController& item) {
    // A negative x scale mirrors the item, which puts its box's middle on the other side of its
    // origin.
    return item.GetDimensions().Center() * Vec3(item.DomainScale().x < 0 ? -1 : 1, 1, 1);
}

HandleFrame HandleFrame::On(const DraggableFurnitureController& item, const BasePlainController& plain) {
    float half = 0;
    HandleFrame frame = Across(item, plain.Normal(), half);
    const auto* opening = dynamic_cast<const OpeningFurnitureController*>(&item);
    if (const SceneObject* bar = opening && EditorHelper::IsFloor2D() ? opening->BarInPlan() : nullptr) {
        const Vec3 size = bar->Get<Collider>()->LocalBounds().Size();
        frame.center = {bar->Position().x, frame.center.y, bar->Position().z}, frame.size = {size.x, size.z};
        return frame;
    }
    const bool isCube = item.Info() && item.Info()->IsCube(), isShape = item.Info() && item.Info()->IsPrimitive();
    // The normal points away from the viewer, so minus brings the rectangle to the box's near side
    // and plus to its far one, which on a floor is the foot.
    if (isCube || (frame.normal.y == 0 && !opening && !isShape)) frame.center -= frame.normal * half;
    else if (frame.normal.y < 0) frame.center += frame.normal * half;
    else frame.center = plain.ProjectToSurface(frame.center);
    frame.center -= frame.normal * kClear;
    return frame;
}

HandleFrame HandleFrame::ForSize(const DraggableFurnitureController& item, const BasePlainController& plain) {
    const FurnitureInfo* kind = item.Info();
    const bool standsUpright = kind && (kind->IsWallFurniture() || kind->IsFences()) && !kind->IsPrimitive();
    if (!standsUpright || plain.Normal().y >= 0 || EditorHelper::Is2D()) return On(item, plain);
    float half = 0;
    HandleFrame frame = Across(item, -item.Owner().Forward(), half);
    frame.center -= frame.normal * (half + kClear);
    return frame;
}

Vec2 HandleFrame::SideTowards(Vec3 way) const {
    const auto side = [&](Vec3 axis) {
        const float along = glm::dot(axis, way);
        // The comparison with a cosine holds only for a `way` of length 1. Up to 1.5 degrees off
        // still counts as the same direction.
        return std::abs(along) > std::cos(ToRadians(1.5f)) ? std::copysign(1.f, along) : 0;
    };
    return {side(axes[0]), side(axes[1])};
}

}  // namespace app
