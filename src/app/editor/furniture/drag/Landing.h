#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "app/editor/furniture/ItemPlacement.h"

namespace app {

class CarriedItems;
class DraggableFurnitureController;

// Where a thing comes to stand when what was below it has changed: near its place, and not within something else.
class Landing {
public:
    // `others` are in its way wherever it doesn't stand on them.
    Landing(const DraggableFurnitureController& item, const CarriedItems& all,
            std::vector<const DraggableFurnitureController*> others)
        : item_(item), all_(all), others_(std::move(others)) {}

    // On that very carrier and no higher than that: neither on the chair that stands below its edge nor on a table
    // above it. On a narrower one than before nothing hangs over the edge.
    std::optional<ItemPlacement> On(const DraggableFurnitureController& carrier, const ItemPlacement& place,
                                    float highest, bool isNarrower = false) const;
    // On its board at that height or the next one below, else on a higher one, where it is seen and has room.
    std::optional<ItemPlacement> OnBoard(const DraggableFurnitureController& carrier, const ItemPlacement& place,
                                         float height) const;
    ItemPlacement OnFloor(ItemPlacement place) const;
    // There, if that is free, else beside that on the same thing or on the floor.
    ItemPlacement Near(const ItemPlacement& place) const;

    // It would be in the other one, or below its top. Of furniture counts what is drawn: a corner sofa's box holds its
    // table, too.
    static bool IsWithin(const DraggableFurnitureController& item, const ItemPlacement& place,
                         const DraggableFurnitureController& other);
    // An edge or a diagonal of the box meets what is drawn of the other one, or a way out of it does.
    static bool IsTouched(const DraggableFurnitureController& other, const std::array<Vec3, 8>& box,
                          Vec3 out = Vec3(0));
    // The nearest point at which all of it is above the carrier, if that is large enough.
    std::optional<Point> PointAbove(const DraggableFurnitureController& carrier, const ItemPlacement& place) const;
    static Point MiddleOn(const DraggableFurnitureController& carrier, const ItemPlacement& place);

private:
    bool IsFree(const ItemPlacement& place) const;
    // There or near that on the carrier, where it `stands`, which gives it its height, and where nothing else is.
    std::optional<ItemPlacement> Beside(const DraggableFurnitureController& carrier, const ItemPlacement& place,
                                        const std::function<bool(ItemPlacement&, bool isFirm)>& stands) const;

    const DraggableFurnitureController& item_;
    const CarriedItems& all_;
    std::vector<const DraggableFurnitureController*> others_;
};

}  // namespace app
