#include "document/core/DateTimeHelper.h"

#include <cstdlib>

#include "document/core/I18n.h"
#include "engine/base/Clock.h"
#include "engine/base/Numbers.h"

namespace document {

using namespace engine;

namespace {

// Keys have four forms, as many as Slavic languages need: "#HourAgo" for one, then one each for 21, 22 and 25 hours.
std::string Count(int64_t count, const std::string& unit) {
    if (count < 2) return I18n::Translate(Concat("#", unit, "Ago"));
    const int64_t last = count % 10;
    const int form = count >= 10 && count <= 20 ? 5 : last == 1 ? 1 : last >= 2 && last <= 4 ? 2 : 5;
    return I18n::Translate(Concat("#", form, unit, "Ago"), {ToText(count)});
}

}  // namespace

std::string DateTimeHelper::GetRelativeDate(int64_t ticks, bool useYesterday, bool checkMonth) {
    const int64_t seconds = (Clock::LocalNow() - ticks) / Clock::kTicksPerSecond, length = std::llabs(seconds);
    const int64_t minutes = seconds / 60, hours = minutes / 60, days = hours / 24;
    if (length < 60) return Count(seconds, "Second");
    if (length < 45 * 60) return Count(minutes, "Minut");
    if (length < 90 * 60) return Count(1, "Hour");
    if (length < 86400) return Count(hours, "Hour");
    if (length < 2 * 86400) return useYesterday ? I18n::Translate("#Yesterday") : Count(1, "Day");
    if (length < 30 * 86400) return Count(days, "Day");
    if (length < (checkMonth ? 90 : 360) * 86400) return Count(days / 30, "Month");
    return checkMonth ? GetMonthString(ticks) : Count(days / 365, "Year");
}

std::string DateTimeHelper::GetMonthString(int64_t ticks) {
    return I18n::Drawn(I18n::CurrentCultureInfo().MonthAndDay(ticks));
}

std::string DateTimeHelper::ToLongDateWithoutWeekDayString(int64_t ticks) {
    return I18n::Drawn(I18n::CurrentCultureInfo().LongDate(ticks));
}

int DateTimeHelper::GetWeekOfYear(int64_t ticks) { return I18n::CurrentCultureInfo().WeekOfYear(ticks); }

}  // namespace document
