#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include <pugixml.hpp>

namespace document {

// The groups of catalog tags in "Config.xml". An item belongs to a group when one of its tags does.
enum class TagGroup {
    WallFurniture,
    FloorFurniture,
    AbstractPicture,  // the user chooses the picture
    CeilingFurniture,
    OpeningFurniture,
    InteriorWallFurniture,
    ModuleFurniture,  // a part of modular furniture
    TableTopFurniture,
    SwappableFurniture,
    SupportsAutorotate,
    SupportsTiltX,
    SupportsTiltZ,
    AutorotateVerticalToHorizontal,
    TablePlaneFurniture,  // carries table-top items
    DecorationFurniture,
    Rounded,
    AlwaysVisibleIn3dFurniture,
    RotatableWallFurniture,
};

// "Config.xml", which says what the catalog's tags mean. Read once; without it all groups are empty.
class ConfigStorage {
public:
    static const std::vector<std::string>& Tags(TagGroup group);
    // One bit for each group, counted from the lowest, that has one of the tags.
    static uint32_t GroupsOf(const std::vector<std::string>& tags);
    // The filter bar of a category; an empty node when there is none of that name.
    static pugi::xml_node GetFilterByName(std::string_view name);

    // The next use reads the file again.
    static void Reload();
};

}  // namespace document
