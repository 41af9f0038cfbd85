/*
 * Checks the rules for showing furniture while one browses: how sizes are worded, which items
 * count as recent, what is recommended for a room, and how series and descriptions are told. The
 * tests share a fixture with a catalog of five items and with settings in a temporary folder.
 * Units and folders are global state, so the fixture gives them back when a test ends.
 */
#include <gtest/gtest.h>

#include "document/catalog/FurnitureDimensions.h"
#include "document/catalog/FurnitureFacts.h"
#include "document/catalog/RecentFurnitureController.h"
#include "document/catalog/Recommendations.h"
#include "document/catalog/TestCatalog.h"
#include "document/core/Settings.h"
#include "document/core/UnitBase.h"
#include "document/model/Furniture.h"
#include "document/model/RoomTypes.h"
#include "engine/base/Log.h"

using namespace document;

namespace {

// Gives the catalog file of one item, path first. Sizes and the two variations a and b are the
// same for all items, so the tests differ by tags, by extra attributes and by what stands inside.
// The texts go into the XML as they are, and the attributes must not contain a single quote.
std::pair<const std::string, std::string> Item(const std::string& id, const std::string& tags,
                                               const std::string& inside = "", const std::string& more = "") {
    return {"Models/x/" + id + "/" + id + ".xml",
            "<Item Tags='" + tags + "' Caption='Thing' Width='160' Height='50' Depth='200' " + more + ">" + inside +
                "<Variations><Item Id='a' Caption='Oak'/><Item Id='b' Caption='Ash'/></Variations></Item>"};
}

class BrowsingRules : public testing::Test {
protected:
    // Runs after both members are made. The settings are cleaned once the folders point to the
    // temporary place, so no values of an earlier test remain.
    BrowsingRules() { SetFolders(folder.Get() / "data", folder.Get() / "cache"), Settings::Clean(); }
    // Runs before the members go, so the folders are given back while the temporary one still
    // exists.
    ~BrowsingRules() override { SetFolders({}, {}), UnitsList::UsedUnit().Reset(); }

    // An index without a variation throws and fails the test.
    static Ref<FurnitureVariationInfo> Of(const std::string& id, size_t index = 0) {
        return FurnitureCatalog::GetFurnitureById(id)->GetVariations().at(index);
    }
    // Joins ids such as "bed&b" in the order of the list, so a comparison covers the order as
    // well.
    static std::string Keys(const FurnitureCatalog::Variations& variations) {
        std::vector<std::string> keys;
        for (const auto& each : variations) keys.push_back(Recommendations::GetId(each.Get()));
        return Join(keys, " ");
    }

    // Declared before the catalog and therefore destroyed after it.
    TemporaryFolder folder;
    TestCatalog catalog{{
        {"Config.xml", "<Config WallFurniture='Shelf,Painting' AbstractPicture='Painting'/>"},
        {"Catalog.xml",
         "<Catalog><Category name='Beds' tags='Bed'/><Category name='Rugs' tags='Carpet'/>"
         "<Category name='Shelves' tags='Shelf'/><Category name='Pets' tags='Dog'/><Category name='Other "
         "Rooms'/></Catalog>"},
        Item("bed", "Bed,BrandOakley",
             "<Description><Metric>1 m</Metric><Features>Soft "
             "&lt;size=99&gt;</Features><FeaturesDE>Weich</FeaturesDE></Description>",
             "Collection='Alone'"),
        Item("rug", "Carpet", "", "Collection='Sea Side'"),
        Item("shelf", "Shelf", "", "Collection='Sea Side'"),
        Item("art", "Painting,BrandOther"),
        Item("turned", "Statue", "<Rotation x='270' y='0' z='0'/>"),
    }};
};

}  // namespace

TEST_F(BrowsingRules, SizesAreToldAsPeopleNameThem) {
    // Fixed here because the expected texts are in centimetres; the fixture resets it.
    UnitsList::UsedUnit().Set([] { return UnitsList::Centimeters()[0]; });
    struct Case {
        const char *id, *titles, *text;
    };
    // The items measure 160 x 50 x 200. What one lies or walks on is told by its floor area, 160 x
    // 200, and the others by their front, 160 x 50. An empty title marks a side that isn't worth
    // naming, such as the thickness of a rug.
    for (const Case& c :
         {Case{"bed", "Width,Height,Length", "160 x 200 cm"}, Case{"rug", "Length,,Width", "160 x 200 cm"},
          Case{"shelf", "Width,Height,Depth", "160 x 50 cm"}, Case{"art", "Width,Height,", "160 x 50 cm"},
          Case{"turned", "Width,Height,Depth", "160 x 50 cm"}}) {
        const auto titles = FurnitureDimensions::GetFurnitureDimensions(*Of(c.id), false);
        EXPECT_EQ(Join({titles[0].Name(), titles[1].Name(), titles[2].Name()}, ","), c.titles);
        EXPECT_EQ(FurnitureDimensions::GetTextDimensionsFurniture(*Of(c.id)), c.text) << c.id;
    }
    // Metres become centimetres, and the depth is told before the height: 1, 2, 3 gives 100 x 300
    // x 200.
    EXPECT_EQ(FurnitureDimensions::GetTextDimensionsFurniture({"W", "H", "D"}, {1, 2, 3}, false, true),
              "100 x 300 x 200 cm");
    const auto mirrored = Of("bed")->CreateFurniture();
    // A negative scale mirrors the item, and the text must show no sign: 160 * .5 = 80.
    mirrored->SetScale({-.5f, 1, 1});
    EXPECT_EQ(FurnitureDimensions::GetTextDimensionsFurniture(*mirrored), "80 x 200 cm");
    const auto deeper = Of("turned")->CreateFurniture();
    // The item is turned by 270 degrees about x, so stretching its own z makes it higher in the
    // room: 50 * 2 = 100.
    deeper->SetScale({1, 1, 2});
    EXPECT_EQ(FurnitureDimensions::GetTextDimensionsFurniture(*deeper), "160 x 100 cm");
}

