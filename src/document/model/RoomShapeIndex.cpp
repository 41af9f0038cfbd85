/*
 * Describes a room's walls and openings as a short text, so that rooms of like shape can be
 * compared by it.
 */
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/model/Level.h"

namespace document {

std::string Level::GetRoomShapeIndex(const Room& room, float area) const {
    const double steps = area > 25 ? 1 : 2;  // in a metre
    std::string index;
    for (const auto& side : GetAllWalls(&room)) {
        if (!side) continue;
        // With two steps in a metre, 3.3 m becomes nearbyint(6.6) / 2 = 3.5; with one step it
        // becomes 3.
        index += "c" + ToText(std::nearbyint(side->Length() * steps) / steps);
        for (const Opening* opening : side->Openings()) {
            const auto* info = opening->Info();
            const bool isKnown = info && info->item;
            index += isKnown && info->item->IsWindow() ? "w" : isKnown && info->item->IsDoorOrArch() ? "d" : "o";
        }
    }
    // Turns the text round to begin at its first door, whichever wall came first: "c4c3dc4"
    // becomes "dc4c4c3". Without a door, the size as the position leaves it unchanged.
    const size_t door = std::min(index.find('d'), index.size());
    return index.substr(door) + index.substr(0, door);
}

}  // namespace document
