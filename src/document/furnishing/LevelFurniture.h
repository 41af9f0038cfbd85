#pragma once

#include <vector>

#include "document/model/Level.h"

namespace document {

class FurnitureInfo;

// The catalog's item behind a placed one; none while the catalog lacks it.
const FurnitureInfo* CatalogItemOf(const Furniture& furniture);

// What is placed on a level: finding it, counting it, and putting one item in the place of another.
class LevelFurniture {
public:
    using Items = std::vector<Ref<Furniture>>;

    // Its rooms, then the level itself, which has a floor and a ceiling too.
    static std::vector<Room*> RoomsOf(const Level& level);

    // Room by room what hangs from the ceiling and what stands on the floor, then what is on the walls.
    static Items FindAll(const Level& level);
    static void Append(Items& list, const Room& room);
    // Its items, each opening followed by its curtain, its plinth and its moulding.
    static void Append(Items& list, const WallSide& side);
    // The floor, ceiling or face that carries it, also as a curtain, plinth or moulding. None for a wall.
    static AbstractPlain* FindSurface(const Furniture& furniture, const Level& level);

    // How many items are lacking to `limit`. What stands on a floor counts, also against a wall; what hangs on a wall
    // only where the level is one small room.
    static int AvailableCount(const Level& level, int limit);
    // The same for one of its rooms, with the faces that look into that.
    static int AvailableCount(const Level& level, const Room& room, const std::vector<Ref<WallSide>>& sides, int limit);

    // The new item goes to the end of the list that held the old one; none only removes, and switches a plinth or
    // moulding off. False when the level doesn't hold the old one.
    static bool Replace(const Ref<Furniture>& old, const Ref<Furniture>& replacement, Level& level);
    // Position, distance from the surface, rotation and tilt.
    static void RestorePosition(Furniture& furniture, const Furniture& from);

    // A short text that is the same for rooms of about the same walls, doors and windows.
    static std::string GetRoomShapeIndex(const Level& level, const Room& room, float area);
};

}  // namespace document
