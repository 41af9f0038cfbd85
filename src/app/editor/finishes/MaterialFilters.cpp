/*
 * Turns kinds of finishes into filter chips. The For functions choose the kinds for a surface and
 * their order, and Create looks each one up in a constant table to make its chip, with text, icon
 * and tag expression. The kind itself is the index into that table, so the enum and the rows must
 * keep the same order.
 */
#include "app/editor/finishes/MaterialFilters.h"

#include <algorithm>

#include "app/editor/finishes/MaterialList.h"
#include "app/ui/gallery/FilterListItem.h"

namespace app {

namespace {

// One row of the table below; a null in the last two fields makes Create fall back to `icon` or
// `id`.
struct Chip {
    const char *text, *id;
    const char* icon;               // below icon_3d_editor/textures
    const char* oldIcon = nullptr;  // below icon_3d_editor/edit_furniture, where the old look has its own
    const char* tag = nullptr;      // unless it is the id or the photo's
};

// By kind.
constexpr Chip kChips[] = {
    {"Color", "Color", "custom_color", "color-white",
     "Whites | Reds | Yellows | Violets | Blues | Oranges | Greens | Neutrals"},
    {"Marble", "Marble", "marble", "marble-white"},
    {"Granite", "Granite", "granite", "granite-white"},
    {"Wood", "Wood", "wood", "wood-white"},
    {"Tile", "Tile", "tile", "tile-white"},
    {"Bricks", "Bricks", "bricks", "bricks-white"},
    {"Pattern", "Wallpapers", "wallpapers", "wallpaper-white"},
    {"Wallpapers", "Wallpapers", "wallpapers", "wallpaper-white"},
    {"Photo Wallpaper", "PhotoWallpaper", "photo", "photo-wallpaper-white"},
    {"Carpet", "Carpet", "carpet", "carpet-white"},
    {"Stone", "Stone", "stone"},
    {"Metal", "Metal", "metal"},
    {"Finishes", "Finishes", "finishes", nullptr, "Finishes | ArtFinishes | GeneralFinishes | CustomPhoto"},
    {"Fabric", "Fabric", "fabric"},
    {"Roof", "Roof", "roof"},
    {"Other", "Other", "other"},
    {"Ground", "Ground", "ground"},
    {"Plants", "Plants", "plants"},
    {"Water", "Water", "water"}};
// Catches a kind added without its row, or the reverse, as long as Water stays last in the enum.
// It doesn't notice two rows that are swapped.
static_assert(std::size(kChips) == MaterialFilters::Water + 1);

}  // namespace

MaterialFilters::Kinds MaterialFilters::ForWall(bool supportsNoTiling) {
    Kinds kinds{Color, Bricks, Wallpapers, Tile,     PhotoWallpaper, Marble, Granite, Stone, Wood,
                Metal, Roof,   Carpet,     Finishes, Fabric,         Plants, Water,   Other};
    // Photo wallpapers cover a surface once, so they are left out where that isn't supported.
    if (!supportsNoTiling) std::erase(kinds, PhotoWallpaper);
    return kinds;
}

MaterialFilters::Kinds MaterialFilters::ForFloor() {
    return {Wood, Tile, Carpet, Marble, Granite, Bricks, Stone, Metal, Color, Ground, Plants, Water, Roof, Other};
}

MaterialFilters::Kinds MaterialFilters::ForCeiling() {
    return {Color, Marble, Granite, Bricks, Stone, Metal, Tile, Pattern, Wood, Carpet, Finishes, Fabric, Roof, Other};
}

MaterialFilters::Kinds MaterialFilters::ForFurniture(bool showAllFilters) {
    Kinds kinds{Color, Tile, Carpet, Pattern, Wood, Metal, Marble, Granite, Bricks, Fabric};
    if (showAllFilters) kinds.insert(kinds.end(), {Stone, Roof, Finishes, Plants, Water, Ground});
    // Added last, so that it closes the strip with or without the extra kinds.
    kinds.push_back(Other);
    return kinds;
}

float MaterialFilters::StripHeight() { return MaterialList::OldStyle() ? 66 : 104; }

// Not unique: Pattern and Wallpapers share an id.
std::string MaterialFilters::IdOf(Kind kind) { return kChips[kind].id; }

ListCommand::ItemList MaterialFilters::Create(const Kinds& kinds) {
    ListCommand::ItemList chips;
    for (const Kind kind : kinds) {
        const Chip& chip = kChips[kind];
        // A chip without an old icon uses the new one in the old look too: Stone gets
        // textures/stone in both, while Wood changes to edit_furniture/wood-white.
        const std::string icon = MaterialList::OldStyle() && chip.oldIcon ? Concat("edit_furniture/", chip.oldIcon)
                                                                          : Concat("textures/", chip.icon);
        chips.push_back(Make<FilterListItem>(chip.text, "icon_3d_editor/" + icon));
        chips.back()->id = chip.id;
        // Marble becomes "Marble | CustomPhoto", which also lets through the photo tile, tagged
        // CustomPhoto. The row for colours brings its own families and leaves that tile out.
        chips.back()->tags = {chip.tag ? chip.tag : Concat(chip.id, " | CustomPhoto")};
    }
    return chips;
}

}  // namespace app
