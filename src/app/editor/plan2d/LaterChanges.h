#pragma once

#include <map>
#include <memory>
#include <set>
#include <span>

#include "app/editor/furniture/drag/CarriedItems.h"
#include "app/editor/plan2d/WallsBefore.h"
#include "document/model/HistoryManager.h"

namespace app {

class RoomOutlines;

// What was changed after sizes were typed, and stays when these are taken back and typed anew: names, finishes,
// furniture, doors and windows. What they have moved or added goes with the walls; all else comes back to where it was.
class LaterChanges {
public:
    // No size depends on what that step has changed.
    static bool AreAll(const HistoryCommand& step);
    // The oldest first.
    void Add(const HistoryCommand& step);
    // Of furniture, doors, windows or walls.
    bool IsFurnishing() const { return haveFinishes_ || !items_.empty(); }

    // In the open transaction, the newest first. `all`: with those that were added here.
    using Steps = std::span<const std::shared_ptr<HistoryCommand>>;
    void TakeBack(Steps typed, Steps all, LevelController& level);
    // Once the sizes are typed anew. Names what has no place to hang any more.
    void MoveItemsAlong(LevelController& level);

private:
    // A door or window in the other face of its wall is the same thing, and so is what another one has replaced.
    const Object* ThingOf(const Ref<Object>& object) const;
    bool Hold(const PropertyChangeInfo& info);  // asked from the newest on
    bool IsOverwritten(const PropertyChangeInfo& info) const;
    bool IsOf(const std::set<const Object*>& things, const PropertyChangeInfo& info) const;
    bool HoldItem(const Ref<Object>& item) const { return items_.contains(ThingOf(item)); }
    bool HoldFinish(const WallSide& face) const;
    void FinishFaces(const Level& level, const RoomOutlines& before, const RoomOutlines& now,
                     const std::vector<Ref<Wall>>& added) const;
    // Each thing once, and what carries it.
    std::vector<std::pair<Ref<Furniture>, BasePlainController*>> FindItems(const Level& level) const;
    void PickUpFromTables(const Level& level);
    void NoteHomes(const Level& level);
    void PickUp(const Level& level, const std::vector<Ref<Wall>>& gone);
    void PutBack(const Level& level);
    void NoteDistances(const Level& level);
    void KeepDistances() const;
    void KeepFree() const;
    void MoveItems(WallsBefore& before, bool hasStayed) const;

    std::map<const Object*, const Object*> replaced_;  // what is there now, and what was there first
    std::set<const Object*> items_, placed_;           // these were also added or moved
    bool haveFinishes_ = false;                        // of walls, skirting boards and mouldings
    std::set<std::pair<const Object*, std::string_view>> properties_;
    std::unique_ptr<WallsBefore> before_;
    struct Table {
        Ref<Furniture> item;
        std::unique_ptr<CarriedItems> carried;
    };
    std::vector<Table> tables_;  // and shelves
    // Where something was that was only pushed since.
    struct Home {
        Ref<Furniture> item, before;
        const Object* thing;
        Ref<AbstractPlain> surface;
        Ref<MaterialData> street;
    };
    std::vector<Home> homes_;
    struct Hung {
        Ref<Furniture> item;
        Ref<Room> room;
        Vec3 place, normal;
        bool wasExterior, openedHere;
        Ref<MaterialData> street;
    };
    // That somebody has typed between a door or window that was placed and the next one.
    struct Distance {
        Ref<Opening> item, next;
        int side;  // where the next one is
        float metres;
        Vec3 scale;
    };
    std::vector<Distance> distances_;
    std::vector<Ref<Furniture>> free_;  // placed on the floor, in nothing else
    void TakeDown(const Ref<Furniture>& item, const BasePlainController& surface);
    bool Hangs(const Hung& hung);
    static bool HangUp(const Hung& hung);
    std::vector<Hung> hung_;
};

}  // namespace app
