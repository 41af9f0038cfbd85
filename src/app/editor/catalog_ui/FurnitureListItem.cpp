/*
 * Shows one furniture variation in a gallery cell: texts, logo, labels and a picture that comes
 * from resources, packaged assets, the disk or the web. Load() fills the cell, LoadContent() finds
 * the picture, and SetTexture() may adjust it before the base class gets it. The held variation
 * and the subscription to asset changes go together: a tile far down its list gives them up when
 * it is unloaded, and Load() subscribes again. When the assets of its item change, the tile takes
 * the renewed variation and, if it has a cell, repeats the status and picture steps.
 */
#include "app/editor/catalog_ui/FurnitureListItem.h"

#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/catalog_ui/FurnitureInfoDatasource.h"
#include "app/server/assets/FurnitureAssetHelper.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/TileParts.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/catalog/SpecialVariations.h"
#include "document/core/AppSettingsController.h"
#include "document/core/ReadingOrder.h"
#include "document/core/Settings.h"
#include "document/core/TextureUtils.h"
#include "document/core/WebAddress.h"
#include "document/retail/HouzzFurnitureVariationInfo.h"
#include "engine/canvas/TextMarkup.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

constexpr int kAdjustedHeight = 165;  // pixels

// The first source that has the picture wins: resources, packaged assets, the packaged picture of
// the item's default variation, then the disk. Null when none has it; LoadContent() decides
// whether that is worth an error.
Ref<Texture> ReadThumbnail(const FurnitureVariationInfo& variation) {
    const std::string& path = variation.thumbnail;
    if (const auto authored = Resources::Read(path, Resources::Kind::Bytes))
        return TextureUtils::LoadFromBytes(*authored, path);
    if (auto packaged = TextureUtils::LoadFromAssets(path)) return packaged;
    // The picture of one layout of modules would be wrong for another.
    if (const auto usual = variation.item->HasModularThumbnails() ? nullptr : variation.item->DefaultVariation())
        if (auto packaged = TextureUtils::LoadFromAssets(usual->thumbnail)) return packaged;
    // For the path "a/b" this tries "a/b.bytes" before "a/b".
    for (const std::string& file : {path + ".bytes", path})
        if (FileExists(file)) return TextureUtils::LoadFromDisk(file);
    return nullptr;
}

// Of the item's last tag for a size.
Ref<Sprite> SizeIcon(const FurnitureInfo& item) {
    // Whole tags are compared, so "XLargeSize" doesn't count as "LargeSize". With "SmallSize"
    // followed by "LargeSize" the later one overwrites the earlier and the icon is "large".
    std::string icon;
    for (const std::string& tag : item.Tags())
        for (const std::string size : {"Small", "Medium", "Large", "XLarge", "2XLarge"})
            if (tag == size + "Size") icon = ToLower(size);
    return icon.empty() ? nullptr : GuiUtils::GetIconTexture("SizeIcons/" + icon + ".png", "FurnitureCatalog/");
}

}  // namespace

bool DrawSettings::IsCatalog() { return FurnitureCatalogController::Instance().IsOpen(); }

FurnitureListItem::FurnitureListItem(Ref<FurnitureVariationInfo> shown, DrawSettings settings)
    : variation(std::move(shown), id), drawSettings(settings) {
    // `shown` has been moved from by now, so everything below reads `variation`.
    const FurnitureInfo& item = *variation->item;
    id = TileVariation::IdOf(*variation);
    tags.reserve(variation->colors.size() + item.Tags().size());
    tags = variation->colors;
    tags.insert(tags.end(), item.Tags().begin(), item.Tags().end());
    const BriefText brief = variation->GetBriefText(!settings.hasColorCaption);
    // A tile with a colour caption but no colour gets neither caption.
    if (!settings.hasColorCaption) captionBold = brief.title, caption = brief.GetCaption(settings.horizontalLayout);
    else if (!brief.color.empty()) captionBold = I18n::Concat({"Color", ":", " "}), caption = brief.color;
    // Puts the file name of the item's id in front, without folder or extension: "x/sofa.asset"
    // gives "sofa". Trimming drops the space that is left when there is no bold caption.
    if (Settings::DebugFurnitureMode()) captionBold = Trimmed(Path(item.id).stem().string() + " " + captionBold);
    FollowAssetChanges();
}

void FurnitureListItem::MarkFarDown() {
    isFarDown_ = true;
    LetGoOfVariation();
}

// The subscription ends only if the variation is really no longer held after the release. As long
// as it is held, changes must still reach AssetChanged(), or the tile would go on showing an
// outdated variation.
void FurnitureListItem::LetGoOfVariation() {
    variation.Release();
    if (!variation.IsHeld()) assetChanges_.End();
}

std::string FurnitureListItem::ItemTemplateName() const {
    if (DrawSettings::IsCatalog()) return "Galleries/catalog-furniture-item";
    return drawSettings.horizontalLayout ? "Dialogs/furniture-info-dialog/furniture-list-product-item"
                                         : "Dialogs/furniture-info-dialog/furniture-info-product-item";
}

