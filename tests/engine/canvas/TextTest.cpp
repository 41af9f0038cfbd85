/*
 * Checks text layout by its numbers, without drawing a label: where lines break, how wide and high
 * they are, which glyphs come first and where carets stand. Most tests lay out a short text
 * directly and compare lines, glyph indices or sizes; the later ones go through Label, which picks
 * a font size for its area, and through damaged font files. Positions count characters, not bytes,
 * which matters since most samples aren't Latin. Language and scene objects are shared by the
 * process, so tests that touch them put them back at the end.
 */
#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Fonts.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/TextMarkup.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Camera.h"

using namespace engine;

namespace {

// Fixes the size at 20, on which the widths in the tests below depend.
TextLayout Lay(std::string_view text, float width = TextLayout::kNoLimit, TextOverflow overflow = TextOverflow::Show,
               float height = TextLayout::kNoLimit) {
    TextStyle style;
    style.size = 20, style.overflow = overflow;
    return TextLayout(text, style, width, height);
}

// The characters of each line, between bars.
std::string Lines(std::string_view text, float width) {
    std::string lines;
    const TextLayout laid = Lay(text, width);
    // The bar stands before every line, so an empty line shows as two bars in a row and an empty
    // text as a single one. A space at a break stays with the line it ends; a newline belongs to
    // no line.
    for (const auto& line : laid.Lines()) lines += "|" + Characters(text, line.start, line.end - line.start);
    return lines;
}

}  // namespace

TEST(Text, BreaksWhereALanguageAllowsIt) {
    struct Case {
        const char* text;
        float width;
        const char* lines;
    };
    // Latin and Korean break at spaces, and Latin also after a hyphen. Chinese may break between
    // characters, while the Japanese and Thai samples, which have no spaces, break between words
    // or phrases. A word is torn only where it doesn't fit on a line of its own, as at width 64,
    // and at width 10 each letter gets its own line.
    for (const Case& c :
         {Case{"one two three", 1000, "|one two three"}, Case{"one two three", 90, "|one two |three"},
          Case{"one\n\ntwo", 90, "|one||two"}, Case{"unbelievably", 64, "|unbeli|evably"},
          Case{"a well-known sofa", 75, "|a well-|known |sofa"}, Case{"客厅家具", 45, "|客厅|家具"},
          Case{"新しいリビングルームを作成", 190, "|新しい|リビングルームを|作成"},
          Case{"家具を配置しましょう", 150, "|家具を配置|しましょう"},
          Case{"새 거실을 만들기", 130, "|새 거실을 |만들기"}, Case{"ห้องนั่งเล่นของฉัน", 110, "|ห้องนั่งเล่น|ของฉัน"},
          Case{"12 cm", 10, "|1|2 |c|m"}, Case{"", 10, "|"}})
        EXPECT_EQ(Lines(c.text, c.width), c.lines) << c.text;
}

TEST(Text, ASoftHyphenIsSeenOnlyWhereALineEnds) {
    const char* const word = "Eltern\u00ADschlafzimmer";
    EXPECT_NEAR(Lay(word).Size().x, Lay("Elternschlafzimmer").Size().x, .5f);
    const TextLayout parted = Lay(word, 140);
    ASSERT_EQ(parted.LineCount(), 2);
    EXPECT_FALSE(parted.HasBrokenWord());
    // The hyphen shows up at the break and counts in the line's width, though it adds nothing
    // while the word is whole.
    EXPECT_NEAR(parted.Lines()[0].width, Lay("Eltern-").Size().x, .5f);
    EXPECT_TRUE(Lay("Eltern\u00ADbad", Lay("Eltern").Size().x + 1).HasBrokenWord()) << "the hyphen needs room too";
}

