#include "app/editor/plan2d/RoomOutlines.h"

#include <algorithm>

#include "app/editor/scene/CeilingController.h"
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

void SetOutline(Room& room, const std::vector<Vec2>& outline) {
    if (VectorUtils::Equal(room.Shape(), outline)) return;
    room.Floor()->SetShape(outline);
    room.Ceiling()->SetShape(outline);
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

RoomOutlines::RoomOutlines(Level& level) : level_(level) {
    std::vector<RoomShape> shapes;
    for (Room* room : level.Rooms()) {
        shapes.push_back(level.GetRoomShape(*room));
        known_.push_back({room, shapes.back().wallSides});
    }
    for (const Known& known : known_)
        for (const auto& face : known.faces)
            if (const auto [entry, isNew] = byFace_.try_emplace(face.Raw(), &known); !isNew) entry->second = nullptr;
    lostCorners_ = CountLostCorners(shapes);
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

void RoomOutlines::Follow() const {
    for (const RoomShape& loop : LoopsOf(level_))
        if (const Known* owner = OwnerOf(loop)) SetOutline(*owner->room, loop.shape);
}

std::vector<std::vector<Vec2>> RoomOutlines::WithoutRoom() const {
    std::vector<std::vector<Vec2>> outlines;
    for (const RoomShape& loop : LoopsOf(level_))
        if (!OwnerOf(loop)) outlines.push_back(loop.shape);
    return outlines;
}

bool RoomOutlines::Apply(const std::string& newRoomType) {
    const std::vector<RoomShape> loops = LoopsOf(level_);
    Ref<Room> largest;
    for (const Known& known : known_)
        if (!largest || known.room->Size().Square() > largest->Size().Square()) largest = known.room;

    std::vector<Ref<Room>> ofLoops;
    bool isValid = true;
    for (const RoomShape& loop : loops) {
        const Known* owner = OwnerOf(loop);
        Ref<Room> room;
        if (owner && !Holds(ofLoops, owner->room)) {
            room = owner->room;
            SetOutline(*room, loop.shape);
        } else if (owner) {
            room = AddRoom(loop.shape, owner->room.Get(), *owner->room);
            room->SetRoomType(owner->room->RoomType());
        } else if (isValid = isValid && !IsAroundOutsideOf(loop); isValid) {
            room = AddRoom(loop.shape, largest.Get(), level_);
            if (known_.empty()) room->SetRoomType(newRoomType);
        }
        ofLoops.push_back(room);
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
    if (level_.Rooms().Count() == 1)
        if (auto* ceiling = AbstractController::For<CeilingController>(level_.Rooms()[0]->Ceiling().Get()))
            ceiling->AddDefaultLight();
    return isValid && CountLostCorners(loops) <= lostCorners_;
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
    const auto room =
        Make<Room>(level_.Walls().IsEmpty() ? ModelSettings::DefaultCeilingHeight() : level_.Walls()[0]->Height());
    SetOutline(*room, outline);
    const auto finish = [](const AbstractPlain* plain, const ModelSettings::MaterialPath& otherwise) {
        return plain && plain->Material() ? Clone(*plain->Material()) : MaterialCatalog::FindMaterial(otherwise);
    };
    room->Floor()->SetMaterial(finish(like ? like->Floor().Get() : nullptr, RoomTypes::Default().floorMaterial));
    room->Ceiling()->SetMaterial(finish(like ? like->Ceiling().Get() : nullptr, RoomTypes::Default().ceilingMaterial));
    level_.Rooms().Add(room);
    MoveFurniture(from, *room, &outline);
    return room;
}

// Edges without a length, of the floors between the walls.
int RoomOutlines::CountLostCorners(const std::vector<RoomShape>& loops) {
    int count = 0;
    for (const RoomShape& loop : loops) {
        std::vector<float> depths;
        for (const auto& wall : loop.walls) depths.push_back(wall->Depth());
        std::vector<Vec2> corners;
        for (size_t i = 0; i < loop.shape.size(); i++)
            corners.push_back(VectorUtils::GetShapePoint(loop.shape, depths, int(i), true));
        for (size_t i = 0; i < corners.size(); i++)
            count += VectorUtils::Equal(corners[i], corners[(i + 1) % corners.size()]);
    }
    return count;
}

}  // namespace app
