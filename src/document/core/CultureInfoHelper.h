#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace document {

// A language as it is written in one country, by a name such as "en-US" or "zh-hant-TW". Dates are local ticks.
class CultureInfoHelper {
public:
    // An unknown name gives one of the same country, else the neutral culture.
    explicit CultureInfoHelper(std::string_view name);

    const std::string& Name() const { return name_; }
    std::string DecimalSign() const;
    // "December 26", and "December 26, 2026". Thai has the short date for both.
    std::string MonthAndDay(int64_t ticks) const;
    std::string LongDate(int64_t ticks) const;
    int WeekOfYear(int64_t ticks) const;

    // What the system is set to.
    static std::string SystemCultureName();
    // Completes a name without a country: "pt" becomes "pt-BR".
    static std::string FixCultureName(std::string_view name);
    // The language with its script, in lower case: "zh-hant".
    static std::string GetLanguageCode(std::string_view name);
    // Two letters in upper case, or nothing.
    static std::string GetCountryCode(std::string_view name);
    // The names of all cultures of a language or a country.
    static std::vector<std::string> GetLanguageLocales(std::string_view languageCode);
    static std::vector<std::string> GetCountryLocales(std::string_view countryCode);

private:
    std::string Formatted(int64_t ticks, bool withYear) const;

    std::string name_;
};

}  // namespace document
