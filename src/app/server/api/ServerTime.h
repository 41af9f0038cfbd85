#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace app {

// Moments as they travel to and from the backend. Here they are UTC ticks (see Clock).
class ServerTime {
public:
    // "03/07/2021 14:05:09": whole seconds, UTC, without a zone.
    static std::string Write(int64_t utc);
    // That form, or "2021-03-07T14:05:09.250Z" and its shorter ones. One without a zone is local time. None for what is
    // no date.
    static std::optional<int64_t> Read(const std::string& text);
    // What is left of it when it has been there and back.
    static int64_t Whole(int64_t ticks);
};

}  // namespace app
