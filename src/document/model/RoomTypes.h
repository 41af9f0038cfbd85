#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "document/model/ModelSettings.h"

namespace document {

// What kind of room a project or a room is: one entry of the room-type table.
struct RoomTypeInfo {
    struct Range {
        float from, to;  // square metres
    };
    struct RoomFurnitureInfo {
        std::string category, icon, title;
        std::string minSize;  // "small", "medium", "large", "smallMedium", "any", or empty
    };

    std::string type;            // the key that projects store
    std::string translationKey;  // of the title
    std::string icon, icon2, photoIcon;
    std::vector<float> sizes;  // small up to the first, medium up to the second, square metres
    std::vector<RoomFurnitureInfo> furniture;
    ModelSettings::MaterialPath floorMaterial, wallMaterial, ceilingMaterial;  // of a new room

    std::string Title() const { return Translated(""); }
    std::string TitleMany() const { return Translated("Many"); }
    std::string TitleManyMy() const { return Translated("ManyMy"); }
    std::string TitleAdd() const { return Translated("Add"); }

    // Small, medium, large, up to medium, any. In round numbers for a user of feet.
    std::vector<Range> GetRoomSizeRanges() const;
    float MediumAreaSizeUI() const { return Size(1); }
    float MaxAreaSizeUI() const { return Size(0) + Size(1); }

private:
    std::string Translated(const char* ending) const;
    float Size(size_t index) const;
};

// The keys of the room-type table.
class RoomTypes {
public:
    static constexpr const char *AnyRoom = "", *Kitchen = "kitchens", *Bedroom = "bedroom", *Livingroom = "livingroom",
                                *FloorPlan = "all", *BabyAndKids = "kids", *HomeOffice = "homeoffice",
                                *Bathroom = "bathroom", *Hall = "hall", *Dining = "dining", *Garage = "garage",
                                *Closet = "closet", *Laundry = "laundry", *Outdoor = "outdoor", *HomeCinema = "cinema",
                                *Gym = "gym", *Cafe = "cafe", *Store = "store";

    // In the table's order.
    static std::vector<std::string> All();
};

// The room-type table, read once from the package.
class RoomBuilderStorage {
public:
    static const std::vector<RoomTypeInfo>& RoomTypesInfo();
    static bool Has(std::string_view type);
    // The default type for an unknown key. "open" counts as "all".
    static const RoomTypeInfo& GetRoomTypeInfo(std::string_view type);
    // What a new room is: the one kind of room of this edition, or any.
    static const RoomTypeInfo& DefaultRoomTypeInfo() { return GetRoomTypeInfo(DefaultRoomTypeFilter()); }
    static const char* DefaultRoomTypeFilter();

    // Empty, with an error in the log, when the text can't be read.
    static std::vector<RoomTypeInfo> Parse(const std::string& xml);
};

}  // namespace document
