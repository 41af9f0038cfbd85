/*
 * Fetches a catalog search bit by bit and lets its tiles replace the item in hand. Shown calls
 * LoadItems, which by default runs ExtendItems; that starts LoadItemsRoutine, which pulls pages
 * from the LoadPages generator and hands them to SetItems. The generator stays in pages_ between
 * scrolls, so each later run goes on where the last one ended. isLoading_ keeps a second routine
 * from starting beside the first. SetValue handles a choice: it swaps the item through the virtual
 * ReplaceFurniture, or opens the details sheet where no swap is possible.
 */
#include "app/editor/catalog_ui/AddOrReplaceFurnitureList.h"

#include <algorithm>

#include "app/editor/catalog_ui/AddCustomPicture.h"
#include "app/editor/catalog_ui/CatalogEditing.h"
#include "app/editor/catalog_ui/CategoryListItem.h"
#include "app/editor/catalog_ui/FurnitureAdding.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/catalog_ui/ViewedRoom.h"
#include "app/editor/finishes/FurnitureMaterialLists.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/scene/BasePlainController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/retail/affiliate/HouzzCatalog.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/ui/commands/TagsFilter.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/toolbars/ToolbarButton.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/Recommendations.h"
#include "document/catalog/SpecialVariations.h"
#include "document/core/AppAnalytics.h"
#include "document/furnishing/LevelFurniture.h"
#include "document/retail/HouzzFurnitureVariationInfo.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

constexpr int kHeldTiles = 200;  // at the head of a list; see TileVariation

// Callers have to check for null, which is the answer without a session.
Ref<SearchInfo> NewRequest() {
    if (EditorHelper::Session()) return Make<SearchInfo>();
    ErrorHelper::LogError("ProjectController.Instance is null");
    return nullptr;
}

// Windows take each other's place also when only one of them reaches the floor.
bool CanReplace(const FurnitureInfo& old, const FurnitureInfo& item) {
    return old.GetFurnitureType() == item.GetFurnitureType() || (old.IsWindow() && item.IsWindow());
}

// The window or door that these curtains hang on.
Ref<Furniture> OpeningOf(const Furniture& curtains) {
    // With no level in view, or curtains on anything but a wall side, the answer is null. SetValue
    // then has nothing to replace and opens the sheet.
    const LevelController* level = BaseEditorView::ViewLevel();
    const BasePlainController* plain = level ? ProjectHelper::FindFurnitureContainer(&curtains, *level) : nullptr;
    if (const auto* side = plain ? dynamic_cast<WallSide*>(&plain->Plain()) : nullptr)
        for (Opening* opening : side->Openings())
            if (opening->Curtain().Get() == &curtains) return opening;
    return nullptr;
}

Ref<FurnitureListItem> TileOf(const ListCommand::ItemList& tiles, const FurnitureVariationInfo& variation) {
    for (const auto& item : tiles)
        if (const auto tile = item.As<FurnitureListItem>(); tile && tile->variation.Is(variation)) return tile;
    return nullptr;
}

// Cabinets are listed with the kitchen's fronts, which may have changed since.
bool HasFormerFronts(const Ref<GalleryItem>& item) {
    // Other kinds of tiles, and tiles whose variation isn't held just now, leave `kind` null and
    // so count as up to date.
    const auto tile = item.As<FurnitureListItem>();
    const FurnitureInfo* kind = tile && tile->variation.IsHeld() ? tile->variation->item.Get() : nullptr;
    return kind && (kind->IsBaseCabinet() || kind->IsWallCabinet()) &&
           std::ranges::none_of(kind->GetVariations(),
                                [&](const auto& each) { return each->Equals(*tile->variation); });
}

}  // namespace

void AddOrReplaceFurnitureList::Init() {
    FurnitureList::Init();
    SetCellMargin(10);
}

// The routine reads from pages_, so it is stopped before the generator goes. With pages_ empty the
// next run counts as a first run and starts the search anew. isLoaded_ is left alone: Shown clears
// it itself when it wants a reload.
void AddOrReplaceFurnitureList::StopLoading() {
    loading_.Stop();
    pages_.reset();
    isLoading_ = false;
}

void AddOrReplaceFurnitureList::Dispose() {
    StopLoading();
    FurnitureList::Dispose();
}

std::string AddOrReplaceFurnitureList::GetLogEventCategory() const { return EditorHelper::GetRoomTypeAndStyleLog(); }

