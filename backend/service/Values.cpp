/*
 * Random digits, a check of names, and conversions between text, JSON members and whole seconds,
 * with no state kept between calls. A failure of the random source throws, while a time that can't
 * be read gives an empty optional. TimeText writes the form that ReadTime tries second, so a time
 * written here can be read back.
 */
#include "service/Values.h"

#include <openssl/rand.h>

#include <ctime>

namespace backend {

namespace {

constexpr char kTimeForm[] = "%Y-%m-%dT%H:%M:%SZ";

std::string RandomDigits(int count) {
    std::string digits(size_t(count), 0);
    if (RAND_bytes(reinterpret_cast<unsigned char*>(digits.data()), count) != 1) throw std::runtime_error("No chance");
    // The low four bits of a random byte pick the digit: 0xA7 & 15 is 7. So 24 digits hold 96
    // random bits.
    for (char& each : digits) each = "0123456789abcdef"[each & 15];
    return digits;
}

}  // namespace

std::string NewId() { return RandomDigits(24); }
std::string NewSecret() { return RandomDigits(48); }

bool IsPlainName(std::string_view name) {
    // Unsigned, since std::isalnum is undefined for negative values.
    const auto isPlain = [](unsigned char each) {
        return std::isalnum(each) || each == '-' || each == '_' || each == '.';
    };
    return !name.empty() && name.size() <= 200 && name.front() != '.' && !engine::Contains(name, "..") &&
           std::ranges::all_of(name, isPlain);
}

int64_t Now() { return (engine::Clock::UtcNow() - engine::Clock::kTicksAt1970) / engine::Clock::kTicksPerSecond; }

std::string TimeText(int64_t time) {
    const time_t seconds = time;
    std::tm parts{};
    char text[40];
    return {text, std::strftime(text, sizeof text, kTimeForm, gmtime_r(&seconds, &parts))};
}

std::optional<int64_t> ReadTime(const std::string& text) {
    for (const char* form : {"%m/%d/%Y %H:%M:%S", kTimeForm}) {
        std::tm parts{};
        const char* end = strptime(text.c_str(), form, &parts);
        // strptime stops at the first character that doesn't fit, so anything left over refuses
        // the form. timegm takes the parts as UTC, whatever the local zone.
        if (end && !*end) return timegm(&parts);
    }
    return {};
}

std::string TextOf(const Json& object, const char* key) {
    const auto found = object.find(key);
    return found != object.end() && found->is_string() ? found->get<std::string>() : "";
}

int64_t NumberOf(const Json& object, const char* key) {
    const auto found = object.find(key);
    return found != object.end() && found->is_number_integer() ? found->get<int64_t>() : 0;
}

}  // namespace backend
