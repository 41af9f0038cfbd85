/*
 * Answers questions about cultures and countries from ICU's data: which there are, what they are
 * called in English, what they pay with and how they write numbers. A culture's name becomes an
 * ICU locale on the way, and ICU's answer comes back as UTF-8. The list of cultures and the money
 * formats are made once and kept for the whole run; the rest is asked anew on each call. An empty
 * text, or no value, stands for what can't be answered.
 */
#include "document/retail/CultureFacts.h"

#include <algorithm>
#include <map>

#include <unicode/dcfmtsym.h>
#include <unicode/locid.h>
#include <unicode/numberformatter.h>
#include <unicode/ucurr.h>

#include "document/core/CultureInfoHelper.h"
#include "document/core/Icu.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace document {

using namespace engine;

namespace {

// The system answers with the code itself where it knows no better.
std::string Unless(const std::string& code, const std::string& name) {
    // In any case, since ICU may write a code in another case than it was given in.
    return EqualIgnoringCase(name, code) ? "" : name;
}

}  // namespace

const std::vector<std::string>& CultureFacts::All() {
    static const auto* names = [] {
        auto* all = new std::vector<std::string>();
        for (auto* country = icu::Locale::getISOCountries(); *country; country++)
            std::ranges::copy(CultureInfoHelper::GetCountryLocales(*country), std::back_inserter(*all));
        // GetCultureInfoByCurrency takes the first culture for a currency, so this order decides
        // which one that is.
        std::ranges::sort(*all);
        return all;
    }();
    return *names;
}

// For a language that ICU doesn't know the code is an empty string, not a null pointer, and its
// first character is the zero that means false here.
bool CultureFacts::IsKnown(const std::string& culture) { return *ToLocale(culture).getISO3Language(); }

std::string CultureFacts::EnglishName(const std::string& culture) {
    const auto cultures = CultureInfoHelper::GetCountryLocales(CultureInfoHelper::GetCountryCode(culture));
    // ICU puts together a name for nearly anything, so only a culture that its own country lists
    // gets one.
    if (std::ranges::find(cultures, culture) == cultures.end()) return "";
    icu::UnicodeString name;
    return ToUtf8(icu::Locale(Replaced(culture, "-", "_").c_str()).getDisplayName(icu::Locale::getEnglish(), name));
}

std::string CultureFacts::EnglishLanguage(const std::string& languageCode) {
    icu::UnicodeString name;
    return Unless(languageCode,
                  ToUtf8(icu::Locale(languageCode.c_str()).getDisplayLanguage(icu::Locale::getEnglish(), name)));
}

std::string CultureFacts::EnglishCountry(const std::string& countryCode) {
    icu::UnicodeString name;
    return Unless(countryCode,
                  ToUtf8(icu::Locale("", countryCode.c_str()).getDisplayCountry(icu::Locale::getEnglish(), name)));
}

std::string CultureFacts::Currency(const std::string& culture) {
    UErrorCode status = U_ZERO_ERROR;
    // Three letters and the closing zero.
    char16_t code[4] = {};
    ucurr_forLocale(ToLocale(culture).getName(), code, 4, &status);
    return U_SUCCESS(status) ? FromUtf16(code) : "";
}

std::string CultureFacts::FormatMoney(const std::string& culture, float amount, int decimals,
                                      const std::string& currency) {
    using namespace icu::number;
    // Making one takes a hundred times as long as using it.
    static auto* formats = new std::map<std::string, LocalizedNumberFormatter>();
    UErrorCode status = U_ZERO_ERROR;
    // The key holds the currency as it was passed. For an empty one the culture's own is therefore
    // looked up only when the format is made.
    const auto [format, isNew] = formats->try_emplace(Concat(culture, decimals, currency));
    if (isNew)
        format->second = NumberFormatter::withLocale(ToLocale(culture))
                             .unit(icu::CurrencyUnit(currency.empty() ? Currency(culture) : currency, status))
                             .precision(Precision::fixedFraction(decimals))
                             .roundingMode(UNUM_ROUND_HALFUP);
    return ToUtf8(format->second.formatDouble(amount, status).toString(status));
}

std::optional<float> CultureFacts::ParseNumber(const std::string& culture, std::string_view text) {
    if (!IsKnown(culture)) return {};
    UErrorCode status = U_ZERO_ERROR;
    const icu::DecimalFormatSymbols symbols(ToLocale(culture), status);
    const std::string thousands = ToUtf8(symbols.getConstSymbol(icu::DecimalFormatSymbols::kGroupingSeparatorSymbol));
    const std::string point = ToUtf8(symbols.getConstSymbol(icu::DecimalFormatSymbols::kDecimalSeparatorSymbol));
    // Thousands go first: in "de-DE" their sign is the point, which means decimals to ParseFloat.
    // "1.234,5" becomes "1234,5" and then "1234.5".
    std::string digits = Replaced(text, thousands, "");
    // Where a blank sets off the thousands, a text may have the plain one, the no-break one or the
    // narrow one.
    if (IsBlank(thousands))
        for (const char* blank : {" ", "\u00A0", "\u202F"}) digits = Replaced(digits, blank, "");
    // A minus isn't among these either, so "-5" gives no number.
    if (digits.find_first_not_of("0123456789" + point) != std::string::npos) return {};
    return ParseFloat(Replaced(digits, point, "."));
}

}  // namespace document
