#pragma once

#include <memory>
#include <set>
#include <span>

#include "app/editor/furniture/drag/CarriedItems.h"
#include "app/editor/plan2d/WallsBefore.h"
#include "document/model/HistoryManager.h"

namespace app {

// What was changed after sizes were typed, and stays when these are taken back and typed anew: names, finishes,
// furniture, doors and windows. What they have moved or added goes with the walls; all else comes back to where it was.
class LaterChanges {
public:
    // No size depends on what that step has changed.
    static bool AreAll(const HistoryCommand& step);
    void Add(const HistoryCommand& step);
    bool HaveItems() const { return !items_.empty(); }
    // Of walls, skirting boards and mouldings.
    bool HaveFinishes() const { return haveFinishes_; }

    // In the open transaction.
    void TakeBack(std::span<const std::shared_ptr<HistoryCommand>> typed, LevelController& level);
    // Once the sizes are typed anew. Names what has no place to hang any more.
    void MoveItemsAlong(LevelController& level);

private:
    bool Hold(const PropertyChangeInfo& info);  // asked from the newest on
    bool IsOverwritten(const PropertyChangeInfo& info) const;
    bool HoldItem(const PropertyChangeInfo& info) const;
    bool HoldItem(const Ref<Object>& item) const;
    void PickUpFromTables(const Level& level);
    void NoteHung(const Level& level, const std::vector<Ref<Wall>>& gone, bool isBefore);
    void MoveItems(WallsBefore& before, bool hasStayed) const;

    std::set<const Object*> items_, placed_;  // these were also added or moved
    bool haveFinishes_ = false;
    std::set<std::pair<const Object*, std::string_view>> properties_;
    std::unique_ptr<WallsBefore> before_;
    struct Table {
        Ref<Furniture> item;
        std::unique_ptr<CarriedItems> carried;
    };
    std::vector<Table> tables_;  // and shelves
    struct Hung {
        Ref<Furniture> item;
        Ref<Room> room;
        Vec3 place, normal;
        bool wasExterior, openedHere;
        Ref<MaterialData> street;
        Ref<WallSide> face;
        Point position;
        Vec3 scale;
        bool wasPushed;  // back to that place
    };
    void TakeDown(const Ref<Furniture>& item, const WallSideController& face);
    void PutBack();
    bool Hangs(const Hung& hung);
    static bool HangUp(const Hung& hung);
    std::vector<Hung> hung_;
};

}  // namespace app
