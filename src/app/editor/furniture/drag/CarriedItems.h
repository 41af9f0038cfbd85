#pragma once

#include <vector>

#include "app/editor/furniture/ItemPlacement.h"
#include "document/catalog/FurnitureInfo.h"

namespace app {

class DraggableFurnitureController;

// What stands on a table, in a shelf or on a platform, and what stands on that, while the carrier changes. Dragged or
// turned, it takes them along on the screen; the plan learns of it when they are put down.
class CarriedItems {
public:
    // Picks up what stands on it now.
    explicit CarriedItems(const DraggableFurnitureController& carrier);
    CarriedItems(const CarriedItems&) = delete;
    // What wasn't put down returns.
    ~CarriedItems();

    bool Holds(const DraggableFurnitureController& item) const { return NumberOf(item) > 0; }
    // `item`: the carrier or one of these.
    bool IsUpon(const DraggableFurnitureController& item, const DraggableFurnitureController& other) const;
    // To where the carrier is seen.
    void Follow(const DraggableFurnitureController& carrier);
    // The carrier's front is another one by so many degrees.
    void KeepTurned(float degrees);
    // Within the caller's transaction. Each comes to the floor of the room where it stands.
    void PutDown();
    // The carrier has another size, or another one has taken its place: they stand on that, moved inwards if they must.
    // Without one they come down to what is below them, or wholly onto the other table on which they stood, too.
    void SettleOn(const DraggableFurnitureController* carrier);

private:
    size_t NumberOf(const DraggableFurnitureController& item) const;

    struct Carried {
        Ref<Furniture> item;  // a change of rooms may give it another controller
        Vec3 place;           // from the middle of the carrier's box, in its frame
        float rotation;       // beyond the carrier's
        size_t below;         // the number of what it stands on
    };
    const FurnitureInfo* kind_;  // of the carrier, when it picked them up
    Vec3 size_, center_;         // of its box
    float bottom_ = 0;
    std::vector<Carried> items_;  // numbered from 1 on; 0 is the carrier
};

}  // namespace app
