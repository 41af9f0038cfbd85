#pragma once

#include <memory>
#include <set>
#include <span>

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
    // Once the sizes are typed anew.
    void MoveItemsAlong();

private:
    bool Hold(const PropertyChangeInfo& info);  // asked from the newest on
    bool HoldItem(const PropertyChangeInfo& info) const;
    bool HangOn(const Wall& wall) const;
    void LeaveWalls(const std::vector<Ref<Wall>>& gone, const Level& level);
    void MoveItems(WallsBefore& before, bool hasStayed) const;

    std::set<const Object*> items_;
    bool haveFinishes_ = false;
    std::set<std::pair<const Object*, std::string_view>> properties_;
    std::unique_ptr<WallsBefore> before_;
};

}  // namespace app
