#pragma once

#include <string>
#include <utility>

namespace document {

// The sizes and limits of new objects, in metres. In whole inches while the user works in feet or inches, so that the
// user sees round numbers.
class ModelSettings {
public:
    static float DefaultWallThickness();
    static float DefaultCeilingHeight();  // also of walls
    static float MinWallLengthFor2DView();
    static float DefaultPersonHeight();  // of the eyes, when walking
    static int CeilingMaxHeight();
    static constexpr float WallMinLength() { return .1f; }  // in every unit; also of an opening
    static int WallMaxLength();
    static float WallMaxThickness();
    // Of a wall that is made without a length: a metre or a yard.
    static float DefaultWallLength();

    // Catalog items.
    static constexpr const char* DefaultWallId = "1499";
    static constexpr const char* DefaultWindowId = "011";
    static constexpr const char* DefaultDoorId = "582";
    static constexpr const char* DefaultLampId = "420";  // hangs in a new room
    static constexpr const char* DefaultGarageWindowId = "609";
    static constexpr const char* DefaultGarageDoorId = "1220";
    static constexpr const char* PlinthId = "999";
    static constexpr const char* CeilingMoldingId = "998";
    static constexpr const char* DefaultStreetViewMaterial = "130_Italy_urban_area_with_autumn_trees";

    // A material list, and the name of a material in it.
    using MaterialPath = std::pair<std::string, std::string>;
    static MaterialPath DefaultWallAndCeilingMaterialData() { return {"Textures/colors/colors.ral", "White"}; }
    static MaterialPath DefaultFloorMaterialData() { return {"Textures/floor/wood", "default"}; }
};

}  // namespace document
