#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/retail/IkeaStore.h"

namespace document {

// Which of the catalog's items the retailer sells, under which numbers and at which addresses; and its two lines of
// kitchen cabinets.
class IkeaUtils {
public:
    static constexpr char BrandTag[] = "BrandIkea";

    // ---- Its products ----
    // An article number: 7 to 11 characters, digits and dots.
    static bool IsIkeaId(std::string_view id);
    // One of its products that has a number, and no other shop's page.
    static bool IsIkeaId(const FurnitureVariationInfo& variation);
    static bool IsIkeaFurniture(const FurnitureVariationInfo& variation);
    static bool IsIkeaUrl(std::string_view url);
    // Of a definition; `parentPath` is the key of its folder.
    static bool IsIkeaEntity(pugi::xml_node entityElement, std::string_view parentPath);

    // ---- Article numbers ----
    static std::vector<std::string> GetArticleNumbers(const FurnitureVariationInfo& variation);
    // The one that counts in the user's country; empty for what it doesn't sell.
    static std::string GetFormattedArticleNumber(const FurnitureVariationInfo& variation);
    // "502.111.04", also for "S50211104".
    static std::string GetFormattedArticleNumber(std::string_view id);
    // Without the "S" that stores put before the numbers of sets.
    static std::string WithoutSetLetter(std::string_view id);

    // ---- Pages ----
    // Where the product may be found in that store, the likeliest first.
    static std::vector<std::string> GetUrls(const FurnitureVariationInfo& variation, const IkeaStore& store);
    // The default address of its first number; also in place of another page of the retailer's.
    static void SetProductUrlIfEmpty(FurnitureVariationInfo& variation);

    // ---- Cabinets: 20, 40, 60, 80 cm wide, but in the US and Canada 30, 38, 61, 76. Sizes are metres ----
    static bool UseMetodCabinets();
    // A size that the other line lacks only comes to the whole centimetre.
    static Vec3 ConvertCabinetSizeToMetric(Vec3 inchSize);
    static Vec3 ConvertCabinetSizeToInches(Vec3 meterSize);
    // Scales a cabinet to the user's line. `backwardCultureName`: of the document that it comes from; none for one from
    // the catalog, which holds the American line.
    static void ConvertSizeToSektionOrMetod(Furniture& furniture,
                                            const std::optional<std::string>& backwardCultureName);

    // ---- Size texts ----
    // "80x40x200 cm", "6' 2''", "W 200 / D 80 / H 90" as width, height and depth in centimetres; zero for anything
    // else. A text with fewer than three values gets `defaultThickness`.
    static Vec3 ParseDimensions(std::string_view sizeString, float defaultThickness, bool isWallFurniture,
                                bool metersByDefault);
    // The pattern of one value. Use it only on a text that has passed ForSizePatterns.
    static const char SizeReTextToken[];
    // Short enough, and with few enough blanks in a row, to be matched at once.
    static std::string ForSizePatterns(std::string_view text);
};

}  // namespace document
