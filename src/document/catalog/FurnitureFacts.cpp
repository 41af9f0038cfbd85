/*
 * Gathers the texts and lists that describe a variation: its category, its series, its
 * description, the name of its finish and the parts of a cabinet. Each method works on its own and
 * keeps no state; what it needs comes from the item's tags and attributes, the storages and the
 * interface language. Missing data lead to a fallback or an empty result rather than an error.
 */
#include "document/catalog/FurnitureFacts.h"

#include <algorithm>

#include "document/catalog/EntityStorage.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/core/AppSettingsController.h"
#include "document/core/I18n.h"
#include "document/retail/IkeaUtils.h"

namespace document {

namespace {

// Makes a category on the fly that exists in no storage. Its single tag entry may hold several
// names joined by "|".
Ref<CategoryInfo> Series(std::string title, std::string tag) {
    auto series = Make<CategoryInfo>();
    series->title = std::move(title);
    series->sort = SortType::PriceHigh;
    series->filterName = "Colors4";
    series->SetTags({std::move(tag)});
    return series;
}

// Some entries of a description come once for each language: "Features", "FeaturesDE".
bool IsForInterfaceLanguage(const std::string& key) {
    // With the interface in "de", "FeaturesDE" leaves "DE" and is shown, while plain "Features"
    // leaves nothing and is hidden. In English the bare key alone counts.
    const std::string& language = I18n::LanguageCodeUI();
    for (const char* name : {"ProductType", "Features", "Materials"})
        if (Contains(key, name))
            return language == "en" ? key == name : EqualIgnoringCase(Replaced(key, name, ""), language);
    // Keys with none of these names aren't tied to a language.
    return true;
}

// Descriptions come with items that other people made, too.
std::string WithoutMarkup(const std::string& text) { return Replaced(text, "<", "‹"); }

}  // namespace

std::string FurnitureFacts::GetCategoryCaption(const FurnitureInfo& item) {
    const auto category = FurnitureCategoriesStorage::GetCategoryByTags(item.Tags());
    // A category without a title goes by its name.
    return !category ? "" : category->title.empty() ? category->name : category->title;
}

Ref<CategoryInfo> FurnitureFacts::GetSerieInfo(const FurnitureVariationInfo& variation) {
    // The default variation speaks for the item, so all its variations lead to the same series.
    const auto usual = variation.item->DefaultVariation();
    if (!usual) return nullptr;
    std::vector<std::string> titles, tags;
    for (const std::string& collection : usual->Collections()) {
        titles.push_back(I18n::Translate(collection));
        // The tag is the name without its spaces: "Two Words" gives "CollectionTwoWords".
        tags.push_back("Collection" + Replaced(collection, " ", ""));
    }
    if (!tags.empty()) {
        auto series = Series(Join(titles, " / "), Join(tags, "|"));
        // A collection that finds one item or none is no series; the brand gets its turn instead.
        if (FurnitureCatalog::GetFurniture(series->Tags(), false).size() > 1) return series;
    }
    const std::string brand = usual->BrandTag();
    if (brand.empty() || brand == "BrandOther" || brand == "BrandIkea") return nullptr;
    return Series(brand.substr(std::string_view("Brand").size()), brand);
}

std::string FurnitureFacts::GetDescription(const FurnitureInfo& item) {
    std::string description;
    for (const auto& [key, text] : item.description) {
        // Entries with measures are left out, as are those for other languages.
        if (key.starts_with("Metric") || key == "Imperial" || !IsForInterfaceLanguage(key)) continue;
        // The key is what followed "Description" in the attribute's name, so a plain "Description"
        // has an empty key and gets no heading. Texts are escaped before they are joined, which
        // leaves the tags added here as the only markup.
        if (!key.empty()) description += "<b>" + WithoutMarkup(I18n::Translate(key)) + "</b>\n\n";
        description += WithoutMarkup(text) + "\n\n";
    }
    return description;
}

// Tries the sources from the most specific to the least: the variation's caption, the texture's
// file name, the material's caption, the colour, and last the default. The order matters, as the
// first that applies wins.
std::string FurnitureFacts::GetColorCaption(const FurnitureVariationInfo& variation,
                                            const std::string& defaultCaption) {
    const auto finish = variation.GetColorMaterial();
    if (!finish) return "";
    const bool isOwnModel = variation.item->IsUserAsset();
    // A caption equal to the item's default names the item, not its finish, so it is passed over.
    if (!variation.caption.empty() && variation.caption != variation.item->DefaultCaption())
        return isOwnModel ? I18n::Drawn(variation.caption)
                          : I18n::TranslateCaseInsensitive(UpperFirst(variation.caption));
    // The pictures in an imported model are named by numbers.
    if (isOwnModel && Contains(TextOf(finish->texturePath), "/Model/"))
        return I18n::TranslateCaseInsensitive(defaultCaption);
    // The file name without folder and extension is split into words, and each gets a capital.
    if (finish->HasTexture()) {
        auto words = GetWords(Path(*finish->texturePath).stem().string());
        for (std::string& word : words) word = UpperFirst(word);
        return I18n::TranslateCaseInsensitive(Join(words, " "));
    }
    // The material's caption counts only together with a material name, and is returned without
    // translation.
    if (!TextOf(finish->caption).empty() && !TextOf(finish->materialName).empty()) return *finish->caption;
    const std::string color = finish->ColorCaption();
    return color.empty() ? I18n::TranslateCaseInsensitive(defaultCaption) : color;
}

bool FurnitureFacts::IsBrandHidden(const FurnitureVariationInfo& variation) {
    return AppSettingsController::AppSettingsData().hideBranding && IkeaUtils::IsIkeaFurniture(variation);
}

std::vector<FurnitureFacts::Part> FurnitureFacts::GetCabinetParts(const FurnitureVariationInfo& cabinet) {
    std::vector<Part> parts;
    for (const auto& variation : cabinet.moduleInfo->GetModuleLayout()) {
        if (!IkeaUtils::IsIkeaId(*variation) ||
            !EntityStorage::HasTagsMatch({"KitchenCabinetFacade|KitchenCabinetFrame|CabinetHandles"},
                                         variation->item->Tags()))
            continue;
        // Parts are matched by item id, so two fronts in different finishes make one entry with a
        // count of 2, shown by the first one found.
        const auto known = std::ranges::find_if(
            parts, [&](const Part& part) { return part.variation->item->id == variation->item->id; });
        if (known == parts.end()) parts.push_back({variation});
        else known->count++;
    }
    return parts;
}

}  // namespace document
