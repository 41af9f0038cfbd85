#pragma once

#include <optional>
#include <vector>

#include "app/editor/plan2d/StepFinishes.h"
#include "app/editor/plan2d/WallSiblings.h"
#include "app/editor/scene/LevelController.h"

namespace app {

// What stands within a room goes along when that slides as a whole: low walls, dead ends and those around a shaft.
// Those that meet each other slide together; where another room's corner is in the way of one, they stay.
class InnerWalls {
public:
    // `changed`: as they were before the rooms' own walls moved.
    InnerWalls(LevelController& level, const std::vector<WallEnds>& changed);

    // The places of their ends in `freeEnds` go along.
    void Slide(std::vector<Vec2>& freeEnds);

private:
    struct Group {
        std::vector<Ref<Wall>> walls;
        std::vector<Vec2> shifts;  // along the house and across it
    };
    struct Move {
        WallTip tip;
        Vec2 to;
        const Group* group;
    };
    static std::vector<Vec2> ShiftsOf(const LevelPlan::RoomWalls& room);
    void AddGroups(const LevelPlan::RoomWalls& room);
    WallEnds Before(const Ref<Wall>& wall) const;
    // An end that meets a wall of the room is there already.
    Vec2 PlaceOf(const WallTip& tip, const Group& group) const;
    std::vector<Move> Moves() const;
    // One that would take a corner of the rooms' own walls out of its line, or past another one.
    const Group* FindBlocked(const std::vector<Move>& moves) const;

    LevelController& level_;
    const std::vector<WallEnds>& changed_;
    std::vector<Group> groups_;
};

}  // namespace app
