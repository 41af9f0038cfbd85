/*
 * Gives the catalog's tests a fixture that acts as a person at the panel and then reads back what
 * the panel shows. Actions go through the driver as taps and keys, each followed by a wait,
 * because the parts slide and are built over several frames. Readers look up parts by name below
 * the owner of the popup layer at the moment of the call, so a popup has to be open and built
 * before its list is asked for. Positions in a list are the shared key: the index of an id in
 * Ids() is the one that Tile() and TapTile() take.
 */
#pragma once

#include "app/editor/catalog_ui/AddOrReplaceFurnitureList.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/ui/gallery/UIGalleryBase.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Settings.h"
#include "engine/base/Log.h"

namespace app {

// The editor, and a person who reads the catalog's panel and sheets.
class CatalogEditor : public FurnishedEditor {
protected:
    // GoogleTest builds a new fixture for each test, so settings changed by one test are cleaned
    // before the next begins.
    CatalogEditor() { Settings::Clean(); }

    static FurnitureCatalogController& Catalog() { return FurnitureCatalogController::Instance(); }
    static Ref<FurnitureVariationInfo> Variation(const std::string& id, size_t index = 0) {
        return FurnitureCatalog::GetFurnitureById(id)->GetVariations().at(index);
    }

    // And waits for what slides.
    void Tap(const std::string& what) {
        EXPECT_TRUE(driver.Tap(what));
        driver.Seconds(.8f);
    }
    void OpenCategory(const std::string& name) {
        Catalog().AddFurniture(FurnitureCategoriesStorage::GetCategory(name));
        driver.Seconds(.8f);
    }
    void Search(const std::string& text) {
        Tap("SearchButton");
        driver.Press(Key::A, true);
        driver.Type(text);
        driver.Press(Key::Return);
        driver.Seconds(1);
    }
    void Select(const Ref<Furniture>& item) {
        Session().selection->Set(item);
        driver.Frames(3);
    }

    static SceneObject* Part(const std::string& name) { return Canvas::PopupLayer().Owner().Find(name).Get(); }
    static std::string Title() { return Part("PopupRect") ? Part("Header")->Find("Title")->Get<Label>()->Text() : ""; }
    // The list in the part of that name.
    static UIGalleryBase& Gallery(const std::string& part = "Items") {
        UIGalleryBase* gallery = Part(part) ? Part(part)->GetBelow<UIGalleryBase>() : nullptr;
        if (!gallery) throw std::logic_error("no list in " + part);
        return *gallery;
    }
    static std::vector<std::string> Ids(const std::string& part = "Items") {
        std::vector<std::string> ids;
        for (const auto& tile : Gallery(part).Contents()) ids.push_back(tile->id);
        return ids;
    }
    static Ref<FurnitureListItem> Tile(size_t index, const std::string& part = "Items") {
        return Gallery(part).Contents().at(index).As<FurnitureListItem>();
    }
    static Vec2 PlaceOf(const Ref<GalleryItem>& tile) { return tile->ItemTemplate()->ScreenRect().Center(); }
    // Scrolls to it first.
    void TapTile(size_t index, const std::string& part = "Items") {
        const auto tile = Gallery(part).Contents().at(index);
        // Leaves the tile 20 behind the start of the view, along whichever axis the list scrolls.
        Gallery(part).SetScrollPos((Gallery(part).IsVertical() ? tile->rect.y : tile->rect.x) - 20);
        // The tile's place on screen is read only after these frames, when the scrolling has taken
        // effect.
        driver.Frames(2);
        driver.TapAt(PlaceOf(tile));
        driver.Seconds(.8f);
    }
    void TapCategory(const std::string& name) {
        const auto ids = Ids();
        // Exactly one match is asked for, so a category listed twice fails too. ASSERT leaves only
        // this function; the calling test goes on.
        ASSERT_EQ(std::ranges::count(ids, name), 1) << name << " isn't among " << Join(ids, ", ");
        TapTile(size_t(std::ranges::find(ids, name) - ids.begin()));
    }

    static std::vector<Ref<Furniture>> Placed() {
        auto all = ProjectHelper::FindAllFurniture(FirstLevel());
        // Plinths are dropped, so tests count only the other furniture found on the first level.
        std::erase_if(all, [](const auto& each) { return each.template As<Plinth>(); });
        return all;
    }
    // The plan's y is the world's z, and the point is taken at height 0.
    static Vec2 OnScreen(Vec2 plan) { return Camera::Main()->WorldToScreen({plan.x, 0, plan.y}); }
};

}  // namespace app
