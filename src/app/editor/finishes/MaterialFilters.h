#pragma once

#include "app/ui/commands/ListCommand.h"

namespace app {

// The chips that narrow a list of finishes to one kind. All but the colours leave the tile for a photo in the list.
class MaterialFilters {
public:
    enum Kind {
        Color,
        Marble,
        Granite,
        Wood,
        Tile,
        Bricks,
        Pattern,  // wallpapers, where they don't go on a wall
        Wallpapers,
        PhotoWallpaper,
        Carpet,
        Stone,
        Metal,
        Finishes,
        Fabric,
        Roof,
        Other,
        Ground,
        Plants,
        Water
    };
    using Kinds = std::vector<Kind>;

    // ---- What is offered for a surface, in its order ----
    static Kinds ForWall(bool supportsNoTiling);
    static Kinds ForFloor();
    static Kinds ForCeiling();
    // With `showAllFilters` also all that a wall, a floor or a ceiling can wear.
    static Kinds ForFurniture(bool showAllFilters);

    // New chips each time.
    static ListCommand::ItemList Create(const Kinds& kinds);
    static std::string IdOf(Kind kind);
    // Of a strip of them, in interface units.
    static float StripHeight();
};

}  // namespace app
