/*
 * Turns numbers, flags, dates and vectors into the texts of a stored document and back. A read of
 * a scalar starts in ReadText, which finds the raw text in an attribute or a child element, and
 * goes on to the parser for the wanted type. What can't be read comes back as none, so that the
 * caller can put its default there; only the parts of vectors and colours become 0 at once.
 */
#include "document/core/SerializationHelper.h"

#include <charconv>
#include <cmath>

#include "engine/base/Clock.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace document {

namespace {

// Texts of other clients may carry group separators ("1,234.5"), a sign behind the number or parentheses for a
// negative.
template <class Number>
std::optional<Number> ParseLenient(std::string_view text) {
    Number number{};
    // The quick way for plain numbers. It has to use up the whole text: "12 " or "+5" fails here
    // and goes on to the slower steps below.
    if (const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
        read.ec == std::errc() && read.ptr == text.data() + text.size())
        return number;
    std::string plain = Replaced(Trimmed(text), "¤", "");
    bool isNegative = false;
    // "(5)" and "5-" both become -5, and "5+" becomes 5. A sign that stands alone is left in
    // place.
    if (plain.starts_with('(') && plain.ends_with(')')) {
        plain = plain.substr(1, plain.size() - 2);
        isNegative = true;
    } else if (plain.size() > 1 && (plain.back() == '-' || plain.back() == '+')) {
        isNegative = plain.back() == '-';
        plain.pop_back();
    }
    // Commas are dropped only when the last one stands behind the first character and before any
    // point or exponent: "1,234.5" becomes 1234.5, but "1.5,2" keeps its comma.
    const size_t decimals = plain.find_first_of(".eE");
    if (const size_t comma = plain.rfind(','); comma != std::string::npos && comma > 0 && comma < decimals)
        std::erase(plain, ',');
    std::optional<Number> parsed;
    if constexpr (std::is_same_v<Number, float>) parsed = ParseFloat(plain);
    else parsed = ParseDouble(plain);
    if (parsed && isNegative) parsed = -*parsed;
    return parsed;
}

std::string_view WithoutBlanks(std::string_view text) {
    constexpr std::string_view kBlanks = " \t\r\n";
    // For a text of blanks only, `begin` is the size and the count wraps round to a huge number;
    // substr cuts that down to an empty view.
    const size_t begin = std::min(text.size(), text.find_first_not_of(kBlanks));
    return text.substr(begin, text.find_last_not_of(kBlanks) + 1 - begin);
}

std::optional<std::string_view> ReadText(pugi::xml_node node, const char* name, pugi::xml_attribute& hint) {
    // The attribute wins over a child element of the same name. The view points into the
    // document's own memory, so it must not outlive the document or a change to that value.
    if (const auto attribute = node.attribute(name, hint)) return attribute.value();
    if (const auto child = node.child(name)) return WithoutBlanks(child.text().get());
    return {};
}

// Some clients wrote the decimal comma of their language.
template <class Number>
std::optional<Number> ReadNumber(std::optional<std::string_view> text) {
    if (!text) return {};
    // A comma is a decimal point here, so "2,5" reads as 2.5. ParseLenient by itself, as ReadPart
    // calls it, would take it for a group separator.
    return Contains(*text, ",") ? ParseLenient<Number>(Replaced(*text, ",", ".")) : ParseLenient<Number>(*text);
}

template <int N>
std::optional<glm::vec<N, float>> Centimetres(std::string_view text) {
    const auto parts = Split(text, ",");
    // Further parts are ignored, so "150,80,20" read as two parts gives (1.5, 0.8). One unreadable
    // part among the first N makes the whole vector none.
    if (parts.size() < N) return {};
    glm::vec<N, float> vector;
    for (int i = 0; i < N; ++i) {
        const auto part = ParseFloat(parts[size_t(i)]);
        if (!part) return {};
        vector[i] = *part / 100;
    }
    return vector;
}

}  // namespace

std::string SerializeFloat(float value) {
    // Below 2^31 the result of lrint fits even a long of 32 bits. Larger values, and NaN, which
    // fails any comparison, go on to the general form. 2.99998 is 0.00002 away from 3 and is
    // written as "3".
    if (std::abs(value) < 2147483648.f) {
        const auto whole = std::lrint(value);
        if (std::abs(float(whole) - value) < 0.00005f) return std::to_string(whole);
    }
    std::string text = ToGeneralText(value, 7);
    // Nine significant digits are enough to get any float back exactly.
    return ParseFloat(text) == value ? text : ToGeneralText(value, 9);
}

