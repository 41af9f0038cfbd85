#pragma once

#include <optional>
#include <string>
#include <vector>

#include "document/core/ColorUtils.h"
#include "document/model/RoomStyles.h"

namespace document {

// What a floor is made of.
enum class RoomMaterialTypes { Wood, Tile, Marble, Carpet, Granite, Bricks, Stone, Wallpapers };

// The names by which the backend knows the values, in the values' order.
inline constexpr const char* kRoomColorNames[] = {"Dark", "Light", "Red",     "Orange", "Brown", "Yellow", "Green",
                                                  "Cyan", "Blue",  "Magenta", "Pink",   "Gray",  "Black",  "White"};
inline constexpr const char* kRoomMaterialNames[] = {"Wood",    "Tile",   "Marble", "Carpet",
                                                     "Granite", "Bricks", "Stone",  "Wallpapers"};
inline std::string NameOf(RoomColors color) { return kRoomColorNames[size_t(color)]; }
inline std::string NameOf(RoomMaterialTypes type) { return kRoomMaterialNames[size_t(type)]; }
inline std::string NameOf(RoomStyles style) { return JoinStyles({style}); }

// What a room can be searched for in the gallery of designs. It travels with a published project.
struct ServerRoomInfo {
    using Params = std::vector<std::pair<std::string, std::string>>;

    float area = 0;               // square metres
    float length = 0, width = 0;  // the longer and the shorter side, metres
    float budget = 0, budgetPerMeter = 0;
    std::optional<RoomMaterialTypes> floorMaterialType;
    std::vector<RoomColors> floorColors, wallColors, colors;
    std::vector<RoomStyles> styles;
    std::optional<std::vector<std::string>> furniture;  // the catalog's categories, by name
    std::string shapeIndex;                             // see LevelFurniture::GetRoomShapeIndex

    // As the fields of a form, without those that say nothing.
    Params GetServerParams() const;
};

}  // namespace document
