#include "document/model/RoomTypes.h"

#include <gtest/gtest.h>

#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/core/I18n.h"

using namespace document;

TEST(RoomTypes, ThePackagedTableIsWhole) {
    I18n::SetCultureName("en-US");
    I18n::TranslateUI();
    EXPECT_EQ(RoomTypes::All().size(), 17u);
    for (const char* type : {RoomTypes::Kitchen, RoomTypes::FloorPlan, RoomTypes::HomeCinema, RoomTypes::Store})
        EXPECT_TRUE(RoomTypes::Has(type)) << type;
    for (const RoomTypeInfo& info : RoomTypes::Table()) {
        for (const std::string& title : {info.Title(), info.TitleMany(), info.TitleManyMy(), info.TitleAdd()})
            EXPECT_FALSE(title.starts_with('#')) << title;
        EXPECT_GE(info.sizes.size(), 2u) << info.type;
        for (const auto& furniture : info.furniture)
            EXPECT_TRUE(FurnitureCategoriesStorage::GetCategory(furniture.category)) << furniture.category;
    }
}
