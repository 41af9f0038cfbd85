/*
 * Writes what a store's product record says into the asset and one variation, then merges the
 * variations whose captions have become equal. Article numbers pass through one normal form
 * wherever they are compared or added. While the form is edited, the address and the numbers of
 * the selected variation are kept in step in both directions, and each direction acts on an
 * article only when the address names one that the variation lacks. The links to stores are built
 * after the nearest stores are known, so they reach the caller through a callback.
 */
#include "app/asset_editor/import/IkeaImportApi.h"

#include <algorithm>

#include "app/retail/ikea/IkeaProductPage.h"
#include "app/retail/ikea/IkeaStoreLocator.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/retail/IkeaUtils.h"

namespace app {

namespace {

using Texts = std::vector<std::string>;

// New texts go to the end and the order stays. That matters to the callers: TryFixProductUrl reads
// the first number, and GetIkeaUrls cuts the list of locales at its end.
void AddOnce(Texts& list, const Texts& added) {
    for (const std::string& text : added)
        if (std::ranges::count(list, text) == 0) list.push_back(text);
}

void AddNumbers(const Asset& asset, AssetVariation& variation, const Texts& numbers) {
    Texts all = variation.ArticleNumbers();
    AddOnce(all, numbers);
    variation.SetArticleNumbers(asset.FreeNumbers(variation, IkeaImportApi::Normalized(all)));
}

// "Metric" for an English store, "MetricDE" for a German one. A text without "cm" from the us, uk
// or ca is "Imperial" whatever the language, so both systems can stand side by side in the
// description.
std::string DimensionsKey(const std::string& text, const IkeaStore& store) {
    const std::string &country = store.countryCode, language = store.LanguageCodeTwoLetter();
    if (!Contains(text, "cm") && (country == "us" || country == "uk" || country == "ca")) return "Imperial";
    return "Metric" + (language == "en" ? "" : ToUpper(language));
}

// Of a product's address that names another article than the selected variation.
std::optional<IkeaProductPage::Address> OtherArticle(const IAssetForm& viewModel) {
    // Empty for an address of another site, for one that can't be parsed, and for an article that
    // the variation has already. Once address and numbers agree, both callers therefore leave them
    // alone.
    const auto variation = viewModel.SelectedVariation();
    const auto parsed =
        IkeaUtils::IsIkeaUrl(variation->url) ? IkeaProductPage::TryParseProductUrl(variation->url) : std::nullopt;
    if (!parsed || IkeaImportApi::HasNumber(*variation, parsed->articleNumber)) return {};
    return parsed;
}

void AddLocales(Texts& locales, const Texts& countries, const IkeaStoreLocator::Stores& preferred,
                bool isEnglishFirst) {
    Texts found;
    for (const std::string& country : countries)
        for (const std::string& locale : IkeaParserParams().languageCodes)
            if (locale.ends_with(ToUpper(country))) found.push_back(locale);
    // Preferred stores move to the front; within both groups the order of the countries stays,
    // since the partition is stable.
    std::ranges::stable_partition(
        found, [&](const auto& locale) { return std::ranges::count(preferred, locale, &IkeaStore::Locale) > 0; });
    // It runs last, so English outranks nearness: de-CH, en-CH, en-US with only de-CH preferred
    // becomes en-CH, en-US, de-CH.
    if (isEnglishFirst)
        std::ranges::stable_partition(found, [](const auto& locale) { return locale.starts_with("en-"); });
    AddOnce(locales, found);
}

}  // namespace

Texts IkeaImportApi::Normalized(const Texts& articleNumbers) {
    Texts numbers;
    // A text of nothing but "S", or an empty one, has no other character to find. The minimum then
    // cuts at the end and gives an empty text, where substr would throw.
    for (const std::string& number : articleNumbers)
        AddOnce(numbers, {number.substr(std::min(number.size(), number.find_first_not_of("sS")))});
    return numbers;
}

bool IkeaImportApi::HasNumber(const AssetVariation& variation, const std::string& articleNumber) {
    // One number in gives one out, if only an empty text, so element 0 exists.
    return std::ranges::count(Normalized(variation.ArticleNumbers()), Normalized({articleNumber})[0]) > 0;
}

void IkeaImportApi::CopyFromIkeaVariation(const Ref<AssetVariation>& target, IAssetForm& viewModel,
                                          const IkeaVariation& product, const IkeaStore& store) {
    Asset& asset = viewModel.GetAsset();
    const bool isEnglish = store.LanguageCodeTwoLetter() == "en";
    // An empty text from the store erases nothing, not even when the store is English.
    const auto name = [&](std::string& field, const std::string& text) {
        if (!text.empty() && (isEnglish || field.empty())) field = text;
    };
    AddOnce(target->onSale, {store.countryCode});
    if (target->url.empty()) target->url = product.url.empty() ? store.GetUrl(product.articleNumber) : product.url;
    if (!product.articleNumber.empty()) AddNumbers(asset, *target, {product.articleNumber});
    name(target->collection, ToCamelCase(product.collection));
    name(target->caption, UpperFirst(product.color));
    name(asset.caption, UpperFirst(product.name));
    if (!product.name.empty()) asset.SetProductTypeDescription(UpperFirst(product.name), store.LanguageCodeTwoLetter());
    if (isEnglish && !product.designer.empty()) asset.description.Set("Designer", product.designer);
    if (Contains(product.dimensions, "\n"))
        asset.description.Set(DimensionsKey(product.dimensions, store), product.dimensions);
    const Vec3 size = product.dimensionsNumeric;
    // A side that the store doesn't tell is 0 and keeps its old value. Others become whole
    // numbers; in the default rounding mode halves go to the even one, so 60.5 gives 60 and 61.5
    // gives 62.
    for (const auto& [field, value] :
         {std::pair(&asset.width, size.x), {&asset.height, size.y}, {&asset.depth, size.z}})
        if (value > 0) *field = std::nearbyint(value);
    if (product.priceNumeric != 0 && !product.currencyCode.empty())
        target->SetPrice(store.countryCode, product.priceNumeric);
    viewModel.NotifyChanged();

    // A copy, because merging takes variations out of the asset's own list. It keeps the asset's
    // order, so the first variation with this caption survives, which needn't be the target.
    // Without a caption nothing is merged: two unnamed variations needn't have the same colour.
    auto alike = asset.variations;
    std::erase_if(alike, [&](const auto& each) { return each->caption != target->caption; });
    if (!target->caption.empty()) MergeVariations(alike, viewModel);
}

void IkeaImportApi::MergeVariations(const std::vector<Ref<AssetVariation>>& variations, IAssetForm& viewModel) {
    if (variations.size() < 2) return;
    AssetVariation& first = *variations[0];
    for (const auto& other : std::span(variations).subspan(1)) {
        AddOnce(first.onSale, other->onSale);
        if (first.collection.empty()) first.collection = other->collection;
        // The other leaves the asset before its numbers are added to the first, because AddNumbers
        // asks the asset which numbers are free.
        viewModel.GetAsset().TryRemoveVariationById(other->id);
        AddNumbers(viewModel.GetAsset(), first, other->ArticleNumbers());
    }
    if (viewModel.SelectedVariation() == variations[0]) viewModel.NotifyChanged();
    else viewModel.SetSelectedVariation(variations[0]);
}

std::string IkeaImportApi::TryFixBrandName(const std::string& brand) {
    return ToLower(brand) == "ikea" || ToLower(brand) == "икеа" ? "Ikea" : brand;
}

void IkeaImportApi::TryParseProductUrl(IAssetForm& viewModel) {
    // The brand is set for an address of the retailer even if no article can be read from it.
    if (!IkeaUtils::IsIkeaUrl(viewModel.SelectedVariation()->url)) return;
    viewModel.SetBrand("Ikea");
    if (const auto other = OtherArticle(viewModel)) viewModel.SetArticleNumber(other->articleNumber);
}

// The new address stays in the store that the old one names; only the article changes.
void IkeaImportApi::TryFixProductUrl(IAssetForm& viewModel) {
    if (const auto other = OtherArticle(viewModel))
        viewModel.SetProductUrl(other->store.GetUrl(viewModel.SelectedVariation()->ArticleNumbers()[0]));
}

void IkeaImportApi::GetIkeaUrls(const Ref<Asset>& asset, const Ref<AssetVariation>& selected, int maxCount,
                                std::function<void(const Stores&)> callback) {
    if (!selected->info || !IkeaUtils::IsIkeaFurniture(*selected->info)) return callback({});
    IkeaStoreLocator::FindNearestStores([=](const IkeaStoreLocator::Stores& preferred) {
        Texts locales, countries;
        AddLocales(locales, selected->onSale, preferred, asset->IsBuiltin());
        for (const auto& variation : asset->variations) AddOnce(countries, variation->onSale);
        // One or two locales are topped up with the countries of all variations, as long as there
        // is room. With a maxCount of 5, two locales are topped up and three are not. The selected
        // variation's own stay in front.
        if (locales.size() <= 2 && std::ssize(locales) < maxCount)
            AddLocales(locales, countries, preferred, asset->IsBuiltin());
        locales.resize(std::min(locales.size(), size_t(maxCount)));
        Stores stores;
        for (const std::string& locale : locales) {
            const IkeaStore store(locale);
            IkeaStoreLocator::LocalizeTitle(store);
            // True only if the selected variation itself is sold there; a store that came in
            // through another variation gets false.
            stores.emplace_back(store, std::ranges::count(selected->onSale, store.countryCode,
                                                          [](const auto& each) { return ToLower(each); }) > 0);
        }
        callback(stores);
    });
}

}  // namespace app