TEST(Text, MeasuresWhatItShows) {
    const float narrow = Lay("iiii").Size().x, wide = Lay("WWWW").Size().x;
    EXPECT_GT(wide, 2.5f * narrow);
    // A line is 1.21 times the font size high, so two lines of size 20 take 48.4.
    EXPECT_NEAR(Lay("two\nlines").Size().y, 2 * 20 * 1.21, 0.1);
    TextStyle bold;
    bold.weight = FontWeight::Bold;
    EXPECT_GT(TextLayout("weight", bold).Size().x, TextLayout("weight", TextStyle()).Size().x);

    // A height of 30 holds one line of 24.2 but not a second, so the rest has to go.
    const auto cut = Lay("A title that is far too long", 120, TextOverflow::Ellipsis, 30);
    EXPECT_TRUE(cut.IsCut());
    EXPECT_EQ(cut.LineCount(), 1);
    EXPECT_LE(cut.Size().x, 120.5f);
    EXPECT_EQ(cut.Glyphs().back().index, Lay("\u2026").Glyphs()[0].index);
    EXPECT_FALSE(Lay("Short", 120, TextOverflow::Ellipsis, 30).IsCut());
    TextStyle oneLine;
    oneLine.wraps = false, oneLine.overflow = TextOverflow::Ellipsis;
    EXPECT_LE(TextLayout("A title that is far too long", oneLine, 120).Size().x, 120.5f);
    // Two lines need 48.4 of the 50; the third is dropped.
    EXPECT_EQ(Lay("three lines\nof\ntext", 200, TextOverflow::Cut, 50).LineCount(), 2);
}

TEST(Text, MarkupIsTakenOutAndAnythingElseStays) {
    struct Case {
        const char* text;
        const char* shown;
        size_t spans;
    };
    // Spans are stretches of one style, so bold and plain text make two. Tags are known in any
    // case, and one that isn't closed holds to the end. An unknown colour, a size that is no
    // number or a closing tag without its opening one stays in the text as typed.
    for (const Case& c :
         {Case{"<b>bold</b> and not", "bold and not", 2},
          Case{"<Color=#FF000080>red<size=30>large</size></Color>", "redlarge", 2}, Case{"a < b > c", "a < b > c", 1},
          Case{"<color=red>x</color>", "<color=red>x</color>", 1}, Case{"<b>never closed", "never closed", 1},
          Case{"</b>", "</b>", 1}, Case{"<size=nan>x", "<size=nan>x", 1}, Case{"<b", "<b", 1}}) {
        const MarkedText marked = ReadMarkup(c.text, {.hasMarkup = true});
        EXPECT_EQ(FromCharacters(marked.characters), c.shown);
        EXPECT_EQ(marked.spans.size(), c.spans) << c.text;
    }
    const auto red = TextLayout("<color=#FF000080>r</color>", {.hasMarkup = true}).Glyphs()[0];
    ASSERT_TRUE(red.color);
    // The last two digits are alpha: hexadecimal 80 is 128.
    EXPECT_EQ(*red.color, Color::Bytes(255, 0, 0, 128));
}

TEST(Text, EveryInterfaceLanguageHasItsLetters) {
    for (const char* const text :
         {"Wohnzimmer größer", "غرفة المعيشة", "Obývací pokoj řž", "Φως", "סלון", "Nappali őű", "リビングルーム",
          "거실", "Гостиная", "ห้องนั่งเล่น", "Oturma odası ğş", "客厅 客廳", "m² 90° × ½ €₽", "Phòng khách"}) {
        const TextLayout laid = Lay(text);
        EXPECT_FALSE(laid.Glyphs().empty());
        // Glyph 0 is what a font shows for a character it lacks.
        for (const auto& glyph : laid.Glyphs()) EXPECT_NE(glyph.index, 0u) << text << " has a letter without a glyph";
    }
}

TEST(Text, OrdersAndJoinsWhatPeopleTypeButNotWhatCamePrepared) {
    TextStyle style;
    style.order = TextOrder::Natural;
    // Glyphs are in drawing order from the left, so the front one is the leftmost. Both helpers
    // refer to style, so the change of order further down applies to them too.
    const auto first = [&](std::string_view text) { return TextLayout(text, style).Glyphs().front().index; };
    const auto alone = [&](std::string_view letter) { return TextLayout(letter, style).Glyphs().front().index; };
    EXPECT_EQ(first("אבג"), alone("ג")) << "typed Hebrew begins on the right";
    const auto joined = TextLayout("سلا", style), apart = TextLayout("س ل ا", style);
    EXPECT_LT(joined.Size().x, apart.Size().x * 0.8f) << "Arabic letters join";
    style.order = TextOrder::Prepared;
    EXPECT_EQ(first("אבג"), alone("א")) << "prepared text is in drawing order";
    // These code points are ready-made joined forms, so each must keep its own glyph.
    EXPECT_EQ(first("\uFEB3\uFEFC"), alone("\uFEB3")) << "and its letters are joined already";
}