// The size is worked out at the first call and then kept, so a later change of `drawSettings` has
// no effect on it without SetSize().
Vec2 FurnitureListItem::Size() const {
    if (!size_) size_ = drawSettings.Size();
    return *size_;
}

std::string FurnitureListItem::GetUIPriceText() const {
    return FurnitureInfoDatasource::GetUIPriceText(variation->GetPriceText());
}

// hideBranding suppresses the logo of just one brand, and not in debug mode. The table of logos is
// built at the first call that gets that far and kept for the life of the process, so later
// changes to its source aren't seen here.
Ref<Sprite> FurnitureListItem::GetBrandTexture(const FurnitureVariationInfo& variation) {
    const std::string brand = variation.BrandTag();
    const bool isHidden = AppSettingsController::AppSettingsData().hideBranding && !Settings::DebugFurnitureMode();
    if (brand.empty() || (brand == "BrandIkea" && isHidden)) return nullptr;
    static const auto* logos = new std::map(FurnitureCategoriesStorage::GetBrandThumbnails());
    const auto logo = logos->find(brand);
    return logo == logos->end() ? nullptr : GuiUtils::GetIconTexture("Categories/" + logo->second, "FurnitureCatalog/");
}

// ---- The cell ----

void FurnitureListItem::Load(Rectangle* itemTemplate) {
    // The subscription may have ended when the variation was let go of; if it is still active this
    // does nothing.
    FollowAssetChanges();
    ImageGalleryItem::Load(itemTemplate);
    if (!itemTemplate) return ErrorHelper::LogError("itemTemplate is null, name:" + ItemTemplateName());
    SceneObject& cell = itemTemplate->Owner();
    UpdateTextFields(cell);
    UpdateSizeImages(cell);
    UpdateLabels(*itemTemplate);
    ShowPart(cell, "Line", drawSettings.drawLine);
    ShowSelected();
}

void FurnitureListItem::Unload() {
    ImageGalleryItem::Unload();
    // Only after the base class has unloaded, and again at each later unload, since the tile may
    // have had a cell in between.
    if (isFarDown_) LetGoOfVariation();
}

// Labels are found by the name of their object, so a template may have only some of them. `price`
// is used up along the way: "priceSign" has to come before "price" for "$199" to be split into "$"
// and "199". Without a "priceSign" label the price keeps its sign.
void FurnitureListItem::UpdateTextFields(SceneObject& cell) const {
    std::string price = GetUIPriceText();
    const HouzzFurniture* product = HouzzFurnitureVariationInfo::ProductOf(*variation);
    // True only with a product, which is why the shipping rows below use `product` without
    // checking it again.
    const bool isInStock = product && variation->InStock();
    for (Label* label : cell.GetAllBelow<Label>()) {
        const std::string& name = label->Owner().Name();
        if (name == "name") {
            label->SetText(JoinInReadingOrder({captionBold, caption.Text()}, " "));
        } else if (name == "name-styled") {
            const std::string bold = captionBold.empty() ? "" : "<b>" + Literal(captionBold) + "</b>",
                              plain = Literal(caption.Text());
            // Markup can't be joined directly, so the order is read off the plain join: if that
            // begins with the bold text, bold goes first. An empty bold caption counts as first
            // too, and Trimmed() removes the space it leaves.
            const bool isBoldFirst = JoinInReadingOrder({captionBold, caption.Text()}, " ").starts_with(captionBold);
            label->SetMarkup(Trimmed(isBoldFirst ? bold + " " + plain : plain + " " + bold));
        } else if (name == "priceSign") {
            label->SetText(price.starts_with('$') ? "$" : "");
            // The label now holds one character or none, so exactly the sign that was shown is cut
            // off.
            price.erase(0, label->Text().size());
        } else if (name == "price") {
            label->SetText(price);
        } else if (name == "size" && drawSettings.hasSizeCaption) {
            label->SetText(FurnitureDimensions::GetTextDimensionsFurniture(*variation));
        } else if (name == "sellerBrand") {
            const std::string brand = Replaced(variation->BrandTag(), "Brand", "");
            label->SetText(brand.empty() ? "" : "by " + I18n::Translate(brand));
        } else if (name == "shippingPrice") {
            ShowText(cell, name,
                     isInStock && product->additional.isFreeShipping ? I18n::Translate("FREE Shipping") : "");
        } else if (name == "shippingTime") {
            ShowText(cell, name, isInStock ? product->additional.leadTimeStringShort() : "");
        }
    }
}

void FurnitureListItem::UpdateSizeImages(SceneObject& cell) const {
    ShowPicture(cell, "Brand", GetBrandTexture(*variation));
    ShowPicture(cell, "SizeIcon", SizeIcon(*variation->item));
}

