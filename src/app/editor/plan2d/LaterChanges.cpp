/*
 * Carries furniture, openings, finishes and names that were changed after wall sizes were typed
 * across the taking back of those sizes and their typing anew. Add gathers, step by step, which
 * things and which of their properties later steps touched; these sets then decide which changes
 * the history holds on to. TakeBack first tries taking back everything possible to learn where
 * pushed items belong, undoes that trial, then takes the sizes back for real and puts those items
 * home. What it noted about tables, gaps, clear floor and wall items waits in the object until
 * MoveItemsAlong uses it, so that has to run later on the same object. Things are compared by what
 * ThingOf returns, not by the object at hand.
 */
#include "app/editor/plan2d/LaterChanges.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/FitNotice.h"
#include "app/editor/furniture/PlaceSearch.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/drag/OpeningMove.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/plan2d/FaceFinish.h"
#include "app/editor/plan2d/RoomOutlines.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/editor/walls/WallController.h"
#include "app/state/EditorHelper.h"
#include "document/core/VectorUtils.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

// Furniture, a door or a window.
bool IsItem(const Ref<Object>& object) { return object.As<Furniture>() && !object.As<Wall>() && !object.As<Plinth>(); }

// Both faces of a wall show a door or window.
const Object* ShownBy(const Ref<Object>& object) {
    // The door serves as the key for both images, so a change made in one face is found again from
    // the other.
    const auto opening = object.As<Opening>();
    return opening ? &opening->Door() : object.Raw();
}

// Either the same catalogue entry or the same size is enough. Sizes may differ by a millimetre per
// side: widths of 0.9 and 0.9005 are alike. Without a catalogue entry on both sides the size alone
// decides.
bool AreAlike(const Furniture& one, const Furniture& other) {
    const FurnitureInfo *is = CatalogItemOf(one), *was = CatalogItemOf(other);
    const auto sizeOf = [](const Furniture& each) { return Vec3(each.Width(), each.Height(), each.Depth()); };
    return (is && was && is->id == was->id) || VectorUtils::Equal(sizeOf(one), sizeOf(other), .001f);
}

// It stands or hangs there as the first one did.
bool IsInPlaceOf(const Ref<Object>& item, const Ref<Object>& before) {
    // The casts are unchecked: both objects must be furniture.
    const auto &now = static_cast<const Furniture&>(*item), &first = static_cast<const Furniture&>(*before);
    const FurnitureInfo *is = CatalogItemOf(now), *was = CatalogItemOf(first);
    return AreAlike(now, first) || (is && was && is->GetFurnitureType() == was->GetFurnitureType());
}

// Openings have a list of their own on a surface. RemoveFrom has to choose in the same way, or an
// item would be sought in the wrong list.
void AddTo(AbstractPlain& surface, const Ref<Furniture>& item) {
    if (const auto opening = item.As<Opening>()) surface.Openings().Add(opening);
    else surface.Furniture().Add(item);
}

void RemoveFrom(AbstractPlain& surface, const Ref<Furniture>& item) {
    if (const auto opening = item.As<Opening>()) surface.Openings().Remove(opening);
    else surface.Furniture().Remove(item);
}

// Flipped it is as large as before.
bool IsFlipped(const PropertyChange& change) {
    // From (1, 1, 1) to (-1, 1, 1) is a flip, to (1.2, 1, 1) is not. The name is tested first
    // because the values of other properties need not be a Vec3, and std::get would throw.
    return change.name == "Scale" &&
           glm::abs(std::get<Vec3>(change.oldValue)) == glm::abs(std::get<Vec3>(change.newValue));
}

// By furniture; doors and windows also by that of the room behind.
bool IsCovered(const Furniture& item, const ItemPlacement& place) {
    // Stays null for anything but an opening in a wall face, and the second round of the loop is
    // then skipped.
    const auto* face =
        dynamic_cast<const Opening*>(&item) ? dynamic_cast<WallSideController*>(place.plain.Get()) : nullptr;
    for (BasePlainController* plain :
         {place.plain.Get(), static_cast<BasePlainController*>(face ? face->Opposite() : nullptr)}) {
        if (!plain) continue;
        // Each face has its own 2D coordinates, so the point goes to the other one by way of 3D.
        const Point there = plain->ProjectTo2D(place.plain->ProjectTo3D(place.point));
        FurnitureArea area = RoomObstacles::AreaAt(item, {plain, there, item.PlaneOffset(), item.Rotation()});
        area.size *= .998f;  // it may touch others
        area.spacing = {};
        for (FurnitureArea& each :
             RoomObstacles::In(*plain->ParentRoom(),
                               RoomObstacles::OnWalls | RoomObstacles::OnFloor | RoomObstacles::Sockets, &item)) {
            // Spacing is emptied on both sides, so the bodies alone count. With the factor above,
            // an item 1 m wide is tested as 0.998 m, and a neighbour that shares its edge doesn't
            // cover it.
            each.spacing = {};
            if (each.IntersectsWith(area)) return true;
        }
    }
    return false;
}

