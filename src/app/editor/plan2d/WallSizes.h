#pragma once

#include "document/model/Wall.h"

namespace app {

enum class ClickZone;
struct PlanSpan;

using namespace document;

// Typed sizes of a wall, in metres. A neighbour at a right angle goes along as a whole, a slanted one only with its
// corner; what was typed elsewhere stays. Each is one step of the history or a part of the open one; false, and nothing
// has changed, when the plan would be spoilt. `against`: the room whose typed size is why, if it is for one.
class WallSizes {
public:
    // Along its primary face or the other one. One end moves: rather not the one that takes along what was typed, else
    // not the one at a square outer wall, else not the one at a locked wall. When that fails the other one is tried;
    // then a neighbour steps out of its line. The wall is locked afterwards.
    static bool TrySetLength(const Ref<Wall>& wall, float length, bool isPrimary, Ref<Room>* against = nullptr);
    // The same for somebody who types it: along a whole side of a room it becomes the room's size, and steps that typed
    // sizes no longer need are taken back.
    static bool TryTypeLength(const Ref<Wall>& wall, float length, bool isPrimary, Ref<Room>* against = nullptr);
    // The same by moving that end and no other.
    static bool TrySetLengthAt(const Ref<Wall>& wall, ClickZone end, float length, bool isPrimary);
    // The same for all faces of a room that go on in line with this one, together; none of their walls is locked.
    static bool TrySetLineLength(const WallSide& face, float length, Ref<Room>* against = nullptr);
    // Around the viewed room its inner face stays where it is, elsewhere its middle line, unless an outer wall has to
    // make way for typed rooms. It is locked afterwards. Typed lengths hold; where a room and a wall in it had the same
    // one, the one that was typed last.
    static bool TrySetDepth(const Ref<Wall>& wall, float depth);
    // What was typed for these is what they get again, or, `asRead`, what one reads as that. False when they can't all
    // have it.
    static bool Restore(const std::vector<PlanSpan>& typed, bool asRead = false);
    // When it goes across itself, a wall that goes on in its line stays there, and a new one joins the two.
    static bool TryMoveWall(const Ref<Wall>& wall, Vec2 offset);
};

}  // namespace app
