#include "app/editor/plan2d/LaterChanges.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/plan2d/FaceFinish.h"
#include "app/editor/plan2d/RoomOutlines.h"
#include "app/state/EditorHelper.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

// Furniture, a door or a window.
bool IsItem(const Ref<Object>& object) { return object.As<Furniture>() && !object.As<Wall>() && !object.As<Plinth>(); }

LevelFurniture::Items ItemsOn(const Wall& wall) {
    LevelFurniture::Items items;
    for (const WallSide* side : wall.Sides())
        if (side) LevelFurniture::Append(items, *side);
    std::erase_if(items, std::not_fn(IsItem));
    return items;
}

// Along the face, nearest to x and beside all that hangs there.
std::optional<float> FreePlace(const WallSideController& face, const Furniture& item, float x) {
    const auto halfOf = [](const Furniture& each) { return each.Width() * std::abs(each.Scale().x) / 2; };
    const WallStretch room = face.Extent();
    const float half = halfOf(item);
    std::vector<float> places{x, room.left + half, room.right - half};
    std::vector<std::pair<float, float>> taken;
    for (const auto& other : ItemsOn(face.ParentWall()->GetWall()))
        if (other != &item && AbstractController::For<AbstractController>(other.Get())->Parent() == &face) {
            const float middle = other->Position().X, apart = half + halfOf(*other);
            taken.emplace_back(middle, apart), places.push_back(middle - apart), places.push_back(middle + apart);
        }
    std::erase_if(places, [&](float place) {
        return place - half < room.left - 1e-4f || place + half > room.right + 1e-4f ||
               std::ranges::any_of(
                   taken, [&](const auto& each) { return std::abs(place - each.first) < each.second - 1e-4f; });
    });
    if (places.empty()) return {};
    return std::ranges::min(places, {}, [&](float place) { return std::abs(place - x); });
}

// Both bound one room: on the same side of it, or both inside the house or around it.
bool AreAlike(const Wall& a, const Wall& b, bool isSideMeant) {
    const auto facesOf = [](const Wall& wall) {
        std::vector<const WallSideController*> faces;
        for (const auto& side : {wall.Front(), wall.Back()})
            if (const auto* face = AbstractController::For<WallSideController>(side.Get()))
                for (const auto& each : face->ParentLevel()->Plan().Around(side.Get()))
                    if (!each.isBehind) faces.push_back(face);
        return faces;
    };
    const auto isAlike = [&](const WallSideController* one, const WallSideController* other) {
        return one->ParentRoom() == other->ParentRoom() &&
               (isSideMeant ? glm::dot(one->Normal(), other->Normal()) > .999f
                            : one->ParentWall()->IsExteriorWall() == other->ParentWall()->IsExteriorWall());
    };
    const auto others = facesOf(b);
    return std::ranges::any_of(facesOf(a), [&](const auto* one) {
        return std::ranges::any_of(others, [&](const auto* other) { return isAlike(one, other); });
    });
}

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
        if (IsItem(object)) items_.insert(object.Raw()), haveOpenings_ |= bool(object.As<Opening>());
        haveFinishes_ |= object.As<WallSide>() || object.As<Plinth>();
        if (const auto* change = std::get_if<PropertyChange>(&what)) properties_.emplace(object.Raw(), change->name);
        else
            for (const auto& item : std::get<CollectionChange>(what).items)
                items_.insert(item.Raw()), haveOpenings_ |= bool(item.As<Opening>());
    }
}

// A door has an image in the other face, which the history knows for itself: all doors and windows stay, or none.
bool LaterChanges::HoldItem(const Ref<Object>& item) const {
    return items_.contains(item.Raw()) || (haveOpenings_ && item.As<Opening>());
}

