/*
 * Turns time into ticks and back, and draws the application's random numbers. The current time
 * comes from a handed-in function when there is one, else from the system. Local time takes its
 * offset from the C library, while calendar dates go through chrono's day count. GUIDs draw from
 * the same generator as Random, so a seed fixes them too.
 */
#include "engine/base/Clock.h"

#include <chrono>
#include <ctime>
#include <random>

namespace engine {

namespace {

std::function<int64_t()>& HandedIn() {
    static auto* now = new std::function<int64_t()>();
    return *now;
}

std::mt19937_64& Generator() {
    static auto* generator = new std::mt19937_64(std::random_device()());
    return *generator;
}

// Rounds down for a positive b, where plain division rounds towards zero: -1 by 10 gives -1, not
// 0.
int64_t FloorDivide(int64_t a, int64_t b) { return a / b - (a % b < 0); }

}  // namespace

int64_t Clock::UtcNow() {
    if (HandedIn()) return HandedIn()();
    using Ticks = std::chrono::duration<int64_t, std::ratio<1, kTicksPerSecond>>;
    const auto since1970 = std::chrono::system_clock::now().time_since_epoch();
    return kTicksAt1970 + std::chrono::duration_cast<Ticks>(since1970).count();
}

int64_t Clock::ToLocal(int64_t utc) {
    const time_t seconds = FloorDivide(utc - kTicksAt1970, kTicksPerSecond);
    tm parts{};
    localtime_r(&seconds, &parts);
    return utc + parts.tm_gmtoff * kTicksPerSecond;
}

int64_t Clock::ToUtc(int64_t local) {
    const DateParts parts = Split(local);
    tm time{};
    time.tm_year = parts.year - 1900, time.tm_mon = parts.month - 1, time.tm_mday = parts.day;
    time.tm_hour = parts.hour, time.tm_min = parts.minute, time.tm_sec = parts.second;
    // -1 lets mktime find out whether daylight saving holds then; it also fills in tm_gmtoff.
    time.tm_isdst = -1;
    mktime(&time);
    // Shifting `local` itself keeps the ticks below a second, which tm can't hold.
    return local - time.tm_gmtoff * kTicksPerSecond;
}

double Clock::Steady() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

DateParts Clock::Split(int64_t ticks) {
    using namespace std::chrono;
    const int64_t day = FloorDivide(ticks, kTicksPerDay), rest = ticks - day * kTicksPerDay;
    const year_month_day date{sys_days(days(day - kTicksAt1970 / kTicksPerDay))};
    const int seconds = int(rest / kTicksPerSecond);
    return {int(date.year()),  int(unsigned(date.month())), int(unsigned(date.day())),  seconds / 3600,
            seconds / 60 % 60, seconds % 60,                int(rest % kTicksPerSecond)};
}

int64_t Clock::Join(const DateParts& parts) {
    using namespace std::chrono;
    const sys_days date = year(parts.year) / month(unsigned(parts.month)) / day(unsigned(parts.day));
    const int64_t days = date.time_since_epoch().count() + kTicksAt1970 / kTicksPerDay;
    return days * kTicksPerDay + (parts.hour * 3600 + parts.minute * 60 + parts.second) * kTicksPerSecond + parts.ticks;
}

void Clock::SetUtcNow(std::function<int64_t()> now) { HandedIn() = std::move(now); }

std::string NewGuid() {
    std::string guid;
    for (const char c : std::string("xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx")) {
        const int digit = Random::Next(16);
        guid += c == 'x' ? "0123456789abcdef"[digit] : c == 'y' ? "89ab"[digit & 3] : c;
    }
    return guid;
}

void Random::SetSeed(uint64_t seed) { Generator().seed(seed); }

int Random::Next(int count) {
    if (count < 2) return 0;
    // Scales 32 random bits to the range without a modulo: for count 6, 0x80000000 gives 3.
    return int((Generator()() >> 32) * uint64_t(count) >> 32);
}

// 24 bits fit a float exactly, so the largest result stays below 1 instead of rounding up to it.
float Random::NextFloat() { return float(Generator()() >> 40) / float(1 << 24); }

}  // namespace engine
