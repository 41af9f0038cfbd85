#pragma once

#include <vector>

#include "document/model/Level.h"

namespace app {

using namespace document;

// Doors, windows and whatever else hangs on walls, while these are cut, joined or replaced: everything stays where it
// is in the room, on the wall that then stands there.
//
//     WallItems items;
//     items.Remember(*wall);     // before
//     ...
//     items.PutBack(level);      // after
class WallItems {
public:
    void Remember(const Wall& wall);
    // An item whose wall is gone without another in its place is gone, too.
    void PutBack(const Level& level);

private:
    struct Item {
        Ref<WallSide> face;
        Ref<Furniture> item;
        Ref<Opening> mirror;  // the same door or window, as it belongs to the wall's other face
        Vec2 place, normal;   // in the plan; the normal leads into the room
        float height;
    };
    std::vector<Item> items_;
};

}  // namespace app
