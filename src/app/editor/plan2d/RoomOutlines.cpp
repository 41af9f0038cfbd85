#include "app/editor/plan2d/RoomOutlines.h"

#include <algorithm>

#include "app/editor/scene/LevelController.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/VectorUtils.h"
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

// Those that lie within the outline, or all. A ceiling's points have x mirrored.
void MoveFurniture(const AbstractPlain& from, const AbstractPlain& to, const std::vector<Vec2>* outline, float xSign) {
    const auto moved = from.Furniture().FindAll([&](const Furniture& item) {
        const Point at = item.Position();
        return !outline || VectorUtils::PolygonContainsPoint(*outline, {at.X * xSign, at.Y});
    });
    for (const auto& item : moved) {
        from.Furniture().Remove(item);
        to.Furniture().Add(item);
    }
}

void MoveFurniture(const Room& from, const Room& to, const std::vector<Vec2>* outline) {
    MoveFurniture(*from.Floor(), *to.Floor(), outline, 1);
    MoveFurniture(*from.Ceiling(), *to.Ceiling(), outline, -1);
}

}  // namespace

RoomOutlines::RoomOutlines(LevelController& level) : level_(level.GetLevel()) {
    level.Plan().Settle();
    for (Room* room : level_.Rooms()) {
        RoomShape shape = level.Plan().Of(*room).shape;
        if (shape.walls.empty()) shape = {};  // nothing encloses it
        known_.push_back({room, shape.wallSides, shape.walls, room->Size().Square()});
        lostCorners_ += CountLostCorners(shape);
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

std::vector<Ref<Room>> RoomOutlines::Follow(const std::vector<Ref<Wall>>& changed) const {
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
    std::unordered_map<const Known*, std::vector<std::vector<Vec2>>> outlines;
    for (const RoomShape& loop : Level::GetRoomShapes(walls)) outlines[OwnerOf(loop)].push_back(loop.shape);
    std::vector<Ref<Room>> followed;
    for (const Known* known : beside)
        if (outlines[known].size() == 1 && SetOutline(*known->room, outlines[known][0]))
            followed.push_back(known->room);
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
    const Ref<Room> largest = Largest();
    Result result{.isChanged = loops.size() != known_.size()};
    std::vector<Ref<Room>> ofLoops;
    int lostCorners = 0;
    for (const RoomShape& loop : loops) {
        const Known* owner = OwnerOf(loop);
        Ref<Room> room;
        if (owner && !Holds(ofLoops, owner->room)) {
            room = owner->room;
            result.isChanged |= SetOutline(*room, loop.shape);
        } else if (owner) {
            room = AddRoom(loop.shape, owner->room.Get(), *owner->room);
            room->SetRoomType(owner->room->RoomType());
            result.isChanged = true;
        } else if (result.isValid = result.isValid && !IsAroundOutsideOf(loop); result.isValid) {
            room = AddRoom(loop.shape, largest.Get(), level_);
            if (!largest && ProjectRoomType() != RoomTypes::FloorPlan) room->SetRoomType(ProjectRoomType());
            result.enclosed.push_back(room);
            result.isChanged = true;
        }
        ofLoops.push_back(room);
        lostCorners += CountLostCorners(loop);
    }

    // What stood in a room that nothing encloses any more goes to the one that took its place, else to the level.
    for (auto known = known_.rbegin(); known != known_.rend(); ++known) {
        if (Holds(ofLoops, known->room)) continue;
        Ref<Room> heir = &level_;
        for (size_t i = 0; i < loops.size(); i++)
            if (ofLoops[i] && std::ranges::any_of(loops[i].wallSides,
                                                  [&](const auto& face) { return OwnerOf(face.Raw()) == &*known; }))
                heir = ofLoops[i];
        MoveFurniture(*known->room, *heir, nullptr);
        level_.Rooms().Remove(known->room);
    }
    result.isValid &= lostCorners <= lostCorners_;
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

Ref<Room> RoomOutlines::AddRoom(const std::vector<Vec2>& outline, const Room* like, const Room& from) {
    const auto room = Make<Room>(level_.Height());
    SetOutline(*room, outline);
    room->Floor()->SetMaterial(FinishLike(like ? like->Floor().Get() : nullptr, ProjectKind().floorMaterial));
    room->Ceiling()->SetMaterial(FinishLike(like ? like->Ceiling().Get() : nullptr, ProjectKind().ceilingMaterial));
    level_.Rooms().Add(room);
    MoveFurniture(from, *room, &outline);
    return room;
}

// Edges without a length, of the floor between the walls.
int RoomOutlines::CountLostCorners(const RoomShape& loop) {
    std::vector<float> depths;
    for (const auto& wall : loop.walls) depths.push_back(wall->Depth());
    std::vector<Vec2> corners;
    for (size_t i = 0; i < loop.shape.size(); i++)
        corners.push_back(VectorUtils::GetShapePoint(loop.shape, depths, int(i), true));
    int count = 0;
    for (size_t i = 0; i < corners.size(); i++)
        count += VectorUtils::Equal(corners[i], corners[(i + 1) % corners.size()]);
    return count;
}

}  // namespace app
