/*
 * Gathers what an item's sheet shows: texts, pictures, lists and buttons. All of it rests on
 * variation_, and on furniture_ where the item stands in the plan; the constructors find both.
 * GetDataFromIkea fetches a store's data, and SetIkeaData keeps it. From then on the title,
 * description, article number, rating and pictures draw on that data too, so they have to be read
 * again after it. Lists and buttons are null where there is nothing to offer.
 */
#include "app/editor/catalog_ui/FurnitureInfoDatasource.h"

#include "app/editor/catalog_ui/CustomFurniture.h"
#include "app/editor/catalog_ui/FurnitureColors.h"
#include "app/editor/catalog_ui/FurnitureImagesSlides.h"
#include "app/editor/catalog_ui/FurniturePropertyLists.h"
#include "app/editor/catalog_ui/FurnitureVariationList.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "app/retail/OpenProductPage.h"
#include "app/retail/ikea/IkeaCatalog.h"
#include "app/retail/ikea/IkeaStoreLocator.h"
#include "app/shell/FirstSteps.h"
#include "app/state/EditorHelper.h"
#include "app/ui/widgets/GalleryWidget.h"
#include "document/catalog/FurnitureFacts.h"
#include "document/catalog/SpecialVariations.h"
#include "document/retail/HouzzFurnitureVariationInfo.h"
#include "document/retail/IkeaUtils.h"
#include "engine/canvas/TextMarkup.h"
#include "engine/input/Input.h"