// The hint is for typed keywords only. While loading, or for a category opened without keywords,
// the message stays empty.
Caption AddOrReplaceFurnitureList::EmptyItemsMessage() const {
    return !isLoading_ && searchInfo_ && !searchInfo_->searchKeywords.empty() ? "#NothingFoundHint" : "";
}

// ---- Requests ----

Ref<SearchInfo> AddOrReplaceFurnitureList::CreateSearchInfoForColors(const FurnitureVariationInfo& variation) {
    const auto request = NewRequest();
    if (!request) return nullptr;
    // The avatar is looked up by its tags instead of an id. Without its own brand tag the request
    // covers whatever shares the remaining tags.
    if (dynamic_cast<const UserAvatarFurnitureVariationInfo*>(&variation)) {
        request->tags = variation.item->Tags();
        std::erase(request->tags, "BrandAvatar");
    } else {
        // A photo from the shop brings an item of its own, named after the one whose model shows it.
        const std::string& id = variation.item->id;
        // Keeps what stands before the token: "abc", the token and "photo" give "abc". An id
        // without the token is kept whole, as find then gives npos.
        request->furnitureId = id.substr(0, id.find(HouzzFurnitureVariationInfo::PathToken));
    }
    return request;
}

Ref<SearchInfo> AddOrReplaceFurnitureList::CreateSearchInfoForSimilarFurniture(const FurnitureInfo& item) {
    const auto request = NewRequest();
    if (request) request->tags = item.SearchTags();
    return request;
}

// ---- Taking and choosing ----

void AddOrReplaceFurnitureList::SetSelectedItem(Ref<GalleryItem> item) {
    // Only tiles with a variation go on to the base. The material tiles below start a tool or ask
    // for a picture, and an id that matches no branch does nothing.
    if (!item.As<MaterialListItem>()) return FurnitureList::SetSelectedItem(std::move(item));
    // A layout tip's item isn't in the room yet: there is nothing to replace.
    const Ref<Furniture> active = Value() ? GetActiveFurniture() : nullptr;
    if (item->id == MaterialList::CUSTOM_FURNITURE_ITEM_ID && AssetSettings::IsSupported()) {
        AppAnalytics::LogEvent(ClassName(*this), "AddAsset");
        CatalogEditing::AddAsset();
    } else if (item->id == MaterialList::CUSTOM_IMAGE_ITEM_ID) {
        AddCustomPicture(active);
    } else if (item->id == MaterialList::CUSTOM_RUG_ITEM_ID) {
        AddCustomRug(active);
    } else if (item->id == MaterialList::CUSTOM_OBJECTS2D_ITEM_ID) {
        AddCustomObjects2D(active);
    } else if (item->id == MaterialList::CUSTOM_TEXTURE_ITEM_ID && active) {
        // The picture goes to the item's first material category, or to none in particular when it
        // has no categories. The command is kept in a member, as a local one would be gone when
        // this call returns.
        const auto parts = FurnitureMaterialHelper::GetMaterialCategories(*active);
        painting_ =
            Make<ReplaceFurnitureMaterial>(active, parts.empty() ? std::nullopt : std::optional(parts[0]), false);
        painting_->SetSelectedItem(item);
    }
}

void AddOrReplaceFurnitureList::DragStart(const Ref<GalleryItem>& item, Vec2 pixels) {
    if (item.As<MaterialListItem>()) return SetSelectedItem(item);
    const Ref<AddOrReplaceFurnitureList> self = this;  // its popup closes
    // The view is remembered while the popups are still open. `self` has to be taken before they
    // are hidden, because the members used further down need the list alive.
    FurnitureCatalogController::Instance().RememberView();
    Dialog::HideAllPopups();
    const auto tile = item.As<FurnitureListItem>();
    if (!tile) return;
    TileTaken.Raise(*tile);
    // In a row of similar items a drag counts as a choice and replaces the item. Elsewhere it puts
    // a new one under the pointer.
    if (replaceSimilar) SetSelectedItem(tile);
    else FurnitureAdding::EmulateFurnitureAdd(pixels, tile->variation, false);
}

Ref<FurnitureVariationInfo> AddOrReplaceFurnitureList::Value() {
    const auto active = GetActiveFurniture();
    return active ? active->Info() : nullptr;
}

