/*
 * Turns numbers into text and back through std::to_chars and std::from_chars, which ignore the
 * locale. ToText and ToGeneralText first write a scientific text and hand it to General, which
 * rearranges its digits into plain or exponent form; ToFixedText keeps what to_chars wrote, apart
 * from the sign of a zero. Parsing goes through one template for all number types, which accepts a
 * text only when it is used up in full.
 */
#include "engine/base/Numbers.h"

#include <charconv>
#include <cmath>

namespace engine {

namespace {

// From the digits and exponent of a scientific text to the general form.
std::string General(std::string_view scientific, int mostDigits) {
    std::string sign;
    if (scientific.front() == '-') sign = "-", scientific.remove_prefix(1);
    const size_t e = scientific.find('e');
    int exponent = 0;
    // from_chars takes a minus but no plus, so the plus of "e+08" is skipped and the minus of
    // "e-05" stays.
    const std::string_view exponentText = scientific.substr(e + (scientific[e + 1] == '+' ? 2 : 1));
    std::from_chars(exponentText.data(), exponentText.data() + exponentText.size(), exponent);
    std::string digits;
    for (const char c : scientific.substr(0, e))
        if (c != '.') digits += c;
    while (digits.size() > 1 && digits.back() == '0') digits.pop_back();

    // With mostDigits 6, 1.5e+08 has exponent 8 and becomes "1.5E+08"; with 9 it stays plain,
    // "150000000". The exponent gets at least two digits.
    if (exponent < -4 || exponent >= mostDigits) {
        if (digits.size() > 1) digits.insert(1, ".");
        const std::string power = std::to_string(std::abs(exponent));
        return sign + digits + (exponent < 0 ? "E-" : "E+") + (power.size() < 2 ? "0" : "") + power;
    }
    // 0.00025 arrives as digits "25" and exponent -4: three zeros follow the point.
    if (exponent < 0) return sign + "0." + std::string(size_t(-exponent - 1), '0') + digits;
    // 1500 arrives as "15" and exponent 3, so two zeros fill it up to four digits.
    if (digits.size() <= size_t(exponent) + 1) return sign + digits + std::string(size_t(exponent) + 1 - digits.size(), '0');
    return sign + digits.insert(size_t(exponent) + 1, ".");
}

std::string NotFinite(double value) { return std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity"; }

template <class Number>
std::string Shortest(Number value, int mostDigits) {
    if (!std::isfinite(value)) return NotFinite(value);
    // Negative zero compares equal too and loses its sign here.
    if (value == 0) return "0";
    char buffer[64];
    const auto end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::scientific).ptr;
    return General({buffer, size_t(end - buffer)}, mostDigits);
}

template <class Number>
std::optional<Number> Parse(std::string_view text) {
    const auto isBlank = [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); };
    while (!text.empty() && isBlank(text.front())) text.remove_prefix(1);
    while (!text.empty() && isBlank(text.back())) text.remove_suffix(1);
    // from_chars rejects a leading plus. In "+-5" it is left in place, so that the text fails
    // instead of reading as -5.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    Number value{};
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    // A number out of range sets ec; "1.5" read as an int stops at the point. Both give none.
    if (result.ec != std::errc() || result.ptr != text.data() + text.size()) return {};
    return value;
}

}  // namespace

std::string ToText(float value) { return Shortest(value, 9); }
std::string ToText(double value) { return Shortest(value, 17); }

std::string ToGeneralText(double value, int digits) {
    if (!std::isfinite(value)) return NotFinite(value);
    if (value == 0) return "0";
    char buffer[64];
    // The precision counts only places after the point, hence one less. Rounding comes before the
    // choice of form: 999.9 at 3 digits is "1.00e+03" and ends as "1E+03".
    const auto end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::scientific, digits - 1).ptr;
    return General({buffer, size_t(end - buffer)}, digits);
}

std::string ToFixedText(double value, int decimals) {
    if (!std::isfinite(value)) return NotFinite(value);
    char buffer[400];
    const auto end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::fixed, decimals).ptr;
    std::string text(buffer, end);
    // -0.004 at two places would read "-0.00"; with no digit but zeros the minus goes.
    if (text.starts_with('-') && text.find_first_of("123456789") == std::string::npos) text.erase(0, 1);
    return text;
}

std::optional<float> ParseFloat(std::string_view text) { return Parse<float>(text); }
std::optional<double> ParseDouble(std::string_view text) { return Parse<double>(text); }
std::optional<int> ParseInt(std::string_view text) { return Parse<int>(text); }
std::optional<int64_t> ParseInt64(std::string_view text) { return Parse<int64_t>(text); }

}  // namespace engine
