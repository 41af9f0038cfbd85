/*
 * Lays out marked-up text as glyphs, lines and caret stops. The constructor has the markup read
 * into characters and spans and hands them to a TextShaper, which picks a font for each character,
 * shapes and breaks one paragraph after another, adds lines as far as the style's overflow lets
 * it, and aligns them at the end. Until that last step a line's glyphs count x from 0, so
 * shortening has to come before it. The caret methods work on the finished lines and stops alone.
 * The default order and the language are shared by all layouts and concern those made later.
 */
#include "engine/canvas/TextLayout.h"

#include <hb.h>
#include <raqm.h>
#include <unicode/uchar.h>

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/canvas/Fonts.h"
#include "engine/canvas/LineBreaks.h"
#include "engine/canvas/TextMarkup.h"

namespace engine {

namespace {

// Not TextOrder::Default at any time, as SetDefaultOrder turns that into Natural; a style that
// asks for the default therefore gets a real order.
TextOrder defaultOrder = TextOrder::Natural;
hb_language_t language = hb_language_from_string("en", -1);

// Hebrew and Arabic letters count. Digits do not, not even Arabic ones, which have a class of
// their own in Unicode.
bool IsRightToLeft(char32_t character) {
    const auto direction = u_charDirection(UChar32(character));
    return direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC;
}

// A paragraph's first letter gives all its lines their direction. Isolated parts, such as a name, count only when there
// is nothing else, in an interface that runs from the right.
bool BeginsOnTheRight(std::u32string_view paragraph) {
    int depth = 0;
    std::optional<bool> ofIsolated;
    for (const char32_t character : paragraph) {
        // U+2066 to U+2068 open an isolated part and U+2069 closes it. A closing sign with nothing
        // open leaves the depth at 0.
        if (character >= U'\u2066' && character <= U'\u2068') ++depth;
        else if (character == U'\u2069') depth = std::max(depth - 1, 0);
        else if (!u_isalpha(UChar32(character))) continue;
        else if (depth == 0) return IsRightToLeft(character);
        else if (!ofIsolated) ofIsolated = IsRightToLeft(character);
    }
    // It is the default order that counts here, whatever the style says.
    return ofIsolated.value_or(false) && defaultOrder == TextOrder::Prepared;
}

// What takes no room of its own: line ends and control characters.
bool IsInvisible(char32_t character) { return character < 0x20; }

}  // namespace

// Fills a TextLayout: paragraph by paragraph, each broken into lines.
class TextShaper {
public:
    // Keeps references to the layout, the marked text and the style, so all three have to outlive
    // it.
    TextShaper(TextLayout& layout, const MarkedText& marked, const TextStyle& style, float width, float height)
        : layout_(layout),
          text_(marked.characters),
          spans_(marked.spans),
          style_(style),
          width_(width),
          height_(height) {
        const TextOrder order = style.order == TextOrder::Default ? defaultOrder : style.order;
        // Only text with right-to-left letters can come prepared; for all else both orders are one.
        isPrepared_ = order == TextOrder::Prepared && std::ranges::any_of(text_, IsRightToLeft);
    }

    void Run() {
        // Shape needs the fonts, and Place writes the stops by index, so both are set up before
        // the first paragraph.
        ChooseFonts();
        layout_.stops_.resize(text_.size());
        int start = 0;
        // Goes one past the last character to close the last paragraph there. So an empty text
        // still gets one line, and "a\n" gives the paragraphs [0, 1) and [2, 2), the second an
        // empty line.
        for (int at = 0; at <= int(text_.size()) && !isFull_; at++) {
            if (at < int(text_.size()) && text_[at] != U'\n') continue;
            Paragraph(start, at);
            start = at + 1;
        }
        Finish();
    }

private:
    // Shaping yields 64ths of a pixel at a font size of kShapingSize. An advance of 32 *
    // kShapingSize thus becomes 0.5, which is 10 at size 20; one shaping serves for every size.
    static constexpr float kUnit = 1.f / (64 * Fonts::kShapingSize);

