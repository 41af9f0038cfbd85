#pragma once

#include <vector>

#include "document/model/Opening.h"
#include "engine/base/Maths.h"

namespace app {

using namespace document;

class WallSideController;

// What hangs free beside a door or window, such as a switch, makes way when that comes over it: to the nearest free
// place beside it, rather on the side where it was, or above or below it if it hung there. Tiles stay, and so do
// kitchen cabinets, which have their rows, and what stands on the floor as well.
class HungBeside {
public:
    // Before a change of that one, if there is one, or of any on that face.
    explicit HungBeside(const Ref<Opening>& opening) { Add(opening); }
    explicit HungBeside(const WallSideController& face);
    // Afterwards, within the caller's transaction. What finds no place stays, and is named. `replacement`: what now
    // stands in place of that one.
    void MakeWay(const Ref<Opening>& replacement = nullptr) const;
    // For one that has just come: on the other face, too, where its place wasn't sought.
    static void MakeWayForNew(const Ref<Opening>& added);

private:
    struct Place {
        Ref<Opening> opening;
        Vec3 middle;
        float foot, top;
        std::vector<Ref<Furniture>> within;  // hung there already
    };
    void Add(const Ref<Opening>& opening);

    std::vector<Place> before_;
};

}  // namespace app
