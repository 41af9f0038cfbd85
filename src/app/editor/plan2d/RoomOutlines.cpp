#include "app/editor/plan2d/RoomOutlines.h"

#include <algorithm>
#include <map>

#include "app/editor/plan2d/RoomItems.h"
#include "app/editor/scene/LevelController.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/VectorUtils.h"
#include "document/model/FloorOutline.h"
#include "document/model/RoomTypes.h"

namespace app {

namespace {

std::vector<RoomShape> LoopsOf(const Level& level) { return Level::GetRoomShapes(level.GetFullHeightWalls(level)); }

template <class List, class Value>
bool Holds(const List& list, const Value& value) {
    return std::find(list.begin(), list.end(), value) != list.end();
}

// False when it has that one already, from whichever corner.
bool SetOutline(Room& room, const std::vector<Vec2>& outline) {
    const std::vector<Vec2> own = room.Shape();
    std::vector<Vec2> turned = outline;
    for (size_t i = 0; i < outline.size() && outline.size() == own.size(); i++) {
        if (VectorUtils::Equal(own, turned)) return false;
        std::rotate(turned.begin(), turned.begin() + 1, turned.end());
    }
    room.Floor()->SetShape(outline);
    room.Ceiling()->SetShape(outline);
    return true;
}

std::string ProjectRoomType() {
    const Ref<Project> project = EditorHelper::OpenProject();
    return project ? project->roomType : "";
}

const RoomTypeInfo& ProjectKind() {
    return ProjectRoomType().empty() ? RoomBuilderStorage::DefaultRoomTypeInfo()
                                     : RoomBuilderStorage::GetRoomTypeInfo(ProjectRoomType());
}

Ref<MaterialData> FinishLike(const AbstractPlain* plain, const ModelSettings::MaterialPath& otherwise) {
    return plain && plain->Material() ? Clone(*plain->Material()) : MaterialCatalog::FindMaterial(otherwise);
}

std::vector<Vec2> FloorOf(const RoomShape& loop) { return FloorOutline(loop.shape, DepthsOf(loop.walls)).Corners(); }

// From whichever corner.
bool AreSame(const std::vector<Vec2>& a, const std::vector<Vec2>& b) {
    return std::ranges::is_permutation(a, b, [](Vec2 one, Vec2 other) { return VectorUtils::Equal(one, other); });
}

}  // namespace

RoomOutlines::RoomOutlines(LevelController& level) : level_(level.GetLevel()) {
    level.Plan().Settle();
    for (Room* room : level_.Rooms()) {
        RoomShape shape = level.Plan().Of(*room).shape;
        if (shape.walls.empty()) shape = {};  // nothing encloses it
        known_.push_back({room, shape.wallSides, shape.walls, shape.shape, FloorOf(shape), room->Size().Square()});
        floorless_ += !shape.walls.empty() && known_.back().floor.empty();
    }
    for (const Known& known : known_)
        for (const auto& face : known.faces)
            if (const auto [entry, isNew] = byFace_.try_emplace(face.Raw(), &known); !isNew) entry->second = nullptr;
}

Ref<Room> RoomOutlines::Largest() const {
    const Known* largest = nullptr;
    for (const Known& known : known_)
        if (!known.walls.empty() && (!largest || known.size > largest->size)) largest = &known;
    return largest ? largest->room : nullptr;
}

Ref<Room> RoomOutlines::RoomBefore(Vec2 point) const {
    const Known* smallest = nullptr;
    for (const Known& known : known_)
        if ((!smallest || known.size < smallest->size) && VectorUtils::PolygonContainsPoint(known.outline, point))
            smallest = &known;
    return smallest ? smallest->room : nullptr;
}

Ref<Room> RoomOutlines::RoomBefore(const WallSide* face) const {
    const Known* known = OwnerOf(face);
    return known ? known->room : nullptr;
}

Ref<MaterialData> RoomOutlines::NewFloorFinish() const {
    const Ref<Room> largest = Largest();
    return FinishLike(largest ? largest->Floor().Get() : nullptr, ProjectKind().floorMaterial);
}

const RoomOutlines::Known* RoomOutlines::OwnerOf(const WallSide* face) const {
    const auto found = byFace_.find(face);
    return found == byFace_.end() ? nullptr : found->second;
}

// The first of the rooms that have faces in it.
const RoomOutlines::Known* RoomOutlines::OwnerOf(const RoomShape& loop) const {
    const Known* owner = nullptr;
    for (const auto& face : loop.wallSides) {
        const Known* known = OwnerOf(face.Raw());
        if (known && (!owner || known < owner)) owner = known;
    }
    return owner;
}

// If there is a choice, one that has faces in no other loop: a wall that moves past others may leave it more faces of
// the next room than of its own. Else none that has more of them in another loop, as beside the piece of a wall that
// was cut.
std::vector<const RoomOutlines::Known*> RoomOutlines::OwnersOf(const std::vector<RoomShape>& loops) const {
    std::vector<std::map<const Known*, int>> faces;
    std::unordered_map<const Known*, int> most, places;
    for (const RoomShape& loop : loops) {
        auto& own = faces.emplace_back();
        for (const auto& face : loop.wallSides)
            if (const Known* known = OwnerOf(face.Raw())) most[known] = std::max(most[known], ++own[known]);
        for (const auto& each : own) places[each.first]++;
    }
    std::vector<const Known*> owners;
    for (const auto& own : faces) {
        auto owner = std::ranges::find_if(own, [&](const auto& each) { return places[each.first] == 1; });
        if (owner == own.end())
            owner = std::ranges::find_if(own, [&](const auto& each) { return each.second == most[each.first]; });
        if (owner == own.end()) owner = own.begin();
        owners.push_back(own.empty() ? nullptr : owner->first);
    }
    return owners;
}

std::optional<std::vector<Ref<Room>>> RoomOutlines::Follow(const std::vector<Ref<Wall>>& changed) const {
    std::vector<const Known*> beside;
    std::vector<Ref<Wall>> walls;
    const auto add = [&](const Ref<Wall>& wall) {
        if (!Holds(walls, wall) && wall->Height() >= level_.Height()) walls.push_back(wall);
    };
    for (const auto& wall : changed) {
        add(wall);
        for (const auto& face : {wall->Front(), wall->Back()})
            if (const Known* known = OwnerOf(face.Raw()); known && !Holds(beside, known)) beside.push_back(known);
    }
    for (const Known* known : beside) std::ranges::for_each(known->walls, add);

    // A room that a wall now cuts stays whole for the time being.
    std::unordered_map<const Known*, std::vector<RoomShape>> loops;
    for (const RoomShape& loop : Level::GetRoomShapes(walls)) loops[OwnerOf(loop)].push_back(loop);
    std::erase_if(beside, [&](const Known* known) { return loops[known].size() != 1; });
    for (const Known* known : beside)
        if (!known->floor.empty() && FloorOf(loops[known][0]).empty()) return {};
    std::vector<Ref<Room>> followed;
    for (const Known* known : beside)
        if (SetOutline(*known->room, loops[known][0].shape)) followed.push_back(known->room);
    return followed;
}

std::vector<std::vector<Vec2>> RoomOutlines::WithoutRoom() const {
    std::vector<std::vector<Vec2>> outlines;
    for (const RoomShape& loop : LoopsOf(level_))
        if (!OwnerOf(loop)) outlines.push_back(loop.shape);
    return outlines;
}

RoomOutlines::Result RoomOutlines::Apply() {
    const std::vector<RoomShape> loops = LoopsOf(level_);
    const std::vector<const Known*> owners = OwnersOf(loops);
    const Ref<Room> largest = Largest();
    Result result{.isChanged = loops.size() != known_.size()};
    std::vector<RoomItems::Place> rooms;  // of the loops
    for (const RoomShape& loop : loops) rooms.push_back({nullptr, FloorOf(loop)});
    const auto floorless = std::ranges::count_if(rooms, [](const auto& each) { return each.floor.empty(); });
    if (floorless > floorless_) return {.isValid = false};

    RoomItems items;
    const auto hasRoom = [&](const Ref<Room>& room) {
        return std::ranges::find(rooms, room, &RoomItems::Place::room) != rooms.end();
    };
    for (size_t i = 0; i < loops.size(); i++) {
        const Known* owner = owners[i];
        if (owner && !hasRoom(owner->room)) rooms[i].room = owner->room;
    }
    std::vector<const RoomItems::Place*> others;  // than they were, if only where no floor is
    for (size_t i = 0; i < loops.size(); i++) {
        const auto before = std::ranges::find(known_, rooms[i].room, &Known::room);
        if (before == known_.end() || !AreSame(rooms[i].floor, before->floor) ||
            !AreSame(loops[i].shape, before->outline))
            others.push_back(&rooms[i]);
    }
    for (const Known& known : known_) {
        // Also when only a room within it is another one.
        const auto isConcerned = [&, outline = known.room->Shape()](const RoomItems::Place* each) {
            return each->room == known.room ||
                   (!each->floor.empty() && VectorUtils::PolygonContainsPoint(outline, each->floor[0]));
        };
        if (!hasRoom(known.room) || std::ranges::any_of(others, isConcerned)) items.PickUp({known.room, known.floor});
    }
    if (!items.IsEmpty() || result.isChanged) items.PickUp({&level_});

    for (size_t i = 0; i < loops.size(); i++) {
        const RoomShape& loop = loops[i];
        const Known* owner = owners[i];
        if (rooms[i].room) {
            result.isChanged |= SetOutline(*rooms[i].room, loop.shape);
            continue;
        }
        if (!owner && IsAroundOutsideOf(loop)) return {.isValid = false};
        rooms[i].room = AddRoom(loop.shape, owner ? owner->room.Get() : largest.Get());
        rooms[i].isNew = result.isChanged = true;
        if (owner) rooms[i].room->SetRoomType(owner->room->RoomType());
        else if (!largest && ProjectRoomType() != RoomTypes::FloorPlan) rooms[i].room->SetRoomType(ProjectRoomType());
        if (!owner) result.enclosed.push_back(rooms[i].room);
    }
    items.PutDown(rooms, level_);
    for (auto known = known_.rbegin(); known != known_.rend(); ++known)
        if (!hasRoom(known->room)) level_.Rooms().Remove(known->room);
    return result;
}

// It runs along all walls of a room, on their other faces.
bool RoomOutlines::IsAroundOutsideOf(const RoomShape& loop) const {
    return std::any_of(known_.begin(), known_.end(), [&](const Known& known) {
        if (known.faces.size() != loop.wallSides.size()) return false;
        return std::all_of(known.faces.begin(), known.faces.end(), [&](const auto& face) {
            return std::any_of(loop.walls.begin(), loop.walls.end(),
                               [&](const auto& wall) { return wall->Front() == face || wall->Back() == face; });
        });
    });
}

Ref<Room> RoomOutlines::AddRoom(const std::vector<Vec2>& outline, const Room* like) {
    const auto room = Make<Room>(level_.Height());
    SetOutline(*room, outline);
    room->Floor()->SetMaterial(FinishLike(like ? like->Floor().Get() : nullptr, ProjectKind().floorMaterial));
    room->Ceiling()->SetMaterial(FinishLike(like ? like->Ceiling().Get() : nullptr, ProjectKind().ceilingMaterial));
    level_.Rooms().Add(room);
    return room;
}

}  // namespace app