    struct Piece {  // a shaped glyph, in shares of the font size
        uint32_t glyph;
        // Index into text_ of the first character that the glyph stands for. Fonts, spans and
        // stops are found through it.
        int character;
        float advance, x, y;
    };

    // The first span that ends after the character, or else the last one. With spans that end at 5
    // and 9, character 5 is in the second, and so is 9, the place behind the text, which an empty
    // last line asks for. There has to be at least one span, and their ends have to rise.
    const TextSpan& SpanOf(int character) const {
        return *std::ranges::upper_bound(spans_.begin(), spans_.end() - 1, character, {}, &TextSpan::end);
    }

    void ChooseFonts() {
        fonts_.resize(text_.size());
        size_t span = 0;
        for (size_t i = 0; i < text_.size(); i++) {
            while (span + 1 < spans_.size() && int(i) >= spans_[span].end) ++span;
            // A control character is looked up as a blank here and shaped as one later, so that no
            // font is sought for it.
            const char32_t character = IsInvisible(text_[i]) ? U' ' : text_[i];
            // Marks and joiners belong to the letter before them.
            const bool follows =
                character > 0x2ff && (u_hasBinaryProperty(UChar32(character), UCHAR_GRAPHEME_EXTEND) ||
                                      u_hasBinaryProperty(UChar32(character), UCHAR_DEFAULT_IGNORABLE_CODE_POINT));
            // The first character has none before it and starts from the font for a plain letter.
            const uint16_t before =
                i > 0 ? fonts_[i - 1] : Fonts::For(U'a', spans_[span].weight, spans_[span].isItalic);
            if (follows && Fonts::Has(before, character)) fonts_[i] = before;
            else fonts_[i] = Fonts::For(character, spans_[span].weight, spans_[span].isItalic, before);
        }
        // A blank between two words of one font belongs to it, so that a text has few runs.
        for (size_t i = 1; i + 1 < text_.size(); i++)
            if (text_[i] == U' ' && fonts_[i - 1] == fonts_[i + 1] && Fonts::Has(fonts_[i - 1], U' '))
                fonts_[i] = fonts_[i - 1];
    }

    // The glyphs of text_[start, end) in drawing order.
    std::vector<Piece> Shape(int start, int end) const {
        // Takes one of two ways: HarfBuzz directly when nothing runs from the right, or else Raqm,
        // which also puts mixed directions into drawing order. If a font or a call fails, the
        // result is empty, and the characters get stops without width.
        std::vector<Piece> pieces;
        if (start >= end) return pieces;
        if (!isPrepared_ && !isRightToLeft_ && std::none_of(text_.begin() + start, text_.begin() + end, IsRightToLeft))
            return ShapeLeftToRight(start, end);
        std::u32string part = text_.substr(start, end - start);
        for (char32_t& character : part)
            if (IsInvisible(character)) character = U' ';
        // Prepared text is stored in drawing order already. The override in front keeps it from
        // being reordered, but shifts each index in `part` by one, which `extra` makes up for
        // below.
        const int extra = isPrepared_ ? 1 : 0;
        if (isPrepared_) part.insert(part.begin(), U'\u202D');  // everything after it runs from left to right

        raqm_t* shaping = raqm_create();
        // Unhinted, because the advances are scaled to other sizes afterwards.
        bool isGood = raqm_set_text(shaping, reinterpret_cast<const uint32_t*>(part.data()), part.size()) &&
                      raqm_set_par_direction(shaping, isRightToLeft_ ? RAQM_DIRECTION_RTL : RAQM_DIRECTION_LTR) &&
                      raqm_set_freetype_load_flags(shaping, FT_LOAD_NO_HINTING);
        for (int from = start; from < end && isGood;) {
            int to = from + 1;
            while (to < end && fonts_[to] == fonts_[from]) ++to;
            const FT_Face face = Fonts::ForShaping(fonts_[from]);
            // The first range also covers the override. For prepared text [10, 15) whose font
            // changes at 13, the ranges start at 0 and 4 and hold 4 and 2 characters, together the
            // five and the override.
            const int first = from == start ? 0 : from - start + extra;
            isGood =
                face && raqm_set_freetype_face_range(shaping, face, size_t(first), size_t(to - start + extra - first));
            from = to;
        }
        size_t count = 0;
        const raqm_glyph_t* glyphs = isGood && raqm_layout(shaping) ? raqm_get_glyphs(shaping, &count) : nullptr;
        for (size_t i = 0; i < count; i++) {
            // The glyph of the override itself comes out as -1 and is dropped.
            const int character = int(glyphs[i].cluster) - extra;
            if (character < 0) continue;
            pieces.push_back({glyphs[i].index, start + character, float(glyphs[i].x_advance) * kUnit,
                              float(glyphs[i].x_offset) * kUnit, float(glyphs[i].y_offset) * kUnit});
        }
        // Reached on failure as well, as nothing returns in between. The glyphs belong to
        // `shaping`, so they are copied before this.
        raqm_destroy(shaping);
        return pieces;
    }

