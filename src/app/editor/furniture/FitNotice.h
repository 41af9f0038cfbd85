#pragma once

#include <functional>
#include <vector>

#include "document/model/Level.h"

namespace app {

using namespace document;

// Names furniture for which a change has left no room.
class FitNotice {
public:
    // Each name once, and nothing for no items.
    static void Show(const std::vector<Ref<Furniture>>& items);

    // The same of those that still don't fit once all is settled: a change may be tried in several ways, or taken back.
    struct Conflict {
        Ref<Furniture> item;
        std::function<bool()> lasts;
    };
    static void ShowLater(std::vector<Conflict> conflicts);
    // That it was taken from the level.
    static Conflict Gone(const Ref<Furniture>& item, const Level& level);
    // That a door or window has become narrower than it is now.
    static Conflict Narrower(const Ref<Furniture>& opening);
    // That it is larger than its room, though it may seem to end at the walls.
    static Conflict TooLarge(const Ref<Furniture>& item);
};

}  // namespace app
