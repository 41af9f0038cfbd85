#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>

namespace engine {

// A date and time as it stands on the wall: years from 1, months and days from 1, ticks of 100 ns.
struct DateParts {
    int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0, ticks = 0;
};

// The wall clock, in ticks of 100 ns since 0001-01-01. Tests hand in their own.
class Clock {
public:
    static constexpr int64_t kTicksPerSecond = 10'000'000, kTicksPerDay = kTicksPerSecond * 86400;
    static constexpr int64_t kTicksAt1970 = 621'355'968'000'000'000;

    static int64_t UtcNow();
    static int64_t LocalNow() { return ToLocal(UtcNow()); }
    static int64_t ToLocal(int64_t utc);
    static int64_t ToUtc(int64_t local);
    // Seconds that only ever grow, for measuring. Frame::Now() is the time that animations follow.
    static double Steady();

    static DateParts Split(int64_t ticks);
    static int64_t Join(const DateParts& parts);

    // An empty function brings back the system's clock.
    static void SetUtcNow(std::function<int64_t()> now);
};

// 36 characters, lower case.
std::string NewGuid();

// The application's one source of chance. Tests give it a seed.
class Random {
public:
    static void SetSeed(uint64_t seed);
    // 0 to count - 1; 0 when count is below 2.
    static int Next(int count);
    // In [0, 1).
    static float NextFloat();
    template <class List>
    static void Shuffle(List& list) {
        for (int count = int(list.size()); count > 1; --count)
            std::swap(list[size_t(Next(count))], list[size_t(count - 1)]);
    }
};

}  // namespace engine