namespace codec {

void WriteParts(XmlWriter& writer, std::string_view name, std::initializer_list<Part> parts) {
    writer.Begin(name);
    for (const auto& part : parts) writer.Attribute(part.name, SerializeFloat(part.value));
    writer.End();
}

float ReadPart(pugi::xml_node node, const char* name) {
    // A missing attribute has an empty value, which ends as 0 like any other unreadable part.
    return ParseLenient<float>(node.attribute(name).value()).value_or(0);
}

template <>
std::optional<std::string> ReadScalar(pugi::xml_node node, const char* name, pugi::xml_attribute& hint) {
    const auto text = ReadText(node, name, hint);
    return text ? std::optional<std::string>(*text) : std::nullopt;
}

template <>
std::optional<float> ReadScalar(pugi::xml_node node, const char* name, pugi::xml_attribute& hint) {
    return ReadNumber<float>(ReadText(node, name, hint));
}

template <>
std::optional<double> ReadScalar(pugi::xml_node node, const char* name, pugi::xml_attribute& hint) {
    return ReadNumber<double>(ReadText(node, name, hint));
}

template <>
std::optional<int> ReadScalar(pugi::xml_node node, const char* name, pugi::xml_attribute& hint) {
    return ParseInt(ReadText(node, name, hint).value_or(""));
}

template <>
std::optional<int64_t> ReadScalar(pugi::xml_node node, const char* name, pugi::xml_attribute& hint) {
    return ParseInt64(ReadText(node, name, hint).value_or(""));
}

template <>
std::optional<bool> ReadScalar(pugi::xml_node node, const char* name, pugi::xml_attribute& hint) {
    const auto text = ReadText(node, name, hint);
    if (!text) return {};
    // The exact spelling that SerializeProperty writes is compared first; other cases and
    // surrounding blanks cost a second look. Any other text, such as "1", is none and leads to the
    // caller's default.
    if (*text == "True" || EqualIgnoringCase(WithoutBlanks(*text), "true")) return true;
    if (*text == "False" || EqualIgnoringCase(WithoutBlanks(*text), "false")) return false;
    return {};
}

pugi::xml_node VectorNode(pugi::xml_node node, const char* name, const char* part) {
    // The presence of this one part decides. An element that holds the vector as a child must
    // therefore not have an attribute with the part's name itself.
    return node.attribute(part) ? node : node.child(name);
}

}  // namespace codec

std::optional<Vec2> StringToVector2(std::string_view text) { return Centimetres<2>(text); }

std::optional<int64_t> StringToDate(std::string_view text) {
    const auto number = [&](size_t from, size_t count) {
        int value = 0;
        for (const char c : text.substr(from, count)) {
            // A character that isn't a digit makes the whole number 0, which the range check below
            // refuses, since year, month and day all start at 1.
            if (c < '0' || c > '9') return 0;
            value = value * 10 + (c - '0');
        }
        return value;
    };
    if (text.size() != 10 || text[4] != '-' || text[7] != '-') return {};
    const DateParts date{number(0, 4), number(5, 2), number(8, 2)};
    // The day has no upper limit here because that depends on the month; the round trip through
    // Clock settles it.
    if (date.year < 1 || date.month < 1 || date.month > 12 || date.day < 1) return {};
    const int64_t ticks = Clock::Join(date);
    return Clock::Split(ticks).day == date.day ? std::optional(ticks) : std::nullopt;  // there is no February 30th
}

std::string GetRelativePath(std::string_view fragment, std::string_view path) {
    std::string relative = Replaced(path, "\\", "/");
    // An empty fragment would be found at the very end and erase the whole path, so it is left
    // out. The fragment must use "/" itself, as the path's backslashes are already replaced:
    // "Textures/" in "C:\App\Textures\wood.png" leaves "wood.png". A path without the fragment
    // stays whole.
    if (const size_t at = relative.rfind(fragment); !fragment.empty() && at != std::string::npos)
        relative.erase(0, at + fragment.size());
    constexpr std::string_view kPrefix = "Assets/Resources/";
    if (relative.starts_with(kPrefix)) relative.erase(0, kPrefix.size());
    return relative;
}

}  // namespace document