// None for what doesn't stand on a floor, or could lie below others.
DraggableFurnitureController* OnFloor(const Ref<Furniture>& item) {
    auto* shown = AbstractController::For<DraggableFurnitureController>(item.Get());
    return shown && shown->ParentPlain() && shown->DomainPlacement().IsOnFloor() && !RoomObstacles::IsRug(*item) &&
                   !Stacking(*shown).Carrier()
               ? shown
               : nullptr;
}

// A list of its own, so it still tells which walls there were after the history has added or
// removed some.
std::vector<Ref<Wall>> WallsOf(const LevelController& level) {
    return level.GetLevel().Walls().FindAll([](const Wall&) { return true; });
}

// Used both ways round: the walls before without those now are the ones that the sizes made, and
// the walls now without those before are the ones that came back.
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
        // Collection changes have returned above; std::get would throw for them.
        const auto& [name, before, now] = std::get<PropertyChange>(info.change);
        constexpr std::string_view kLooks[] = {"RoomName", "RoomType", "LevelName", "Material",        "View",
                                               "Visible",  "IsHidden", "Plinth",    "CeiliningMolding"};
        // A property that was set to the value it had passes whatever its name. Otherwise one
        // unlisted name on something that is no item, such as the position of a wall, makes the
        // whole step fail.
        return before == now || std::ranges::count(kLooks, name);
    });
}

// One lookup is enough because Add stores the first thing, not the previous one. When A gives way
// to B and B to C, both B and C point to A.
const Object* LaterChanges::ThingOf(const Ref<Object>& object) const {
    const auto before = replaced_.find(ShownBy(object));
    return before == replaced_.end() ? ShownBy(object) : before->second;
}

void LaterChanges::Add(const HistoryCommand& step) {
    // What is placed is in both sets: items_ holds it against the taking back, placed_ says that
    // it has no former home to return to.
    const auto place = [&](const Ref<Object>& item) { items_.insert(ThingOf(item)), placed_.insert(ThingOf(item)); };
    // Holds for each list the last item removed in this step that no addition has matched yet. An
    // addition to the same list can then be seen as its replacement.
    std::map<const Object*, Ref<Object>> removed;  // from which list
    for (const auto& [object, what] : step.Changes()) {
        if (!object) continue;
        haveFinishes_ |= object.As<WallSide>() || object.As<Plinth>();
        if (const auto* change = std::get_if<PropertyChange>(&what)) {
            // A flip isn't noted as a change of scale, so PutBack can still restore the size and
            // keep the sign. The set stores a view of the name, whose text must outlive this
            // object.
            if (!IsFlipped(*change)) properties_.emplace(ThingOf(object), change->name);
            if (change->name == "Position") place(object);
            // Its image in the other face may be another object by now, which the history would bring back as it was.
            if (object.As<Opening>()) items_.insert(ThingOf(object));
            continue;
        }
        const auto& change = std::get<CollectionChange>(what);
        Ref<Object>& before = removed[object.Raw()];
        for (const auto& item : change.items) {
            if (!change.isAddition) {
                // A second removal from the same list: the first one found no replacement and
                // counts as placed.
                if (before) place(before);
                before = item;
            } else if (before && ShownBy(item) != ShownBy(before) && IsInPlaceOf(item, before)) {
                // A replacement goes into items_ but not into placed_: the new model still belongs
                // where the first one stood, and NoteHomes will note that place.
                items_.insert(ThingOf(before));
                replaced_[ShownBy(item)] = ThingOf(before);
                before = nullptr;
            } else place(item);
        }
    }
    // Removals without a replacement count as placed too, so taking back the sizes doesn't bring
    // these items back.
    for (const auto& [list, item] : removed)
        if (item) place(item);
}