bool LaterChanges::HoldItem(const PropertyChangeInfo& info) const {
    const auto* change = std::get_if<CollectionChange>(&info.change);
    return HoldItem(info.object) ||
           (change && std::ranges::any_of(change->items, [&](const auto& item) { return HoldItem(item); }));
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

bool LaterChanges::TakeBack(std::span<const std::shared_ptr<HistoryCommand>> typed, LevelController& level) {
    HistoryManager& history = *EditorHelper::OpenProject()->history;
    const auto takeBack = [&] { history.TakeBack(typed, [&](const auto& info) { return Hold(info); }); };
    const std::vector<Ref<Wall>> before = WallsOf(level);
    const int mark = history.Mark();
    takeBack();
    const std::vector<Ref<Wall>> now = WallsOf(level);
    if (!items_.empty()) {
        history.RollBack(mark);
        PickUpFromTables(level.GetLevel());
        if (!LeaveWalls(Without(before, now), level.GetLevel())) return false;
        WallsBefore first(level);
        before_ = std::make_unique<WallsBefore>(level);
        takeBack();
        MoveItems(first, true);
    }
    // Their rooms may look different now.
    if (haveFinishes_) FaceFinish::GiveToNew(Without(now, before), level.GetLevel(), RoomOutlines(level));
    return true;
}

// These come back without what was put onto them.
void LaterChanges::PickUpFromTables(const Level& level) {
    for (const auto& item : LevelFurniture::FindAll(level)) {
        const auto* shown = AbstractController::For<DraggableFurnitureController>(item.Get());
        const auto* table = shown && HoldItem(item) && shown->ParentPlain() ? Stacking(*shown).Carrier() : nullptr;
        if (table && !HoldItem(&table->Item()) &&
            std::ranges::none_of(tables_, [&](const Table& each) { return each.item == &table->Item(); }))
            tables_.push_back({&table->Item(), std::make_unique<CarriedItems>(*table)});
    }
}

// What hangs on walls that only the typed sizes have made comes to others of its room, if there are any for it.
bool LaterChanges::LeaveWalls(const std::vector<Ref<Wall>>& gone, const Level& level) {
    WallItems hung(level);
    LevelFurniture::Items handed;
    for (const Ref<Wall>& wall : gone) {
        const LevelFurniture::Items items = ItemsOn(*wall);
        if (std::ranges::none_of(items, [&](const auto& item) { return HoldItem(item); })) continue;
        for (const auto& item : items) items_.insert(item.Get()), handed.push_back(item);
        // No window comes into a wall between rooms, but pictures and cabinets hardly hang on any other side.
        const bool hasOpenings =
            std::ranges::any_of(items, [](const Ref<Furniture>& item) { return bool(item.As<Opening>()); });
        auto heirs = level.Walls().FindAll([&](const Wall& other) {
            return !std::ranges::count(gone, &other, &Ref<Wall>::Get) && AreAlike(*wall, other, !hasOpenings);
        });
        if (heirs.empty()) return false;
        const auto isFull = [&](const Ref<Wall>& heir) {
            const auto* face = AbstractController::For<WallSideController>(heir->Front().Get());
            return !face || !std::ranges::all_of(
                                items, [&](const auto& item) { return FreePlace(*face, *item, 0).has_value(); });
        };
        if (!std::ranges::all_of(heirs, isFull)) std::erase_if(heirs, isFull);
        for (const Ref<Wall>& heir : heirs) hung.Leave(wall, heir);
    }
    hung.HandOver(gone);
    for (const auto& item : handed) {
        const auto* shown = AbstractController::For<DraggableFurnitureController>(item.Get());
        const auto* face = shown ? dynamic_cast<const WallSideController*>(shown->ParentPlain()) : nullptr;
        if (!face) continue;
        if (const auto x = FreePlace(*face, *item, item->Position().X)) item->SetPosition({*x, item->Position().Y});
    }
    return true;
}

void LaterChanges::MoveItemsAlong() {
    if (before_) MoveItems(*before_, false);
    for (const auto& [item, carried] : tables_)
        if (const auto* table = AbstractController::For<DraggableFurnitureController>(item.Get());
            table && table->ParentPlain())
            carried->Follow(*table), carried->PutDown();
    tables_.clear();
}

void LaterChanges::MoveItems(WallsBefore& before, bool hasStayed) const {
    HistoryManager& history = *EditorHelper::OpenProject()->history;
    const int mark = history.Mark();
    before.MoveFurniture(hasStayed);
    history.RollBack(mark, [&](const auto& info) { return HoldItem(info); });
}

}  // namespace app
