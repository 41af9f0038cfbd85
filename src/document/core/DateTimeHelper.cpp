/*
 * Words dates for the interface. GetRelativeDate picks a unit by the distance from now, and Count
 * turns number and unit into a translation key. Written dates come from Culture, which joins the
 * language of the texts with the person's country.
 */
#include "document/core/DateTimeHelper.h"

#include <cstdlib>
#include <memory>

#include <unicode/plurrule.h>

#include "document/core/I18n.h"
#include "document/core/Icu.h"
#include "engine/base/Clock.h"
#include "engine/base/Numbers.h"

namespace document {

using namespace engine;

namespace {

// Which of a text's forms belongs to a number: Russian has 1 for 21, 2 for 22 and 5 for 25.
int PluralForm(int64_t count) {
    UErrorCode status = U_ZERO_ERROR;
    const std::unique_ptr<icu::PluralRules> rules(
        icu::PluralRules::forLocale(ToLocale(I18n::LanguageCodeUI()), status));
    // If ICU has no rules, "other" leads to form 5.
    const std::string name = U_SUCCESS(status) ? ToUtf8(rules->select(int32_t(count))) : "other";
    return name == "one" ? 1 : name == "few" || name == "two" ? 2 : 5;
}

// Below two, the key has no form: "#HourAgo".
std::string Count(int64_t count, const std::string& unit) {
    // For 22 hours in Russian the key is "#2HourAgo" with "22" filled in. The unit is part of the
    // key, so its spelling must match the translations.
    if (count < 2) return I18n::Translate(Concat("#", unit, "Ago"));
    return I18n::Translate(Concat("#", PluralForm(count), unit, "Ago"), {ToText(count)});
}

// The person's own, in the language of the other texts.
CultureInfoHelper Culture() {
    // Texts in German for someone in the United States give "de-US"; without a country,
    // FixCultureName supplies one.
    if (I18n::LanguageCodeUI() == I18n::LanguageCode()) return I18n::CurrentCultureInfo();
    const std::string country = I18n::CountryCode();
    return CultureInfoHelper(
        CultureInfoHelper::FixCultureName(I18n::LanguageCodeUI() + (country.empty() ? "" : "-" + country)));
}

}  // namespace

std::string DateTimeHelper::GetRelativeDate(int64_t ticks, bool useYesterday, bool checkMonth) {
    // `length` chooses the unit. It is elapsed time, not calendar days, so "yesterday" means 24 to
    // 48 hours ago.
    const int64_t seconds = (Clock::LocalNow() - ticks) / Clock::kTicksPerSecond, length = std::llabs(seconds);
    const int64_t minutes = seconds / 60, hours = minutes / 60, days = hours / 24;
    if (length < 60) return Count(seconds, "Second");
    if (length < 45 * 60) return Count(minutes, "Minut");
    if (length < 90 * 60) return Count(1, "Hour");
    if (length < 86400) return Count(hours, "Hour");
    if (length < 2 * 86400) return useYesterday ? I18n::Translate("#Yesterday") : Count(1, "Day");
    if (length < 30 * 86400) return Count(days, "Day");
    // Months count as 30 days: 75 days make 2. From 360 to 364 days the year below comes out as 0,
    // which Count words like one.
    if (length < (checkMonth ? 90 : 360) * 86400) return Count(days / 30, "Month");
    return checkMonth ? GetMonthString(ticks) : Count(days / 365, "Year");
}

std::string DateTimeHelper::GetMonthString(int64_t ticks) { return I18n::Drawn(Culture().MonthAndDay(ticks)); }

std::string DateTimeHelper::ToLongDateWithoutWeekDayString(int64_t ticks) {
    return I18n::Drawn(Culture().LongDate(ticks));
}

// Follows the person's own culture, whatever language the texts have.
int DateTimeHelper::GetWeekOfYear(int64_t ticks) { return I18n::CurrentCultureInfo().WeekOfYear(ticks); }

}  // namespace document
