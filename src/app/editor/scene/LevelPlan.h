#pragma once

#include <functional>
#include <unordered_map>
#include <vector>

#include "document/model/Level.h"

namespace app {

using namespace document;

// What follows from the walls and rooms of a level together: which faces bound which room. It is worked out when
// somebody asks, only for rooms whose outline or walls have changed, and only while no change of the plan is under way;
// until then, or until Settle(), the last answers stand.
class LevelPlan {
public:
    // `concerns` is told of each wall and room that may have other rooms beside or around it than before.
    explicit LevelPlan(Ref<Level> level, std::function<void(DomainObject&)> concerns = {})
        : level_(std::move(level)), concerns_(std::move(concerns)) {}

    // A wall, or a room's outline, is no longer what it was.
    void Changed();
    void Removed(const Wall& wall);
    // Walls and rooms agree again, though the step of the history may go on.
    void Settle();
    // Works out what is due, if no change is under way.
    void Update();

    struct RoomWalls {
        // For each edge of the outline the wall along it, and its face that looks into the room.
        RoomShape shape;
        // Both long faces of each wall that stands within the room: alone, or around a smaller room.
        std::vector<Ref<WallSide>> innerFaces;
        std::vector<std::vector<Vec2>> covered;  // of the ground, by those of them that reach the ceiling
        document::Outline outline;               // what this was found for
        std::vector<Vec2> wallEnds;              // where its walls were then
        Box box;                                 // around it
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
    bool IsSeparateWall(const Wall& wall);
    // One room lies on one side of it, nothing on the other. Of walls that bound none: those outside all rooms.
    bool IsExteriorWall(const Wall& wall);
    // It stands within a larger room.
    bool IsInscribed(const Room& room);
    // Smaller rooms stand in it, as a house does in its garden.
    bool HasRoomsWithin(const Room& room);
    // What it covers of the ground, between its ends.
    static std::vector<Vec2> GroundUnder(const Wall& wall);
    // The room of the level in which that point of the plan lies; the smallest of several. None outside.
    Ref<Room> RoomAt(Vec2 point);

private:
    void Forget(const Room& room);
    void FindInnerFaces();
    void TellConcerned();

    Ref<Level> level_;
    std::function<void(DomainObject&)> concerns_;
    bool isOld_ = true, isReplayed_ = false;
    Box changedPart_;                                       // of the plan
    std::vector<std::pair<const Wall*, Vec2>> wallPlaces_;  // when it was worked out last
    std::unordered_map<const Room*, RoomWalls> rooms_;
    std::unordered_map<const WallSide*, std::vector<Neighbour>> neighbours_;
    std::unordered_map<const Room*, bool> inscribed_;
};

}  // namespace app
