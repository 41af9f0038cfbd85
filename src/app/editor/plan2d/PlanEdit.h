#pragma once

#include <functional>
#include <unordered_map>

#include "app/editor/plan2d/RoomOutlines.h"
#include "app/editor/plan2d/StepFinishes.h"
#include "app/editor/plan2d/WallCrossings.h"
#include "app/editor/plan2d/WallItems.h"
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
    float reach = 0;        // free ends of other walls that are nearer to its middle line come to it
    // These go, too. What hangs on them comes to this wall, unless that is removed itself.
    std::vector<Ref<Wall>> replaced;
    bool keepsDoors = false;  // else this wall gives up those, and the windows, for which it has no room
};

// One change of the walls of a level, from the first touch to the last. All changes of walls go through here, whoever
// makes them: walls are cut where they cross, rooms follow, and everything that hangs on a wall or stands in a room
// stays where it is, or with its back to the wall (see WallItems for a wall that becomes too short for that).
//
//     PlanEdit edit(level);       // before anything moves
//     wall->SetEnd(point);
//     edit.Preview({wall});       // as often as the finger moves
//     if (!edit.Apply({wall})) history.CancelTransaction();
class PlanEdit {
public:
    // Metres; a shorter wall is dropped. Rooms that are typed a centimetre apart have a step of just that between them.
    static constexpr float ShortestKept = .0099f;

    explicit PlanEdit(LevelController& level);
    ~PlanEdit() { EndPreview(); }
    PlanEdit(const PlanEdit&) = delete;

    // Makes what `change` does one step of the history, or a part of the open one. When it answers false, that is taken
    // back, and only that.
    static bool Try(const std::function<bool()>& change);

    // All walls have their ends again where this edit found them. So each step of a drag can start from there, and a
    // finger that goes back leaves no trace.
    void Restore();
    // Some wall has other ends than this edit found.
    bool HasMoved() const;
    // Shows what the change would do: the rooms' new outlines, and the floors of rooms that it would make. False, and
    // the walls are marked, when it can't be done.
    bool Preview(const WallChange& change);
    // A preview has given it another outline; the history tells of that only at the end.
    static inline auto& RoomFollowed = *new Event<const Room&>();
    // Does it, in the open transaction or in one of its own. False: it can't be done, or not without spoiling a room;
    // the one who opened the transaction takes it back.
    bool Apply(const WallChange& change);
    // The same for whatever has been moved, when each wall still meets those that it met: none may cross another one.
    // `joinsLines`: what comes to lie in one line becomes one. Within a transaction.
    bool ApplyMoves(bool joinsLines = false);
    // Makes two walls of one, which meet at that point of its middle line. Answers like Apply().
    bool Split(const Ref<Wall>& wall, Vec2 point);
    // Marks and floors go.
    void EndPreview();

private:
    void Watch(Wall& wall);
    std::vector<Ref<Wall>> ChangedWalls() const;
    // Where an end of a wall has reached its other one or passed it, the next wall in the line runs over its place. It
    // returns there, with all that hangs on it, to be taken in like any other that is covered. Answers those walls.
    std::vector<Ref<Wall>> PutBackTurned();

    // To where furniture can't follow, and farther than any wall was.
    bool GoesTooFar() const;
    // Until it `isDone`, a wall may lie on one in its line, which takes it in.
    bool HidesInAnother(const Wall& wall, const std::vector<Ref<Wall>>& gone, bool isDone = false) const;
    bool IsAllowed(const WallChange& change, const WallCrossings& crossings) const;
    WallCrossings FindCrossings(const WallChange& change) const;
    bool Commit(const WallChange& change, WallCrossings crossings);
    // The end of a low wall that stands at another one still does.
    void TakeLowWallsAlong();
    std::vector<Ref<Wall>> Cut(const Ref<Wall>& wall, std::vector<Vec2> points);
    void JoinAt(const Ref<Wall>& drawn, bool atStart, std::vector<Ref<Wall>>& gone);
    // Where a wall has passed corners of a straight one, dead ends would stay behind it. Older ones do.
    void DropLeftBehind(std::vector<Ref<Wall>>& gone);
    // The wall that goes on where this one was, of which this change leaves nothing. A bay's side takes its windows
    // along when the bay is pushed flat, but no door goes with a piece of a wall that stays.
    Ref<Wall> NextInLine(const Wall& tiny) const;
    void HandOn(const Wall& tiny, const Wall& next) const;
    bool DropTinyWalls();
    bool DeriveRooms();
    void FitSteps();

    bool Refuse(const WallChange& change);
    bool MayCloseLoop(const Wall& wall, const WallCrossings& crossings) const;
    void ShowFloors(const std::vector<RoomOutlines::Part>& parts);

    LevelController& level_;
    RoomOutlines rooms_;
    WallItems items_;
    std::vector<WallEnds> changed_;  // as they were before their first change
    std::vector<Ref<Wall>> hidden_;  // in another one, which older plans may have: no reason to refuse a change
    std::vector<Subscription> watches_;
    std::vector<Vec2> freeEnds_;  // of walls, as they were before
    float lowest_ = 0;            // the least y of any wall, as it was before
    std::vector<Ref<Wall>> marked_;
    std::vector<Ref<SceneObject>> floors_;
};

}  // namespace app