// A collection change counts as a whole: one listed item among several is enough, as is the owner
// of the list.
bool LaterChanges::IsOf(const std::set<const Object*>& things, const PropertyChangeInfo& info) const {
    const auto isOne = [&](const Ref<Object>& object) { return things.contains(ThingOf(object)); };
    const auto* change = std::get_if<CollectionChange>(&info.change);
    return isOne(info.object) || (change && std::ranges::any_of(change->items, isOne));
}

// This adds to properties_ while it answers, so the order of the questions matters: a held change
// makes older changes of the same property held as well.
bool LaterChanges::Hold(const PropertyChangeInfo& info) {
    const auto* change = std::get_if<PropertyChange>(&info.change);
    if (!change || IsOf(items_, info)) return IsOf(items_, info);
    // A skirting board, say, that came with a size and was painted since. Earlier ones don't return either.
    if (const auto* part = std::get_if<Ref<Object>>(&change->newValue)) {
        // An empty name sorts before the others, so this finds the first property noted for the
        // part, if there is one. When {board, "Material"} is noted and the board was set as
        // "Plinth" of a face, {face, "Plinth"} is added and that change is held.
        const auto changed = properties_.lower_bound({ThingOf(*part), {}});
        if (changed != properties_.end() && changed->first == ThingOf(*part))
            properties_.emplace(ThingOf(info.object), change->name);
    }
    return properties_.contains({ThingOf(info.object), change->name});
}

// For the trial in TakeBack. Unlike Hold, it doesn't hold an item's properties merely because the
// item is in items_: one that was just pushed goes back to where it was.
bool LaterChanges::IsOverwritten(const PropertyChangeInfo& info) const {
    const auto* change = std::get_if<PropertyChange>(&info.change);
    return change ? properties_.contains({ThingOf(info.object), change->name}) : IsOf(placed_, info);
}

void LaterChanges::TakeBack(Steps typed, Steps all, LevelController& level) {
    HistoryManager& history = *EditorHelper::OpenProject()->history;
    const auto takeBack = [&] { history.TakeBack(typed, [&](const auto& info) { return Hold(info); }); };
    const std::vector<Ref<Wall>> before = WallsOf(level);
    std::optional<RoomOutlines> rooms;
    // Has to be read before the walls change; FinishFaces compares it with the outlines
    // afterwards.
    if (haveFinishes_) rooms.emplace(level);
    std::vector<Ref<Wall>> now;
    if (items_.empty()) takeBack(), now = WallsOf(level);
    else {
        // First all that can be: what the typed sizes have pushed shows where it belongs.
        const int mark = history.Mark();
        history.TakeBack(all, [&](const auto& info) { return IsOverwritten(info); });
        // Both lines read the state of the trial, which the next one undoes.
        now = WallsOf(level);
        NoteHomes(level.GetLevel());
        history.RollBack(mark);
        // From here to PickUp the items are read where they stand. PickUp takes some off their
        // surfaces, so it comes last.
        PickUpFromTables(level.GetLevel());
        // An item that already overlapped something isn't listed, and KeepFree will leave it as it
        // was put.
        for (const auto& [item, surface] : FindItems(level.GetLevel()))
            if (const auto* shown = placed_.contains(ThingOf(item)) ? OnFloor(item) : nullptr;
                shown && !IsCovered(*item, shown->DomainPlacement()))
                free_.push_back(item);
        NoteDistances(level.GetLevel());
        PickUp(level.GetLevel(), Without(before, now));
        // Each moves things once: on the way back, and when the sizes are typed anew.
        WallsBefore first(level);
        // Both are made before the sizes are taken back, so both start from the walls with the
        // sizes. The first is used up just below, this one in MoveItemsAlong.
        before_ = std::make_unique<WallsBefore>(level);
        takeBack();
        // The walls must be back by now. Pushed items go home only after this, so that they aren't
        // moved along as well.
        MoveItems(first, true);
        PutBack(level.GetLevel());
    }
    if (rooms) FinishFaces(level.GetLevel(), *rooms, RoomOutlines(level), Without(now, before));
}

bool LaterChanges::HoldFinish(const WallSide& face) const {
    const std::initializer_list<const Object*> parts{&face, face.Plinth().Get(), face.CeilingMolding().Get()};
    return std::ranges::any_of(parts, [&](const Object* part) { return properties_.contains({part, "Material"}); });
}

