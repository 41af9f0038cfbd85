/*
 * Goes through the built package and checks that its catalogue holds together: items can be found,
 * seen and placed at their stated size, cabinets come once in each style, categories and room
 * types have their pictures, and looks differ in colour and swatch. All tests are skipped unless
 * the package matches its recipes. The catalogue and its services are shared by the whole program,
 * so a filter set in a test stays in force until it is reset.
 */
#include <gtest/gtest.h>

#include <set>

#include "content/BuiltPackage.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/model/RoomTypes.h"
#include "engine/base/Log.h"
#include "engine/resources/Models.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Renderers.h"

namespace content {

using namespace engine;

namespace {

using document::Entity;
using document::FurnitureCatalog;

// Thumbnails of layouts and of what has one design are one file a variation.
const document::VariationFilters kWhiteFrames{document::VariationFilter({"KitchenCabinetFrame"}, "White")};

// World bounds include where each part sits and how it is scaled, so the parts can be joined into
// one box.
Box BoxOf(const SceneObject& model) {
    Box box;
    for (const Renderer* renderer : model.GetAllBelow<Renderer>(true)) box.Grow(renderer->WorldBounds());
    return box;
}

// More than the shadow on the floor.
bool ShowsSomething(const Texture& picture) {
    // Rows count from the bottom, so this begins at half height, above the shadow. Every fourth
    // pixel each way is enough. White adds up to 3: three channels of .96 give 2.88 and count as
    // something, three of .97 give 2.91 and don't.
    for (int y = picture.Height() / 2; y < picture.Height(); y += 4)
        for (int x = 0; x < picture.Width(); x += 4)
            if (const Color color = picture.PixelAt(x, y); color.r + color.g + color.b < 2.9f) return true;
    return false;
}

TEST(Package, EveryItemCanBeFoundSeenAndPlaced) {
    if (!IsPackageBuilt()) GTEST_SKIP() << "the package isn't built, or older than its recipes";
    FurnitureCatalog::Reload();
    document::CatalogServices::Instance().modularFilter.Set([](const auto&) { return kWhiteFrames; });
    const LogCapture log;
    int count = 0;
    for (const std::string& name : Resources::List("Models", Resources::Kind::Text)) {
        SCOPED_TRACE(name);
        // The list gives paths, while the catalogue knows an item by the last part alone.
        const auto item = FurnitureCatalog::GetFurnitureById(Path(name).filename().string());
        ASSERT_TRUE(item);
        count++;
        const auto variations = item->GetVariations(&kWhiteFrames);
        EXPECT_FALSE(variations.empty());
        for (const auto& variation : variations)
            EXPECT_TRUE(Resources::Has(variation->thumbnail)) << variation->thumbnail;
        const auto picture = variations.empty() ? nullptr : Pictures::Packaged(variations[0]->thumbnail);
        // A missing picture fails here without ending the test, so the item's other checks still
        // run.
        EXPECT_TRUE(picture && ShowsSomething(*picture));

        const Entity& entity = *item->entity;
        // Modules and debug items needn't be in a category or turn up in a search.
        if (!item->IsModuleFurniture() && !entity.HasTag("Debug")) {
            EXPECT_FALSE(FurnitureCatalog::LookupCategories(*item).empty());
            const auto request = Make<document::SearchInfo>();
            request->searchKeywords = Split(entity.caption, " ");
            bool isFound = false;
            // Any variation of the item will do, so entities are compared. The search ends at the
            // first hit, and results without a value are passed over.
            for (auto results = FurnitureCatalog::SearchFurnitureVariations(request); !isFound && results.Next();)
                isFound = results.Value() && results.Value()->item->entity == item->entity;
            EXPECT_TRUE(isFound) << "nobody finds it by its name";
        }

        const std::string path = entity.ResolveFilePath(entity.attributes.Get("Model"));
        // Without a model of its own there is nothing to load or measure, but the item has been
        // counted and its thumbnails checked.
        if (path.empty()) continue;
        EXPECT_EQ(Resources::List(Path(path).parent_path().string(), Resources::Kind::Model).size(), 1u)
            << "the first model of a folder would stand for all items in it";
        const auto file = Resources::Read(path, Resources::Kind::Model);
        const auto bundle = file ? Models::Load(*file, path) : nullptr;
        ASSERT_TRUE(bundle) << path;
        const auto model = bundle->Find<SceneObject>();
        ASSERT_TRUE(model);
        if (item->IsMultiproductVariation()) continue;  // is stretched to its size
        const Vec3 size(item->width, item->height, item->depth);
        Vec3 seen = BoxOf(*model).Size();
        // Only what rises above the stated height is cut off: stairs of 2.7 m with a railing up to
        // 3.6 m are seen as 2.7 m, while stairs that are too low still fail.
        if (entity.HasTag("Stairs")) seen.y = std::min(seen.y, size.y);  // a railing stands on the floor above
        // The three differences count together: 1.5 mm on each of two axes make about 2.1 mm and
        // fail.
        EXPECT_LT(glm::distance(seen, size), .002f);
    }
    document::CatalogServices::Instance().modularFilter.Reset();
    // An empty or badly shortened list would otherwise pass without having checked much.
    EXPECT_GT(count, 200);
    // The message is evaluated only when the check fails, so the first line is there when it is
    // read.
    EXPECT_EQ(log.Lines().size(), 0u) << log.Lines()[0].text;
}

// The ids of an item's parts that have that tag.
std::set<std::string> PartsOf(const document::FurnitureVariationInfo& cabinet, const char* tag) {
    // A set, so a cabinet with several equal doors gives one id. Comparing it with a single id
    // therefore says that there is such a part and that none has another style.
    std::set<std::string> ids;
    for (const auto& part : cabinet.moduleInfo->GetModuleLayout())
        if (part->item->entity->HasTag(tag)) ids.insert(part->id);
    return ids;
}

TEST(Package, EveryCabinetComesInEveryStyleExactlyOnce) {
    if (!IsPackageBuilt()) GTEST_SKIP() << "the package isn't built, or older than its recipes";
    FurnitureCatalog::Reload();
    using Ids = std::set<std::string>;
    for (const char* kind : {"BaseCabinet", "HighCabinet", "WallCabinet"})
        for (const auto& item : FurnitureCatalog::GetFurniture({kind}, false))
            for (const auto& [front, id] : {std::pair{"Bodbyn gray", "bodbyn-gray"}, {"Smooth oak", "smooth-oak"}}) {
                SCOPED_TRACE(item->id + " " + front);
                const document::VariationFilters style{
                    {{"KitchenCabinetFacade"}, front}, {{kind}, front}, {{"KitchenCabinetFrame"}, "Black"}};
                const auto found = item->GetVariations(&style);
                // None would mean a missing style, two a duplicate. It stops here because the
                // checks below take the first one.
                ASSERT_EQ(found.size(), 1u);
                EXPECT_EQ(PartsOf(*found[0], "KitchenCabinetFrame"), Ids{"black-frame"});
                EXPECT_TRUE(Resources::Has(found[0]->thumbnail)) << found[0]->thumbnail;
                // It keeps its appliances when its fronts are changed: what names one of them mustn't name the whole.
                for (const auto& part : found[0]->moduleInfo->GetModuleLayout())
                    EXPECT_FALSE(std::ranges::all_of(part->item->SearchTags(), [&](const std::string& tag) {
                        // At least one of the part's search tags must be missing from the cabinet.
                        // A part with no search tags fails as well, since all_of is true for an
                        // empty list.
                        return item->entity->HasTag(tag);
                    })) << part->item->id;
                // Its front and handles aren't held to the chosen style; frame, thumbnail and tags
                // have been checked by now.
                if (item->entity->HasTag("Dishwasher")) continue;
                EXPECT_EQ(PartsOf(*found[0], "KitchenCabinetFacade"), Ids{id});
                // Handles go by the same id as the front they belong to, so a front with another
                // style's handles fails.
                EXPECT_EQ(PartsOf(*found[0], "CabinetHandles"), Ids{id});
            }
    // The cabinets on which the styles are shown: one for each front.
    for (const std::vector<std::string>& tags :
         {std::vector<std::string>{"BaseCabinet", "Height90", "Depth38", "Width61"},
          {"WallCabinet", "Height76", "Depth38", "Width38"}}) {
        const document::VariationFilters plain{{{tags[0]}, "#white-frame"}, {{"KitchenCabinetLayout"}, "#single-door"}};
        const auto items = FurnitureCatalog::GetFurniture(tags, false);
        ASSERT_EQ(items.size(), 1u);
        // Frame and layout are fixed by the filter, so the fronts are what is left to vary.
        EXPECT_EQ(items[0]->GetVariations(&plain).size(), 6u);
    }
}

TEST(Package, NoCategoryIsEmptyOrWithoutItsPhoto) {
    if (!IsPackageBuilt()) GTEST_SKIP() << "the package isn't built, or older than its recipes";
    FurnitureCatalog::Reload();
    document::CatalogServices::Instance().modularFilter.Set([](const auto&) { return kWhiteFrames; });
    for (const auto& category : document::FurnitureCategoriesStorage::GetAllCategories(false, false)) {
        SCOPED_TRACE(category->name);
        if (!category->thumbnailPhoto.empty())
            EXPECT_TRUE(Resources::Has("Gui/Icons2/FurnitureCatalog/Categories/" + category->thumbnailPhoto));
        // What is new depends on the day, and panels are made of the finishes in hand.
        if (category->Tags().empty() || category->Tags()[0] == "IsNew" || category->name.ends_with("Region") ||
            category->name == "Wallpapers")
            continue;
        EXPECT_FALSE(FurnitureCatalog::GetFurniture(category->Tags(), false).empty());
    }
    document::CatalogServices::Instance().modularFilter.Reset();
    for (const auto& type : document::RoomBuilderStorage::RoomTypesInfo())
        EXPECT_TRUE(Resources::Has(type.photoIcon)) << type.photoIcon;
}

TEST(Package, LooksAreSortedIntoColours) {
    if (!IsPackageBuilt()) GTEST_SKIP() << "the package isn't built, or older than its recipes";
    // Each case is an item, the caption of one of its looks and the colour group expected for it.
    // The two needn't agree: Oak belongs to Wood and Navy to Blue.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"861", "White", "White"}, {"861", "Oak", "Wood"},    {"704", "Black", "Black"},
        {"782", "Grey", "Grey"},   {"722", "Green", "Green"}, {"721", "Navy", "Blue"}};
    for (const auto& [id, look, color] : cases) {
        const auto variations = FurnitureCatalog::GetFurnitureById(id)->GetVariations();
        const auto found = std::ranges::find_if(variations, [&](const auto& each) { return each->caption == look; });
        ASSERT_NE(found, variations.end());
        // The whole list is compared, so a second colour beside the right one fails too.
        EXPECT_EQ((*found)->colors, std::vector<std::string>{color}) << id << " " << look;
    }
}

TEST(Package, NoTwoLooksOfAnItemShareASwatch) {
    if (!IsPackageBuilt()) GTEST_SKIP() << "the package isn't built, or older than its recipes";
    for (const std::string& name : Resources::List("Models", Resources::Kind::Text)) {
        const auto item = FurnitureCatalog::GetFurnitureById(Path(name).filename().string());
        // Parts inside an item and items with modular thumbnails are left out of this comparison.
        if (Contains(name, ".parts/") || item->HasModularThumbnails()) continue;
        std::vector<Ref<document::MaterialData>> swatches;
        for (const auto& look : item->GetVariations()) {
            const auto swatch = look->GetColorMaterial();
            if (!swatch) continue;
            // Each swatch is held against the earlier ones of the same item only; different items
            // may share one. Equals is used because two separately made materials can look alike
            // without being the same object.
            EXPECT_TRUE(std::ranges::none_of(swatches, [&](const auto& other) { return swatch->Equals(*other); }))
                << name << " " << look->caption;
            swatches.push_back(swatch);
        }
    }
}

}  // namespace
}  // namespace content
