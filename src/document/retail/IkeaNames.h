#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/retail/IkeaRecords.h"

namespace document {

// The words by which a product is looked for in a store, and the names of its colours.
class IkeaNames {
public:
    // From the catalog's texts in that language, the likeliest first.
    static std::vector<std::string> GetSearchKeywords(const FurnitureVariationInfo& variation,
                                                      const std::string& languageCode);

    // What the packaged index of old article numbers says of it. None where the package has no such index.
    static std::optional<IkeaVariation> SearchProductIn2012(const FurnitureVariationInfo& variation);
    // One description of that index: "NAME what it is 80x30 its colour".
    static std::optional<IkeaVariation> ParseIndexLine(const std::string& description);
    // Its abbreviations written out: "stor/shlf ut wh" is "storage/shelving unit white".
    static std::string FixShortenings(std::string_view line);

    // For display.
    static std::string GetVariationColorName(std::string_view colorName);
    // For comparing: in lower case, and the common ones in English.
    static std::string FixColorName(std::string_view colorName);
    static std::string CutCaseInsensitive(const std::string& text, const std::string& substring);
    static std::string ReplaceCaseInsensitive(const std::string& text, const std::string& what,
                                              const std::string& with);
};

}  // namespace document