void FurnitureListItem::UpdateLabels(Rectangle& cell) const {
    const AppSettingsInfo& switches = AppSettingsController::AppSettingsData();
    ShowLabel(cell, "InStock", "#InStock", switches.inStockLabel && variation->InStock());
    ShowLabel(cell, "IsNew", "#IsNew", switches.newLabel && variation->item->IsNew());
    ShowLabel(cell, "Is2D", "2D", std::ranges::count(tags, "Objects2D") > 0 || Contains(id, "1498"));
    ShowLabel(cell, "IsRecommended", "#IsRecommended", switches.recommendedLabel && isRecommended);
    ShowLabel(cell, "IsDraft", "#IsDraft", variation->item->IsDraft());
    ShowAssetStatus(cell);
}

// Runs both when a cell is loaded and when the assets change under a loaded cell, so the label is
// hidden before the new status is shown. Awaited thumbnails count as rendering only if the
// picture's path contains "temp".
void FurnitureListItem::ShowAssetStatus(Rectangle& cell) const {
    const AssetStatus status = FurnitureAssetHelper::GetAssetStatus(*variation->item);
    const bool isRendering = status == AssetStatus::ThumbnailsAwaited && Contains(variation->thumbnail, "temp");
    const char* text = status == AssetStatus::Empty             ? "#EmptyModelStatus"
                       : status == AssetStatus::BundleAwaited   ? "#BundleAwaitedStatus"
                       : status == AssetStatus::BundleError     ? "Error"
                       : status == AssetStatus::ThumbnailsError ? "#RenderingError"
                       : isRendering                            ? "In Rendering"
                                                                : "";
    ShowPart(cell.Owner(), "LoadingLabel", false);
    // The first character of an empty text is zero, which reads as false and so leaves the label
    // off.
    ShowLabel(cell, "LoadingLabel", text, *text);
}

// Called from the constructor and from each Load(); the check for an active subscription keeps it
// to one at a time.
void FurnitureListItem::FollowAssetChanges() {
    if (!AssetSettings::IsSupported() || assetChanges_.IsActive()) return;
    assetChanges_ =
        FurnitureAssetHelper::ItemChanged.Subscribe([this](const auto& changed) { AssetChanged(*changed); });
}

// Hears of changes to other items too, and ignores those without this tile's variation. The
// renewed variation is taken even without a cell, so that the next Load() starts from it.
void FurnitureListItem::AssetChanged(const FurnitureInfo& item) {
    const auto variations = item.GetVariations();
    const auto same = std::ranges::find_if(variations, [&](const auto& each) { return variation.Is(*each); });
    if (same == variations.end()) return;
    variation.Renew(*same);
    if (!ItemTemplate()) return;
    ShowAssetStatus(*ItemTemplate());
    // LoadContent() returns early while there is a texture, so the old one has to go first.
    SetTexture(nullptr);
    LoadContent();
}

void FurnitureListItem::SetSelected(bool selected) {
    ImageGalleryItem::SetSelected(selected);
    ShowSelected();
}

void FurnitureListItem::ShowSelected() const {
    if (ItemTemplate()) ShowPart(ItemTemplate()->Owner(), "outline", drawSettings.outlineSelected && IsSelected());
}

// ---- The picture ----

void FurnitureListItem::LoadContent() {
    ImageGalleryItem::LoadContent();
    const std::string& path = variation->thumbnail;
    if (GetTexture() || path.empty()) return;
    if (IsWebAddress(path)) {
        // Through the cache: a shop's poster takes its picture from there when it is placed.
        ImagesApi::DownloadAndCacheTexture(path, [tile = WeakRef(this)](const Ref<Texture>& texture) {
            // The download may finish after the tile is gone or has lost its cell, hence the weak
            // reference and the check for being loaded.
            if (tile && tile->IsLoaded()) tile->SetTexture(texture);
        });
        return;
    }
    if (const auto texture = ReadThumbnail(*variation)) return SetTexture(texture);
    // While the assets aren't ready a missing picture is expected, and ShowAssetStatus() has a
    // text for several of those states. Only a ready item without a picture is logged.
    if (FurnitureAssetHelper::GetAssetStatus(*variation->item) != AssetStatus::Ready) return;
    ErrorHelper::LogError("Unable to load thumbnail. UniqueId:" + variation->UniqueId() +
                          (variation->item->IsUserAsset() ? "(IsUserAsset)" : "") + ", path: '" + path + ".bytes'");
}

void FurnitureListItem::SetTexture(Ref<Texture> texture) {
    // Only variations that implement IProcessImage adjust their picture. A null texture skips this
    // and simply clears the tile.
    if (const auto* picture = texture ? dynamic_cast<const IProcessImage*>(variation.Get()) : nullptr)
        texture = picture->AdjustImage(*texture, kAdjustedHeight);
    ImageGalleryItem::SetTexture(std::move(texture));
}

void FurnitureListItem::UpdateImage() {
    if (!ItemTemplate()) return;
    const SceneObject& cell = ItemTemplate()->Owner();
    ShowPicture(cell, "image", ProductIn(GetTexture()));
    ShowPart(cell, "NoImage", !GetTexture());
}

}  // namespace app