    // Most texts run in one direction. Without Raqm, HarfBuzz keeps what it found out about a font: ten times as fast.
    std::vector<Piece> ShapeLeftToRight(int start, int end) const {
        // Shared by all calls and emptied for each run, so two threads must not shape at once.
        static hb_buffer_t* const buffer = hb_buffer_create();
        std::vector<Piece> pieces;
        // Digits, blanks, punctuation and marks have no script of their own and are reported as
        // HB_SCRIPT_INVALID, which fits into any run.
        const auto scriptOf = [&](int at) {
            const hb_script_t script = hb_unicode_script(hb_unicode_funcs_get_default(), text_[at]);
            return script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED ? HB_SCRIPT_INVALID : script;
        };
        for (int from = start; from < end;) {
            hb_script_t script = scriptOf(from);
            int to = from + 1;
            // A run lasts while the font stays and no second script appears. In "12 ab" the digits
            // wait and take on Latin from the letters, which makes one run; in "ab, где" the comma
            // and the blank stay with Latin, and a new run starts at the Cyrillic letter.
            for (; to < end && fonts_[to] == fonts_[from]; to++) {
                const hb_script_t next = scriptOf(to);
                if (next == HB_SCRIPT_INVALID || next == script) continue;
                if (script != HB_SCRIPT_INVALID) break;
                script = next;
            }
            hb_font_t* font = Fonts::ForHarfBuzz(fonts_[from]);
            hb_buffer_clear_contents(buffer);
            // The index into the whole text is passed as the cluster, so it comes back with each
            // glyph and needs no shift.
            for (int i = from; i < to; i++) hb_buffer_add(buffer, IsInvisible(text_[i]) ? U' ' : text_[i], unsigned(i));
            hb_buffer_set_content_type(buffer, HB_BUFFER_CONTENT_TYPE_UNICODE);
            // Clearing the buffer also took away its direction, script and language, so they are
            // set for each run.
            hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
            hb_buffer_set_script(buffer, script == HB_SCRIPT_INVALID ? HB_SCRIPT_LATIN : script);
            hb_buffer_set_language(buffer, language);
            if (font) hb_shape(font, buffer, nullptr, 0);
            unsigned count = 0;
            const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
            const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, nullptr);
            // Without a font nothing was shaped, and the buffer still holds characters instead of
            // glyphs.
            for (unsigned i = 0; font && i < count; i++)
                pieces.push_back({glyphs[i].codepoint, int(glyphs[i].cluster), float(places[i].x_advance) * kUnit,
                                  float(places[i].x_offset) * kUnit, float(places[i].y_offset) * kUnit});
            from = to;
        }
        return pieces;
    }

    float AdvanceOf(const Piece& piece) const { return piece.advance * SpanOf(piece.character).size; }

