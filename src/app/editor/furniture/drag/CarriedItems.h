#pragma once

#include <vector>

#include "app/editor/furniture/ItemPlacement.h"

namespace app {

class DraggableFurnitureController;

// What stands on a table, a cabinet or a shelf while that is dragged or turned. It goes along on the screen; the plan
// learns of it when it is put down.
class CarriedItems {
public:
    // Picks up what stands on it now.
    explicit CarriedItems(const DraggableFurnitureController& carrier);
    CarriedItems(const CarriedItems&) = delete;
    // What wasn't put down returns.
    ~CarriedItems();

    // What it would pick up.
    static std::vector<DraggableFurnitureController*> StandingOn(const DraggableFurnitureController& carrier);

    bool Holds(const DraggableFurnitureController& item) const;
    // To where the carrier is seen.
    void Follow(const DraggableFurnitureController& carrier);
    // Within the caller's transaction. Each comes to the floor of the room where it stands.
    void PutDown();

private:
    struct Carried {
        WeakRef<DraggableFurnitureController> item;
        Vec3 place;      // from the middle of the carrier's box, in its frame
        float rotation;  // beyond the carrier's
    };
    std::vector<Carried> items_;
};

}  // namespace app