// "e d c b a" are the words of a sentence in drawing order: it begins with a.
TEST(Text, WhatCamePreparedBeginsAtItsRightEnd) {
    TextStyle style;
    style.order = TextOrder::Prepared;
    const float word = TextLayout("אאא", style).Size().x, two = TextLayout("אאא אאא", style).Size().x;
    const auto laid = [&](float width, float height = TextLayout::kNoLimit) {
        return TextLayout("הההה דדד גגג בבב אאא", style, width, height);
    };
    const auto firstOf = [&](const TextLayout& text, int line) { return text.Lines()[size_t(line)].start; };
    const TextLayout pairs = laid(two + word * 0.5f);
    ASSERT_EQ(pairs.LineCount(), 3);
    // The words start at characters 0, 5, 9, 13 and 17. Two fit on a line, and lines fill from the
    // right end: 13 to 19 first, then 5 to 11, then the word at 0.
    EXPECT_EQ(firstOf(pairs, 0), 13);
    EXPECT_EQ(firstOf(pairs, 1), 5);
    EXPECT_EQ(firstOf(pairs, 2), 0);
    // One word of four letters and four of three make 16 glyphs; the spaces at the breaks leave
    // none.
    EXPECT_EQ(laid(word * 0.5f).Glyphs().size(), 16u) << "a word that is too long breaks";
    style.overflow = TextOverflow::Ellipsis;
    EXPECT_EQ(firstOf(laid(two + word * 0.5f, 20), 0), 13);
}

TEST(Text, RightToLeftTextKeepsItsOrderWhereItWraps) {
    TextStyle style;
    style.order = TextOrder::Prepared;
    const auto firstLineOf = [&](const char* text, const char* room) {
        // The room is given as a text: the line is as wide as that text plus 1, which leaves no
        // space for another letter.
        const auto line = TextLayout(text, style, TextLayout(room, style).Size().x + 1).Lines().front();
        return Characters(text, line.start, line.end - line.start);
    };
    // Two words would fit without the question mark. With it they don't, and the mark must not be
    // left behind, so the whole second word moves on.
    EXPECT_EQ(firstLineOf("גגג ?בבב אאא", "בבב אאא"), "אאא") << "a sign stays with its word";
    // HD alone would still fit, but it would be parted from Full.
    EXPECT_EQ(firstLineOf("Full HD בבב אאא", "HD בבב אאא"), "בבב אאא") << "and a name in one piece";

    style.order = TextOrder::Natural;
    const TextLayout typed("אאאאאאאא HD בבב", style, TextLayout("אאאאאאאא", style).Size().x + 1);
    ASSERT_EQ(typed.LineCount(), 2);
    // Position 10 is between H and D, 13 within the last word. From right to left HD comes first
    // and so has the larger x.
    EXPECT_GT(typed.CaretAt(10).x, typed.CaretAt(13).x) << "its second line begins on the right too";
    // The marks around the name isolate it, so the sentence takes its direction from "liked".
    // Position 2 is inside the name, 7 inside that word.
    const TextLayout named("\u2068אבג\u2069 liked it", style);
    EXPECT_LT(named.CaretAt(2).x, named.CaretAt(7).x) << "a name doesn't turn the sentence round";
}

TEST(Text, ChineseAndJapaneseHaveTheirOwnFormsOfALetter) {
    TextLayout::SetLanguage("zh-hans");
    // Both languages share one code point here, so the language alone has to choose the glyph.
    const uint32_t chinese = Lay("直").Glyphs()[0].index;
    TextLayout::SetLanguage("ja");
    EXPECT_NE(Lay("直").Glyphs()[0].index, chinese);
    // The language holds for all later layouts, so it is set back.
    TextLayout::SetLanguage("en");
}

TEST(Text, CaretsStandBetweenLettersInBothDirections) {
    const auto latin = Lay("abc");
    EXPECT_EQ(latin.CaretAt(0).x, 0);
    EXPECT_NEAR(latin.CaretAt(3).x, latin.Size().x, 0.01);
    const auto hebrew = Lay("אבג");
    // Position 0 is before the first letter, which in Hebrew is the right end.
    EXPECT_NEAR(hebrew.CaretAt(0).x, hebrew.Size().x, 0.01);
    EXPECT_NEAR(hebrew.CaretAt(3).x, 0, 0.01);
    for (const auto& text : {latin, hebrew, Lay("אב 12 cd"), Lay("one two\nthree", 60)})
        for (const auto& line : text.Lines())
            for (int i = line.start; i < line.end; i++) {
                const Vec2 caret = text.CaretAt(i);
                const int found = text.PositionAt({caret.x, caret.y - 2});
                // Compares places instead of positions, as two positions may share one place where
                // the direction changes.
                EXPECT_NEAR(text.CaretAt(found).x, caret.x, 0.01);
            }
    EXPECT_EQ(Lay("one two").Between(1, 5).size(), 1u);
    // The selection holds b, the space and the first two Hebrew letters. Those stand at the far
    // right, with the unselected letters in between.
    EXPECT_EQ(Lay("ab שלום").Between(1, 5).size(), 2u) << "a selection across directions has two pieces";
}