// Who paints means a wall, and a room when it is all of it. A face that looked into another room then, or wasn't there,
// gets what its own wall or room has.
void LaterChanges::FinishFaces(const Level& level, const RoomOutlines& before, const RoomOutlines& now,
                               const std::vector<Ref<Wall>>& added) const {
    // Sorted by the rooms as they were before: walls with a face whose finish is held, and rooms
    // with at least one face where it isn't.
    std::map<const Room*, std::vector<const Wall*>> painted;
    std::set<const Room*> unfinished;
    std::vector<std::pair<const WallSide*, const Wall*>> moved;
    for (const Wall* wall : level.Walls())
        for (const WallSide* face : {wall->Front().Raw(), wall->Back().Raw()}) {
            const Room* room = before.RoomBefore(face).Raw();
            if (HoldFinish(*face)) painted[room].push_back(wall);
            else unfinished.insert(room);
            if (room != now.RoomBefore(face).Raw() || std::ranges::count(added, wall, &Ref<Wall>::Get))
                moved.emplace_back(face, wall);
        }
    std::set<const WallSide*> others;
    for (const auto& [face, wall] : moved) {
        const Room* room = now.RoomBefore(face).Raw();
        // Parallel and less than 1 cm apart, measured across the wall. Centres 3 m apart along it
        // and 0.005 across it are in line, so a piece split from a painted wall is recognised.
        const auto isInLine = [&, wall = wall](const Wall* other) {
            return AreParallel(*wall, *other) &&
                   std::abs(glm::dot(wall->Center() - other->Center(), other->Normal())) < .01f;
        };
        const auto& walls = painted[room];
        // With four of four faces painted, a new face follows the room; with three of four, it
        // must be in line with one of the three. The test for an empty list keeps a room that had
        // no faces before from passing as painted throughout.
        if (HoldFinish(*face) || (!walls.empty() && !unfinished.contains(room)) || std::ranges::any_of(walls, isInLine))
            others.insert(face);
    }
    FaceFinish::GiveToNew(others, level, now);
}

std::vector<std::pair<Ref<Furniture>, BasePlainController*>> LaterChanges::FindItems(const Level& level) const {
    std::vector<BasePlainController*> surfaces;
    const auto add = [&](const AbstractPlain* surface) {
        if (auto* shown = AbstractController::For<BasePlainController>(surface)) surfaces.push_back(shown);
    };
    for (const Room* room : LevelFurniture::RoomsOf(level)) add(room->Floor().Get()), add(room->Ceiling().Get());
    for (const Wall* wall : level.Walls()) add(wall->Front().Get()), add(wall->Back().Get());
    // A door or window belongs to the room rather than to the outside; its image there goes with it.
    std::ranges::stable_partition(surfaces, [](const auto* surface) { return !surface->ParentRoom()->IsLevel(); });
    // The first surface that shows a thing wins. With the rooms sorted to the front, an opening in
    // an outer wall is listed with its inner face, and one between two rooms with the front face.
    std::set<const Object*> seen;
    std::vector<std::pair<Ref<Furniture>, BasePlainController*>> items;
    for (BasePlainController* surface : surfaces)
        for (const auto& item : HungRow::ItemsOn(&surface->Plain()))
            if (HoldItem(item) && seen.insert(ThingOf(item)).second) items.emplace_back(item, surface);
    return items;
}

// These come back without what was put onto them.
void LaterChanges::PickUpFromTables(const Level& level) {
    for (const auto& item : LevelFurniture::FindAll(level)) {
        const auto* shown = AbstractController::For<DraggableFurnitureController>(item.Get());
        const bool wasPut = shown && shown->ParentPlain() && placed_.contains(ThingOf(item));
        const auto* table = wasPut ? Stacking(*shown).Carrier() : nullptr;
        // Two vases on one table give one entry. A table that later steps touched itself is left
        // out here.
        if (table && !HoldItem(&table->Item()) &&
            std::ranges::none_of(tables_, [&](const Table& each) { return each.item == &table->Item(); }))
            tables_.push_back({&table->Item(), std::make_unique<CarriedItems>(*table)});
    }
}

