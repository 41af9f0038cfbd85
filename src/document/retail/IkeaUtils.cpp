/*
 * Recognizes the retailer's products by brand tag, article number and address, and lists the pages
 * where one may be found. GetArticleNumbers gathers the numbers of a variation; the formatted
 * number, the default address and the list of pages all build on its order. The cabinet half looks
 * sizes up in tables of whole centimetres and rescales furniture between the two lines. The user's
 * country and the shop hosts are read anew at each call.
 */
#include "document/retail/IkeaUtils.h"

#include <algorithm>
#include <span>

#include "document/core/I18n.h"
#include "document/model/Furniture.h"
#include "document/retail/IkeaNames.h"
#include "document/retail/ShopAddresses.h"

namespace document {

namespace {

struct CabinetSize {
    float metric, american;  // centimetres
};
// Each axis has its own rows, since the same number can convert differently: 60 becomes 61 as a
// width but 51 as a height. No value occurs twice in a column, so a size found in a row converts
// back to where it started.
constexpr CabinetSize kWidths[] = {{20, 30}, {40, 38}, {60, 61}, {80, 76}},
                      kHeights[] = {{40, 38}, {60, 51}, {80, 76}, {100, 101}, {200, 203}, {220, 228}},
                      kDepths[] = {{37, 38}, {60, 61}};

// A mirrored cabinet has a negative width, and keeps it.
Vec3 Converted(Vec3 size, float CabinetSize::*from, float CabinetSize::*to) {
    // Rounding to whole centimetres makes the exact comparison of floats work, as .6f * 100
    // needn't be exactly 60. A width of -0.8 is looked up as 80, found as 76 and returned as
    // -0.76.
    const auto convert = [&](float metres, std::span<const CabinetSize> rows) {
        const float whole = std::nearbyint(std::abs(metres) * 100);
        const auto row = std::ranges::find(rows, whole, from);
        return std::copysign((row == rows.end() ? whole : (*row).*to) * .01f, metres);
    };
    return {convert(size.x, kWidths), convert(size.y, kHeights), convert(size.z, kDepths)};
}

bool HasAmericanCabinets(std::string_view country) { return country == "US" || country == "CA"; }

}  // namespace

// ---- Its products ----

bool IkeaUtils::IsIkeaId(std::string_view id) {
    // A leading "S" fails this test, so such a number has to go through WithoutSetLetter first.
    return id.size() >= 7 && id.size() <= 11 && id.find_first_not_of("0123456789.") == std::string_view::npos;
}

bool IkeaUtils::IsIkeaId(const FurnitureVariationInfo& variation) {
    return !variation.IsRetailProduct() && IsIkeaFurniture(variation) && !GetArticleNumbers(variation).empty() &&
           (variation.url.empty() || IsIkeaUrl(variation.url));
}

bool IkeaUtils::IsIkeaFurniture(const FurnitureVariationInfo& variation) {
    const std::string brand = variation.BrandTag();
    // An item of another brand counts if its main id looks like an article number; id2 and id3
    // aren't asked.
    return brand == BrandTag || (brand == "BrandOther" && IsIkeaId(variation.id));
}

bool IkeaUtils::IsIkeaUrl(std::string_view url) {
    if (url.empty()) return false;
    // The slash keeps a longer host that merely begins with this one from matching.
    const auto isAt = [&](const std::string& host) { return !host.empty() && url.starts_with(host + "/"); };
    const ShopAddresses& shops = ShopAddresses::Current();
    return ContainsIgnoringCase(url, "ikea.") || isAt(shops.store) ||
           std::ranges::any_of(shops.national, [&](const auto& store) { return isAt(store.second); });
}

bool IkeaUtils::IsIkeaEntity(pugi::xml_node entityElement, std::string_view parentPath) {
    // Stricter than IsIkeaId by one character: a 7-character id doesn't mark a definition. The
    // search covers the nodes below the entity, not the entity itself.
    const auto isArticle = [](pugi::xml_node node) {
        const std::string_view id = node.attribute("Id").value();
        return id.size() >= 8 && IsIkeaId(id) && std::string_view(node.name()) == "Item";
    };
    return ContainsIgnoringCase(parentPath, ".ikea") || IsIkeaUrl(entityElement.attribute("Url").value()) ||
           entityElement.find_node(isArticle);
}

// ---- Article numbers ----

std::vector<std::string> IkeaUtils::GetArticleNumbers(const FurnitureVariationInfo& variation) {
    std::vector<std::string> numbers = Split(variation.id3, ",");
    // The order matters: id, id2, then the list in id3. Callers take front() as the main number.
    // Duplicates stay in.
    numbers.insert(numbers.begin(), {variation.id, variation.id2});
    std::erase_if(numbers, [](const std::string& id) { return !IsIkeaId(id); });
    return numbers;
}

std::string IkeaUtils::GetFormattedArticleNumber(const FurnitureVariationInfo& variation) {
    if (!IsIkeaId(variation)) return "";
    // Outside the US id2 wins if there is one. It may not be an article number, and then the first
    // real one is used; IsIkeaId(variation) has made sure that there is one.
    const std::string& id = variation.id2.empty() || I18n::CountryCode() == "US" ? variation.id : variation.id2;
    return GetFormattedArticleNumber(IsIkeaId(id) ? id : GetArticleNumbers(variation).front());
}

std::string IkeaUtils::GetFormattedArticleNumber(std::string_view id) {
    const std::string digits = Replaced(WithoutSetLetter(Trimmed(id)), ".", "");
    const std::u32string characters = ToCharacters(digits);
    std::vector<std::string> groups;
    // Cuts after every third character, and the last group may be shorter: "50211104" gives "502",
    // "111", "04".
    for (size_t i = 0; i < characters.size(); i += 3) groups.push_back(FromCharacters(characters.substr(i, 3)));
    return Join(groups, ".");
}

std::string IkeaUtils::WithoutSetLetter(std::string_view id) {
    // For an empty text or one of nothing but "s", find_first_not_of gives npos, and substr would
    // throw without the min.
    return std::string(id.substr(std::min(id.find_first_not_of("sS"), id.size())));
}

// ---- Pages ----

std::vector<std::string> IkeaUtils::GetUrls(const FurnitureVariationInfo& variation, const IkeaStore& store) {
    std::vector<std::string> urls;
    const auto add = [&](const std::string& url) {
        if (!url.empty() && std::ranges::count(urls, url) == 0) urls.push_back(url);
    };
    add(store.LocalizeUrl(variation.url));
    // Nothing here tells whether a number is that of a set, so each is tried plain and with the
    // "S".
    for (const std::string& number : GetArticleNumbers(variation))
        add(store.GetUrl(number)), add(store.GetUrl("S" + number));
    if (const auto usual = variation.item->DefaultVariation()) add(store.LocalizeUrl(usual->url));
    // Without a store every address would come out empty, so the keywords needn't be worked out.
    if (IsIkeaFurniture(variation) && !ShopAddresses::Current().store.empty())
        for (const std::string& keyword : IkeaNames::GetSearchKeywords(variation, store.languageCode))
            add(store.GetUrl("", keyword));
    return urls;
}

void IkeaUtils::SetProductUrlIfEmpty(FurnitureVariationInfo& variation) {
    // With no store set the default address is empty and would wipe the one that the variation
    // has.
    if (IsIkeaId(variation) && !ShopAddresses::Current().store.empty())
        variation.url = IkeaStore::GetDefaultUrl(GetArticleNumbers(variation).front());
}

// ---- Cabinets ----

bool IkeaUtils::UseMetodCabinets() { return !HasAmericanCabinets(I18n::CountryCode()); }

// The argument is in metres despite its name. Both directions read the same rows, only with the
// columns exchanged.
Vec3 IkeaUtils::ConvertCabinetSizeToMetric(Vec3 inchSize) {
    return Converted(inchSize, &CabinetSize::american, &CabinetSize::metric);
}

Vec3 IkeaUtils::ConvertCabinetSizeToInches(Vec3 meterSize) {
    return Converted(meterSize, &CabinetSize::metric, &CabinetSize::american);
}

void IkeaUtils::ConvertSizeToSektionOrMetod(Furniture& furniture,
                                            const std::optional<std::string>& backwardCultureName) {
    const FurnitureVariationInfo* variation = furniture.Info();
    const FurnitureInfo* item = variation ? variation->item.Get() : nullptr;
    if (!item || !(item->IsBaseCabinet() || item->IsWallCabinet()) || item->IsOldCabinet()) return;
    const bool isAmerican =
        !backwardCultureName || HasAmericanCabinets(CultureInfoHelper::GetCountryCode(*backwardCultureName));
    const Vec3 own{furniture.Width(), furniture.Height(), furniture.Depth()};
    // Converts only if the cabinet is of one line and the user of the other: American with Metod
    // in use, or the reverse. A zero in any dimension would make the division below fail.
    if (isAmerican != UseMetodCabinets() || own.x * own.y * own.z == 0) return;
    const Vec3 size = furniture.Scale() * own;
    // The tables know real sizes, so the scale is applied first and divided out again. An American
    // cabinet .61 wide at scale 1 becomes .60, a scale of about .984. A negative scale stays
    // negative.
    furniture.SetScale((isAmerican ? ConvertCabinetSizeToMetric(size) : ConvertCabinetSizeToInches(size)) / own);
}

}  // namespace document
