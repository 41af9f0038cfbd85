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
    bool hasMarkup = false;
    TextOverflow overflow = TextOverflow::Show;
    TextOrder order = TextOrder::Default;
    float lineSpacing = 1;
    float align = 0;  // 0: lines begin at the left, 0.5: in the middle, 1: they end at the right
    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

// A text broken into lines of glyphs, in interface units from its upper left corner, y down.
class TextLayout {
public:
    static constexpr float kNoLimit = 1e9f;
    static constexpr const char* kEllipsis = "\u2026";

    struct Glyph {
        uint16_t font = 0;
        uint32_t index = 0;
        float x = 0, y = 0;  // of its origin on the baseline
        float size = 0;
        std::optional<Color> color;  // from the markup
    };
    struct Line {
        int firstGlyph = 0, glyphCount = 0;
        int start = 0, end = 0;  // characters of the text, without the markup
        float left = 0, width = 0, top = 0, height = 0, baseline = 0;
        bool isRightToLeft = false;
    };

    TextLayout() = default;
    TextLayout(std::string_view text, const TextStyle& style, float width = kNoLimit, float height = kNoLimit);

    // The order that texts of a label have which doesn't say.
    static TextOrder DefaultOrder();
    static void SetDefaultOrder(TextOrder order);
    // Such as "ja" or "zh-Hans": some letters look different from language to language.
    static void SetLanguage(const std::string& language);

    Vec2 Size() const { return size_; }
    int LineCount() const { return int(lines_.size()); }
    bool IsCut() const { return isCut_; }
    // A word was longer than a line.
    bool HasBrokenWord() const { return hasBrokenWord_; }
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
        float left = 0, right = 0;
        bool isRightToLeft = false;
    };

    std::vector<Glyph> glyphs_;
    std::vector<Line> lines_;
    std::vector<Stop> stops_;
    Vec2 size_{0};
    bool isCut_ = false, hasBrokenWord_ = false;
};

}  // namespace engine
