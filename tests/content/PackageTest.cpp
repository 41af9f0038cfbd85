#include <gtest/gtest.h>

#include "content/BuiltPackage.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "engine/base/Log.h"
#include "engine/resources/Models.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Renderers.h"

namespace content {

using namespace engine;

namespace {

using document::Entity;
using document::FurnitureCatalog;

// Thumbnails of layouts and of what has one design are one file a variation.
const document::VariationFilters kWhiteFrames{document::VariationFilter({"KitchenCabinetFrame"}, "White")};

Box BoxOf(const SceneObject& model) {
    Box box;
    for (const Renderer* renderer : model.GetAllBelow<Renderer>(true)) box.Grow(renderer->WorldBounds());
    return box;
}

TEST(Package, EveryItemCanBeFoundSeenAndPlaced) {
    if (!IsPackageBuilt()) GTEST_SKIP() << "the package isn't built, or older than its recipes";
    FurnitureCatalog::Reload();
    document::CatalogServices::Instance().modularFilter.Set([](const auto&) { return kWhiteFrames; });
    const LogCapture log;
    int count = 0;
    for (const std::string& name : Resources::List("Models", Resources::Kind::Text)) {
        SCOPED_TRACE(name);
        const auto item = FurnitureCatalog::GetFurnitureById(Path(name).filename().string());
        ASSERT_TRUE(item);
        count++;
        const auto variations = item->GetVariations(&kWhiteFrames);
        EXPECT_FALSE(variations.empty());
        for (const auto& variation : variations)
            EXPECT_TRUE(Resources::Has(variation->thumbnail)) << variation->thumbnail;

        const Entity& entity = *item->entity;
        if (!item->IsModuleFurniture() && !entity.HasTag("Debug") && !entity.HasTag("Objects2D")) {
            EXPECT_FALSE(FurnitureCatalog::LookupCategories(*item).empty());
            const auto request = Make<document::SearchInfo>();
            request->searchKeywords = Split(entity.caption, " ");
            bool isFound = false;
            for (auto results = FurnitureCatalog::SearchFurnitureVariations(request); !isFound && results.Next();)
                isFound = results.Value() && results.Value()->item->entity == item->entity;
            EXPECT_TRUE(isFound) << "nobody finds it by its name";
        }

        const std::string path = entity.ResolveFilePath(entity.attributes.Get("Model"));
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
        EXPECT_LT(glm::distance(BoxOf(*model).Size(), size), .002f);
    }
    document::CatalogServices::Instance().modularFilter.Reset();
    EXPECT_GT(count, 200);
    EXPECT_EQ(log.Lines().size(), 0u) << log.Lines()[0].text;
}

}  // namespace
}  // namespace content
