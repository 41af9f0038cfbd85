/*
 * Completes and takes apart culture names, and formats dates and numbers by them with ICU's data.
 * The constructor settles on a usable name, which the other instance methods turn into an ICU
 * locale on each call. The static methods work on plain names and build on each other:
 * FixCultureName supplies a country, GetCountryCode reads it, and GetCountryLocales looks it up in
 * a list of names built once. SystemCultureName combines ICU's default locale with environment
 * variables.
 */
#include "document/core/CultureInfoHelper.h"

#include <algorithm>
#include <cstdlib>

#include <unicode/calendar.h>
#include <unicode/dcfmtsym.h>
#include <unicode/dtptngen.h>
#include <unicode/locid.h>
#include <unicode/smpdtfmt.h>

#include "document/core/AppAnalytics.h"
#include "document/core/Icu.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"

namespace document {

using namespace engine;

namespace {

// ICU counts milliseconds from 1970, so ticks are shifted to that start and divided by the ticks
// in a millisecond; anything finer is dropped.
UDate ToDate(int64_t ticks) { return UDate((ticks - Clock::kTicksAt1970) / (Clock::kTicksPerSecond / 1000)); }

// Those that name a country, without variants: "de-DE", "zh-Hans-CN".
const std::vector<std::string>& AllNames() {
    // Built on first use and deliberately never freed, so the reference stays valid until the
    // process ends. The test for two letters leaves out regions such as "001".
    static const auto* names = [] {
        auto* all = new std::vector<std::string>();
        int32_t count = 0;
        const icu::Locale* locales = icu::Locale::getAvailableLocales(count);
        for (const icu::Locale& locale : std::vector(locales, locales + count))
            if (std::string_view(locale.getCountry()).size() == 2 && !*locale.getVariant())
                all->push_back(Replaced(locale.getName(), "_", "-"));
        return all;
    }();
    return *names;
}

// ICU has an empty three-letter code for a language it doesn't know. Only the part before the
// first dash is looked up.
bool IsKnownLanguage(std::string_view code) {
    return *icu::Locale(std::string(code.substr(0, code.find('-'))).c_str()).getISO3Language();
}

// Of measures and prices: many have their desktop in another language than that of where they live.
std::string CountryOfMeasures() {
    // LC_ALL outranks the category, which outranks LANG. The first one set decides for its
    // category, even if it names no country; then the next category is tried.
    for (const char* category : {"LC_MEASUREMENT", "LC_MONETARY"})
        for (const char* variable : {"LC_ALL", category, "LANG"}) {
            const std::string name = std::getenv(variable) ? std::getenv(variable) : "";
            if (name.empty()) continue;
            // Cuts off encoding and modifier: "de_DE.UTF-8" becomes "de-DE", from which the
            // country DE is read.
            const std::string tag = Replaced(name.substr(0, name.find_first_of(".@")), "_", "-");
            if (const std::string code = CultureInfoHelper::GetCountryCode(tag); !code.empty()) return code;
            break;  // it is set, but names no country: "C"
        }
    return "";
}

}  // namespace

// A known language keeps the name as given, even with an unusual country. Otherwise the first
// culture of the country replaces it. An empty name becomes neutral without an event, because
// FixCultureName finds it a country.
CultureInfoHelper::CultureInfoHelper(std::string_view name) : name_(name) {
    if (IsKnownLanguage(GetLanguageCode(name))) return;
    const auto ofCountry = GetCountryLocales(GetCountryCode(FixCultureName(name)));
    name_ = ofCountry.empty() || name.empty() ? "und" : ofCountry.front();
    if (ofCountry.empty()) AppAnalytics::LogEvent("", "InvalidLocale", std::string(name));
}

std::string CultureInfoHelper::DecimalSign() const {
    UErrorCode status = U_ZERO_ERROR;
    return ToUtf8(icu::DecimalFormatSymbols(ToLocale(name_), status)
                      .getConstSymbol(icu::DecimalFormatSymbols::kDecimalSeparatorSymbol));
}

std::string CultureInfoHelper::MonthAndDay(int64_t ticks) const { return Formatted(ticks, false); }
std::string CultureInfoHelper::LongDate(int64_t ticks) const { return Formatted(ticks, true); }

// The full date uses a ready-made style. Month and day have none, so ICU's pattern generator
// arranges the two in the language's own order. Empty when ICU can't supply a format.
std::string CultureInfoHelper::Formatted(int64_t ticks, bool withYear) const {
    const icu::Locale locale = ToLocale(name_);
    UErrorCode status = U_ZERO_ERROR;
    std::unique_ptr<icu::DateFormat> format;
    if (withYear || name_.starts_with("th")) {
        const auto style = name_.starts_with("th") ? icu::DateFormat::kShort : icu::DateFormat::kLong;
        format.reset(icu::DateFormat::createDateInstance(style, locale));
    } else {
        const std::unique_ptr<icu::DateTimePatternGenerator> patterns(
            icu::DateTimePatternGenerator::createInstance(locale, status));
        if (patterns)
            format = std::make_unique<icu::SimpleDateFormat>(patterns->getBestPattern("MMMMd", status), locale, status);
    }
    if (!format || U_FAILURE(status)) return "";
    // The ticks are local already. In ICU's default zone they would be shifted again: half past
    // midnight could fall on the day before.
    format->setTimeZone(*icu::TimeZone::getGMT());
    icu::UnicodeString text;
    return ToUtf8(format->format(ToDate(ticks), text));
}

// The culture decides on which day a week starts and how many days the first one needs. A January
// 1 that is a Friday lies in week 1 in the United States, but in Germany still in the old year's
// last week. 0 without a calendar.
int CultureInfoHelper::WeekOfYear(int64_t ticks) const {
    UErrorCode status = U_ZERO_ERROR;
    const std::unique_ptr<icu::Calendar> calendar(
        icu::Calendar::createInstance(*icu::TimeZone::getGMT(), ToLocale(name_), status));
    if (!calendar) return 0;
    calendar->setTime(ToDate(ticks), status);
    return calendar->get(UCAL_WEEK_OF_YEAR, status);
}

std::string CultureInfoHelper::SystemCultureName() {
    const icu::Locale& locale = icu::Locale::getDefault();
    // ICU reports the "C" locale as American English with this variant. That country was not
    // chosen by anyone, so it is left out below.
    const bool isNowhere = std::string_view(locale.getVariant()) == "POSIX";
    const std::string country = CountryOfMeasures();
    // The country says how Chinese is written, unless the measures are those of another one.
    icu::Locale written = locale;
    UErrorCode status = U_ZERO_ERROR;
    if (std::string_view(locale.getLanguage()) == "zh" && !country.empty()) written.addLikelySubtags(status);
    std::string name;
    // The country of the measures wins over the locale's: en_US with measures of de_DE gives
    // "en-DE", and zh_CN with those of Hong Kong gives "zh-Hans-HK".
    for (const std::string& part : {std::string(locale.getLanguage()), std::string(written.getScript()),
                                    country.empty() && !isNowhere ? std::string(locale.getCountry()) : country})
        if (!part.empty()) name += (name.empty() ? "" : "-") + part;
    return name;
}

std::string CultureInfoHelper::FixCultureName(std::string_view name) {
    if (name.empty()) return "en-US";
    // A name with a country comes back untouched, so the special cases below never change "ar-EG".
    if (!GetCountryCode(name).empty()) return std::string(name);
    const std::string code = ToLower(name), language = code.substr(0, code.find('-'));
    // Where the usual answer would be another country, or none.
    if (language == "ar") return "ar-SA";
    if (language == "no") return "nb-NO";
    // The whole code goes first because the script can decide the country: "zh-hant" leads to TW,
    // plain "zh" to CN. The bare language is the second try.
    for (const std::string& candidate : {code, language}) {
        UErrorCode status = U_ZERO_ERROR;
        icu::Locale locale = icu::Locale::forLanguageTag(candidate, status);
        locale.addLikelySubtags(status);
        if (std::string_view(locale.getCountry()).size() == 2) return candidate + "-" + locale.getCountry();
    }
    return "en-US";
}

// "zh-Hant-TW" becomes "zh-hant" and "de-DE-1996" becomes "de", while "zh-Hant" keeps both parts.
std::string CultureInfoHelper::GetLanguageCode(std::string_view name) {
    auto parts = Split(ToLower(name), "-");
    // The last part is the country when it is short; the last two are when a variant follows it.
    if (parts.size() > 1 && parts.back().size() <= 2) parts.pop_back();
    else if (parts.size() > 2) parts.resize(parts.size() - 2);
    return Join(parts, "-");
}

// Searches from the end for a dash followed by two letters, so "de-DE-1996" gives DE. The leading
// language is never taken for a country.
std::string CultureInfoHelper::GetCountryCode(std::string_view name) {
    for (size_t dash; (dash = name.rfind('-')) != name.npos; name = name.substr(0, dash))
        if (name.size() - dash == 3) return ToUpper(name.substr(dash + 1));
    return "";
}

std::vector<std::string> CultureInfoHelper::GetLanguageLocales(std::string_view languageCode) {
    // The dash keeps "fi" from matching "fil-PH". Outside Chinese the script is ignored: "sr-latn"
    // lists the Cyrillic cultures too.
    const std::string code = ToLower(languageCode), prefix = code.substr(0, code.find('-')) + "-";
    if (code == "zh-hans") return {"zh-hans-CN", "zh-hans-SG"};
    if (code == "zh-hant") return {"zh-hant-TW", "zh-hant-HK", "zh-hant-MO"};
    std::vector<std::string> names;
    std::ranges::copy_if(AllNames(), std::back_inserter(names), [&](auto& name) { return name.starts_with(prefix); });
    return names;
}

// The comparison minds case, so the code must be in upper case, as GetCountryCode returns it.
std::vector<std::string> CultureInfoHelper::GetCountryLocales(std::string_view countryCode) {
    std::vector<std::string> names;
    if (countryCode.empty()) return names;
    const std::string suffix = "-" + std::string(countryCode);
    std::ranges::copy_if(AllNames(), std::back_inserter(names), [&](auto& name) { return name.ends_with(suffix); });
    return names;
}

}  // namespace document