void LaterChanges::NoteHomes(const Level& level) {
    for (const auto& [item, surface] : FindItems(level)) {
        const auto* face = dynamic_cast<const WallSideController*>(surface);
        // The clone keeps the place and size of the trial after it is undone. The first field
        // stays empty until PickUp finds what stands there now, which may be another model, by its
        // thing.
        if (!placed_.contains(ThingOf(item)))
            homes_.push_back(
                {nullptr, Clone(*item), ThingOf(item), &surface->Plain(), face ? face->Side().View() : nullptr});
    }
}

void LaterChanges::NoteDistances(const Level& level) {
    for (const auto& [item, surface] : FindItems(level)) {
        const auto opening = item.As<Opening>();
        if (!opening || !placed_.contains(ThingOf(item))) continue;
        auto& row = static_cast<WallSideController&>(*surface).Fragments();
        for (const int side : {-1, 1})
            if (Opening* next = row.IsLocked(*opening, side) ? row.Beside(*opening, side) : nullptr) {
                const WallHole own = WallSideController::HoleOf(*opening), other = WallSideController::HoleOf(*next);
                // Measured between the edges of the holes: with its own from 2.0 to 2.9 and the
                // next from 3.4 to 4.3 on side 1, this is 0.5.
                const float metres = side < 0 ? own.left - other.right : other.left - own.right;
                distances_.push_back({opening, Ref(next), side, metres, opening->Scale()});
            }
    }
}

// From what went home on to the ones beside it.
void LaterChanges::KeepDistances() const {
    // Openings whose place isn't settled yet. If A is tied to B and B to C, which isn't waiting, B
    // is set first and then A. Two that are tied just to each other are never due and stay where
    // they are.
    std::set<const Object*> waiting;
    for (const Distance& each : distances_) waiting.insert(each.item.Raw());
    const auto isDue = [&](const Distance& each) {
        return waiting.contains(each.item.Raw()) && !waiting.contains(each.next.Raw());
    };
    for (auto each = distances_.begin(); (each = std::ranges::find_if(distances_, isDue)) != distances_.end();) {
        const auto& [item, next, side, metres, scale] = *each;
        // Each round settles one opening, so the loop ends. Of two distances, left and right, the
        // one that is due first counts and the other is dropped.
        waiting.erase(item.Raw());
        const auto faceOf = [](const Ref<Opening>& opening) {
            const auto* shown = AbstractController::For<DraggableFurnitureController>(opening.Get());
            return shown ? dynamic_cast<WallSideController*>(shown->ParentPlain()) : nullptr;
        };
        const WallSideController* face = faceOf(item);
        if (!face || face != faceOf(next)) continue;
        const WallHole beside = WallSideController::HoleOf(*next);
        // Uses the noted scale, not the present one, which a short wall may have reduced. With the
        // neighbour's right edge at 2.0, a gap of 0.5 and a width of 0.9 at scale 1, the centre
        // comes to 2.95.
        const float half = item->Width() * std::abs(scale.x) / 2,
                    x = side < 0 ? beside.right + metres + half : beside.left - metres - half;
        const WallStretch room = face->HoleExtent();
        // Out of the stretch by more than a millimetre: it stays as it is, without the gap.
        if (x - half < room.left - .001f || x + half > room.right + .001f) continue;
        item->SetScale(scale), item->SetPosition({x, item->Position().Y});
    }
}

// What was put where nothing stood stays clear of what went back there.
void LaterChanges::KeepFree() const {
    for (const auto& item : free_) {
        const auto* shown = OnFloor(item);
        if (!shown || !IsCovered(*item, shown->DomainPlacement())) continue;
        const PlaceSearch search(*item, *shown->ParentPlain()->ParentRoom(), item.Get());
        ItemPlacement wanted = shown->DomainPlacement();
        auto place = search.Near(wanted);
        // A quarter turn is tried only when there is no place with the present rotation.
        if (!place) wanted.rotation += 90, place = search.Near(wanted);
        if (!place) {
            FitNotice::ShowLater({{item, [item] {
                                       const auto* now = OnFloor(item);
                                       return now && IsCovered(*item, now->DomainPlacement());
                                   }}});
            continue;
        }
        // Has to be made before the item moves, as it takes up what stands on it at the old place.
        CarriedItems carried(*shown);
        item->SetPosition(place->point), item->SetRotation(place->rotation);
        carried.Follow(*shown), carried.PutDown();
    }
}