    // What a soft hyphen becomes at the end of a line.
    Piece HyphenFor(int character) const {
        // Counts as the character at which the line breaks and so takes its font, size and colour.
        // A font without a hyphen gives a piece of no width.
        hb_codepoint_t glyph = 0;
        hb_font_t* font = Fonts::ForHarfBuzz(fonts_[character]);
        if (!font || !hb_font_get_nominal_glyph(font, U'-', &glyph)) return {0, character, 0, 0, 0};
        return {glyph, character, float(hb_font_get_glyph_h_advance(font, glyph)) * kUnit, 0, 0};
    }

    void Paragraph(int start, int end) {
        const auto characters = std::u32string_view(text_).substr(start, end - start);
        // Shape and Place read this, so it is set first. Prepared text counts as running from the
        // left.
        isRightToLeft_ = !isPrepared_ && BeginsOnTheRight(characters);
        const auto pieces = Shape(start, end);
        const bool isPlain = std::none_of(text_.begin() + start, text_.begin() + end, IsRightToLeft);
        // Widths by character, for breaking.
        std::vector<float> advances(size_t(end - start), 0.f);
        // A glyph's whole width goes to its first character: when "fi" is one glyph, f holds all
        // of it and i holds 0.
        float all = 0;
        for (const Piece& piece : pieces)
            advances[piece.character - start] += AdvanceOf(piece), all += AdvanceOf(piece);

        // The small allowance keeps rounding from breaking a text that just fits. This way also
        // takes empty paragraphs.
        if (!style_.wraps || all <= width_ + 0.01f) {
            AddLine(start, end, pieces);
            return;
        }
        // Entry k tells about a break before the paragraph's character k; BreakAfter also reads
        // the entry behind the last character.
        breaks_ = isPrepared_ ? FindPreparedLineBreaks(characters) : FindLineBreaks(characters);
        // Prepared text begins at its right end, so that is where its first line is taken from.
        for (int to = end; isPrepared_ && to > start && !isFull_;) {
            int shown = to;
            while (shown > start && u_isUWhiteSpace(UChar32(text_[shown - 1]))) --shown;
            // With one unit per character, a width of 5 and good breaks before each word, "gfe dcb
            // a" gives [4, 9) as its first line. The blank is then dropped, and [0, 3) is the
            // second.
            const int from = BreakBefore(start, shown, advances);
            const auto first = std::ranges::lower_bound(pieces, from, {}, &Piece::character);
            // The override made the glyphs rise by character, so a line's share can be cut out by
            // binary search.
            AddLine(from, shown, {first, std::ranges::lower_bound(first, pieces.end(), shown, {}, &Piece::character)});
            to = from;
        }
        for (int from = start; !isPrepared_ && from < end && !isFull_;) {
            // Lies beyond `from` in any case, by one character at least, so the loop comes to an
            // end however narrow the width is.
            const int to = BreakAfter(start, from, end, advances);
            int shown = to;  // blanks at the break hang over
            while (shown > from && u_isUWhiteSpace(UChar32(text_[shown - 1]))) --shown;
            if (isPlain) {
                // The glyphs of the whole paragraph are cut up rather than shaped again. This
                // needs characters in rising order, which only text without right-to-left letters
                // is sure to have.
                const auto first = std::ranges::lower_bound(pieces, from, {}, &Piece::character);
                std::vector line(first, std::ranges::lower_bound(first, pieces.end(), shown, {}, &Piece::character));
                if (to < end && text_[to - 1] == kSoftHyphen) line.push_back(HyphenFor(to - 1));
                // The line runs up to `to`, hanging blanks included, so that these get stops at
                // its end although they have no glyphs here.
                AddLine(from, to, std::move(line));
            } else {
                // The drawing order of mixed directions depends on where the line ends, so each
                // line is shaped anew.
                AddLine(from, to, Shape(from, shown));
            }
            from = to;
        }
    }

