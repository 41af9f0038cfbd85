/*
 * Turns a line of text into separate letters with PDF outlines. The line is laid out as a whole,
 * so that letters join and marks sit as on the screen; then characters are grouped by where they
 * start, and each glyph's outline from FreeType goes to the letter in whose room it begins. The
 * results run from left to right, each drawn from its own left end.
 */
#include "app/editor/export/pages/PdfLetters.h"

#include <ft2build.h>
#include <unicode/normalizer2.h>

#include <algorithm>

#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/canvas/Fonts.h"
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace app {

using namespace engine;

namespace {

static_assert(Fonts::kShapingSize == PdfLetter::kEm);

struct Pen {
    Vec2 origin, last{0};
    std::string path;

    // FreeType counts in 64ths: 640 is 10 units.
    static Vec2 At(const FT_Vector* point) { return Vec2(point->x, point->y) / 64.f; }
    // 0 tells FreeType to go on.
    static int Draw(void* pen, std::initializer_list<Vec2> points, const char* operation) {
        auto& self = *static_cast<Pen*>(pen);
        for (const Vec2 point : points)
            self.path += Concat(Round(self.origin.x + point.x), " ", Round(self.origin.y + point.y), " ");
        self.path += operation;
        // Kept without the origin, because conic_to mixes it with FreeType's points and the origin
        // is added only when they are written.
        self.last = *std::prev(points.end());
        return 0;
    }
};

std::string Drawing(const TextLayout::Glyph& glyph, Vec2 origin) {
    using Point = const FT_Vector*;
    static const FT_Outline_Funcs kSteps{
        .move_to = [](Point to, void* pen) { return Pen::Draw(pen, {Pen::At(to)}, "m\n"); },
        .line_to = [](Point to, void* pen) { return Pen::Draw(pen, {Pen::At(to)}, "l\n"); },
        .conic_to =
            [](Point control, Point to, void* pen) {
                // PDF has only cubic curves, so the one control point becomes two: from 0 over 30
                // to 60 gives 20 and 40.
                const Vec2 from = static_cast<Pen*>(pen)->last, pull = 2.f * Pen::At(control);
                return Pen::Draw(pen, {(from + pull) / 3.f, (Pen::At(to) + pull) / 3.f, Pen::At(to)}, "c\n");
            },
        .cubic_to =
            [](Point first, Point second, Point to, void* pen) {
                return Pen::Draw(pen, {Pen::At(first), Pen::At(second), Pen::At(to)}, "c\n");
            }};
    const FT_Face face = Fonts::ForShaping(glyph.font);
    if (!face || FT_Load_Glyph(face, glyph.index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return "";
    Pen pen{origin};
    FT_Outline_Decompose(&face->glyph->outline, &kSteps, &pen);
    // One fill for all contours together, so that the hole in an "o" stays open.
    return pen.path.empty() ? "" : pen.path + "f\n";
}

// A joined Arabic letter stands for the plain one. A form of two letters stays: readers would turn them round.
char32_t Unjoined(char32_t character) {
    if (character < 0xFB50 || character > 0xFEFC) return character;
    UErrorCode status = U_ZERO_ERROR;
    const icu::Normalizer2* forms = icu::Normalizer2::getNFKCInstance(status);
    const auto plain = forms ? forms->normalize(icu::UnicodeString(UChar32(character)), status) : icu::UnicodeString();
    // U+FE8F becomes the plain U+0628, while U+FEFB would become two letters and is kept.
    return plain.length() == 1 ? plain[0] : character;
}

}  // namespace

std::vector<PdfLetter> PdfLetter::Of(const std::string& line) {
    const std::u32string characters = ToCharacters(Replaced(line, "\n", " "));
    const TextLayout layout(FromCharacters(characters), {.size = kEm, .wraps = false, .order = TextOrder::Prepared});
    std::vector<PdfLetter> letters;
    // Left ends, one for each letter; both lists must grow together.
    std::vector<int> starts;
    for (int i = 0; i < int(characters.size()); i++) {
        const std::string text = FromCharacters(std::u32string(1, Unjoined(characters[size_t(i)])));
        const std::vector<Rect> place = layout.Between(i, i + 1);
        const int start = place.empty() ? 0 : Round(place[0].x);
        if (letters.empty()) letters.push_back({text}), starts.push_back(0);
        else if (start > starts.back()) letters.push_back({text}), starts.push_back(start);
        else letters.back().text += text;  // it takes no room of its own
    }
    if (letters.empty()) return {};
    // A letter reaches to the next start: starts of 0, 600 and 950 in a line of 1500 give 600, 350
    // and 550.
    for (size_t i = 0; i < letters.size(); i++)
        letters[i].width = (i + 1 < starts.size() ? starts[i + 1] : Round(layout.Size().x)) - starts[i];
    for (const TextLayout::Glyph& glyph : layout.Glyphs()) {
        // The last letter that starts at or before the glyph. The search skips the first start, so
        // even a glyph left of 0 finds a letter.
        const auto start = std::prev(std::upper_bound(starts.begin() + 1, starts.end(), Round(glyph.x)));
        // Heights are turned round, as the layout counts downwards and a PDF upwards.
        letters[size_t(start - starts.begin())].drawing +=
            Drawing(glyph, {glyph.x - float(*start), layout.Lines()[0].baseline - glyph.y});
    }
    return letters;
}

}  // namespace app