void AddOrReplaceFurnitureList::SetValue(Ref<FurnitureVariationInfo> value) {
    SelectionManager* selection = EditorHelper::Selection();
    if (!selection || !value) return;
    const auto present = Value();
    // Choosing the variation that is already there does nothing in a list of colours or a row of
    // similar items. Elsewhere `old` is left empty on purpose, so that the second tap on a tile
    // opens its sheet.
    const bool isSame = present && present->Equals(*value);
    if (isSame && (isColorVariation || replaceSimilar)) return;

    Ref<Furniture> old = isSame ? nullptr : GetActiveFurniture();
    const auto itemOf = [](const Ref<Furniture>& placed) { return placed ? CatalogItemOf(*placed) : nullptr; };
    // With curtains in hand and a window chosen, the window behind the curtains is what gets
    // replaced. Compared with the curtains themselves, the new window would be of another kind and
    // only open its sheet.
    if (itemOf(old) && itemOf(old)->IsCurtains() && value->item->IsOpening()) old = OpeningOf(*old);
    if (!itemOf(old) || !CanReplace(*itemOf(old), *value->item))
        return FurnitureCatalogController::Instance().ExpandFurnitureDetails(value);

    // The finish of the slopes is set on the opening and doesn't come with the variation, so it is
    // carried over before the swap. It is cloned to give the new opening a material of its own.
    const auto replacement = FurnitureAdding::CreateFurniture(value);
    if (const auto opening = replacement.As<Opening>(), before = old.As<Opening>(); opening && before)
        opening->SetSlopesMaterial(Clone(before->SlopesMaterial()));
    const auto result = ReplaceFurniture(old, replacement);
    // Null means that the plan is unchanged: the selection stays as it was and ItemReplaced isn't
    // raised.
    if (!result) return;
    selection->Set(result);
    // GetActiveFurniture answers `furniture` in such a row. Left at the old item, it would make
    // the next tap try to replace something that has already been swapped out.
    if (replaceSimilar) furniture = result, Input::SkipSecondPress();  // the row moves on to it
    ItemReplaced.Raise();
}

Ref<Furniture> AddOrReplaceFurnitureList::ReplaceFurniture(const Ref<Furniture>& old,
                                                           const Ref<Furniture>& replacement) {
    return ProjectHelper::ReplaceFurniture(old, replacement);
}

// ---- Loading ----

void AddOrReplaceFurnitureList::Shown() {
    // Cabinet tiles with outdated fronts throw the whole search away. Clearing isLoaded_ makes the
    // next line load it again from the first page; otherwise a list loads only once, however often
    // it is shown.
    if (pages_ && std::ranges::any_of(Items(), HasFormerFronts)) StopLoading(), isLoaded_ = false;
    if (!std::exchange(isLoaded_, true)) LoadItems();
    FurnitureList::Shown();
    // Raised at each showing, not only when the list is loaded.
    if (searchInfo_ && !searchInfo_->categoryName.empty()) CategoryShown.Raise();
}

void AddOrReplaceFurnitureList::ExtendItems() {
    // The first load has no pages_ yet and skips the question whether there is more, which only a
    // finished run can answer. A list without a request, as when no project is open, stays empty.
    if (isLoading_ || IsDisposed() || !searchInfo_ || (pages_ && !CanExtendItems())) return;
    isLoading_ = true;
    loading_ = StartRoutine(*this, LoadItemsRoutine(this));
}

Routine AddOrReplaceFurnitureList::LoadItemsRoutine(WeakRef<AddOrReplaceFurnitureList> list) {
    // A first run begins with the fixed tiles and makes the generator. A later one copies what is
    // already shown and appends to it.
    const bool isFirstRun = !list->pages_;
    ItemList items = isFirstRun ? list->FirstTiles() : list->Items();
    if (isFirstRun) list->pages_ = list->LoadPages();
    const auto next = [&] {
        bool hasPage = false;  // a search that fails has ended
        Guarded("Searching the catalog", [&] { hasPage = list->pages_->Next(); });
        return hasPage;
    };
    bool hasMore = false;
    // An unset page means that nothing is ready, so the loop waits a frame. A page left empty by
    // the filters is passed over at once. The loop ends with the first page that Append accepts,
    // or when the generator has no more.
    while ((hasMore = next())) {
        const std::optional<ItemList>& page = list->pages_->Value();
        if (!page) co_await EndOfFrame();
        else if (!page->empty() && list->Append(items, *page, isFirstRun)) break;
    }
    // True after a break, so it says that the last pull brought a page, not that another one is
    // certain. The next run finds out.
    list->SetCanExtendItems(hasMore);
    list->isLoading_ = false;
    // A first run sets the items even when there are none. A later one does so only if something
    // was added.
    if (isFirstRun || items != list->Items()) list->SetItems(std::move(items));
}

