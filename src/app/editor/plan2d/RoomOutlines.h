#pragma once

#include <unordered_map>
#include <vector>

#include "document/model/Level.h"

namespace app {

using namespace document;

// Rooms aren't drawn: they are what walls enclose. This brings the rooms of a level in line with its walls. Make it
// before the walls change; it remembers which of their faces look into which room, and a room is known again by them.
class RoomOutlines {
public:
    explicit RoomOutlines(Level& level);

    // Rooms take their new outlines, and nothing else happens: for a change that is still under way.
    void Follow() const;
    // What the walls now enclose besides the rooms.
    std::vector<std::vector<Vec2>> WithoutRoom() const;

    // For good: rooms are cut, joined, made and removed. What stands in them stays where it is, and a new room gets the
    // finishes of the one that it was cut from, else those of the largest. `newRoomType`: of the level's first room.
    //
    // False, with only a part of that done, when two corners of a room have fallen together, or when a room would lie
    // around another one's outside. Whoever opened the transaction takes it back.
    bool Apply(const std::string& newRoomType);

private:
    struct Known {
        Ref<Room> room;
        std::vector<Ref<WallSide>> faces;
    };
    const Known* OwnerOf(const WallSide* face) const;
    const Known* OwnerOf(const RoomShape& loop) const;
    bool IsAroundOutsideOf(const RoomShape& loop) const;
    Ref<Room> AddRoom(const std::vector<Vec2>& outline, const Room* like, const Room& from);
    static int CountLostCorners(const std::vector<RoomShape>& loops);

    Level& level_;
    std::vector<Known> known_;
    std::unordered_map<const WallSide*, const Known*> byFace_;  // those that look into one room only
    int lostCorners_;
};

}  // namespace app
