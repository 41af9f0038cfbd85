#pragma once

#include <unordered_map>
#include <vector>

#include "document/model/Level.h"

namespace app {

using namespace document;

// What follows from the walls and rooms of a level together: which faces bound which room. It is worked out when
// somebody asks, only for rooms whose outline is another one, and only while no change of the plan is under way; until
// then the last answers stand.
class LevelPlan {
public:
    explicit LevelPlan(Ref<Level> level) : level_(std::move(level)) {}

    // A wall, or a room's outline, is no longer what it was.
    void Changed() { isOld_ = true; }
    void Removed(const Wall& wall);

    struct RoomWalls {
        // For each edge of the outline the wall along it, and its face that looks into the room.
        RoomShape shape;
        // Both long faces of each wall that stands within the room and bounds none.
        std::vector<Ref<WallSide>> innerFaces;
        document::Outline outline;  // what this was found for
    };
    // Empty for an unknown room.
    const RoomWalls& Of(const Room& room);

    struct Neighbour {
        Ref<Room> room;
        bool isBehind;  // the room lies on the other side of the wall
    };
    // The rooms that the face's wall bounds. Empty for the faces at a wall's ends, and for a wall that bounds none.
    const std::vector<Neighbour>& Around(const WallSide* face);

    // It bounds no room.
    bool IsSeparate(const Wall& wall);
    // One room lies on one side of it, nothing on the other. Of walls that bound none: those outside all rooms.
    bool IsExterior(const Wall& wall);
    // It stands within a larger room.
    bool IsInscribed(const Room& room);
    // The room of the level in which that point of the plan lies; the smallest of several. None outside.
    Ref<Room> RoomAt(Vec2 point);

private:
    void Update();
    void Forget(const Room& room);

    Ref<Level> level_;
    bool isOld_ = true;
    std::unordered_map<const Room*, RoomWalls> rooms_;
    std::unordered_map<const WallSide*, std::vector<Neighbour>> neighbours_;
    std::unordered_map<const Room*, bool> inscribed_;
};

}  // namespace app
