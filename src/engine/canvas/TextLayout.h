#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Maths.h"

namespace engine {

enum class FontWeight { Regular, Medium, Semibold, Bold };
enum class TextOverflow {
    Show,      // beyond the rectangle's edges
    Cut,       // lines that don't fit are left out
    Ellipsis   // the last one that fits ends in "..."
};
enum class TextOrder {
    Default,   // Prepared or Natural, as TextLayout::DefaultOrder() says
    Natural,   // letters are joined and ordered here: what people type and what comes from them
    Prepared   // already joined and in drawing order, from left to right
};

struct TextStyle {
    float size = 15;
    FontWeight weight = FontWeight::Regular;
    bool isItalic = false;
    bool wraps = true;
    bool hasMarkup = true;
    TextOverflow overflow = TextOverflow::Show;
    TextOrder order = TextOrder::Default;
    float lineSpacing = 1;
    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

// A text broken into lines of glyphs, in interface units from its upper left corner, y down.
class TextLayout {
public:
    static constexpr float kNoLimit = 1e9f;

    struct Glyph {
        uint16_t font;
        bool hasColor;
        uint32_t index;
        float x, y;  // of its origin on the baseline
        float size;
        Color color;
    };
    struct Line {
        int firstGlyph, glyphCount;
        int start, end;   // characters of the text, without the markup
        float width, top, height, baseline;
        bool isRightToLeft;
    };

    TextLayout() = default;
    TextLayout(std::string_view text, const TextStyle& style, float width = kNoLimit, float height = kNoLimit);

    // The order that texts of a label have which doesn't say.
    static TextOrder DefaultOrder();
    static void SetDefaultOrder(TextOrder order);

    Vec2 Size() const { return size_; }
    int LineCount() const { return int(lines_.size()); }
    bool IsCut() const { return isCut_; }
    const std::vector<Line>& Lines() const { return lines_; }
    const std::vector<Glyph>& Glyphs() const { return glyphs_; }

    // ---- For carets: positions count characters ----
    // The middle of the caret's foot.
    Vec2 CaretAt(int position) const;
    int PositionAt(Vec2 point) const;
    int LineOf(int position) const;
    // The pieces of lines between two positions.
    std::vector<Rect> Between(int from, int to) const;

private:
    friend class TextShaper;
    struct Stop {  // a character's place on its line
        float left, right;
        bool isRightToLeft;
    };

    std::vector<Glyph> glyphs_;
    std::vector<Line> lines_;
    std::vector<Stop> stops_;
    Vec2 size_{0};
    bool isCut_ = false;
};

}  // namespace engine
