#pragma once

#include "app/editor/scene/LevelController.h"

namespace app {

using namespace document;

// Typed sizes of a room, in metres.
class RoomSizes {
public:
    // Its width (axis 0) or its length (1) between the walls. One side moves, with the whole line of its walls: rather
    // the partition of a room that was longer when its size was typed, else one that takes no other typed size along,
    // else the longer, else an outer one. Where typed sizes beside it don't allow that, the wall steps out of its line,
    // or gets thicker by what is less than a step. One step of the history or a part of the open one; false, and
    // nothing has changed, when it can't be had. `against`: the room whose typed size would be another one then, if
    // that is why.
    static bool TrySet(Room& room, int axis, float metres, Ref<Room>& against);
    // The same for who types it: the room is as long everywhere, also where a thick wall of its side goes on as a thin
    // one. Or the height of its whole floor (axis 2). `at`: what is typed at that wall holds there, too, when the next
    // one gets another thickness.
    static bool TryType(Room& room, int axis, float metres, Ref<Room>& against, const Ref<WallSide>& at = nullptr);

    // Before it is typed anew: walls along that whole side no longer hold what was typed for them, or only this.
    static void ForgetWalls(const Room& room, int axis, std::optional<float> typed = {});

private:
    static bool Set(Room& room, int axis, float metres, Ref<Room>& against);
};

}  // namespace app
