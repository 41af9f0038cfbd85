#pragma once

#include "engine/canvas/TextLayout.h"

namespace engine {

// How one stretch of a text looks.
struct TextSpan {
    int end = 0;  // the first character after it
    float size = 15;
    FontWeight weight = FontWeight::Regular;
    bool isItalic = false;
    std::optional<Color> color;
};

struct MarkedText {
    std::u32string characters;
    std::vector<TextSpan> spans;  // together they cover all characters
};

// Takes the tags out of a text. What isn't a known, well-formed tag stays as text.
MarkedText ReadMarkup(std::string_view text, const TextStyle& style);
// A text from outside for use within markup: it shows as it stands, whatever tags it holds. It keeps its number of
// characters.
std::string Literal(std::string_view text);

}  // namespace engine
