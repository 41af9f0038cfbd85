#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

// Unseen, until a line ends there. Translations have it in words that are too long for a tile.
constexpr char32_t kSoftHyphen = U'\u00AD';

// Whether a line may end at a place of a text.
enum class LineBreak : uint8_t {
    None,
    Poor,  // allowed, but it parts what is read as one: a Japanese phrase, a Korean word, one with a soft hyphen
    Good
};

// For the place before each character of a paragraph, and for its end.
std::vector<LineBreak> FindLineBreaks(std::u32string_view text);
// The same for right-to-left text that stands in drawing order already.
std::vector<LineBreak> FindPreparedLineBreaks(std::u32string_view text);

}  // namespace engine
