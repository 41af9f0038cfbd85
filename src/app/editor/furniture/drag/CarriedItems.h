#pragma once

#include <vector>

#include "app/editor/furniture/ItemPlacement.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/furnishing/FurnitureArea.h"

namespace app {

class DraggableFurnitureController;

// What stands on a table, in a shelf or on a platform, and what stands on that, while the carrier changes. Dragged or
// turned, it takes them along on the screen; the plan learns of it when they are put down.
class CarriedItems {
public:
    // Picks up what stands on it now, but not what the others take past it.
    explicit CarriedItems(const DraggableFurnitureController& carrier, const CarriedItems* others = nullptr);
    CarriedItems(const CarriedItems&) = delete;
    // What wasn't put down returns.
    ~CarriedItems();

    bool IsEmpty() const { return items_.empty(); }
    bool Holds(const DraggableFurnitureController& item) const { return NumberOf(item) > 0; }
    // `item`: the carrier or one of these.
    bool IsUpon(const DraggableFurnitureController& item, const DraggableFurnitureController& other) const;
    // It still hangs where it stood while others have come to their new places.
    bool IsWaiting(const DraggableFurnitureController& item) const { return NumberOf(item) > settled_; }
    // To where the carrier is seen.
    void Follow(const DraggableFurnitureController& carrier);
    // The carrier's front is another one by so many degrees.
    void KeepTurned(float degrees);
    // The carrier's left and right have changed places.
    void Mirror();
    // Within the caller's transaction. Each comes to the floor of the room where it stands.
    void PutDown();
    // The carrier has another size, or another one has taken its place: they stand on that, in a shelf on the next
    // board below, moved if they must. Without one they come down to a free place on what is below them, or wholly onto
    // the other table on which they stood, too.
    void SettleOn(const DraggableFurnitureController* carrier);
    // Smaller rugs stay to be seen on one that has come over them.
    static void TakeRugsUp(const DraggableFurnitureController& rug);

private:
    struct Carried {
        Ref<Furniture> item;  // a change of rooms may give it another controller
        Vec3 place;           // from the middle of the carrier's box, in its frame
        float rotation;       // beyond the carrier's
        size_t below;         // the number of what it stands on
        bool isOnBoard;       // something of the carrier is above it
        FurnitureArea area;   // that it took up
    };
    size_t NumberOf(const DraggableFurnitureController& item) const;
    std::vector<const DraggableFurnitureController*> InWayOf(const DraggableFurnitureController& item,
                                                             const DraggableFurnitureController* carrier) const;

    const FurnitureInfo* kind_;        // of the carrier, when it picked them up
    Vec3 size_, center_;               // of its box
    float bottom_ = 0, rotation_ = 0;  // on its wall
    std::vector<Carried> items_;       // numbered from 1 on; 0 is the carrier
    size_t settled_ = SIZE_MAX;        // the number of the last one that has come to its new place, or is about to
};

}  // namespace app
