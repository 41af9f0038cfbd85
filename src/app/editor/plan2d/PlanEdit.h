#pragma once

#include "app/editor/plan2d/RoomOutlines.h"
#include "app/editor/plan2d/WallCrossings.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallController.h"

namespace app {

// What was done to a wall: it was drawn, moved, given another size, or is to be removed. It is already where it is to
// be.
struct WallChange {
    Ref<Wall> wall;
    ClickZone moved = ClickZone::End;       // one of its ends, or all of it
    std::vector<Ref<Wall>> atStart, atEnd;  // that met its ends before; they have moved along
    bool isRemoval = false;
    bool isDrawn = false;   // a new wall, which goes on where another one on its line ends
    float leastLength = 0;  // a shorter one isn't meant, metres
};

// One change of the walls of a level, from the first touch to the last. All changes of walls go through here, whoever
// makes them: walls are cut where they cross, rooms follow, and everything that hangs on a wall or stands in a room
// stays where it is.
//
//     PlanEdit edit(level);       // before anything moves
//     wall->SetEnd(point);
//     edit.Preview({wall});       // as often as the finger moves
//     if (!edit.Apply({wall})) history.CancelTransaction();
class PlanEdit {
public:
    explicit PlanEdit(LevelController& level) : level_(level), rooms_(level.GetLevel()) {}
    ~PlanEdit() { EndPreview(); }
    PlanEdit(const PlanEdit&) = delete;

    // Shows what the change would do: the rooms' new outlines, and the floors of rooms that it would make. False, and
    // the walls are marked, when it can't be done.
    bool Preview(const WallChange& change);
    // Does it, in the open transaction or in one of its own. False: it can't be done, or not without spoiling a room;
    // the one who opened the transaction takes it back.
    bool Apply(const WallChange& change);
    // Marks and floors go.
    void EndPreview();

private:
    bool IsAllowed(const WallChange& change, const WallCrossings& crossings) const;
    WallCrossings FindCrossings(const WallChange& change) const;
    bool Refuse(const WallChange& change);
    void ShowNewRooms();
    void Cut(const WallCrossings& crossings);
    std::vector<Ref<Wall>> FindGoingOn(const WallChange& change) const;
    void Join(Wall& drawn, const Ref<Wall>& other);

    LevelController& level_;
    RoomOutlines rooms_;
    std::vector<Ref<Wall>> marked_;
    std::vector<Ref<SceneObject>> floors_;
};

}  // namespace app
