#pragma once

#include <algorithm>
#include <array>
#include <optional>
#include <string>
#include <vector>

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/Caption.h"

namespace document {

// Which sizes of an item are worth telling, what they are called, and how they read: "160 x 200 cm".
class FurnitureDimensions {
public:
    // Keys for width, height and depth; an empty one isn't shown.
    using Titles = std::array<Caption, 3>;
    static Titles GetFurnitureDimensions(const FurnitureVariationInfo& variation, bool showAll);

    // Three entries in the order in which people name them: the height of what doesn't hang on a wall comes last. The
    // last one is dropped unless all are shown. Shorter lists stay as they are.
    template <class T>
    static void OrderDimensionList(std::vector<T>& list, bool isWallFurniture, bool showAll) {
        if (list.size() != 3) return;
        if (!isWallFurniture) std::swap(list[1], list[2]);
        if (!showAll) list.pop_back();
    }

    // In whole centimetres or inches. `size` is in metres.
    static std::string GetTextDimensionsFurniture(const Titles& titles, Vec3 size, bool isWallFurniture, bool showAll);
    static std::string GetTextDimensionsFurniture(const FurnitureVariationInfo& variation);
    // As it stands in the plan; empty for an item that the catalog lacks.
    static std::string GetTextDimensionsFurniture(const Furniture& furniture);

    // Metres, as it stands in a room: an own model may have been turned. Mirrored or not.
    static Vec3 SizeOf(const Furniture& furniture);
    static Vec3 SizeOf(const FurnitureInfo& item);

    // How far a new one is stretched upwards in a storey of that height: pillars reach the ceiling, stairs the next
    // floor. None for all else.
    static std::optional<float> StretchIn(float storey, const FurnitureInfo& item);
};

}  // namespace document
