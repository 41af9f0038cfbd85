#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "app/editor/plan2d/RoomItems.h"

namespace app {

using namespace document;

class LevelController;

// Rooms aren't drawn: they are what walls enclose. This brings the rooms of a level in line with its walls. Make it
// before the walls change; it remembers which of their faces look into which room, and where that was. A room is known
// again by both.
class RoomOutlines {
public:
    explicit RoomOutlines(LevelController& level);

    // The walls are where they go, and none is cut yet.
    void NoteMoves();
    RoomSlides Slides() const;  // by what was noted
    // A wall was cut, and this is a piece of it.
    void NotePiece(const Wall& wall, const Wall& piece);
    // What walls enclose besides the rooms, and the room from which they have cut it, if any.
    struct Part {
        std::vector<Vec2> outline;
        Ref<Room> from;
    };
    struct Preview {
        std::vector<Ref<Room>> followed;  // that have another outline than in the last step
        std::vector<Part> parts;
    };
    // For a change that is still under way: the rooms beside these walls take their new outlines, and nothing else
    // happens. None, and nothing has happened, when a room would lose its floor.
    std::optional<Preview> Follow(const std::vector<Ref<Wall>>& changed);
    // The same when walls have moved past others, which may concern any room.
    std::optional<Preview> FollowAcross();
    // What the walls now enclose where no room was.
    std::vector<Part> WithoutRoom() const;

    // Of the rooms that walls enclosed before the change; none without any.
    Ref<Room> Largest() const;
    // The one of these in which the point lay.
    Ref<Room> RoomBefore(Vec2 point) const;
    // The one of these into which the face looked.
    Ref<Room> RoomBefore(const WallSide* face) const;
    // What a room that walls newly enclose gets: that of the largest room, else that of the project's kind of room.
    Ref<MaterialData> NewFloorFinish() const;

    struct Result {
        // False, with only a part done, when the walls of a room leave no floor between them, or when a room would lie
        // around another one's outside. Whoever opened the transaction takes it back.
        bool isValid = true;
        bool isChanged = false;           // some room has come, gone or another outline
        std::vector<Ref<Room>> enclosed;  // new, and not cut from another one
    };
    // For good: rooms are cut, joined, made and removed, and what stands in them follows (RoomItems). A room that is
    // cut from another one gets its kind and finishes; the level's first room is of the project's kind.
    // `onWalls`: what has moved with its wall, and how far.
    Result Apply(const std::vector<std::pair<Ref<Furniture>, Vec3>>& onWalls);

private:
    struct Known {
        Ref<Room> room;
        std::vector<Ref<WallSide>> faces;
        std::vector<Ref<Wall>> walls;
        std::vector<Vec2> outline, floor;  // along its walls' middles, and between them
        float size;                        // of its box, square metres
        std::vector<Vec2> moved;           // its outline, where its walls have gone
    };
    const Known* OwnerOf(const WallSide* face) const;
    const Known* OwnerOf(const RoomShape& loop) const;
    // Of a loop of walls: the room that it is now, or from which it was cut; none for a new one.
    struct Origin {
        const Known* known = nullptr;
        bool isItself = false;
    };
    std::vector<Origin> OriginsOf(const std::vector<RoomShape>& loops) const;
    using Outlines = std::vector<std::pair<const Known*, std::vector<Vec2>>>;
    std::vector<Ref<Room>> Show(Outlines outlines);
    bool IsAroundOutsideOf(const RoomShape& loop) const;
    Ref<Room> AddRoom(const std::vector<Vec2>& outline, const Room* like);

    Level& level_;
    std::vector<Known> known_;
    std::unordered_map<const WallSide*, const Known*> byFace_;  // those that look into one room only
    std::vector<const Known*> shown_;                           // with other outlines, for the time being
    int floorless_ = 0;                                         // rooms without a floor, as in damaged plans
};

}  // namespace app
