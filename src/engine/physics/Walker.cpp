/*
 * Moves an object among the colliders by sweeping an upright prism with twelve sides. Each round
 * goes as far as the first touch, takes away the part of the motion that leads into the side, and
 * goes on with the rest, for four rounds at most. The object itself is moved once, at the end.
 */
#include "engine/physics/Walker.h"

#include <algorithm>
#include <array>

#include "engine/base/Frame.h"
#include "engine/physics/CollisionTree.h"

namespace engine {

namespace {

constexpr int kSides = 12;
constexpr float kGap = 0.002f;  // metres that stay free, so that sliding along a wall isn't touching it

}  // namespace

void Walker::Move(Vec3 motion) {
    std::array<Vec3, kSides * 2> points;
    std::array<Vec3, kSides / 2 + 1> normals;
    std::array<Vec3, kSides / 2 + 1> edges;
    normals.back() = edges.back() = kUp;
    for (int i = 0; i < kSides; i++) {
        // Corners lie a little outside the circle, at 0.207 for a radius of 0.2, so that the
        // middles of the sides are at the radius.
        const float turn = 2 * kPi * float(i) / kSides, half = kPi / kSides;
        const Vec3 corner(std::sin(turn) * radius / std::cos(half), height_ / 2,
                          std::cos(turn) * radius / std::cos(half));
        points[size_t(i)] = corner, points[size_t(i + kSides)] = {corner.x, -corner.y, corner.z};
        if (i >= kSides / 2) continue;
        // Opposite sides share a direction, so half of them are enough.
        normals[size_t(i)] = {std::sin(turn + half), 0, std::cos(turn + half)};
        edges[size_t(i)] = {normals[size_t(i)].z, 0, -normals[size_t(i)].x};
    }

    const Vec3 start = Owner().Position(), wish = motion;
    Vec3 position = start;
    for (int i = 0; i < 4 && glm::dot(motion, wish) > 0; i++) {
        auto body = points;
        Box area;
        for (Vec3& point : body) {
            point += position + center;
            area.Grow(point), area.Grow(point + motion);
        }
        std::optional<Contact> first;
        CollisionTree::Instance().ForEachIn(area, [&](Collider& collider) {
            if (!(layers >> collider.Owner().Layer() & 1) || (ignores && ignores(collider))) return;
            collider.ForEachBody(area, [&](const ConvexBody& other) {
                const auto touch = FirstTouch({body, normals, edges}, motion, other);
                // Out of something that it stands in, it may always go.
                if (!touch || glm::dot(touch->normal, motion) >= 0) return;
                if (!first || touch->share < first->share) first = touch;
            });
        });
        if (!first) {
            position += motion;
            break;
        }
        const float closing = -glm::dot(first->normal, motion);
        position += motion * std::max(0.f, first->share - kGap / closing);
        // A motion of (1, 0, 1) that meets a wall with the normal (-1, 0, 0) at share 0.5 goes on
        // as (0, 0, 0.5).
        motion *= 1 - first->share;
        motion -= first->normal * glm::dot(first->normal, motion);
    }
    Owner().SetPosition(position);
    velocity_ = (position - start) / Frame::Time();
}

}  // namespace engine
