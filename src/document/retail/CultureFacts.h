#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace document {

// What trade needs to know of cultures, each given by its name: "de-DE".
class CultureFacts {
public:
    // Those that name a country, in the system's order.
    static const std::vector<std::string>& All();
    // Its language is one that the system can write numbers for.
    static bool IsKnown(const std::string& culture);
    // "German (Germany)", "German", "Germany". Empty where the system has no word for it.
    static std::string EnglishName(const std::string& culture);
    static std::string EnglishLanguage(const std::string& languageCode);
    static std::string EnglishCountry(const std::string& countryCode);

    // The ISO code of what its country pays with.
    static std::string Currency(const std::string& culture);
    // Halves go away from zero. No currency: the culture's own.
    static std::string FormatMoney(const std::string& culture, float amount, int decimals, const std::string& currency);
    // Digits with the culture's signs for decimals and thousands; none for anything else.
    static std::optional<float> ParseNumber(const std::string& culture, std::string_view text);
};

}  // namespace document
