#pragma once

#include <cstdint>
#include <string>

namespace document {

// Dates as the interface shows them, in the user's culture. Moments are local ticks (see Clock).
class DateTimeHelper {
public:
    // "3 hours ago". With `checkMonth`, what is older than 90 days is a month and a day.
    static std::string GetRelativeDate(int64_t ticks, bool useYesterday = false, bool checkMonth = false);
    // "December 26"
    static std::string GetMonthString(int64_t ticks);
    // "December 26, 2026"
    static std::string ToLongDateWithoutWeekDayString(int64_t ticks);
    static int GetWeekOfYear(int64_t ticks);
};

}  // namespace document
