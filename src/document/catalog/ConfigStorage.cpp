/*
 * Sorts catalog tags into groups and finds filter bars, all from one parsed copy of "Config.xml".
 * The first call of Tags, GroupsOf or GetFilterByName builds that copy through Loaded, and later
 * calls share it until Reload deletes it. Building it also turns the tag lists of the groups round
 * into a bit mask for each tag, so GroupsOf needs one lookup per tag instead of a search through
 * the lists.
 */
#include "document/catalog/ConfigStorage.h"

#include <algorithm>
#include <array>
#include <unordered_map>
#include <utility>

#include "document/catalog/FileSystem.h"
#include "document/core/XmlHelper.h"
#include "engine/base/Text.h"

namespace document {

namespace {

// Attribute names on the root element, in the order of TagGroup: the index here is both the enum
// value and the bit. The assertion below compares the counts, not the order.
constexpr std::array kGroups = {"WallFurniture",
                                "FloorFurniture",
                                "AbstractPicture",
                                "CeilingFurniture",
                                "OpeningFurniture",
                                "InteriorWallFurniture",
                                "ModuleFurniture",
                                "TableTopFurniture",
                                "SwappableFurniture",
                                "SupportsAutorotate",
                                "SupportsTiltX",
                                "SupportsTiltZ",
                                "AutorotateVerticalToHorizontal",
                                "TablePlaneFurniture",
                                "DecorationFurniture",
                                "Rounded",
                                "AlwaysVisibleIn3dFurniture",
                                "RotatableWallFurniture"};
static_assert(kGroups.size() == size_t(TagGroup::RotatableWallFurniture) + 1);

struct Config {
    // Has to outlive the nodes from GetFilterByName, which only point into it.
    pugi::xml_document document;
    std::array<std::vector<std::string>, kGroups.size()> tags;
    std::unordered_map<std::string, uint32_t> groups;  // by tag

    Config() {
        const auto text = FileSystemFactory::ResourceFileSystem().Read("Config.xml");
        const pugi::xml_node root = XmlHelper::Parse(document, text.value_or(""), "Config.xml");
        for (size_t group = 0; group < kGroups.size(); ++group) {
            const auto list = root.attribute(kGroups[group]);
            if (list) tags[group] = Split(list.value(), ",");
            // A tag may stand in several groups: one listed under FloorFurniture (1) and Rounded
            // (15) ends up with 1 << 1 | 1 << 15 = 32770.
            for (const std::string& tag : tags[group]) groups[tag] |= 1u << group;
        }
    }
};

Config* config = nullptr;

const Config& Loaded() {
    if (!config) config = new Config();
    return *config;
}

}  // namespace

const std::vector<std::string>& ConfigStorage::Tags(TagGroup group) { return Loaded().tags[size_t(group)]; }

uint32_t ConfigStorage::GroupsOf(const std::vector<std::string>& tags) {
    uint32_t groups = 0;
    for (const std::string& tag : tags)
        if (const auto found = Loaded().groups.find(tag); found != Loaded().groups.end()) groups |= found->second;
    return groups;
}

pugi::xml_node ConfigStorage::GetFilterByName(std::string_view name) {
    return Loaded().document.document_element().child("Filters").find_child(
        [&](pugi::xml_node filter) { return filter.attribute("name") && filter.attribute("name").value() == name; });
}

// References from Tags and nodes from GetFilterByName end here and must be asked for again.
void ConfigStorage::Reload() { delete std::exchange(config, nullptr); }

}  // namespace document
