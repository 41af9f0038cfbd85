/*
 * Turns what is typed or picked in the editor into changes of one asset and its selected
 * variation, and answers what the sheet shows. A setter normalises its input, writes it to the
 * asset and calls NotifyChanged, which mends the selection before it raises Changed. Category and
 * behaviour options share the asset's tag list and are kept apart by Those. The furniture
 * controller, present only while a model is loaded, supplies measured sizes, textures and
 * materials. Declared sizes are in centimetres and the model's in metres, so they are converted
 * before they are compared.
 */
#include "app/asset_editor/dialog/AssetEditorDialogViewModel.h"

#include "app/asset_editor/categories/AssetCategoryPopup.h"
#include "app/asset_editor/commands/ReplaceAssetMaterial.h"
#include "app/asset_editor/import/AssetProcessor.h"
#include "app/asset_editor/import/IkeaImportApi.h"
#include "app/asset_editor/model/BuiltinAssetStorage.h"
#include "app/editor/furniture/FurnitureController.h"
#include "app/editor/materials/MaterialUtils.h"
#include "app/ui/popups/MessageBox.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/core/ColorUtils.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/ResourcesHelper.h"
#include "document/core/TextureUtils.h"
#include "document/retail/IkeaUtils.h"
#include "engine/base/Numbers.h"

