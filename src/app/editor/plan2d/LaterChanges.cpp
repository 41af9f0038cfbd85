#include "app/editor/plan2d/LaterChanges.h"

#include <algorithm>

#include "app/editor/plan2d/FaceFinish.h"
#include "app/editor/plan2d/RoomOutlines.h"
#include "app/state/EditorHelper.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

// Furniture, a door or a window.
bool IsItem(const Ref<Object>& object) { return object.As<Furniture>() && !object.As<Wall>() && !object.As<Plinth>(); }

std::vector<Ref<Wall>> WallsOf(const LevelController& level) {
    return level.GetLevel().Walls().FindAll([](const Wall&) { return true; });
}

std::vector<Ref<Wall>> Without(std::vector<Ref<Wall>> walls, const std::vector<Ref<Wall>>& others) {
    std::erase_if(walls, [&](const Ref<Wall>& wall) { return std::ranges::count(others, wall); });
    return walls;
}

}  // namespace

bool LaterChanges::AreAll(const HistoryCommand& step) {
    return std::ranges::all_of(step.Changes(), [](const PropertyChangeInfo& info) {
        if (!info.object || IsItem(info.object)) return true;
        if (const auto* change = std::get_if<CollectionChange>(&info.change))
            return std::ranges::all_of(change->items, IsItem);
        const std::string_view name = std::get<PropertyChange>(info.change).name;
        return name == "RoomName" || name == "RoomType" || name == "Material";
    });
}

void LaterChanges::Add(const HistoryCommand& step) {
    for (const auto& [object, what] : step.Changes()) {
        if (!object) continue;
        if (IsItem(object)) items_.insert(object.Raw());
        haveFinishes_ |= object.As<WallSide>() || object.As<Plinth>();
        if (const auto* change = std::get_if<PropertyChange>(&what)) properties_.emplace(object.Raw(), change->name);
        else
            for (const auto& item : std::get<CollectionChange>(what).items) items_.insert(item.Raw());
    }
}

bool LaterChanges::HoldItem(const PropertyChangeInfo& info) const {
    const auto* change = std::get_if<CollectionChange>(&info.change);
    return items_.contains(info.object.Raw()) || (change && std::ranges::any_of(change->items, [&](const auto& item) {
                                                      return items_.contains(item.Raw());
                                                  }));
}

bool LaterChanges::Hold(const PropertyChangeInfo& info) {
    const auto* change = std::get_if<PropertyChange>(&info.change);
    if (!change || HoldItem(info)) return HoldItem(info);
    // A skirting board, say, that came with a size and was painted since. Earlier ones don't return either.
    if (const auto* part = std::get_if<Ref<Object>>(&change->newValue)) {
        const auto changed = properties_.lower_bound({part->Raw(), {}});
        if (changed != properties_.end() && changed->first == part->Raw())
            properties_.emplace(info.object.Raw(), change->name);
    }
    return properties_.contains({info.object.Raw(), change->name});
}

bool LaterChanges::HangOn(const Wall& wall) const {
    return std::ranges::any_of(wall.Sides(), [&](const WallSide* side) {
        LevelFurniture::Items all;
        if (side) LevelFurniture::Append(all, *side);
        return std::ranges::any_of(all, [&](const auto& item) { return items_.contains(item.Get()); });
    });
}

void LaterChanges::TakeBack(std::span<const std::shared_ptr<HistoryCommand>> typed, LevelController& level) {
    HistoryManager& history = *EditorHelper::OpenProject()->history;
    const auto takeBack = [&] { history.TakeBack(typed, [&](const auto& info) { return Hold(info); }); };
    const std::vector<Ref<Wall>> before = WallsOf(level);
    const int mark = history.Mark();
    takeBack();
    const std::vector<Ref<Wall>> now = WallsOf(level);
    if (!items_.empty()) {
        history.RollBack(mark);
        LeaveWalls(Without(before, now), level.GetLevel());
        WallsBefore first(level);
        before_ = std::make_unique<WallsBefore>(level);
        takeBack();
        MoveItems(first, true);
    }
    // Their rooms may look different now.
    if (haveFinishes_) FaceFinish::GiveToNew(Without(now, before), level.GetLevel(), RoomOutlines(level));
}

// What hangs on walls that only the typed sizes have made comes to those that were there.
void LaterChanges::LeaveWalls(const std::vector<Ref<Wall>>& gone, const Level& level) {
    WallItems hung(level);
    for (const Ref<Wall>& wall : gone) {
        if (!HangOn(*wall)) continue;
        for (const WallSide* side : wall->Sides()) {
            LevelFurniture::Items all;
            if (side) LevelFurniture::Append(all, *side);
            for (const auto& item : all)
                if (IsItem(item)) items_.insert(item.Get());
        }
        const auto* shown = AbstractController::For<WallController>(wall.Get());
        for (Wall* heir : level.Walls())
            if (const auto* other = AbstractController::For<WallController>(heir);
                shown && other && !std::ranges::count(gone, heir, &Ref<Wall>::Get) && AreParallel(*heir, *wall) &&
                other->IsExteriorWall() == shown->IsExteriorWall())
                hung.Leave(wall, heir);
    }
    hung.HandOver(gone);
}

void LaterChanges::MoveItemsAlong() {
    if (before_) MoveItems(*before_, false);
}

void LaterChanges::MoveItems(WallsBefore& before, bool hasStayed) const {
    HistoryManager& history = *EditorHelper::OpenProject()->history;
    const int mark = history.Mark();
    before.MoveFurniture(hasStayed);
    history.RollBack(mark, [&](const auto& info) { return HoldItem(info); });
}

}  // namespace app