    // Where the line that starts at `from` ends.
    int BreakAfter(int paragraph, int from, int end, const std::vector<float>& advances) {
        // `upToBlank` is the width up to the last character that is no blank. For "hello world" at
        // a width of 5, the blank makes `width` 6 but leaves `upToBlank` at 5, so the break at 6
        // is noted; w then makes it 7, and 6 is returned.
        float width = 0, upToBlank = 0;
        int best = from;
        bool isGood = false;
        for (int i = from; i < end; i++) {
            width += advances[i - paragraph];
            if (!u_isUWhiteSpace(UChar32(text_[i]))) upToBlank = width;
            if (upToBlank > width_ + 0.01f) {
                if (best > from) return best;
                // A word that is too long breaks where it must, but never inside a character with its marks.
                layout_.hasBrokenWord_ = true;
                // Takes at least one character, even if that alone is too wide. "abcdef" at a
                // width of 3 overflows at index 3 and is cut there. Marks and blanks that follow
                // stay with this line.
                int cut = std::max(i, from + 1);
                while (cut < end && (u_hasBinaryProperty(UChar32(text_[cut]), UCHAR_GRAPHEME_EXTEND) ||
                                     u_isUWhiteSpace(UChar32(text_[cut]))))
                    ++cut;
                return cut;
            }
            // A soft hyphen shows as a hyphen only when the line ends there, so its width counts
            // for this break alone.
            if (text_[i] == kSoftHyphen && width + AdvanceOf(HyphenFor(i)) > width_ + 0.01f) continue;
            if (IsBetter(breaks_[i + 1 - paragraph], width, isGood)) best = i + 1;
        }
        return end;
    }

    // Where the line that ends at `to` starts.
    int BreakBefore(int paragraph, int to, const std::vector<float>& advances) {
        // The counterpart of BreakAfter for prepared text, going from the right end to the left.
        // The result is less than `to` as long as there are characters before it.
        float width = 0;
        int best = to;
        bool isGood = false;
        for (int i = to - 1; i >= paragraph; i--) {
            width += advances[i - paragraph];
            // Blanks may reach over the width, since they are dropped when the next line is taken.
            if (width > width_ + 0.01f && !u_isUWhiteSpace(UChar32(text_[i]))) {
                if (best < to) return best;
                layout_.hasBrokenWord_ = true;
                // The character at i no longer fits, so the line starts behind it, or with the
                // last character if not even that one fits.
                return std::min(i + 1, to - 1);
            }
            if (IsBetter(breaks_[i - paragraph], width, isGood)) best = i;
        }
        return paragraph;
    }

    // Whether a break after `width` is taken rather than the one before it. A poor one gives way to a good one that
    // leaves the line at least a quarter full, which `isGood` remembers.
    bool IsBetter(LineBreak place, float width, bool& isGood) const {
        // At a width of 100, a good break at 20 gives way to a poor one at 90, but one at 30 does
        // not. A later good break is taken in any case.
        if (place == LineBreak::Good) isGood = width >= width_ / 4;
        return place == LineBreak::Good || (place == LineBreak::Poor && !isGood);
    }

    void AddLine(int start, int end, std::vector<Piece> pieces) {
        float size = 0;
        // The largest size in the line sets its height. An empty line has no characters and takes
        // the size of the span where it stands.
        for (int i = start; i < end; i++) size = std::max(size, SpanOf(i).size);
        if (start == end) size = SpanOf(start).size;
        TextLayout::Line line;
        const float natural = size * (Fonts::kAscent + Fonts::kDescent);
        line.top = layout_.size_.y;
        line.height = natural * style_.lineSpacing;
        // Extra spacing goes half above and half below: a natural height of 24 with a lineSpacing
        // of 1.5 gives 36, with 6 on either side.
        line.baseline = line.top + (line.height - natural) / 2 + size * Fonts::kAscent;
        line.start = start, line.end = end;
        // The first line is kept even if it is too high. For a later one that does not fit,
        // isFull_ stops the loops in Paragraph and Run.
        if (style_.overflow != TextOverflow::Show && !layout_.lines_.empty() &&
            line.top + line.height > height_ + 0.5f) {
            isFull_ = layout_.isCut_ = true;
            // The dots go on the line before, which is the last one kept. Only an empty line at
            // the very end of the text is dropped without them, as nothing readable is lost with
            // it.
            if (style_.overflow == TextOverflow::Ellipsis) Shorten(end < int(text_.size()) || start < end);
            return;
        }
        Place(line, pieces);
        // Happens when wrapping is off, or when a single character is wider than the line.
        if (style_.overflow != TextOverflow::Show && layout_.lines_.back().width > width_ + 0.5f) {
            if (style_.overflow == TextOverflow::Ellipsis) Shorten(true);
            layout_.isCut_ = true;
        }
        layout_.size_.y = line.top + line.height;
    }

