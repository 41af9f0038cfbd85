#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Number texts that don't depend on the locale.
namespace engine {

// The shortest text that reads back as the same value: "2.5", "1E-05", "NaN".
std::string ToText(float value);
std::string ToText(double value);
template <std::integral T>
    requires(!std::same_as<T, bool>)
std::string ToText(T value) {
    return std::to_string(value);
}
// At most `digits` significant ones, no zeros at the end; an exponent below 0.0001 and above the digits: "1E-05", "1.5E+08".
std::string ToGeneralText(double value, int digits);
// Always `decimals` places; halves go to the even neighbour.
std::string ToFixedText(double value, int decimals);

// The whole text must be one number, with "." for the decimals. Blanks at the ends are allowed.
std::optional<float> ParseFloat(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);
std::optional<int> ParseInt(std::string_view text);
std::optional<int64_t> ParseInt64(std::string_view text);

// All parts in a row: texts as they stand, numbers by ToText.
template <class... Parts>
std::string Concat(const Parts&... parts) {
    std::string text;
    const auto add = [&](const auto& part) {
        if constexpr (std::is_same_v<std::decay_t<decltype(part)>, char>) text += part;
        else if constexpr (std::is_same_v<std::decay_t<decltype(part)>, bool>) text += part ? "true" : "false";
        else if constexpr (std::is_arithmetic_v<std::decay_t<decltype(part)>>) text += ToText(part);
        else text += part;
    };
    (add(parts), ...);
    return text;
}

}  // namespace engine
