/*
 * Keeps the spot at which an item is held, relative to its origin and with its heading turned out,
 * so the hold survives moves and turns. Settle fixes a screen offset for one placement; Follow
 * then adds it to the finger and moves the placement until the held spot meets the finger's ray.
 */
#include "app/editor/furniture/drag/Grip.h"

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

constexpr float kEyeLevel = .5f, kOnItem = .05f;  // metres

Vec3 OriginOf(const DraggableFurnitureController& item, const ItemPlacement& place) {
    return item.GetPosition(place.point, *place.plain, place.offset);
}

// Needs a unit direction, else the dot product isn't a distance along the ray.
Vec3 NearestOn(const Ray& ray, Vec3 point) { return ray.At(glm::dot(point - ray.origin, ray.direction)); }

}  // namespace

Grip::Grip(const DraggableFurnitureController& item) {
    const ItemPlacement place = item.ShownPlacement();
    const auto box = item.CornersAt(place);
    inItem_ = TurnAbout(kUp, -place.Heading()) * ((box[0] + box[7]) / 2.f - OriginOf(item, place));
    // At the origin's height, Settle finds no height to correct and leaves the offset empty.
    if (!place.IsOnWall() && !Camera::Main()->isOrthographic) inItem_.y = 0;
}

Grip::Grip(const DraggableFurnitureController& item, Vec2 pixels, Vec3 point) {
    const ItemPlacement place = item.ShownPlacement();
    Box box;
    for (const Vec3 corner : item.CornersAt(place)) box.Grow(corner);
    // A touch over 5 cm off the box would hold the item by a point outside it.
    if (box.SquaredDistance(point) > kOnItem * kOnItem)
        point = NearestOn(Camera::Main()->ScreenRay(pixels), box.Center());
    inItem_ = TurnAbout(kUp, -place.Heading()) * (point - OriginOf(item, place));
}

Vec3 Grip::PointAt(const DraggableFurnitureController& item, const ItemPlacement& place) const {
    return OriginOf(item, place) + TurnAbout(kUp, place.Heading()) * inItem_;
}

void Grip::Settle(const DraggableFurnitureController& item, const ItemPlacement& place) {
    const Camera& camera = *Camera::Main();
    const engine::Plane surface = place.plain->Plane();
    const Vec3 held = PointAt(item, place);
    const float eye = surface.DistanceTo(camera.Owner().Position());
    toSurface_ = {};
    // A plane through the held point is seen nearly edge-on from about its own height, where small
    // finger moves leap far. Held at 1 m, an eye at 1.4 m (below 1.5) takes the surface instead,
    // one at 1.6 m doesn't.
    if (!camera.isOrthographic && !place.IsOnWall() && inItem_.y != 0 && eye > 0 &&
        eye < surface.DistanceTo(held) + kEyeLevel)
        toSurface_ = Vec2(camera.WorldToScreen(surface.Closest(held)) - camera.WorldToScreen(held));
}

Point Grip::Follow(const DraggableFurnitureController& item, const ItemPlacement& place, const PlaneShape& surface,
                   Vec2 pixels) const {
    const Camera& camera = *Camera::Main();
    const Ray ray = camera.ScreenRay(pixels + toSurface_.value_or(Vec2(0)));
    const Vec3 held = PointAt(item, place);
    Vec3 finger = NearestOn(ray, held);
    if (!camera.isOrthographic) {
        float far = 0;
        // Bounds rays that miss the plane or meet it near the horizon: a farthest corner 8 m away
        // gives 16.
        for (const Vec3 corner : surface.Points()) far = std::max(far, 2 * glm::distance(corner, ray.origin));
        const auto plane = toSurface_ ? surface.Plane() : engine::Plane::Through(held, surface.Plane().normal);
        finger = ray.At(std::min(plane.Hit(ray).value_or(far), far));
    }
    return place.MovedBy(finger - held).point;
}

Ray Grip::OriginRay(const DraggableFurnitureController& item, const ItemPlacement& place, Vec2 pixels) const {
    Ray ray = Camera::Main()->ScreenRay(pixels);
    // Shifted in parallel, so it meets the origin just where the finger's ray meets the held spot.
    ray.origin += OriginOf(item, place) - PointAt(item, place);
    return ray;
}

}  // namespace app