    // Appends the line's glyphs, from x = 0.
    void Place(TextLayout::Line line, const std::vector<Piece>& pieces) {
        line.firstGlyph = int(layout_.glyphs_.size());
        // Marks a stop as not yet set. Stops are counted from x = 0 here, so -1 is free for this
        // until Finish moves them.
        for (int i = line.start; i < line.end; i++) layout_.stops_[i].left = -1;
        float x = 0;
        for (size_t i = 0; i < pieces.size(); i++) {
            const Piece& piece = pieces[i];
            const TextSpan& span = SpanOf(piece.character);
            // Fonts count y upwards and lines count downwards, hence the minus.
            layout_.glyphs_.push_back({fonts_[piece.character], piece.glyph, x + piece.x * span.size,
                                       line.baseline - piece.y * span.size, span.size, span.color});
            const float right = x + AdvanceOf(piece);
            SetStops(pieces, i, line, x, right);
            x = right;
        }
        line.glyphCount = int(layout_.glyphs_.size()) - line.firstGlyph;
        line.width = x;
        line.isRightToLeft = isRightToLeft_;
        // Characters without a glyph, such as blanks at the break, stand at the line's end.
        for (int i = line.start; i < line.end; i++)
            if (layout_.stops_[i].left < 0)
                layout_.stops_[i] = line.isRightToLeft ? TextLayout::Stop{0, 0, true} : TextLayout::Stop{x, x, false};
        // Comes after the glyphs and the count, because Shorten works on the last line together
        // with the glyphs at the end of the list.
        layout_.lines_.push_back(line);
    }

    // Shares a glyph's room among the characters that it stands for.
    void SetStops(const std::vector<Piece>& pieces, size_t at, const TextLayout::Line& line, float left, float right) {
        // The glyph stands for the characters up to the next higher one among its neighbours,
        // which is on its right in text from the left and on its left in text from the right. If a
        // glyph of width 10 stands for character 3 and the next one for 5, then 3 gets 0 to 5 and
        // 4 gets 5 to 10.
        const int first = pieces[at].character;
        int next = line.end;
        if (at + 1 < pieces.size() && pieces[at + 1].character > first) next = pieces[at + 1].character;
        else if (at > 0 && pieces[at - 1].character > first) next = pieces[at - 1].character;
        else if (at + 1 < pieces.size() && pieces[at + 1].character == first) next = first + 1;
        else next = first + 1;
        // Taken from the letter and not from the line, as one line can hold both directions.
        const bool isRtl = !isPrepared_ && IsRightToLeft(text_[first]);
        const int count = std::max(1, std::min(next, line.end) - first);
        const float step = (right - left) / float(count);
        for (int i = 0; i < count && first + i < int(layout_.stops_.size()); i++) {
            auto& stop = layout_.stops_[first + i];
            const float from = isRtl ? right - step * float(i + 1) : left + step * float(i);
            // Several glyphs of one character stand side by side.
            const bool isMore = at > 0 && pieces[at - 1].character == first;
            // Takes in the room of the glyphs before it, so a letter with a separate mark is still
            // one stop.
            stop = isMore ? TextLayout::Stop{std::min(stop.left, from), std::max(stop.right, from + step), isRtl}
                          : TextLayout::Stop{from, from + step, isRtl};
        }
    }