TEST_F(BrowsingRules, TheTwentyNewestAreKeptAndWhatIsGoneIsForgotten) {
    // More entries than are kept, and none of them is in the catalog.
    for (int i = 0; i < 25; i++) RecentFurnitureController::AddToRecent({"gone" + std::to_string(i) + ":a"});
    // One entry without a variation, and two variations that the rug doesn't have.
    RecentFurnitureController::AddToRecent({"damaged", "rug:gone", "rug:withdrawn"});
    for (const auto& variation : {Of("bed", 1), Of("shelf"), Of("bed", 1)})
        RecentFurnitureController::AddFurniture(variation);
    EXPECT_EQ(RecentFurnitureController::VariationsId().size(), 20u);

    const LogCapture log;
    // The newest come first, and the bed that was added twice stands there once. An unknown
    // variation of a known item falls back to its first, and the two rug entries yield one.
    EXPECT_EQ(Keys(RecentFurnitureController::GetVariations()), "bed&b shelf&a rug&a");
    // Reading the list also cleans the stored one, where the rug keeps the variation name it was
    // saved with.
    EXPECT_EQ(Settings::GetString("RecentFurnitureVariationsId"), "bed:b,shelf:a,rug:withdrawn");
    EXPECT_TRUE(log.Lines().empty()) << log.Lines()[0].text;
}

TEST_F(BrowsingRules, ItemsOfHomesLikeThisRoomAreRecommended) {
    // A line gives an item and the homes that have it. The last two lines are malformed and must
    // not disturb the others.
    const Recommendations table("bed&a:0 1\r\nart&a:0\nrug&a:2\nrug&b:1\nshelf&a:0\nshelf&b:0\nbroken\nbed&b:x -1\n");
    const FurnitureCatalog::Variations room{Of("bed"), Of("art")};
    // Home 0 has both of the room's items, home 1 one of them, home 2 none.
    EXPECT_EQ(Keys(table.Choose({Of("rug"), Of("rug", 1), Of("shelf")}, room)), "shelf&a rug&b");
    // Both shelves belong to home 0 and tie, so they keep the order in which they were offered.
    // The first rug belongs to home 2 and drops out.
    EXPECT_EQ(Keys(table.Choose({Of("shelf", 1), Of("rug"), Of("shelf")}, room)), "shelf&b shelf&a");
    // The room already has a picture. The second bed has no usable home, while the first may be
    // recommended although the room has it.
    EXPECT_EQ(Keys(table.Choose({Of("art"), Of("bed", 1), Of("bed")}, room)), "bed&a") << "no picture twice";
}

TEST_F(BrowsingRules, CategoriesThatTheRoomLacksAreRecommended) {
    RoomTypeInfo type;
    for (const char* name : {"Pets", "Unknown", "Beds", "Rugs", "Shelves"})
        type.furniture.push_back({.category = name});
    const auto names = [&](const FurnitureCatalog::Variations& room, const Recommendations::Names& skipped) {
        std::string list;
        // A question mark would betray a category that isn't flagged as recommended.
        for (const auto& category : Recommendations::GetRecommendedCategories(type, room, skipped))
            list += category->name + (category->recommended ? " " : "? ");
        return list;
    };
    const LogCapture log;
    // Pets has no furniture and Unknown is no category, so both are passed over. Shelves would fit
    // as well, but the list ends after two.
    EXPECT_EQ(names({}, {}), "Beds Rugs ");
    // The bed covers its category and Rugs is skipped, which brings Shelves forward.
    EXPECT_EQ(names({Of("bed")}, {"Rugs"}), "Shelves ");
    EXPECT_TRUE(log.Contains("Invalid category: Unknown"));
}

TEST_F(BrowsingRules, ASeriesIsTheCollectionElseTheMaker) {
    // The rug and the shelf share a collection, and the space drops out of its tag.
    EXPECT_EQ(FurnitureFacts::GetSerieInfo(*Of("rug"))->Tags().at(0), "CollectionSeaSide");
    // No other item is in the collection of the bed, so its brand tag answers instead. The brand
    // tag of the picture yields no series.
    EXPECT_EQ(FurnitureFacts::GetSerieInfo(*Of("bed"))->title, "Oakley");
    EXPECT_FALSE(FurnitureFacts::GetSerieInfo(*Of("art")));
}

TEST_F(BrowsingRules, ADescriptionIsInOneLanguageAndBringsNoMarkup) {
    // The German text and the metric size are left out. The opening bracket from the data becomes
    // a similar character, so the size tag in it can't act as markup; the bold heading is added
    // around it.
    EXPECT_EQ(FurnitureFacts::GetDescription(*Of("bed")->item), "<b>Features</b>\n\nSoft ‹size=99>\n\n");
}
