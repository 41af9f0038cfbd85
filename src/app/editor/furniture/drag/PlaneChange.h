#pragma once

#include <functional>
#include <optional>

#include "app/editor/furniture/ItemPlacement.h"
#include "app/editor/furniture/drag/NearWalls.h"

namespace app {

class DraggableFurnitureController;

// What the walls, the floor and the ceiling of a room do to an item that is dragged against them: it comes onto a wall
// or off it, lies flush, or turns to the wall. Each question is about one place and one finger, and changes nothing.
struct PlaneChange {
    const DraggableFurnitureController& item;
    const AbstractRoomController& room;
    const NearWalls& walls;
    Ray finger;
    float reach = .1f;  // metres from a surface to which it comes

    // The face onto which an item goes that is at home on both. `mayTurn`: also one that it doesn't have at its back.
    WallSideController* WallToAttachTo(const ItemPlacement& place, bool mayTurn) const;
    // The floor or ceiling onto which it comes back, once the finger is that far from the wall. `held`: the point of
    // the item that the finger took.
    BasePlainController* PlainToDetachTo(const ItemPlacement& place, Vec3 held, float distance) const;

    // In 3D a cube or a sloped ceiling closes a small gap to the next surface, which is the answer.
    BasePlainController* LayFlush(ItemPlacement& place) const;
    // With its back to the wall that it has come to, if it is one of those that stand so and its back comes nearer to a
    // wall by that; away from all walls, the other one. `turned`: where the finger has it with that rotation.
    std::optional<float> RotationWithBackToWall(const ItemPlacement& place, float otherwise,
                                                const std::function<ItemPlacement(float)>& turned) const;
    // Pushed hard against a wall to which it is nearly parallel: the rotation at which it is.
    std::optional<float> RotationAlongWall(const ItemPlacement& place) const;
};

}  // namespace app