    // Ends the last line in "...". Prepared text from right to left ends on the left.
    void Shorten(bool isNeeded) {
        // Expects the line to be the last one and not yet aligned, and takes away glyphs only as
        // far as the sign needs room.
        if (!isNeeded || layout_.lines_.empty()) return;
        const TextLayout::Line line = layout_.lines_.back();
        const TextSpan& span = SpanOf(std::max(line.start, line.end - 1));
        const char32_t sign = U'\u2026';
        const uint16_t font = Fonts::For(sign, span.weight, span.isItalic);
        const FT_Face face = Fonts::ForShaping(font);
        // Without the sign in a font the line stays as it is.
        if (!face || FT_Load_Glyph(face, FT_Get_Char_Index(face, sign), FT_LOAD_NO_HINTING) != 0) return;
        const float room = float(face->glyph->advance.x) / (64 * Fonts::kShapingSize) * span.size;
        const uint32_t index = FT_Get_Char_Index(face, sign);

        const bool fromLeft = line.isRightToLeft || isPrepared_;
        auto& glyphs = layout_.glyphs_;
        const auto begin = glyphs.begin() + line.firstGlyph;
        TextLayout::Glyph last{font, index, 0, line.baseline, span.size, span.color};
        TextLayout::Line& cut = layout_.lines_.back();
        if (fromLeft) {
            auto keep = begin;
            while (keep != glyphs.end() && line.width - keep->x > width_ - room) ++keep;
            // The kept glyphs start right behind the sign. With a width of 100, a sign of 10 and a
            // line of 120, glyphs are dropped until one starts at 30 or more; if that is 32, the
            // rest moves by -22 and the line ends at 98.
            const float shift = room - (keep == glyphs.end() ? line.width : keep->x);
            for (auto glyph = keep; glyph != glyphs.end(); ++glyph) glyph->x += shift;
            cut.width = line.width + shift;
            keep = glyphs.erase(begin, keep);
            glyphs.insert(keep, last);
        } else {
            float end = line.width;
            // Each dropped glyph's x becomes the new end. A line that was short enough loses
            // nothing and just grows by the sign: 60 becomes 70.
            while (int(glyphs.size()) > line.firstGlyph && end > width_ - room) {
                end = glyphs.back().x;
                glyphs.pop_back();
            }
            last.x = end;
            glyphs.push_back(last);
            cut.width = end + room;
        }
        cut.glyphCount = int(glyphs.size()) - line.firstGlyph;
    }

    // Moves each line to where the alignment wants it.
    void Finish() {
        // Runs once, when the widest line is known. Without a limit that line gives the room, so
        // that shorter ones are aligned against it.
        for (const auto& line : layout_.lines_) layout_.size_.x = std::max(layout_.size_.x, line.width);
        const float room = width_ < TextLayout::kNoLimit ? width_ : layout_.size_.x;
        for (auto& line : layout_.lines_) {
            // An align of 0 is left, .5 the middle and 1 right: a line of 120 in a room of 200
            // moves by 40 at .5. Glyphs and stops move together, so carets stay on their letters.
            line.left = (room - line.width) * style_.align;
            if (line.left == 0) continue;
            for (int i = 0; i < line.glyphCount; i++) layout_.glyphs_[line.firstGlyph + i].x += line.left;
            for (int i = line.start; i < line.end; i++)
                layout_.stops_[i].left += line.left, layout_.stops_[i].right += line.left;
        }
    }

    TextLayout& layout_;
    const std::u32string& text_;
    const std::vector<TextSpan>& spans_;
    const TextStyle& style_;
    float width_, height_;
    bool isPrepared_ = false, isFull_ = false;
    bool isRightToLeft_ = false;  // the paragraph at hand
    std::vector<uint16_t> fonts_;
    std::vector<LineBreak> breaks_;  // of the paragraph at hand
};

