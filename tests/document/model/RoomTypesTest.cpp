/*
 * Checks the table of room types that comes with the program, then the parser on a small table of
 * its own. Lookups return references into one shared table, so aliases and fallbacks are
 * recognised by address. Sizes are worked out for the user's current unit, which the fixture sets
 * to metres.
 */
#include "Plan.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/model/RoomTypes.h"

namespace document {
namespace {

TEST_F(PlanTest, ThePackagedTableIsWhole) {
    I18n::SetCultureName("en-US");
    I18n::TranslateUI();
    for (const char* type :
         {RoomTypes::AnyRoom, RoomTypes::Kitchen, RoomTypes::Bedroom, RoomTypes::Livingroom, RoomTypes::FloorPlan,
          RoomTypes::BabyAndKids, RoomTypes::HomeOffice, RoomTypes::Bathroom, RoomTypes::Hall, RoomTypes::Dining,
          RoomTypes::Garage, RoomTypes::Closet, RoomTypes::Laundry, RoomTypes::Outdoor, RoomTypes::HomeCinema,
          RoomTypes::Gym, RoomTypes::Cafe, RoomTypes::Store}) {
        const RoomTypeInfo& info = RoomBuilderStorage::GetRoomTypeInfo(type);
        // An unknown type gives the default entry, so a type missing from the table would show up
        // here as a different name.
        EXPECT_EQ(info.type, type);
        EXPECT_EQ(info.sizes.size(), 2) << type;
        for (const std::string& title : {info.Title(), info.TitleMany(), info.TitleManyMy(), info.TitleAdd()})
            EXPECT_FALSE(title.empty() || title.starts_with('#')) << title;
        for (const auto& furniture : info.furniture)
            EXPECT_TRUE(FurnitureCategoriesStorage::GetCategory(furniture.category)) << furniture.category;
    }
    EXPECT_EQ(&RoomBuilderStorage::GetRoomTypeInfo("open"), &RoomBuilderStorage::GetRoomTypeInfo("all"));
    // Lookup is case-sensitive: the capital K makes this an unknown type.
    EXPECT_EQ(&RoomBuilderStorage::GetRoomTypeInfo("Kitchens"), &RoomBuilderStorage::DefaultRoomTypeInfo());
    EXPECT_EQ(Make<Room>()->RoomType(), "");
    // The app id decides the type of a new room and outlives the test, so it must not stay at
    // "kitchen".
    Settings::SetAppId("kitchen");
    EXPECT_EQ(Make<Room>()->RoomType(), "kitchens");
    Settings::SetAppId("all");
    EXPECT_FALSE(log.Count(Log::Channel::Error));
}

TEST_F(PlanTest, RoomSizesAreRoundInTheUsersUnit) {
    // Spaces around a size are ignored and "x" is skipped, which leaves 10 and 20. The second type
    // named "a" is dropped in favour of the first.
    const auto types = RoomBuilderStorage::Parse(
        "<Item><RoomTypes><RoomType name='a' sizes=' 10, 20,x' icon='a.png' wall='p#n'>"
        "<Furniture category='Sofas' minsize='small'/></RoomType><RoomType name='a'/></RoomTypes></Item>");
    ASSERT_EQ(types.size(), 1);
    const RoomTypeInfo& info = types[0];
    EXPECT_EQ(info.wallMaterial, ModelSettings::MaterialPath("p", "n"));
    EXPECT_EQ(info.floorMaterial, ModelSettings::DefaultFloorMaterialData());
    EXPECT_EQ(info.furniture[0].category, "Sofas");
    EXPECT_EQ(info.GetRoomSizeRanges()[1].to, 20);
    EXPECT_EQ(info.MaxAreaSizeUI(), 30);
    UnitsList::UsedUnit().Set([] { return UnitsList::Feets()[0]; });
    // 10 square metres are about 107.6 square feet; that becomes 110, which is 10.219 square
    // metres.
    EXPECT_NEAR(info.GetRoomSizeRanges()[0].to, 10.219, 1e-3);
    // Ranges follow the unit at each call, so going back to metres gives 10 again.
    UnitsList::UsedUnit().Set([] { return UnitsList::Meters()[0]; });
    EXPECT_EQ(info.GetRoomSizeRanges()[0].to, 10);
    EXPECT_TRUE(RoomBuilderStorage::Parse("<Item").empty());
    EXPECT_TRUE(log.Contains("No room types"));
}

}  // namespace
}  // namespace document
