/*
 * Loads the table of room types from an XML resource and answers questions about it. The first
 * look-up reads and parses the resource through RoomTypesInfo, and the later ones share that
 * table. Entries keep their sizes as read and fit them to the user's unit only when asked.
 * Problems with the data are logged, and a look-up of an unknown type falls back to the default
 * type of the running application.
 */
#include "document/model/RoomTypes.h"

#include <algorithm>

#include <pugixml.hpp>

#include "document/core/Distance.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/core/UnitBase.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

constexpr const char* kFolder = "Gui/Icons2/RoomBuilder/";

// A missing attribute reads as an empty text and stays empty, so that "no picture" doesn't turn
// into the path of the bare folder.
std::string Picture(pugi::xml_node node, const char* attribute) {
    const std::string name = node.attribute(attribute).value();
    return name.empty() ? name : kFolder + name;
}

// "path#name"
ModelSettings::MaterialPath Material(pugi::xml_node node, const char* attribute,
                                     ModelSettings::MaterialPath otherwise) {
    // "Textures/floor/wood#default" gives the list and the name in it. A missing attribute or one
    // without "#" has fewer than two parts and gives `otherwise`.
    const auto parts = Split(node.attribute(attribute).value(), "#");
    return parts.size() < 2 ? otherwise : ModelSettings::MaterialPath(parts[0], parts[1]);
}

}  // namespace

std::string RoomTypeInfo::Translated(const char* ending) const { return I18n::Translate(translationKey + ending); }

// A size that the entry lacks counts as 0. The rounding is done here and not in `sizes`, so a
// change of unit needs no new parsing.
float RoomTypeInfo::Size(size_t index) const {
    const float size = index < sizes.size() ? sizes[index] : 0;
    return UnitsList::UseInches() ? float(Distance::RoundToTensSquareFeet(size)) : size;
}

std::vector<RoomTypeInfo::Range> RoomTypeInfo::GetRoomSizeRanges() const {
    constexpr float kMost = 1000;
    const float small = Size(0), medium = Size(1);
    // Sizes 10 and 20 give 0-10, 10-20, 20-1000, 0-20 and 0-1000: three separate ranges, then the
    // first two together, then the whole span.
    return {{0, small}, {small, medium}, {medium, kMost}, {0, medium}, {0, kMost}};
}

const std::vector<RoomTypeInfo>& RoomBuilderStorage::RoomTypesInfo() {
    static auto* table = new std::vector<RoomTypeInfo>();
    // An empty table counts as not loaded, so after a failure the next call tries again. Once
    // filled it isn't changed, which keeps references to its entries valid.
    if (!table->empty()) return *table;
    const std::string path = std::string(kFolder) + "roombuilder.xml";
    if (const auto xml = Resources::Read(path)) *table = Parse(*xml);
    else ErrorHelper::LogError("unable to load xml: " + path);
    return *table;
}

std::vector<std::string> RoomTypes::All() {
    std::vector<std::string> types;
    for (const auto& info : RoomBuilderStorage::RoomTypesInfo()) types.push_back(info.type);
    return types;
}

bool RoomBuilderStorage::Has(std::string_view type) {
    return std::ranges::any_of(RoomTypesInfo(), [&](const RoomTypeInfo& info) { return info.type == type; });
}

const RoomTypeInfo& RoomBuilderStorage::GetRoomTypeInfo(std::string_view type) {
    static const auto* kNone = new RoomTypeInfo();
    if (type == "open") type = RoomTypes::FloorPlan;
    // The wanted type is sought through the whole table before the default one. With the loops the
    // other way round, a default entry that stands earlier would win over an exact match.
    for (const std::string_view wanted : {type, std::string_view(DefaultRoomTypeFilter())})
        for (const RoomTypeInfo& info : RoomTypesInfo())
            if (info.type == wanted) return info;
    // Reached when the table has neither type, for instance when it couldn't be loaded. The blank
    // entry is static, so the reference outlives the call.
    return *kNone;
}

const char* RoomBuilderStorage::DefaultRoomTypeFilter() {
    switch (Settings::App()) {
        case Settings::AppType::LivingRoom: return RoomTypes::Livingroom;
        case Settings::AppType::Bedroom: return RoomTypes::Bedroom;
        case Settings::AppType::Kitchen: return RoomTypes::Kitchen;
        case Settings::AppType::Bathroom: return RoomTypes::Bathroom;
        case Settings::AppType::Kids: return RoomTypes::BabyAndKids;
        case Settings::AppType::All: break;
    }
    return RoomTypes::AnyRoom;
}

std::vector<RoomTypeInfo> RoomBuilderStorage::Parse(const std::string& xml) {
    pugi::xml_document document;
    const auto result = document.load_string(xml.c_str());
    std::vector<RoomTypeInfo> types;
    for (const auto& node : document.child("Item").child("RoomTypes").children("RoomType")) {
        RoomTypeInfo info;
        info.type = node.attribute("name").value();
        // The first entry of a name is kept and later ones are skipped, so that a type names one
        // entry.
        if (std::ranges::any_of(types, [&](const auto& other) { return other.type == info.type; })) {
            ErrorHelper::LogError("Room type is there twice: " + info.type);
            continue;
        }
        info.translationKey = node.attribute("title").value();
        info.icon = Picture(node, "icon");
        info.icon2 = Picture(node, "icon2");
        info.photoIcon = Picture(node, "photoIcon");
        // Parts that aren't whole numbers are left out and the later ones move up: "10,x,20" gives
        // 10 as Size(0) and 20 as Size(1).
        for (const auto& size : Split(node.attribute("sizes").value(), ","))
            if (const auto number = ParseInt(size)) info.sizes.push_back(float(*number));
        info.floorMaterial = Material(node, "floor", ModelSettings::DefaultFloorMaterialData());
        info.wallMaterial = Material(node, "wall", ModelSettings::DefaultWallAndCeilingMaterialData());
        info.ceilingMaterial = Material(node, "ceiling", ModelSettings::DefaultWallAndCeilingMaterialData());
        for (const auto& item : node.children("Furniture"))
            info.furniture.push_back({item.attribute("category").value(), Picture(item, "icon"),
                                      item.attribute("title").value(), item.attribute("minsize").value()});
        types.push_back(std::move(info));
    }
    // A failed parse doesn't end the method earlier: types found in the part that was read are
    // kept, and the parser's message is logged only when there are none.
    if (types.empty()) ErrorHelper::LogError(Concat("No room types: ", result.description()));
    return types;
}

}  // namespace document