// What goes back to its home, and what hangs on walls that only the typed sizes have made.
void LaterChanges::PickUp(const Level& level, const std::vector<Ref<Wall>>& gone) {
    for (const auto& [item, surface] : FindItems(level)) {
        const auto home = std::ranges::find(homes_, ThingOf(item), &Home::thing);
        const auto* face = dynamic_cast<const WallSideController*>(surface);
        // The list from FindItems is a copy, so taking items off their surfaces doesn't disturb
        // the loop.
        if (home != homes_.end()) {
            home->item = item;
            TakeDown(item, *surface);
        } else if (face) {
            const auto opening = item.As<Opening>();
            // Noted in 3D and with the room, since the wall itself may be gone when HangUp needs a
            // place. It must come before TakeDown, while the item still has its face.
            hung_.push_back({item, &face->ParentRoom()->GetRoom(), face->ProjectTo3D(item->Position()), face->Normal(),
                             face->ParentWall()->IsExteriorWall(), opening && opening->OpenOutside() == face->IsBack(),
                             face->Side().View()});
            // Items on walls that remain stay up; Hangs decides about them later.
            if (std::ranges::count(gone, &face->ParentWall()->GetWall(), &Ref<Wall>::Get)) TakeDown(item, *face);
        }
    }
}

void LaterChanges::PutBack(const Level& level) {
    // Homes for which PickUp found no item in the present state have nothing to put back.
    std::erase_if(homes_, [](const Home& each) { return !each.item; });
    for (const auto& [item, before, thing, surface, street] : homes_) {
        // Into its list first, so that the history follows the changes below.
        AddTo(*surface, item);
        for (const std::string_view name : {"Position", "PlaneOffset", "Rotation", "Tilt"})
            if (const Property& property = *item->Properties().Find(name); !properties_.contains({thing, name}))
                property.set(*item, name, property.get(*before));
        // A short wall has squeezed it.
        if (item.As<Opening>() && !properties_.contains({thing, "Scale"}))
            item->SetScale(glm::abs(before->Scale()) * glm::sign(item->Scale()));
    }
    // Another model takes the first one's place again: others may have to make way.
    for (const auto& [item, before, thing, surface, street] : homes_) {
        // A second round, because the others must already be home when a model of another size
        // claims its place.
        if (AreAlike(*item, *before)) continue;
        const auto fitted = Clone(*item);
        if (item.As<Opening>() && !properties_.contains({thing, "Scale"})) fitted->SetScale(glm::sign(item->Scale()));
        // The first model stands in for a moment so that the new one can be fitted to it. Then
        // they change places again, and the item gets the position and scale that were found.
        RemoveFrom(*surface, item), AddTo(*surface, before);
        SceneUpdates::DomainUpdate();
        ProjectHelper::KeepInPlace(*fitted, *before, level);
        RemoveFrom(*surface, before), AddTo(*surface, item);
        item->SetPosition(fitted->Position()), item->SetScale(fitted->Scale());
    }
    for (const auto& [item, before, thing, surface, street] : homes_)
        if (const auto face = surface.As<WallSide>(); street && !face->View()) face->SetView(Clone(*street));
}

void LaterChanges::TakeDown(const Ref<Furniture>& item, const BasePlainController& surface) {
    // What stands on the item and the curtain of its image are read before the removal below,
    // after which the item is no longer on its surface.
    if (const auto* table = AbstractController::For<DraggableFurnitureController>(item.Get()))
        tables_.push_back({item, std::make_unique<CarriedItems>(*table)});
    if (const auto opening = item.As<Opening>()) {
        const Opening* image = static_cast<const WallSideController&>(surface).OpeningBehind(*opening);
        if (!opening->Curtain() && image && image->Curtain()) opening->SetCurtain(Clone(*image->Curtain()));
    }
    RemoveFrom(surface.Plain(), item);
}

