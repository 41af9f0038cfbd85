#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "app/editor/furniture/ItemPlacement.h"

namespace engine {
struct RayHit;
}

namespace app {

class CarriedItems;
class DraggableFurnitureController;

// What an item rests on: a lamp on a table, a sofa on a platform, a clock before a shelf. Metres.
class Stacking {
public:
    // What stands on the item, or has no place yet, can't carry it. If there is an `only`, nothing else can.
    explicit Stacking(const DraggableFurnitureController& item, const CarriedItems* carried = nullptr,
                      const DraggableFurnitureController* only = nullptr)
        : item_(item), carried_(carried), only_(only) {}

    static bool CanCarry(const DraggableFurnitureController& item);
    // Its distance from the surface at that place. With the finger's ray, a shelf on a wall counts only when the finger
    // points above it. What is further from the surface than `highest` doesn't count.
    float OffsetAt(const ItemPlacement& place, const Ray* finger = nullptr, float highest = INFINITY) const;
    // The same of what is below its foot there: no table above its bench, no shelf above its sideboard.
    float OffsetBelow(const ItemPlacement& place) const;
    // The same without anything below it: a tilted item lies on its lowest corner, a rug a little above the floor.
    float OwnOffset(const ItemPlacement& place) const;
    // There, or, where it reaches over the edge of something, wholly on that or wholly beside it, whichever is meant.
    ItemPlacement Balanced(const ItemPlacement& place, const Ray& finger,
                           const std::function<bool(const ItemPlacement&)>& isInside) const;
    // Nothing of its foot hangs over an edge there.
    bool IsFirmAt(const ItemPlacement& place) const;
    // The plan has it on something, not at a height that was typed.
    bool IsCarried() const;
    // Something has its top right at its foot there, also what is too small to carry it.
    bool IsAtopAnything(const ItemPlacement& place) const;
    // The item is seen standing on that one.
    bool RestsOn(const DraggableFurnitureController& other) const;
    // One of those on which it is seen standing, if there is any.
    const DraggableFurnitureController* Carrier() const;
    const DraggableFurnitureController* CarrierAt(const ItemPlacement& place) const;
    // Which way the furniture faces onto which it would come there, if it belongs on tables.
    std::optional<float> HeadingBelow(const ItemPlacement& place, const Ray& finger) const;
    // How high its foot would be before that place, if nearly all of it had the same below it. What is further from the
    // surface than `highest` doesn't count.
    std::optional<float> LevelAt(const ItemPlacement& place, float highest) const;
    // Whether it would be as high at another place as it is now, and no part of its foot hang over an edge that doesn't
    // do so now.
    std::function<bool(const ItemPlacement&)> StandsAsWell() const;
    // That way from its place, or as far as it stays at its height.
    ItemPlacement MovedWhileHeld(const ItemPlacement& place, Vec3 way) const;
    // A point within the first thing along the ray that it could stand on, if there is one. What stands on tables stops
    // at a wall before that: there it is meant to stand at the wall, on whatever is below.
    std::optional<Vec3> Aim(const ItemPlacement& place, const Ray& ray) const;
    // For what stands on tables and would come to `place` since its foot's ray passes below one: the near edge of the
    // table to which the finger points, where that would hide `held`, the point that it holds.
    std::optional<Vec3> AimAbove(const ItemPlacement& place, const Ray& foot, const Ray& finger, Vec3 held) const;

private:
    bool IsTableTop() const;
    bool IsHeldAt(const ItemPlacement& place) const;
    // Of those on which it would stand there, the first for which the answer is true.
    const DraggableFurnitureController* FindBelow(
        const ItemPlacement& place, const std::function<bool(const DraggableFurnitureController&)>& isWanted) const;
    std::vector<Vec3> CornersOn(const ItemPlacement& place) const;
    // The ways from its place to where its model touches what is below: a vase's box is as wide as its flowers.
    std::vector<Vec3> Foot() const;
    // The same, all around what its model has up to that height above its foot.
    std::vector<Vec3> OutlineAt(const ItemPlacement& place, float height) const;
    // Of its model, in its own directions.
    std::vector<Vec3> PointsUpTo(float height) const;
    struct Support {
        float height = 0;
        const DraggableFurnitureController* carrier = nullptr;
    };
    Support SupportAt(Vec3 point, const ItemPlacement& place, const Ray* finger, float highest = INFINITY,
                      bool heedsHanging = true) const;
    float HeightAt(Vec3 point, const ItemPlacement& place, const Ray* finger, float highest = INFINITY) const {
        return SupportAt(point, place, finger, highest).height;
    }
    // Of another item, unless that one stands on this one.
    const DraggableFurnitureController* OtherAt(const RayHit& hit) const;
    const DraggableFurnitureController* CarrierOf(const RayHit& hit, const ItemPlacement& place) const;
    // A point within the first thing along the ray that it could stand on, if that comes before any wall.
    std::optional<Vec3> FirstCarrierOn(const Ray& ray, const ItemPlacement& place) const;
    bool RestsOnTable(const DraggableFurnitureController& table, const ItemPlacement& place) const;
    bool RestsOnPrimitive(const DraggableFurnitureController& primitive) const;
    bool IsAbove(const DraggableFurnitureController& other) const;

    const DraggableFurnitureController& item_;
    const CarriedItems* carried_;
    const DraggableFurnitureController* only_;
};

}  // namespace app