TEST(Text, LabelsShrinkToFit) {
    Camera::SetScreenSize({800, 600});
    Rectangle* area = Rectangle::Create("text", &Canvas::ToolbarLayer().Owner());
    auto* label = area->Owner().Add<Label>();
    label->SetText("Measurements");
    label->SetBestFit(8, 40);
    for (const float width : {60.f, 90.f, 150.f}) {
        area->SetSize({width, 30});
        EXPECT_LE(label->Laid().Size().x, width + .5f);
        EXPECT_LE(label->Laid().Size().y, 30.5f);
        EXPECT_EQ(label->LineCount(), 1) << "no word is torn";
    }
    // The limits above would also hold for tiny text; this makes sure that the label grows again
    // when it gets room.
    EXPECT_GT(label->Laid().Glyphs()[0].size, 18);
    SceneObject::DestroyAll();
}

TEST(Text, ALabelThatIsALittleTooNarrowShrinksRatherThanCuts) {
    Rectangle* area = Rectangle::Create("text", &Canvas::ToolbarLayer().Owner());
    auto* label = area->Owner().Add<Label>();
    label->SetText("Einkaufsliste");
    label->SetOverflow(TextOverflow::Ellipsis);
    // The share is of the width that the text wants at its full size; 1 just fits.
    const auto sizeIn = [&](float share) {
        area->SetSize({label->PreferredWidth() * share, 20});
        return label->Laid().Glyphs()[0].size;
    };
    EXPECT_EQ(sizeIn(1), 15);
    // 15 * 0.88 is 13.2, so size 13 fits without a cut.
    EXPECT_EQ(sizeIn(.88f), 13);
    EXPECT_FALSE(label->IsCut());
    // Half the width would need a size of about 7, which is too small, so the label keeps its full
    // size and is cut instead.
    EXPECT_EQ(sizeIn(.5f), 15) << "it is cut in any size";
    label->SetOrder(TextOrder::Natural);
    // Text in natural order isn't shrunk, even where a little would do.
    EXPECT_EQ(sizeIn(.88f), 15);
    SceneObject::DestroyAll();
}

TEST(Text, ADamagedFontIsAbsentAndLogged) {
    // Whatever a broken file says, drawing from it must not read beyond its end.
    const auto whole = Resources::Read("Fonts/Inter-Regular", Resources::Kind::Font);
    ASSERT_TRUE(whole);
    TemporaryFolder folder;
    LogCapture log;
    int number = 0;
    const auto tryOut = [&](std::string bytes) {
        // Each attempt gets a name of its own, so that no font loaded before can answer for it.
        const std::string name = "Broken" + std::to_string(number++);
        WriteFile(folder / "Fonts" / (name + ".otf"), bytes);
        Resources::Mount(folder);
        const uint16_t font = Fonts::Named(name);
        // Samples glyphs 0 to 1950 in steps of 50. The results don't matter, only that every call
        // returns.
        for (uint32_t glyph = 0; glyph < 40; glyph++) Fonts::Draw(font, glyph * 50, 20, 0);
        if (const FT_Face face = Fonts::ForShaping(font)) EXPECT_NE(face, nullptr);
    };
    // Files cut off at several points, from nothing at all to all but the last thousand bytes.
    for (const size_t size : {size_t(0), size_t(3), size_t(100), whole->size() / 3, whole->size() - 1000})
        tryOut(whole->substr(0, size));
    for (size_t step : {97u, 1009u, 20011u}) {
        std::string mangled = *whole;
        // Every chosen byte really changes: 31 * b + 7 differs from b by 30 * b + 7, which is odd
        // and so no multiple of 256. Larger steps do less damage and let more of the file be read.
        for (size_t i = step; i < mangled.size(); i += step) mangled[i] = char(mangled[i] * 31 + 7);
        tryOut(mangled);
    }
    // Broken0 is the empty file, the first one tried.
    EXPECT_TRUE(log.Contains("Broken0"));
}
