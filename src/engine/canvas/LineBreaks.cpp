#include "engine/canvas/LineBreaks.h"

#include <unicode/brkiter.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>

#include <algorithm>

#include "engine/base/Text.h"

namespace engine {

namespace {

using Iterator = icu::BreakIterator;

Iterator* Made(Iterator* (*create)(const icu::Locale&, UErrorCode&), const char* locale) {
    UErrorCode error = U_ZERO_ERROR;
    Iterator* made = create(icu::Locale(locale), error);
    return U_SUCCESS(error) ? made : nullptr;
}

// For the place before each character and for the end, whether the iterator stops there.
std::vector<bool> StopsOf(Iterator* iterator, std::u32string_view text) {
    std::vector<bool> stops(text.size() + 1);
    if (!iterator) return stops;
    const std::u16string units = ToUtf16(FromCharacters(text));
    const icu::UnicodeString seen(false, units.data(), int(units.size()));
    iterator->setText(seen);
    size_t character = 0;
    for (int unit = 0, at = iterator->first(); at != Iterator::DONE; at = iterator->next()) {
        for (; unit < at; unit++) character += (units[unit] & 0xfc00) != 0xdc00;
        if (character < stops.size()) stops[character] = true;
    }
    return stops;
}

bool IsIn(UScriptCode script, char32_t character) {
    UErrorCode error = U_ZERO_ERROR;
    return uscript_getScript(UChar32(character), &error) == script;
}

bool IsKana(char32_t character) { return IsIn(USCRIPT_HIRAGANA, character) || IsIn(USCRIPT_KATAKANA, character); }

// Japanese may break nearly anywhere, but reads better when a line ends with a phrase, or at least with a word.
void PreferPhrases(std::u32string_view text, std::vector<LineBreak>& breaks) {
    static Iterator* const phraseIterator = Made(Iterator::createLineInstance, "ja@lb=strict;lw=phrase");
    static Iterator* const wordIterator = Made(Iterator::createWordInstance, "ja");
    const auto phrases = StopsOf(phraseIterator, text), words = StopsOf(wordIterator, text);
    for (size_t i = 1; i < text.size(); i++) {
        // The dictionary takes some endings of verbs for phrases; a true one follows a particle.
        const bool isInEnding = IsIn(USCRIPT_HIRAGANA, text[i - 1]) && IsIn(USCRIPT_HIRAGANA, text[i]) &&
                                std::u32string_view(U"はがをにへとでもの").find(text[i - 1]) == text.npos;
        if (breaks[i] == LineBreak::Good && (!phrases[i] || isInEnding))
            breaks[i] = words[i] ? LineBreak::Poor : LineBreak::None;
    }
}

}  // namespace

std::vector<LineBreak> FindLineBreaks(std::u32string_view text) {
    // Strict: no line begins with a small kana or a long vowel's stroke.
    static Iterator* const iterator = Made(Iterator::createLineInstance, "en@lb=strict");
    const auto stops = StopsOf(iterator, text);
    std::vector<LineBreak> breaks(text.size() + 1, LineBreak::Good);
    for (size_t i = 1; i < text.size(); i++) {
        const bool isInKoreanWord = IsIn(USCRIPT_HANGUL, text[i]) && u_isalnum(UChar32(text[i - 1]));
        if (!stops[i]) breaks[i] = LineBreak::None;
        else if (isInKoreanWord || text[i - 1] == kSoftHyphen) breaks[i] = LineBreak::Poor;
    }
    if (std::ranges::any_of(text, IsKana)) PreferPhrases(text, breaks);
    return breaks;
}

// The usual rules would take its punctuation for the end of the wrong word, so it breaks at blanks only. Words that run
// from left to right stay together if they can: parted, the second would be read first.
std::vector<LineBreak> FindPreparedLineBreaks(std::u32string_view text) {
    std::vector<LineBreak> breaks(text.size() + 1, LineBreak::None);
    const auto runsRight = [](char32_t character) {
        const auto direction = u_charDirection(UChar32(character));
        return direction == U_LEFT_TO_RIGHT || direction == U_EUROPEAN_NUMBER;
    };
    for (size_t i = 1; i < text.size(); i++)
        if (text[i - 1] == U' ' && text[i] != U' ')
            breaks[i] = i > 1 && runsRight(text[i - 2]) && runsRight(text[i]) ? LineBreak::Poor : LineBreak::Good;
    return breaks;
}

}  // namespace engine