TextLayout::TextLayout(std::string_view text, const TextStyle& style, float width, float height) {
    const MarkedText marked = ReadMarkup(text, style);
    // The shaper lives for this statement only, while `marked` is still there for its references.
    TextShaper(*this, marked, style, width, height).Run();
}

TextOrder TextLayout::DefaultOrder() { return defaultOrder; }
void TextLayout::SetDefaultOrder(TextOrder order) {
    // Default would refer to itself, so it stands for Natural.
    defaultOrder = order == TextOrder::Default ? TextOrder::Natural : order;
}

void TextLayout::SetLanguage(const std::string& name) {
    // Used only where text is shaped by HarfBuzz directly; what goes through Raqm is not told the
    // language.
    language = hb_language_from_string(name.c_str(), int(name.size()));
}

// ---- Carets ----

int TextLayout::LineOf(int position) const {
    for (int i = 0; i < LineCount(); i++)
        // At a soft break the caret stands at the beginning of the next line.
        if (position < lines_[i].end || i + 1 == LineCount() || position < lines_[i + 1].start) return i;
    return 0;
}

Vec2 TextLayout::CaretAt(int position) const {
    if (lines_.empty()) return Vec2(0);
    const Line& line = lines_[LineOf(position)];
    const float bottom = line.top + line.height;
    // Before a character the caret stands at the side where reading it begins, which is the right
    // one for a right-to-left letter.
    if (position < line.end && position < int(stops_.size())) {
        const Stop& stop = stops_[position];
        return {stop.isRightToLeft ? stop.right : stop.left, bottom};
    }
    if (line.end == line.start) return {line.left, bottom};
    // Behind the last character it stands at the side where reading ends.
    const Stop& stop = stops_[line.end - 1];
    return {stop.isRightToLeft ? stop.left : stop.right, bottom};
}

int TextLayout::PositionAt(Vec2 point) const {
    if (lines_.empty()) return 0;
    // A point above the text goes to the first line, one below it to the last.
    size_t at = 0;
    while (at + 1 < lines_.size() && point.y >= lines_[at].top + lines_[at].height) ++at;
    const Line& line = lines_[at];
    int best = line.start;
    float distance = 1e9f;
    // The nearest caret place wins; of two equally near, the one considered first.
    const auto consider = [&](int position, float x) {
        if (std::abs(point.x - x) < distance) distance = std::abs(point.x - x), best = position;
    };
    for (int i = line.start; i < line.end; i++) {
        const Stop& stop = stops_[i];
        // The same sides as in CaretAt, so that a click on a caret leads back to its position.
        consider(i, stop.isRightToLeft ? stop.right : stop.left);
        // Behind the last character; at a soft break that is the next line's beginning.
        if (i + 1 == line.end && at + 1 == lines_.size()) consider(i + 1, stop.isRightToLeft ? stop.left : stop.right);
        else if (i + 1 == line.end && lines_[at + 1].start > line.end)
            consider(i + 1, stop.isRightToLeft ? stop.left : stop.right);
    }
    return best;
}

std::vector<Rect> TextLayout::Between(int from, int to) const {
    // Goes stop by stop and joins those that touch: 0 to 10, 10 to 20 and 20 to 30 become one area
    // from 0 to 30. Where directions mix, a line can give several areas.
    std::vector<Rect> areas;
    for (const Line& line : lines_)
        for (int i = std::max(from, line.start); i < std::min(to, line.end); i++) {
            const Stop& stop = stops_[i];
            const Rect area{stop.left, line.top, stop.right - stop.left, line.height};
            // Characters without width, such as hanging blanks, add nothing.
            if (area.width <= 0) continue;
            if (!areas.empty() && areas.back().y == area.y && std::abs(areas.back().Right() - area.x) < 0.01f)
                areas.back().width += area.width;
            else if (!areas.empty() && areas.back().y == area.y && std::abs(area.Right() - areas.back().x) < 0.01f)
                areas.back().x = area.x, areas.back().width += area.width;
            else areas.push_back(area);
        }
    return areas;
}

}  // namespace engine