bool AddOrReplaceFurnitureList::Append(ItemList& items, const ItemList& page, bool isFirstRun) {
    items.insert(items.end(), page.begin(), page.end());
    // Only a first run looks for the selected variation, as moving a tile to the front later would
    // shift what the user has scrolled to.
    const auto wanted = isFirstRun && showSelectedFirst ? Value() : nullptr;
    // One that the user has changed is in no list.
    if (!wanted || Contains(wanted->UniqueId(), FurnitureVariationInfo::CustomId)) return true;
    const auto found = std::ranges::find_if(items, [&](const Ref<GalleryItem>& item) {
        const auto tile = item.As<FurnitureListItem>();
        return tile && tile->variation.Is(*wanted) && tile->variation->UniqueId() == wanted->UniqueId();
    });
    // Makes the routine pull another page, so a first run may read several pages, up to the end of
    // the search, before the list appears.
    if (found == items.end()) return false;
    // Moves the found tile to the front and keeps the order of the rest: A, B, C, D with C found
    // becomes C, A, B, D. It passes the fixed tiles too.
    std::rotate(items.begin(), found, found + 1);
    return true;
}

ListCommand::ItemList AddOrReplaceFurnitureList::FirstTiles() {
    const bool isPictures = searchInfo_->categoryName == "Pictures" ||
                            EntityStorage::HasTagsMatch({"Painting|BrandAvatar"}, searchInfo_->tags);
    const auto isFor = [this](const char* category, const char* tag) {
        return searchInfo_->categoryName == category || EntityStorage::HasTagsMatch({tag}, searchInfo_->tags);
    };
    ItemList tiles;
    // The chain adds one tile at most. The avatar is decided separately and follows it, so the
    // list starts with none, one or two fixed tiles.
    if (searchInfo_->categoryName == "My Items")
        tiles.push_back(MaterialList::CreateCustomImageItem(MaterialList::CUSTOM_FURNITURE_ITEM_ID));
    else if (isFor("Pictures", "Painting")) tiles.push_back(MaterialList::CreateCustomImageItem());
    else if (isFor("Rugs", "Carpet"))
        tiles.push_back(MaterialList::CreateCustomImageItem(MaterialList::CUSTOM_RUG_ITEM_ID));
    else if (isFor("Characters", "Objects2D"))
        tiles.push_back(MaterialList::CreateCustomImageItem(MaterialList::CUSTOM_OBJECTS2D_ITEM_ID));
    if (isPictures && !CatalogServices::Instance().user().avatarPath.empty())
        tiles.push_back(CreateGalleryItem(Make<UserAvatarFurnitureVariationInfo>()));
    return tiles;
}

