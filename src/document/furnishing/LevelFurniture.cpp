/*
 * Lists, counts, finds and replaces the furniture of a level by walking its rooms and its wall
 * faces. The walks over a whole level share RoomsOf, and the lookup of a wall item shares Append
 * with FindAll, so what is listed can also be found. Replace first tries the level's walls, then
 * asks FindSurface for the carrier and swaps within its furniture; openings, curtains, plinths and
 * mouldings are kept elsewhere on a face and go through ReplaceOn. Nothing is stored between
 * calls.
 */
#include "document/furnishing/LevelFurniture.h"

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/VectorUtils.h"

namespace document {

namespace {

constexpr float kSmallRoom = 7;  // square metres

int CountOnWalls(const Level& level, const std::vector<Ref<WallSide>>& sides) {
    // The count is tested first, so there is a room to measure. A single room of 2 by 3 metres has
    // 6 square metres and is small; one of 3 by 3 has 9 and isn't.
    const bool isSmall =
        level.Rooms().Count() == 1 && VectorUtils::GetPolygonArea(level.Rooms()[0]->Shape()) < kSmallRoom;
    int count = 0;
    for (const auto& side : sides)
        for (const Furniture* each : side->Furniture()) {
            const FurnitureInfo* item = CatalogItemOf(*each);
            // Adds 0 or 1. An item that the catalog lacks counts only in a small room.
            count += isSmall || (item && item->IsFloorFurniture());
        }
    return count;
}

int CountOnFloor(const Room& room) { return room.Floor() ? room.Floor()->Furniture().Count() : 0; }

// A replacement of another class than the list's isn't added.
template <class T>
bool ReplaceIn(DomainCollection<T>& list, const Ref<Furniture>& old, const Ref<Furniture>& replacement) {
    // The result tells whether the old item was here, not whether the new one was added, so a
    // caller stops searching after a mere removal too.
    if (!list.RemoveItem(old.Get())) return false;
    if (const Ref<T> added = replacement.As<T>()) list.Add(added);
    return true;
}

void ReplaceOn(WallSide& side, const Ref<Furniture>& old, const Ref<Furniture>& replacement) {
    // The curtain belongs to the opening, so it has to be handed to the new one or it would go
    // with the old.
    if (const auto opening = old.As<Opening>(); opening && side.Openings().Contains(opening)) {
        if (const auto added = replacement.As<Opening>()) added->SetCurtain(opening->Curtain());
        ReplaceIn(side.Openings(), old, replacement);
        return;
    }
    for (Opening* opening : side.Openings())
        if (opening->Curtain() == old) return opening->SetCurtain(replacement);
    // An item that is neither opening nor curtain is the plinth or else the moulding: Replace has
    // already tried the face's furniture. A replacement that isn't a strip leaves null here and
    // switches the old one off.
    const auto strip = replacement.As<Plinth>();
    if (side.Plinth().Get() == old.Get()) strip ? side.SetPlinth(strip) : side.TogglePlinth(false);
    else strip ? side.SetCeilingMolding(strip) : side.ToggleMolding(false);
}

}  // namespace

const FurnitureInfo* CatalogItemOf(const Furniture& furniture) {
    const auto* variation = furniture.Info();
    return variation ? variation->item.Get() : nullptr;
}

std::vector<Room*> LevelFurniture::RoomsOf(const Level& level) {
    std::vector<Room*> rooms;
    for (Room* room : level.Rooms()) rooms.push_back(room);
    // The cast is needed because the callers get rooms they may change, even from a const level.
    rooms.push_back(const_cast<Level*>(&level));
    return rooms;
}

LevelFurniture::Items LevelFurniture::FindAll(const Level& level) {
    Items all;
    for (const Room* room : RoomsOf(level)) Append(all, *room);
    for (const auto& side : level.GetAllWalls()) Append(all, *side);
    return all;
}

void LevelFurniture::Append(Items& list, const Room& room) {
    for (const AbstractPlain* surface : std::initializer_list<AbstractPlain*>{room.Ceiling().Get(), room.Floor().Get()})
        if (surface)
            for (Furniture* each : surface->Furniture()) list.push_back(each);
}

void LevelFurniture::Append(Items& list, const WallSide& side) {
    for (Furniture* each : side.Furniture()) list.push_back(each);
    for (Opening* opening : side.Openings()) {
        list.push_back(opening);
        if (opening->Curtain()) list.push_back(opening->Curtain());
    }
    if (side.Plinth()) list.push_back(side.Plinth());
    if (side.CeilingMolding()) list.push_back(side.CeilingMolding());
}

AbstractPlain* LevelFurniture::FindSurface(const Furniture& furniture, const Level& level) {
    for (const Room* room : RoomsOf(level))
        for (AbstractPlain* surface : std::initializer_list<AbstractPlain*>{room->Floor().Get(), room->Ceiling().Get()})
            if (surface && surface->Furniture().IndexOf(&furniture) >= 0) return surface;
    // Faces come last, since each needs a temporary list to include its curtains and strips.
    for (const auto& side : level.GetAllWalls()) {
        Items items;
        Append(items, *side);
        for (const auto& each : items)
            if (each.Get() == &furniture) return side.Get();
    }
    return nullptr;
}

int LevelFurniture::AvailableCount(const Level& level, int limit) {
    int count = CountOnWalls(level, level.GetAllWalls());
    for (const Room* room : RoomsOf(level)) count += CountOnFloor(*room);
    // With a limit of 10 and 12 items placed the result is 0, not -2.
    return std::max(0, limit - count);
}

int LevelFurniture::AvailableCount(const Level& level, const Room& room, const std::vector<Ref<WallSide>>& sides,
                                   int limit) {
    // Whether the room is small is still judged by the whole level: in one with two rooms, wall
    // items don't count here.
    return std::max(0, limit - CountOnFloor(room) - CountOnWalls(level, sides));
}

bool LevelFurniture::Replace(const Ref<Furniture>& old, const Ref<Furniture>& replacement, Level& level) {
    if (!old) return false;
    // Walls come first because FindSurface has no surface for them.
    if (ReplaceIn(level.Walls(), old, replacement)) return true;
    AbstractPlain* surface = FindSurface(*old, level);
    if (!surface) return false;
    if (ReplaceIn(surface->Furniture(), old, replacement)) return true;
    // With its last window a face of the wall forgets the street.
    std::vector<std::pair<Ref<WallSide>, Ref<MaterialData>>> streets;
    for (const auto& side : level.GetAllWalls())
        if (side->View()) streets.emplace_back(side, side->View());
    // The cast holds because floors and ceilings are found only through their furniture list,
    // where the swap above would have succeeded.
    ReplaceOn(static_cast<WallSide&>(*surface), old, replacement);
    // Only a new opening brings the street back, and only to faces that lost it during the swap.
    // After a plain removal it stays forgotten.
    for (const auto& [side, street] : streets)
        if (!side->View() && replacement.As<Opening>()) side->SetView(street);
    return true;
}

void LevelFurniture::RestorePosition(Furniture& furniture, const Furniture& from) {
    furniture.SetPosition(from.Position());
    furniture.SetPlaneOffset(from.PlaneOffset());
    furniture.SetRotation(from.Rotation());
    furniture.SetTilt(from.Tilt());
}

std::string LevelFurniture::GetRoomShapeIndex(const Level& level, const Room& room, float area) {
    const double steps = area > 25 ? 1 : 2;  // in a metre
    std::string index;
    for (const auto& side : level.GetAllWalls(&room)) {
        if (!side) continue;
        // Rounds to half metres, or to whole ones above 25 square metres: 3.3 becomes 3.5 or 3.
        index += "c" + ToText(std::nearbyint(side->Length() * steps) / steps);
        for (const Opening* opening : side->Openings()) {
            const FurnitureInfo* item = CatalogItemOf(*opening);
            index += item && item->IsWindow() ? "w" : item && item->IsDoorOrArch() ? "d" : "o";
        }
    }
    // Turns the text to begin at its first door, so that the wall the list starts with matters
    // less: "c4wc3dc4c3" becomes "dc4c3c4wc3". Without a door the position is capped to the
    // length, which leaves the text as it is; substr would throw for npos.
    const size_t door = std::min(index.find('d'), index.size());
    return index.substr(door) + index.substr(0, door);
}

}  // namespace document
