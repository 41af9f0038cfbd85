/*
 * Splits a text with tags in angle brackets into plain characters and the spans that say how they
 * look. ReadMarkup goes through the text once, with the present look and a stack of open tags that
 * remembers the look before each; Opened works out the look after a tag. Literal swaps brackets
 * for a reserved character, which ReadMarkup turns back once the tags are read.
 */
#include "engine/canvas/TextMarkup.h"

#include <algorithm>
#include <charconv>

#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace engine {

namespace {

// Shows as "<", and opens no tag. Unicode keeps this one for a program's own use.
constexpr char32_t kLiteralBracket = 0xFDD0;

// Six digits get full alpha: #ff0000 becomes 0xff0000ff, so 255, 0, 0, 255. from_chars stops at a
// wrong digit without an error, so comparing its end is what refuses #12345g.
std::optional<Color> ParseColor(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    uint32_t value = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), value, 16);
    if (error != std::errc() || end != text.data() + text.size()) return {};
    if (text.size() == 7) value = value << 8 | 0xff;
    return Color::Bytes(int(value >> 24), int(value >> 16 & 255), int(value >> 8 & 255), int(value & 255));
}

// The span after a tag such as b, size=20 or color=#ff0000; none when it isn't one.
std::optional<TextSpan> Opened(std::string_view tag, TextSpan span) {
    const size_t equals = tag.find('=');
    const std::string name = ToLower(tag.substr(0, equals));
    std::string_view value = equals == std::string_view::npos ? std::string_view() : tag.substr(equals + 1);
    if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    if (name == "b") {
        span.weight = std::max(span.weight, FontWeight::Bold);
    } else if (name == "i") {
        span.isItalic = true;
    } else if (name == "size") {
        const auto size = ParseFloat(value);
        // Written as a negation so that NaN is refused too.
        if (!size || !(*size > 0)) return {};
        span.size = std::min(*size, 1000.f);
    } else if (name == "color") {
        const auto color = ParseColor(value);
        if (!color) return {};
        span.color = color;
    } else {
        return {};
    }
    return span;
}

}  // namespace

std::string Literal(std::string_view text) { return Replaced(text, "<", FromCharacters({&kLiteralBracket, 1})); }

MarkedText ReadMarkup(std::string_view text, const TextStyle& style) {
    MarkedText marked;
    struct Open {
        std::string name;
        TextSpan before;
    };
    std::vector<Open> open;
    TextSpan current{0, style.size, style.weight, style.isItalic, {}};
    const auto finish = [&](const TextSpan& next) {
        const int end = int(marked.characters.size());
        // Stores a span only when characters have come since the last one, so two tags in a row
        // make no empty span and the ends strictly rise.
        if (end > (marked.spans.empty() ? 0 : marked.spans.back().end)) {
            current.end = end;
            marked.spans.push_back(current);
        }
        current = next;
    };

    size_t at = 0;
    while (at < text.size()) {
        const size_t tag = style.hasMarkup ? text.find('<', at) : std::string_view::npos;
        marked.characters += ToCharacters(text.substr(at, tag == std::string_view::npos ? tag : tag - at));
        if (tag == std::string_view::npos) break;
        const size_t end = text.find('>', tag);
        const std::string_view inside =
            end == std::string_view::npos ? std::string_view() : text.substr(tag + 1, end - tag - 1);
        at = tag + 1;
        // Only the innermost tag can be closed: with b and then i open, /b stays as text. Without
        // a closing bracket the inside is empty, which neither branch accepts.
        if (inside.starts_with('/') && !open.empty() && EqualIgnoringCase(inside.substr(1), open.back().name)) {
            finish(open.back().before);
            open.pop_back();
            at = end + 1;
        } else if (const auto next = Opened(inside, current)) {
            open.push_back({std::string(inside.substr(0, inside.find('='))), current});
            finish(*next);
            at = end + 1;
        } else {
            // The search goes on just behind this bracket, so a real tag later in the text is
            // still found.
            marked.characters += U'<';
        }
    }
    finish(current);
    // One character for one, so the ends of the spans stay right.
    std::ranges::replace(marked.characters, kLiteralBracket, U'<');
    // A text without characters still gets a span, ending at 0, from which its size can be read.
    if (marked.spans.empty()) marked.spans.push_back(current);
    return marked;
}

}  // namespace engine