namespace app {

namespace {

using ViewModel = AssetEditorDialogViewModel;

// By option.
constexpr const char* kOptionTags[] = {"TablePlaneFurniture", "TableTopFurniture", "AllowFlip", "Rounded"};

constexpr float kFlat = .006f;  // metres: the box around a mere sheet, such as a rug, isn't thicker

// Splits a tag list in two: with `options` true the option tags stay, with false the others do.
// Empty tags are dropped either way, so callers may pass pieces of a split text as they are.
ViewModel::Tags Those(ViewModel::Tags tags, bool options) {
    std::erase_if(
        tags, [&](const auto& tag) { return tag.empty() || FurnitureCategoriesStorage::IsOptionTag(tag) != options; });
    return tags;
}

}  // namespace

ViewModel::AssetEditorDialogViewModel(Ref<Asset> asset, const std::string& selectedVariationId)
    : asset_(std::move(asset)), selected_(asset_->FindVariation(selectedVariationId)) {
    // An unknown id selects the default variation. The methods below still allow for having none.
    if (!selected_) selected_ = asset_->DefaultVariation();
}

void ViewModel::Init() {
    // The processor learns of the edited asset before the first notification goes out.
    AssetProcessor::SetEditingAsset(asset_);
    if (selected_) NotifyChanged();
}

void ViewModel::NotifyChanged() {
    // A new model brings its own variations.
    if (std::ranges::count(asset_->variations, selected_) == 0) {
        // The new variations are other objects, so the former selection is looked up by id. Only
        // if that is gone too does the default one take over.
        const auto same = selected_ ? asset_->FindVariation(selected_->id) : nullptr;
        selected_ = same ? same : asset_->DefaultVariation();
    }
    // The asset is told first, so that subscribers of Changed find it up to date when they read
    // from it.
    asset_->OnPropertyChanged();
    Changed.Raise();
}

void ViewModel::SetSelectedVariation(const Ref<AssetVariation>& variation) {
    if (std::exchange(selected_, variation) != variation) NotifyChanged();
}

FurnitureController* ViewModel::GetFurnitureController() const {
    auto* controller = static_cast<FurnitureController*>(controller_.Get());
    // A disposed controller counts as none, so callers have only null to check.
    return controller && !controller->IsDisposed() ? controller : nullptr;
}

void ViewModel::SetFurnitureController(FurnitureController* controller) {
    controller_ = controller;  // first: the notification may bring the next one
    // The model's materials are taken over once in the life of this view model. The flag is set
    // before NotifyChanged, so that a controller brought by that notification doesn't start over.
    if (!controller || std::exchange(areMaterialsLoaded_, true)) return;
    asset_->SetVariationMaterials(*controller);
    NotifyChanged();
}

// ---- Texts ----

std::string ViewModel::DocumentTitle() const {
    if (!BuiltinAssetStorage::Supported()) return "";
    const std::string name = Path(asset_->id).filename();
    return HasTag(BuiltinAssetStorage::DraftAssetTag) ? name + " " + I18n::Translate("#IsDraft") : name;
}

void ViewModel::SetCaption(const std::string& caption) {
    const std::string value = UpperFirst(Trimmed(caption));
    // Text that is the same after trimming and capitalising ends here, without a notification.
    if (std::exchange(asset_->caption, value) == value) return;
    NotifyChanged();
    // A category is suggested only for a named asset that has none, so renaming doesn't disturb
    // one already chosen.
    if (!value.empty() && CategoryTags().empty()) SuggestCategory();
}

void ViewModel::SuggestCategory() {
    const auto filter = Make<AssetCategorySearchFilter>(Make<AssetCategoryList>());
    filter->Shown();
    // The filter is captured by plain reference because its own signal keeps this function; a
    // counted reference would make the filter hold on to itself.
    filter->CategorySelected.Subscribe(*this, [this, &search = *filter] { SetCategory(search.GetSearchResult()); });
    filter->DoSearch(asset_->caption, [filter, self = WeakRef(this)] {
        // The search ends later, when the editor may be closed or a dialog open. Then the filter
        // is disposed of here, since no popup takes it over.
        if (!self || self->isClosed_ || MessageBox::IsDialogShown()) return filter->Dispose();
        if (filter->Items().empty()) filter->DoSearch("");
        AssetCategoryPopup::Show(filter);
    });
}

std::string ViewModel::VariationTitle() const {
    return !selected_ || selected_->caption == asset_->caption ? "" : selected_->caption;
}

void ViewModel::SetVariationTitle(const std::string& title) {
    // A title equal to the asset's caption is stored as none, which matches what VariationTitle
    // returns for it.
    const std::string value = UpperFirst(title) == asset_->caption ? "" : UpperFirst(title);
    if (selected_ && std::exchange(selected_->caption, value) != value) NotifyChanged();
}

void ViewModel::SetBrand(const std::string& brand) {
    const std::string value = IkeaImportApi::TryFixBrandName(Trimmed(brand));
    if (std::exchange(asset_->brand, value) == value) return;
    // The id is corrected before the notification, so that subscribers see brand and id change
    // together.
    CorrectAssetId();
    NotifyChanged();
}

void ViewModel::SetCollection(const std::string& collection) {
    const std::string value = UpperFirst(collection), before = Collection();
    if (value == before) return;
    // Only variations that shared the former collection follow; one with a collection of its own
    // keeps it.
    for (const auto& variation : asset_->variations)
        if (variation->collection == before) variation->collection = value;
    NotifyChanged();
}

void ViewModel::SetProductUrl(const std::string& url) {
    if (!selected_ || std::exchange(selected_->url, url) == url) return;
    // The address is stored and announced before it is parsed, so it is kept whatever the parsing
    // finds in it.
    NotifyChanged();
    IkeaImportApi::TryParseProductUrl(*this);
}

std::optional<std::string> ViewModel::ArticleNumber() const {
    if (!SelectedInfo() || !IkeaUtils::IsIkeaFurniture(*SelectedInfo())) return {};
    std::vector<std::string> numbers;
    for (const std::string& number : selected_->ArticleNumbers())
        Unite(numbers, {IkeaUtils::GetFormattedArticleNumber(number)});
    return numbers.empty() ? std::nullopt : std::optional(Join(numbers, ", "));
}

void ViewModel::SetArticleNumber(const std::string& numbers) {
    // The comparison is with the formatted text the field shows, so leaving the field untouched
    // changes nothing.
    if (!selected_ || numbers == ArticleNumber()) return;
    std::vector<std::string> typed;
    // Numbers are separated by commas and stored without dots, so "123.456.78" becomes "12345678".
    // Blank pieces are skipped.
    for (const std::string& part : Split(numbers, ",", false))
        if (!IsBlank(part)) Unite(typed, {Replaced(IkeaUtils::GetFormattedArticleNumber(Trimmed(part)), ".", "")});
    // With no number left, the variation falls back to its own id. FreeNumbers then has the last
    // word on which numbers it gets.
    if (typed.empty()) typed = {selected_->id};
    selected_->SetArticleNumbers(GetAsset().FreeNumbers(*selected_, std::move(typed)));
    NotifyChanged();
    IkeaImportApi::TryFixProductUrl(*this);
}

void ViewModel::SetPriceText(const std::string& text) {
    // Around the number stands a currency, and between its digits whatever groups them.
    constexpr char kDigits[] = "0123456789";
    const char decimal = I18n::CurrentCultureInfo().DecimalSign()[0];
    const size_t first = text.find_first_of(kDigits), last = text.find_last_of(kDigits);
    // A minus counts only directly before the first digit. Without a digit the loop below is
    // skipped, the text can't be parsed and the price stays.
    std::string plain = text.substr(0, first).ends_with('-') ? "-" : "";
    // Only digits and the decimal sign of the current culture are kept. Where that sign is a
    // point, "$1,234.50" gives "1234.50"; where it is a comma, "1.234,50 €" gives the same.
    for (size_t i = first; i <= last && first != text.npos; i++)
        if (std::isdigit(uint8_t(text[i]))) plain += text[i];
        else if (text[i] == decimal) plain += '.';
    if (const auto price = ParseFloat(plain); price && selected_) {
        if (std::isfinite(*price) && *price >= 0) {
            if (!asset_->IsBuiltin()) selected_->prices.Remove("US");  // reckoned anew from this one
            selected_->SetPrice(PriceInfo{.price = *price, .currencyCode = CurrencyController::CurrencyCode()});
        } else {
            Log::Error("Incorrect input");
        }
    }
    // Raised even when the input was refused, so that the field returns to the stored price.
    NotifyChanged();
}

// ---- What it is ----

AssetCategory ViewModel::Category() {
    // The category is looked up once and kept until the tags or the category are set. No tags
    // means no category, and that answer isn't kept.
    if (category_) return *category_;
    const Tags tags = CategoryTags();
    if (tags.empty()) return {};
    // A category that fits the tags exactly is preferred; the looser search is tried only when
    // there is none.
    const auto exact = FurnitureCategoriesStorage::GetCategoryByTags(tags, true);
    category_ = {exact ? exact : FurnitureCategoriesStorage::GetCategoryByTags(tags, false), asset_->furnitureInfo};
    return *category_;
}

void ViewModel::SetCategory(const AssetCategory& category) {
    // Set before the tags, because SetCategoryTags notifies and readers would otherwise get the
    // former category. The id comes last, as it is derived from Category().
    category_ = category;
    SetCategoryTags(category.GroupTags());
    CorrectAssetId();
}

ViewModel::Tags ViewModel::CategoryTags() const { return Those(asset_->tags, false); }

void ViewModel::SetCategoryTags(const Tags& tags) {
    Tags all;
    // The category's tags are replaced and the asset's option tags carried over, so choosing
    // another category doesn't reset the options. Option tags among the new ones are ignored.
    Unite(all, Those(tags, false));
    Unite(all, Those(asset_->tags, true));
    asset_->tags = std::move(all);
    NotifyChanged();
}

std::string ViewModel::TagsString() const { return Join(CategoryTags(), ","); }

void ViewModel::SetTagsString(const std::string& text) {
    if (text == TagsString()) return;
    // The kept category belonged to the former tags and has to be found anew.
    category_.reset();
    // Spaces separate as well as commas: "chair, red" becomes "chair,,red". Any empty piece is
    // removed in SetCategoryTags.
    Tags tags = Split(Replaced(text, " ", ","), ",", false);
    for (std::string& tag : tags) tag = Trimmed(tag);
    SetCategoryTags(tags);
}

Ref<FurnitureInfo> ViewModel::CategoryItem() const { return ItemWithTags(CategoryTags()); }

// ---- How it behaves ----

bool ViewModel::IsSupported(Option option) const {
    // An option is offered only where the category doesn't already bring the property with it.
    // This is judged by an item made from the category's tags alone, so a set option doesn't make
    // itself unavailable.
    if (option == Option::TablePlaneFurniture) return !CategoryItem()->IsTablePlaneFurniture();
    if (option == Option::TableTopFurniture) return !CategoryItem()->IsTableTopFurniture();
    if (option == Option::Flippable) return !CategoryItem()->AllowFlip();
    // Rounding is for pieces that stand on the floor and are nearly square: 90 by 100 passes,
    // since 90 is more than 85, and 80 by 100 doesn't.
    const auto& item = asset_->furnitureInfo;
    return item && item->IsFloorFurniture() && !item->IsWallFurniture() &&
           std::min(item->width, item->depth) > .85f * std::max(item->width, item->depth);
}

bool ViewModel::Has(Option option) const {
    // An option not offered reads as true because the category has that property anyway. Rounding
    // is the exception: there, not offered means that the shape doesn't suit.
    return IsSupported(option) ? HasTag(kOptionTags[int(option)]) : option != Option::RoundedShape;
}

void ViewModel::Set(Option option, bool value) {
    if (value == HasTag(kOptionTags[int(option)])) return;
    SetTag(kOptionTags[int(option)], value);
    NotifyChanged();
}

bool ViewModel::HasTag(const std::string& tag) const { return std::ranges::count(asset_->tags, tag) > 0; }

void ViewModel::SetTag(const std::string& tag, bool enable) {
    if (enable) Unite(asset_->tags, {tag});
    else std::erase(asset_->tags, tag);
}

// ---- Variations ----

void ViewModel::RemoveSelectedVariation() {
    const auto& all = asset_->variations;
    // The last variation is kept, so that there is always one to select.
    if (all.size() < 2 || !selected_) return;
    // The place is noted before the removal. Afterwards the next variation has moved into it, or
    // the new last one is taken: removing the third of three selects the second.
    const auto place = size_t(std::ranges::find(all, selected_) - all.begin());
    if (!asset_->TryRemoveVariationById(selected_->id).first)
        return Log::Error("Unable to remove variation: " + selected_->id);
    selected_ = all[std::min(place, all.size() - 1)];
    NotifyChanged();
}

void ViewModel::SetVariationMaterial(const std::string& variationId, const FurnitureMaterialCategory& category,
                                     const Ref<MaterialData>& material) {
    const auto variation = asset_->FindVariation(variationId);
    if (!variation || !variation->info) return;
    const auto painted =
        FurnitureMaterialHelper::CreateCustomMaterialVariation(*variation->info, material, nullptr, &category);
    // The painted copy takes the id of the variation it stands for before it is handed to the
    // asset, and its colours are worked out from the new material.
    painted->id = variationId;
    painted->colors = DetermineColors(*painted);
    asset_->SetVariationMaterials(*painted);
    NotifyChanged();
}

std::vector<Ref<MaterialData>> ViewModel::RecommendedMaterials() const {
    if (!asset_->furnitureInfo) return {};
    return ReplaceAssetMaterial::GetRecommendedMaterials(*asset_->furnitureInfo, GetFurnitureController());
}

std::vector<std::string> ViewModel::DetermineColors(const FurnitureVariationInfo& info) const {
    const auto finish = info.HasColorVariations() ? info.GetColorMaterial() : nullptr;
    const FurnitureController* controller = GetFurnitureController();
    // A texture packed with the model can be read only through the loaded controller. If it can't
    // be had, the average comes from the material itself; without a colour the result is an empty
    // list.
    const auto own = finish && finish->HasTexture() && controller
                         ? ResourcesHelper::LoadFromModelAssets(*finish->texturePath, controller->Assets())
                         : nullptr;
    const std::optional<Color> color =
        own ? TextureUtils::GetTextureAverageColor(own) : MaterialUtils::GetAverageColor(finish);
    return color ? ColorUtils::DetermineFurnitureColors(*color) : std::vector<std::string>();
}

void ViewModel::CorrectAssetId() {
    // Only the built-in storage derives ids from the category; for any other the cast gives null
    // and the id stays.
    auto* storage = dynamic_cast<BuiltinAssetStorage*>(&asset_->Storage());
    if (!storage) return;
    const std::string before = asset_->id;
    storage->CorrectAssetId(Category().item.Get());
    if (asset_->id != before) NotifyChanged();
}

// ---- Sizes ----

ViewModel::SizeDelta ViewModel::GetXMLAndModelSizeDelta(const Asset& asset,
                                                        const DraggableFurnitureController* controller) {
    if (!controller) return {};
    // The declared size is brought to metres first.
    const Vec3 declared = asset.RotatedSize() * .01f, model = controller->GetInitialSize();
    SizeDelta delta{.relative = 1};
    for (int axis = 0; axis < 3; axis++) {
        if (model[axis] < kFlat) continue;  // no scale makes a sheet thicker
        const auto [smaller, larger] = std::minmax(declared[axis], model[axis]);
        // For a width declared as 80 cm and a model of 0.9 m, this axis gives 10 cm here and 1 -
        // 0.8 / 0.9, about 0.11, as its relative difference. The centimetres keep the largest gap
        // of the axes.
        delta.centimetres = std::max(delta.centimetres, (larger - smaller) * 100);
        if (larger > 0) delta.relative = std::min(delta.relative, 1 - smaller / larger);
    }
    return delta;
}

bool ViewModel::IsDimensionsValid(const Asset& asset, const DraggableFurnitureController* controller, float maxDelta) {
    // Without a model each side counts as 1 m, so a declared side of zero is invalid on any axis.
    // With one, zero is accepted where the model is flat.
    const Vec3 size = asset.RotatedSize(), model = controller ? controller->GetInitialSize() : Vec3(1);
    for (int axis = 0; axis < 3; axis++)
        if (size[axis] <= 0 && model[axis] >= kFlat) return false;
    if (GetXMLAndModelSizeDelta(asset, controller).relative <= maxDelta) return true;
    const FurnitureInfo* item = controller->Info();
    // Curtains and multiproduct variations may differ from the model beyond the limit.
    return item && (item->IsCurtains() || item->IsMultiproductVariation());
}

bool ViewModel::IsDimensionsValid() const { return IsDimensionsValid(*asset_, GetFurnitureController(), .25f); }

bool ViewModel::IsModelDimensionsAvailable() const {
    // A size can be valid and still be worth comparing: more than 1 cm apart is enough to show the
    // model's own.
    return asset_->GetStatus() > AssetStatus::BundleError &&
           (!IsDimensionsValid() || GetXMLAndModelSizeDelta(*asset_, GetFurnitureController()).centimetres > 1);
}

std::string ViewModel::TextOfSize(Vec3 metres) const {
    const bool isOnWall = asset_->furnitureInfo && asset_->furnitureInfo->IsWallFurniture();
    return FurnitureDimensions::GetTextDimensionsFurniture({"w", "h", "d"}, metres, isOnWall, true);
}

std::string ViewModel::GetDimensionsTitle() const {
    // Until there is furniture info, a translated word takes the place of the numbers.
    return asset_->furnitureInfo ? TextOfSize(asset_->RotatedSize() * .01f) : I18n::Translate("Dimensions");
}

std::string ViewModel::GetModelDimensionsTitle() const {
    const FurnitureController* controller = GetFurnitureController();
    return controller ? TextOfSize(controller->GetInitialSize()) : I18n::Translate("#ModelSize");
}

}  // namespace app