// The body runs only while Next is called and halts at each co_yield. The counters, the estimate
// and the recommendations live on between pages, and the callbacks in `events` may refer to them
// for as long as the generator exists.
AddOrReplaceFurnitureList::Pages AddOrReplaceFurnitureList::LoadPages() {
    int estimate = 0, delivered = 0;
    std::optional<FurnitureCatalog::Categories> categories;
    FurnitureCatalog::SearchEvents events{.found = std::make_shared<FurnitureCatalog::Found>()};
    // A higher count is taken at once, a lower one cuts the estimate by a fifth at most. From 100,
    // two reports of 10 give 80 and then 64, while a report of 150 gives 150.
    events.onCountEstimateUpdated = [&](int count) { estimate = std::max(count, int(float(estimate) * .8f)); };
    if (addsCategoryFilters_) events.onCategoryFound = [&](const auto& found) { categories = found; };

    Variations recommended;
    if (Recommendations::AreOfferedIn(searchInfo_->categoryName))
        recommended = Recommendations::GetRecommended(searchInfo_, ViewedRoom::Variations(), events);
    DropUnwanted(recommended);

    bool isFirst = true;
    for (auto search = FurnitureCatalog::SearchFurnitureVariationsPaged(searchInfo_, events); search.Next();) {
        if (!search.Value()) {
            co_yield std::nullopt;
            continue;
        }
        Variations page = std::move(*search.Value());
        DropUnwanted(page);
        // The recommendations lead the first page, so their equals are taken out of every page, or
        // they would be listed twice.
        for (const auto& first : recommended)
            std::erase_if(page, [&](const auto& each) { return each->Equals(*first); });
        if (isFirst) page.insert(page.begin(), recommended.begin(), recommended.end());
        ItemList tiles = GetItems(std::move(page));
        if (std::exchange(isFirst, false))
            for (const auto& first : recommended)
                if (const auto tile = TileOf(tiles, *first)) tile->isRecommended = true;
        // The total is never less than what has been delivered with this page. With an estimate of
        // 40 and a first page of 20 it is 40, so tiles 0 to 10 are marked popular.
        const int total = std::max(delivered + int(tiles.size()), estimate);
        for (const auto& item : tiles) {
            if (const auto tile = item.As<FurnitureListItem>()) {
                tile->isPopular = delivered <= total / 4;
                // Counting starts at 0 and runs on over the pages: tiles 0 to 199 stay as they
                // are, tile 200 is the first one marked.
                if (delivered >= kHeldTiles) tile->MarkFarDown();
            }
            delivered++;
        }
        // Emptied as it is read, so each reported set of categories is handled once.
        if (categories) LoadSearchResultsFilterCategories(*std::exchange(categories, std::nullopt));
        co_yield std::move(tiles);
    }
    // Comes after the search has ended, as one last page. Its tiles take no part in the count and
    // are marked neither popular nor far down.
    if (ItemList tiles = ShopTiles(); !tiles.empty()) co_yield std::move(tiles);
}

ListCommand::ItemList AddOrReplaceFurnitureList::ShopTiles() {
    Variations products;
    const auto add = [&](const char* category, const std::string& tag, const Variations& ofShop) {
        // The "Houzz" category passes this test in both calls below and gets the pictures first,
        // then the carpets.
        if (searchInfo_->categoryName == category || searchInfo_->categoryName == "Houzz" ||
            EntityStorage::HasTagsMatch({tag + "|BrandHouzz"}, searchInfo_->tags))
            products.insert(products.end(), ofShop.begin(), ofShop.end());
    };
    add("Pictures", "Painting", HouzzCatalog::HouzzPictures());
    add("Rugs", "Carpet", HouzzCatalog::HouzzCarpets());
    DropUnwanted(products);
    ItemList tiles;
    for (const auto& product : products)
        if (!ImagesApi::ProductInBlackList(product->id)) tiles.push_back(CreateGalleryItem(product));
    return tiles;
}

void AddOrReplaceFurnitureList::DropUnwanted(Variations& page) const {
    // Without a known kind the first test below drops nothing, and only the excluded item is left
    // out.
    const auto active = furniture && canFilterByPlain ? GetActiveFurniture() : nullptr;
    const FurnitureInfo* kind = active ? CatalogItemOf(*active) : nullptr;
    std::erase_if(page, [&](const Ref<FurnitureVariationInfo>& each) {
        return (kind && !CanReplace(*kind, *each->item)) ||
               (excludeVariation && each->item->id == excludeVariation->item->id);
    });
}

void AddOrReplaceFurnitureList::LoadSearchResultsFilterCategories(const FurnitureCatalog::Categories& categories) {
    // Starts from the filters already there, so that categories found by later pages add to them.
    // `shown` grows inside the loop as well, which keeps out doubles within one call.
    ItemList tiles = filter ? filter->Items() : ItemList();
    FurnitureCatalog::Categories shown;
    for (const auto& item : tiles)
        if (const auto tile = item.As<CategoryListItem>()) shown.push_back(tile->category);
    for (const auto& category : categories) {
        if (!FurnitureCatalog::IsNewCategoryInList(category, shown) ||
            !FurnitureCatalog::HasFurniture(category->Tags()) ||  // it holds finishes
            !Resources::Has(category->GetThumbnailAssetPath(), Resources::Kind::Texture))
            continue;
        shown.push_back(category);
        tiles.push_back(Make<CategoryListItem>(category));
        tiles.back()->tags = category->Tags();
    }
    if (!filter && !tiles.empty()) {
        filter = Make<Tags>(false);
        filter->SetRowsPattern({{1, 1}, {1, 1}});
    }
    // A filter of another type, set from outside, is left as it is. SetItems is called only when a
    // category was added.
    if (filter.As<Tags>() && tiles.size() > filter->Items().size()) filter->SetItems(std::move(tiles));
}

}  // namespace app
