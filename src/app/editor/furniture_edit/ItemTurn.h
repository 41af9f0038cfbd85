#pragma once

#include "engine/base/Object.h"

namespace app {

class DraggableFurnitureController;

// A turn of an item that is only seen until it is kept. What stands on the item turns with it.
class ItemTurn {
public:
    explicit ItemTurn(DraggableFurnitureController& item);
    ItemTurn(const ItemTurn&) = delete;
    // Shows what the plan says again.
    ~ItemTurn();

    // False once the item is gone.
    bool IsAlive() const;
    // As the item's own rotation counts them.
    void Show(float degrees);
    // One undo step, in which furniture comes out of the walls into which it turned. False when nothing has changed: a
    // wall that can't stand so stays as it was. `pivot`: as for the item's RotateTo().
    bool Keep(float degrees, std::optional<engine::Vec3> pivot = {});

private:
    engine::WeakRef<DraggableFurnitureController> item_;
};

}  // namespace app