// In a face that looks into the same room: rather to the same side, else nearest to where it was. No window comes into
// a wall between rooms. False when there is no place for it.
bool LaterChanges::HangUp(const Hung& hung) {
    const auto* room = AbstractController::For<AbstractRoomController>(hung.room.Get());
    if (!room) return false;
    const auto opening = hung.item.As<Opening>();
    const PlaceSearch search(*hung.item, *room);
    // Less is better, compared from the left: uncovered before covered, then facing the same way
    // within about 2.6 degrees, then nearer. A clear place 4 m away beats a covered one at 0.5 m.
    const auto rank = [&](const ItemPlacement& place) {
        return std::tuple(IsCovered(*hung.item, place), glm::dot(place.plain->Normal(), hung.normal) < .999f,
                          glm::distance(place.plain->ProjectTo3D(place.point), hung.place));
    };
    std::optional<ItemPlacement> best;
    for (const Wall* wall : room->ParentLevel()->GetLevel().Walls())
        for (const auto& side : {wall->Front(), wall->Back()}) {
            auto* face = AbstractController::For<WallSideController>(side.Get());
            // For an opening the kind of wall must match in both directions: a door from between
            // two rooms doesn't come into an outer wall either.
            if (!face || face->ParentRoom() != room ||
                (opening && face->ParentWall()->IsExteriorWall() != hung.wasExterior))
                continue;
            const auto place = search.InWall(
                search.Inside({face, face->ProjectTo2D(hung.place), hung.item->PlaneOffset(), hung.item->Rotation()}));
            if (place && (!best || rank(*place) < rank(*best))) best = place;
        }
    if (!best) return false;
    // First into its list: the history doesn't follow what none holds.
    auto& face = static_cast<WallSideController&>(*best->plain);
    if (opening) ProjectHelper::AddOpening(opening, face, *room);
    else face.Side().Furniture().Add(hung.item);
    hung.item->SetPosition(best->point);
    if (!opening) return true;
    // Undoes the comparison made in PickUp, so the door opens to the same side of the room whether
    // it now hangs in a front or a back face.
    opening->SetOpenOutside(face.IsBack() == hung.openedHere);
    if (hung.street && !face.Side().View()) face.Side().SetView(Clone(*hung.street));
    return true;
}

// It still looks into the room in which it was hung, beside the other doors and windows. Else it is taken down.
bool LaterChanges::Hangs(const Hung& hung) {
    const auto* shown = AbstractController::For<DraggableFurnitureController>(hung.item.Get());
    const auto* face = shown ? dynamic_cast<WallSideController*>(shown->ParentPlain()) : nullptr;
    if (!face) return false;
    const auto opening = hung.item.As<Opening>();
    if (&face->ParentRoom()->GetRoom() == hung.room.Get()) {
        if (!opening) return true;
        const auto way = OpeningMove::WayOutOfOthers(*opening, *face, true);
        if (way && face->ParentWall()->IsExteriorWall() == hung.wasExterior) {
            // The other openings keep their places; this one moves by the shift that clears them.
            opening->SetPosition(opening->Position() + *way);
            return true;
        }
    }
    // Takes it out of its old list before HangUp adds it to another, and puts what it carries into
    // tables_ for the end of MoveItemsAlong.
    TakeDown(hung.item, *face);
    return false;
}

void LaterChanges::MoveItemsAlong(LevelController& level) {
    if (before_) MoveItems(*before_, false);
    SceneUpdates::DomainUpdate();  // the faces are asked where they are
    KeepDistances();
    KeepFree();
    // HangUp is tried only for what no longer hangs; the notice names what fails both.
    for (const Hung& each : hung_)
        if (!Hangs(each) && !HangUp(each)) FitNotice::ShowLater({FitNotice::Gone(each.item, level.GetLevel())});
    HistoryManager& history = *EditorHelper::OpenProject()->history;
    // Comes last, when the tables have their final places. Hangs may have added entries just
    // before.
    for (const auto& [item, carried] : tables_) {
        const auto* table = AbstractController::For<DraggableFurnitureController>(item.Get());
        if (!table || !table->ParentPlain()) {
            carried->SettleOn(nullptr);
            continue;
        }
        const int mark = history.Mark();
        carried->Follow(*table), carried->PutDown();
        // What stood on it before has come back by itself.
        history.RollBack(mark, [&](const auto& info) { return IsOf(placed_, info); });
    }
    tables_.clear();
}

// Moves furniture along with the walls, then rolls back what concerns no placed item: the rest
// returns through the history or PutBack and would otherwise be moved twice.
void LaterChanges::MoveItems(WallsBefore& before, bool hasStayed) const {
    HistoryManager& history = *EditorHelper::OpenProject()->history;
    const int mark = history.Mark();
    before.MoveFurniture(hasStayed);
    history.RollBack(mark, [&](const auto& info) { return IsOf(placed_, info); });
}

}  // namespace app
