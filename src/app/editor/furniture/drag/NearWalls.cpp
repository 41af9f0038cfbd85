/*
 * Keeps a plane and a half length for each front or back face of a room's walls and measures boxes
 * against them with dot products. The normals point from the room into the wall, so a corner
 * before the face has a positive distance. Faces are held weakly, and those that are gone are
 * skipped.
 */
#include "app/editor/furniture/drag/NearWalls.h"

#include <algorithm>

#include "app/editor/furniture/ItemPlacement.h"
#include "app/editor/walls/WallSideController.h"

namespace app {

namespace {

// In whatever order the corners come.
Vec3 MiddleOf(const NearWalls::Corners& box) {
    Vec3 sum(0);
    for (const Vec3 corner : box) sum += corner;
    return sum / float(box.size());
}

}  // namespace

NearWalls::NearWalls(const AbstractRoomController& room) {
    for (const auto& side : room.WallSides())
        if (auto* face = AbstractController::For<WallSideController>(side.Get());
            face && (face->IsFront() || face->IsBack()))
            faces_.push_back({face, face->ProjectTo3D({0, 0}), face->Right(), face->Normal(), side->Length() / 2});
}

std::vector<NearWalls::Found> NearWalls::Within(const Corners& box, float distance) const {
    std::vector<Found> found;
    const Vec3 middle = MiddleOf(box);
    for (const Face& face : faces_) {
        // A box whose middle is already past the face belongs to its other side.
        if (!face.controller || glm::dot(face.middle - middle, face.normal) < 0) continue;
        float least = INFINITY;
        // Corners beyond the wall's ends don't count. If none is left, the distance stays
        // infinite, and even Nearest, with its infinite limit, leaves the face out.
        for (const Vec3 corner : box)
            if (std::abs(glm::dot(corner - face.middle, face.right)) <= face.halfLength)
                least = std::min(least, glm::dot(face.middle - corner, face.normal));
        if (least < distance) found.push_back({static_cast<WallSideController*>(face.controller.Get()), least});
    }
    return found;
}

std::optional<NearWalls::Found> NearWalls::Nearest(const Corners& box) const {
    const auto all = Within(box, INFINITY);
    if (all.empty()) return {};
    return *std::ranges::min_element(all, {}, &Found::distance);
}

float NearWalls::DistanceBehind(const Corners& box, float heading) const {
    float least = INFINITY;
    const Vec3 middle = MiddleOf(box);
    for (const Face& face : faces_) {
        const auto* wall = static_cast<const WallSideController*>(face.controller.Get());
        // Only walls that face the same way within one degree are at its back.
        if (!wall || AngleApart(heading, wall->Angle()) >= 1) continue;
        if (glm::dot(face.middle - middle, face.normal) < 0) continue;
        float from = INFINITY, to = -INFINITY, distance = INFINITY;
        for (const Vec3 corner : box) {
            const float along = glm::dot(corner - face.middle, face.right);
            from = std::min(from, along), to = std::max(to, along);
            distance = std::min(distance, glm::dot(face.middle - corner, face.normal));
        }
        // Compares stretches, not corners: a box from -1 to 1 m overlaps a wall from -.4 to .4 m,
        // though no corner lies before it. Infinite if no wall fits.
        if (from <= face.halfLength && to >= -face.halfLength) least = std::min(least, distance);
    }
    return least;
}

WallSideController* NearWalls::Touched(const Corners& box, float heading) const {
    const auto touched = Within(box, .05f);
    // A single wall within 5 cm counts whatever the heading; among several it must agree within 10
    // degrees.
    if (touched.size() == 1) return touched[0].face;
    WallSideController* behind = nullptr;
    for (const Found& each : touched)
        if (AngleApart(heading, each.face->Angle()) < 10) behind = each.face;
    return behind;
}

}  // namespace app
