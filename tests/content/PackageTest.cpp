#include <gtest/gtest.h>

#include "content/CatalogFiles.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "engine/base/Log.h"
#include "engine/resources/Models.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Renderers.h"

namespace content {
namespace {

using document::FurnitureCatalog;

// Thumbnails of layouts and of what has one design are one file a variation.
const document::VariationFilters kWhiteFrames{document::VariationFilter({"KitchenCabinetFrame"}, "White")};

Box BoxOf(const SceneObject& model) {
    Box box;
    for (const Renderer* renderer : model.GetAllBelow<Renderer>(true)) box.Grow(renderer->WorldBounds());
    return box;
}

class Package : public testing::Test {
protected:
    void SetUp() override {
        if (!Resources::Has("ItemsIndex") || !Resources::Has("Models/sofas/701/Thumbnail/701.jpg"))
            GTEST_SKIP() << "the package isn't built";
        FurnitureCatalog::Reload();
    }
};

TEST_F(Package, EveryItemCanBeFoundSeenAndPlaced) {
    const RecipeBook recipes(Path(CONTENT_FOLDER) / "items");
    const LogCapture log;
    for (const ItemRecipe& recipe : recipes.Items()) {
        SCOPED_TRACE(recipe.id + " " + recipe.caption);
        const auto item = FurnitureCatalog::GetFurnitureById(recipe.id);
        ASSERT_TRUE(item);
        for (const auto& variation : item->GetVariations(&kWhiteFrames))
            EXPECT_TRUE(Resources::Has(variation->thumbnail)) << variation->thumbnail;

        const bool isListed = !item->IsModuleFurniture() && !recipe.HasTag("Debug") && recipe.group != "people";
        if (isListed) {
            EXPECT_FALSE(FurnitureCatalog::LookupCategories(*item).empty());
            const auto request = Make<document::SearchInfo>();
            request->searchKeywords = Split(recipe.caption, " ");
            bool isFound = false;
            for (auto results = FurnitureCatalog::SearchFurnitureVariations(request); !isFound && results.Next();)
                isFound = results.Value() && results.Value()->item->entity == item->entity;
            EXPECT_TRUE(isFound) << "nobody finds it by its name";
        }

        const std::string path = item->entity->ResolveFilePath(item->entity->attributes.Get("Model"));
        if (path.empty()) continue;
        const auto file = Resources::Read(path, Resources::Kind::Model);
        const auto bundle = file ? Models::Load(*file, path) : nullptr;
        ASSERT_TRUE(bundle) << path;
        const auto model = bundle->Find<SceneObject>();
        ASSERT_TRUE(model);
        EXPECT_LT(glm::distance(BoxOf(*model).Size(), recipe.size / 100.f), .002f);
    }
    EXPECT_EQ(log.Lines().size(), 0u) << log.Lines()[0].text;
}

}  // namespace
}  // namespace content