namespace app {

namespace {

Ref<Furniture> Clicked() {
    const SelectionManager* selection = EditorHelper::Selection();
    return selection ? selection->GetClicked().As<Furniture>() : nullptr;
}

// The caller gets either a list with items or null, so an empty one has to be disposed here, where
// it is last known.
Ref<ListCommand> UnlessEmpty(const Ref<ListCommand>& list) {
    if (!list->Items().empty()) return list;
    list->Dispose();
    return nullptr;
}

void AddToRoom(const Ref<FurnitureVariationInfo>& variation, const Ref<Furniture>& placed) {
    if (!EditorHelper::Session()) return;
    const auto* shown = AbstractController::For<DraggableFurnitureController>(placed.Get());
    // An item with its user's own photo is added as a clone of the placed one. Others go through
    // the catalog's own preview below.
    if (shown && shown->IsOwnPhoto()) {
        const auto copy = CustomFurniture::AddFurniture(Clone(*placed), nullptr);
        const auto* added = AbstractController::For<DraggableFurnitureController>(copy.Get());
        if (BaseEditorView* view = BaseEditorView::Current(); view && added) view->BringIntoSight(*added);
        return;
    }
    const auto colors = Make<FurnitureVariationList>(variation, false);
    // The preview is never put on screen: it is shown, clicked and disposed in one go, and after
    // it the list it was made from.
    const auto preview = Make<AddOrReplaceFurniturePreview>(colors, false);
    preview->Shown();
    preview->Click();
    preview->Dispose();
    colors->Dispose();
}

}  // namespace

// The given item goes before the clicked one, and that before the selected one. With none of them
// variation_ stays null, and the texts must not be asked for.
FurnitureInfoDatasource::FurnitureInfoDatasource(Ref<Furniture> placed) : furniture_(placed ? placed : Clicked()) {
    if (!furniture_ && EditorHelper::Selection()) furniture_ = EditorHelper::Selection()->Get().As<Furniture>();
    if (furniture_) variation_ = furniture_->Info();
}

FurnitureInfoDatasource::FurnitureInfoDatasource(Ref<FurnitureVariationInfo> variation, std::function<void()> close)
    : variation_(std::move(variation)), close_(std::move(close)) {
    const auto clicked = Clicked();
    const FurnitureVariationInfo* its = clicked ? clicked->Info() : nullptr;
    // The clicked item counts as the one described only if both its item and its variation match.
    // Else furniture_ stays null and the sheet is about a catalog entry, which leaves out the
    // colours that need a placed item.
    if (its && its->item->id == variation_->item->id && its->UniqueId() == variation_->UniqueId()) furniture_ = clicked;
}

bool FurnitureInfoDatasource::IsCustomizedProduct() const {
    return variation_ && variation_->id == FurnitureVariationInfo::CustomId;
}

bool FurnitureInfoDatasource::IsPanel() const { return bool(variation_.As<MaterialRegionVariationInfo>()); }

// Needs a variation. A customized one is anonymous whatever its brand.
bool FurnitureInfoDatasource::IsAnonymous() const {
    return IsCustomizedProduct() || FurnitureFacts::IsBrandHidden(*variation_);
}

// Without a session there is no series, and so neither its name nor its items.
Ref<CategoryInfo> FurnitureInfoDatasource::Series() const {
    return EditorHelper::Session() ? FurnitureFacts::GetSerieInfo(*variation_) : nullptr;
}

// ---- The retailer's store ----

void FurnitureInfoDatasource::GetDataFromIkea(std::function<void(const IkeaFurniture&)> callback) const {
    // The callback isn't called for other products or a hidden brand, nor later when no product
    // was found. Callers can't wait for it as a sign that the search is over.
    if (!IkeaUtils::IsIkeaFurniture(*variation_) || FurnitureFacts::IsBrandHidden(*variation_)) return;
    const auto tell = [callback](const auto&, const std::optional<IkeaFurniture>& product) {
        if (product) callback(*product);
    };
    // The answer comes through a callback, so the variation is captured and not this object, which
    // may be gone by then. What the caller's own callback touches is for the caller to keep alive.
    IkeaStoreLocator::FindNearestStores([variation = variation_, tell](const auto& stores) {
        IkeaCatalog::GetIkeaVariation(variation, tell, stores.front());
    });
}

void FurnitureInfoDatasource::SetIkeaData(const IkeaFurniture& product) {
    // Both are set together: the product for name, description and rating, its matching variation
    // for article number and pictures. The second may be empty although the first is there.
    ikeaFurniture_ = product;
    ikeaVariation_ = product.GetIkeaVariation(*variation_);
}

// ---- Texts ----

std::string FurnitureInfoDatasource::Title() const {
    // A store's product without a name falls back to the catalog's title.
    return ikeaFurniture_ && !ikeaFurniture_->name.empty() ? I18n::Drawn(ikeaFurniture_->name)
                                                           : ToUpper(variation_->GetBriefText(false).title);
}

std::string FurnitureInfoDatasource::Subtitle() const { return variation_->GetBriefText(false).GetCaption(true); }

std::string FurnitureInfoDatasource::DescriptionText() const {
    if (IsAnonymous()) return "";
    if (ikeaFurniture_ && !ikeaFurniture_->description.empty())
        return Literal(I18n::Drawn(ikeaFurniture_->description));
    return FurnitureFacts::GetDescription(*variation_->item);
}

std::string FurnitureInfoDatasource::ArticleNumber() const {
    if (IsAnonymous()) return "";
    // The store's number goes before the catalog's, once it is known.
    return ikeaVariation_ ? IkeaUtils::GetFormattedArticleNumber(ikeaVariation_->articleNumber)
                          : IkeaUtils::GetFormattedArticleNumber(*variation_);
}

std::string FurnitureInfoDatasource::DeliveryHint() const {
    const HouzzFurniture* product = HouzzFurnitureVariationInfo::ProductOf(*variation_);
    // The lead time is told only while the product is in stock, as is free shipping below.
    return product && IsInStock() ? product->additional.leadTimeString : "";
}

std::string FurnitureInfoDatasource::ShippingPrice() const {
    const HouzzFurniture* product = HouzzFurnitureVariationInfo::ProductOf(*variation_);
    return product && IsInStock() && product->additional.isFreeShipping ? I18n::Translate("FREE Shipping") : "";
}

float FurnitureInfoDatasource::Rating() const {
    const HouzzFurniture* product = HouzzFurnitureVariationInfo::ProductOf(*variation_);
    // -1 means that no source has a rating. RatingCount uses the same order and the same mark, so
    // the two always speak of the same source.
    return product ? product->additional.averageRateDisplay : ikeaFurniture_ ? ikeaFurniture_->rating : -1;
}

int FurnitureInfoDatasource::RatingCount() const {
    const HouzzFurniture* product = HouzzFurnitureVariationInfo::ProductOf(*variation_);
    return product ? product->additional.displayReviewCount : ikeaFurniture_ ? ikeaFurniture_->ratingCount : -1;
}

std::string FurnitureInfoDatasource::SerieName() const {
    const auto series = Series();
    return series ? ToUpper(I18n::Translate(series->title)) : "";
}

std::string FurnitureInfoDatasource::SimilarCategoryName() const {
    const auto path = GetSimilarItemsViewPath();
    // The last page of the path is the one that is shown, so its caption names the list.
    return path.empty() ? "" : I18n::Translate(path.back()->caption);
}

std::string FurnitureInfoDatasource::GetUIPriceText(const std::string& price) {
    // No price is shown during a user's first run, even if there is one.
    return price.empty() || FirstSteps::isUserFirstRun ? "" : I18n::Concat({"~", price});
}

// ---- Pictures ----

std::vector<std::string> FurnitureInfoDatasource::Images() const {
    if (!variation_) return {};
    // Goes through the finishes in the order of their slots, and skips slots without a finish or a
    // texture.
    const auto firstTexture = [&](std::string_view beginning) -> std::string {
        for (const auto& [slot, finish] : variation_->MaterialInfo().Materials())
            if (finish && finish->HasTexture() && finish->texturePath->starts_with(beginning))
                return *finish->texturePath;
        return "";
    };
    // A customized product isn't shown by its thumbnail but by a texture of its own, and that only
    // where the item is placed.
    std::vector images{!IsCustomizedProduct() ? variation_->thumbnail : furniture_ ? firstTexture("[custom]") : ""};
    if (IsPanel() || variation_.As<UserAvatarFurnitureVariationInfo>()) images.push_back(firstTexture(""));
    if (ikeaVariation_) images.insert(images.end(), ikeaVariation_->images.begin(), ikeaVariation_->images.end());
    // A single large picture is the thumbnail over again.
    if (const HouzzFurniture* product = HouzzFurnitureVariationInfo::ProductOf(*variation_))
        if (const auto& large = product->additional.largeImages; large.size() > 1)
            images.insert(images.end(), large.begin(), large.end());
    std::erase(images, "");
    // Only equal neighbours are merged, so the order stays and a later repeat remains: a, a, b, a
    // becomes a, b, a.
    images.erase(std::unique(images.begin(), images.end()), images.end());
    return images;
}

Ref<Sprite> FurnitureInfoDatasource::BrandTexture() const {
    return variation_ && !IsCustomizedProduct() ? FurnitureListItem::GetBrandTexture(*variation_) : nullptr;
}

// ---- Lists ----

Ref<ListCommand> FurnitureInfoDatasource::CreateImageSlidesCommand() const {
    const auto images = Images();
    if (images.empty()) return nullptr;
    const auto usual = variation_->item->DefaultVariation();
    // The thumbnail of the item's default variation stands in for a picture that can't be loaded.
    return Make<FurnitureImagesSlides>(images, usual ? usual->thumbnail : "", variation_->UniqueId());
}

Ref<ListCommand> FurnitureInfoDatasource::CreateColorItemsCommand() const {
    if (!EditorHelper::Session() || !variation_) return nullptr;
    const FurnitureVariationInfo& variation = *variation_;
    const FurnitureInfo& item = *variation.item;
    // The exact type is compared, so the special variations derived from it are left out; a
    // dynamic_cast would let them through.
    if (typeid(variation) != typeid(FurnitureVariationInfo) || item.IsAlive() || item.IsMultiproductVariation())
        return nullptr;
    // A style, and colours of one's own, need an item in the plan.
    const bool isModular = ModularFurnitureController::Instance().GetModularStyleController(item);
    // From the catalog alone, only a plain item with colour variations gets a list. A placed item
    // gets one in any case, with the further colours added.
    if (!furniture_ && (isModular || !variation.HasColorVariations())) return nullptr;
    const auto colors = FurnitureColors::CreateVariationListCommand(variation_, bool(furniture_));
    if (const auto variations = colors.As<FurnitureList>()) variations->IgnoreSelection();
    return colors;
}

Ref<ListCommand> FurnitureInfoDatasource::CreateSizeListCommand() const {
    // A panel has no list of sizes, but it may still have one of directions.
    return IsPanel() ? nullptr : UnlessEmpty(Make<FurnitureSizeList>(variation_, furniture_));
}

Ref<ListCommand> FurnitureInfoDatasource::CreateDirectionListCommand() const {
    return UnlessEmpty(Make<FurnitureDirectionList>(variation_, furniture_));
}

CatalogPages::Path FurnitureInfoDatasource::GetSimilarItemsViewPath() const {
    if (!variation_ || IsPanel()) return {};
    auto tags = variation_->IsRetailProduct() ? variation_->item->SearchTags() : variation_->item->Tags();
    // A retail product without tags has no similar items. Others go on with the empty list of
    // tags.
    if (tags.empty() && variation_->IsRetailProduct()) return {};
    // Only the first two tags count, so that the page stays broad enough: of sofa, corner and
    // leather, sofa and corner are left.
    if (tags.size() > 2) tags.resize(2);
    return CatalogPages::GetViewPathByTags(tags, false);
}

Ref<ListCommand> FurnitureInfoDatasource::CreateSimilarItemsCommand(bool allowReplace) const {
    const auto path = variation_ && !IsModular() ? GetSimilarItemsViewPath() : CatalogPages::Path();
    const auto list = path.empty() ? nullptr : GalleryWidget::GetListCommandFromView(path.back());
    if (const auto items = list.As<AddOrReplaceFurnitureList>()) items->showSelectedFirst = true;
    // With allowReplace the list goes out with its selection intact. Otherwise it is made into one
    // for browsing, which gives null for a list of another type.
    return allowReplace ? list : UpdateFurnitureListCommand(list);
}

Ref<ListCommand> FurnitureInfoDatasource::CreateSerieItemsCommand() const {
    // The series of an anonymous product is withheld, as it would tell the brand.
    const auto series = variation_ && !IsModular() && !IsAnonymous() ? Series() : nullptr;
    if (!series) return nullptr;
    const auto path = CatalogPages::GetViewPathByTags(series->Tags(), true);
    // If the tags lead to no page, the series gets a category page of its own.
    return UpdateFurnitureListCommand(
        GalleryWidget::GetListCommandFromView(path.empty() ? CatalogPages::GetCategoryView(series) : path.back()));
}

// Changes the given list itself and returns it, without the item that the sheet is about. The
// settings are a copy, so they have to be set again after the new size.
Ref<ListCommand> FurnitureInfoDatasource::UpdateFurnitureListCommand(const Ref<ListCommand>& command) const {
    const auto list = command.As<AddOrReplaceFurnitureList>();
    if (!list) return nullptr;
    list->excludeVariation = variation_;
    list->IgnoreSelection();
    DrawSettings settings = list->GetDrawSettings();
    settings.size = {200, 250};
    list->SetDrawSettings(settings);
    return list;
}

// ---- Buttons ----

Ref<Command> FurnitureInfoDatasource::CreateBuyNowCommand() const {
    // An item without an address has no page to open, and a page would give a hidden brand away.
    if (variation_->url.empty() || variation_.As<UserAvatarFurnitureVariationInfo>() ||
        FurnitureFacts::IsBrandHidden(*variation_))
        return nullptr;
    return OpenProductPage::Create(variation_);
}

Ref<Command> FurnitureInfoDatasource::CreateAddToRoom() const {
    if (variation_->IsRetailProduct() && !variation_->item->IsAsset()) return nullptr;  // it has no model
    // Adding needs an open session, and a visitor can't change the room.
    if (!EditorHelper::Session() || EditorHelper::IsVisitRoomMode()) return nullptr;
    // The sheet takes its commands along when it goes, so the item's way doesn't hang on this one.
    return Make<CustomActionCommand>(
        [close = close_, variation = variation_, placed = furniture_] {
            Input::SkipSecondPress();  // the sheet's other items pass below it as the sheet goes
            // Only the constructor that takes a variation sets this; for a sheet made from a
            // placed item it is empty.
            if (close) close();
            // The new command copies the variation and the item, so it holds its own references
            // when the first command goes with the sheet.
            Make<CustomActionCommand>(nullptr, "", nullptr, [=] { AddToRoom(variation, placed); })->Click();
        },
        "AddToRoom");
}

}  // namespace app
