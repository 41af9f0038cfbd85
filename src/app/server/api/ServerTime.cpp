/*
 * Turns moments into the backend's text and back, by way of calendar parts. Reading goes in steps:
 * one pattern takes the text apart, ranges and calendar are checked, and then the zone decides how
 * the ticks become UTC.
 */
#include "app/server/api/ServerTime.h"

#include <cstdio>

#include "engine/base/Clock.h"
#include "engine/base/Numbers.h"
#include "engine/base/Regex.h"

namespace app {

using namespace engine;

std::string ServerTime::Write(int64_t utc) {
    const DateParts at = Clock::Split(utc);
    char text[80];
    std::snprintf(text, sizeof text, "%02d/%02d/%04d %02d:%02d:%02d", at.month, at.day, at.year, at.hour, at.minute,
                  at.second);
    return text;
}

std::optional<int64_t> ServerTime::Read(const std::string& text) {
    static const auto* form =
        new Regex(R"(\A\s*(?:([0-9]{4})-([0-9]{1,2})-([0-9]{1,2})|([0-9]{1,2})/([0-9]{1,2})/([0-9]{4})))"
                  R"((?:[T ]([0-9]{1,2}):([0-9]{2})(?::([0-9]{2})(?:\.([0-9]{1,7})[0-9]*)?)?)?)"
                  R"(\s*(Z|GMT|([+-][0-9]{2}):?([0-9]{2}))?\s*\z)");
    const auto match = form->Find(text);
    if (!match) return {};
    const auto number = [&](int group) { return ParseInt(match->Group(group)).value_or(0); };
    // Group 1 is filled by the year-first form alone. The other form puts the month first, so
    // 3/7/2021 is 7 March.
    DateParts at = match->Group(1).empty() ? DateParts{number(6), number(4), number(5)}
                                           : DateParts{number(1), number(2), number(3)};
    at.hour = number(7), at.minute = number(8), at.second = number(9);
    // Padding brings the fraction to seven digits: ".25" becomes 2500000.
    at.ticks = ParseInt((match->Group(10) + "0000000").substr(0, 7)).value_or(0);
    if (at.year < 1 || at.month < 1 || at.month > 12 || at.day < 1 || at.hour > 23 || at.minute > 59 || at.second > 59)
        return {};
    const int64_t ticks = Clock::Join(at);
    // A day that its month lacks, such as 30 February, comes back from Join and Split as another
    // one.
    if (Clock::Split(ticks).day != at.day) return {};
    if (match->Group(11).empty()) return Clock::ToUtc(ticks);
    // The sign counts for the minutes too: "-03:30" is -180 - 30 = -210. Z and GMT leave both
    // groups empty, which gives 0.
    const int minutes = number(12) * 60 + (match->Group(12).starts_with('-') ? -number(13) : number(13));
    return ticks - minutes * 60 * Clock::kTicksPerSecond;
}

int64_t ServerTime::Whole(int64_t ticks) { return ticks - ticks % Clock::kTicksPerSecond; }

}  // namespace app
