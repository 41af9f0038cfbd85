// What the package holds for the catalog, as written by hand.

#include <gtest/gtest.h>

#include <set>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/UsageStatsStorage.h"
#include "document/model/RoomTypes.h"
#include "engine/base/Log.h"
#include "engine/resources/Resources.h"

using namespace document;

namespace {

// Runs against the assets that lie beside the test program instead of a TestCatalog. Mounts,
// catalog and viewed room are global, so the fixture replaces them before each test and clears
// them after it.
class PackagedCatalog : public testing::Test {
protected:
    PackagedCatalog() {
        Resources::UnmountAll();
        // The link /proc/self/exe leads to the running program, so the folder is found whatever
        // the working directory is.
        Resources::Mount(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "Assets" / "Resources");
        FurnitureCatalog::Reload();
    }
    ~PackagedCatalog() override {
        CatalogServices::Instance().viewedRoom.Reset();
        Resources::UnmountAll();
        // Reloading after the unmount keeps the packaged items from lingering in the tests that
        // follow.
        FurnitureCatalog::Reload();
    }
};

TEST_F(PackagedCatalog, CategoriesAreTellableApart) {
    const LogCapture log;
    std::set<std::string> names, photos;
    for (const auto& category : FurnitureCategoriesStorage::GetAllCategories(false, false)) {
        // The insert fails on a name seen before, so each name may occur only once. Photos are
        // checked the same way below, but just for categories that have tags; those must also have
        // a thumbnail and no subcategories.
        EXPECT_TRUE(names.insert(category->name).second) << category->name;
        if (category->Tags().empty()) continue;
        EXPECT_TRUE(!category->thumbnail.empty() && photos.insert(category->thumbnailPhoto).second) << category->name;
        EXPECT_TRUE(FurnitureCategoriesStorage::GetCategory(category->name)->subcategories.empty());
    }
    for (const char* name : {"Other Rooms", "Brands", "My Items", "New Arrivals", "FloorRegion", "WallRegion",
                             "CeilingRegion", "Windows", "Doors", "Arches", "Curtains", "Interior Wall", "Primitives"})
        EXPECT_TRUE(names.contains(name)) << name;
    // The capture began after the fixture's reload, so this counts what was logged while the
    // categories were read.
    EXPECT_EQ(log.Lines().size(), 0u);
}

TEST_F(PackagedCatalog, EveryKindOfRoomBeginsWithWhatItNeeds) {
    const std::map<std::string, std::string> first = {
        {"livingroom", "Sofas"}, {"bedroom", "Double Beds"}, {"kitchens", "Base Cabinets"},    {"bathroom", "Baths"},
        {"kids", "Children"},    {"outdoor", "Garden"},      {"homeoffice", "Media and Work"}, {"closet", "Storage"}};
    for (const std::string& room : RoomTypes::All()) {
        // The callback refers to the loop's room, so it is good for this round only; the next
        // round or the fixture replaces it.
        CatalogServices::Instance().viewedRoom.Set([&] { return CatalogServices::ViewedRoom{.type = room}; });
        const auto top = FurnitureCategoriesStorage::GetSubcategories(CategoryInfo());
        EXPECT_GT(top.size(), 10u) << room;
        // Rooms that are not in the map need only have more than ten categories.
        if (const auto wanted = first.find(room); wanted != first.end()) EXPECT_EQ(top[0]->name, wanted->second);
    }
}

TEST_F(PackagedCatalog, TagGroupsAreComplete) {
    // Counts through the enum by number, which relies on RotatableWallFurniture being its last
    // value: a group added behind it would go unchecked.
    for (int group = 0; group <= int(TagGroup::RotatableWallFurniture); ++group) {
        EXPECT_FALSE(ConfigStorage::Tags(TagGroup(group)).empty()) << group;
        for (const std::string& tag : ConfigStorage::Tags(TagGroup(group)))
            EXPECT_TRUE(!tag.empty() && !Contains(tag, " ")) << group << ": " << tag;
    }
    EXPECT_TRUE(ConfigStorage::GetFilterByName("Sizes"));
    for (const char* kind : {"AddOrReplaceFurnitureList", "ReplaceFloorMaterial", "ReplaceWallMaterial"})
        EXPECT_GT(UsageStatsStorage(kind).ReloadOrders(RoomStyles::Other, "bedroom").size(), 5u) << kind;
}

}  // namespace

TEST_F(PackagedCatalog, AReleasedVariationIsFoundAgainAndItsItemIsListedOnce) {
    Resources::Mount(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "Assets" / "Package");
    FurnitureCatalog::Reload();
    const size_t count = FurnitureCatalog::GetFurniture({"Sofa"}, false).size();
    auto variation = FurnitureCatalog::GetFurniture({"Sofa"}, false).at(0)->GetVariations().back();
    // Copies, because the variation and its item are to be gone when these are needed.
    const std::string itemId = variation->item->id, id = variation->id, caption = variation->caption;
    const WeakRef<FurnitureInfo> item = variation->item;
    // A variation made here for the same item is not the one that the catalog holds, so it cannot
    // be released.
    EXPECT_FALSE(FurnitureCatalog::Release(*Make<FurnitureVariationInfo>(variation->item)));
    ASSERT_TRUE(FurnitureCatalog::Release(*variation));
    // Drops the last strong reference this test has. If the weak one still found the item,
    // something else would be keeping it in memory.
    variation = nullptr;
    EXPECT_FALSE(item);
    EXPECT_EQ(FurnitureCatalog::FindAgain(itemId, id)->caption, caption);
    // Finding the item again loads it anew; it must take its old place in the list and not be
    // added as a second one.
    EXPECT_EQ(FurnitureCatalog::GetFurniture({"Sofa"}, false).size(), count);
}
