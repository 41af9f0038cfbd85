/*
 * Turns typed words into groups of equivalent forms and scores names and texts against them. The
 * constructor folds the words, joins known phrases, drops fillers and marks one word as the thing
 * that is sought. ByName and ByMention then give an Answer with one number for each entry of
 * words_, in the same order; Improve merges such answers, and IsNamed and Sum judge them. Answers
 * fit only the object that made them. Names and texts must be passed in Folded form, since the
 * comparison knows no capitals.
 */
#include "document/catalog/SearchWords.h"

#include <unicode/normalizer2.h>

#include <algorithm>
#include <iterator>

#include "document/catalog/FurnitureSearchStorage.h"
#include "document/core/I18n.h"
#include "engine/base/Text.h"

namespace document {

using namespace engine;

namespace {

using Storage = FurnitureSearchStorage;

// How a name holds a word, as points.
constexpr int kInside = 4, kWhole = 8, kThing = 12, kMentioned = 5;
constexpr int kAsTyped = 1;    // more for the typed word than for another one that means the same
constexpr int kAnswered = 12;  // for each word that is answered at all
// Anything shorter counts only as a word of its own: "bed" isn't in "bedside".
constexpr int kLongEnough = 4;

// Bytes with the high bit belong to UTF-8 characters beyond ASCII and count as letters, so such
// words aren't cut apart. Capitals don't count, which is why the text must be folded before.
bool IsLetter(char c) { return (c & 0x80) || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9'); }

size_t EndOfWord(std::string_view text, size_t at) {
    while (at < text.size() && IsLetter(text[at])) at++;
    return at;
}

// The thing that a name names: its last word in "Round table" and before "with" in "Table with a drawer", its first one
// in "Table basse".
bool IsThing(std::string_view name, size_t begin, size_t end, bool isThingFirst) {
    if (isThingFirst) return std::none_of(name.begin(), name.begin() + long(begin), IsLetter);
    while (end < name.size() && name[end] == ' ') end++;
    // Only spaces were skipped, so a comma or the end of the name leaves `next` at `end`, and the
    // word is the thing. In "table lamp" the next word is "lamp", no filler, so "table" isn't.
    const size_t next = EndOfWord(name, end);
    return next == end || Storage::IsFiller(name.substr(end, next - end));
}

int FindIn(std::string_view name, const std::string& form, bool isThingFirst) {
    const bool standsAlone = StandsAlone(form), isLong = !standsAlone || CharacterCount(form) >= kLongEnough;
    int best = 0;
    // Goes through all places, overlapping ones too, as a later one may count more: in "table lamp
    // table" the last makes it the thing.
    for (size_t at = name.find(form); at != name.npos; at = name.find(form, at + 1)) {
        const bool isBegin = at == 0 || !IsLetter(name[at - 1]);
        const size_t end = EndOfWord(name, at + form.size());
        const std::string_view ending = name.substr(at + form.size(), end - at - form.size());
        // Allows for endings such as a plural: a long form may be followed by up to two more
        // characters, a short one only by "s". So "sofa" ends in "sofas" and "bed" in "beds", but
        // "bed" doesn't in "bedside".
        const bool isEnd = ending.empty() || (standsAlone && (isLong ? CharacterCount(ending) <= 2 : ending == "s"));
        if (!isLong && !(isBegin && isEnd)) continue;
        // The last part of a compound says what it is; "clamp" is none.
        const bool isThing = isEnd && (isBegin || !standsAlone || (at > 1 && IsLetter(name[at - 2]))) &&
                             IsThing(name, at, end, isThingFirst);
        // "shelf" in "bookshelf" is the thing, as two letters stand before it; "lamp" in "clamp"
        // has one and gets kInside. In "table lamp", "lamp" gives 12 and "table" 8.
        best = std::max(best, isThing ? kThing : isBegin && isEnd ? kWhole : standsAlone ? kInside : kWhole);
    }
    return best;
}

bool IsThingFirst(std::string_view language) {
    for (const char* each : {"ar", "es", "fr", "he", "id", "it", "pl", "pt", "ro", "th"})
        if (language == each) return true;
    return false;
}

void AddOnce(SearchWords::Words& words, const std::string& word) {
    if (!word.empty() && std::ranges::count(words, word) == 0) words.push_back(word);
}

// The word and all that the catalog calls the same.
SearchWords::Words FormsOf(const std::string& word) {
    SearchWords::Words forms;
    for (const std::string& form : {word, Storage::ToSingleNumber(word)}) AddOnce(forms, form);
    // The list grows while it is read, so aliases of aliases are found too; AddOnce ends this when
    // nothing new comes. The typed word must stay first, because IsTyped relies on forms[0].
    for (size_t i = 0; i < forms.size(); i++) AddOnce(forms, Storage::AliasOf(forms[i]));
    return forms;
}

// Says nothing alone.
bool IsVague(const std::string& form) {
    static constexpr std::string_view kVague[] = {
        "color", "white",  "brown", "black", "grey", "pink",  "red",   "blue",    "green",  "yellow", "size",  "large",
        "small", "medium", "tiny",  "round", "wood", "metal", "glass", "leather", "marble", "oak",    "walnut"};
    return std::ranges::count(kVague, form) > 0 || form.find_first_of("0123456789") != form.npos;
}

}  // namespace

std::string SearchWords::Folded(std::string_view text) {
    const std::string lower = ToLower(Replaced(text, "’", "'"));
    if (std::ranges::none_of(lower, [](char c) { return c & 0x80; })) return lower;
    UErrorCode error = U_ZERO_ERROR;
    const auto *apart = icu::Normalizer2::getNFDInstance(error), *together = icu::Normalizer2::getNFCInstance(error);
    if (U_FAILURE(error)) return lower;
    // Taken apart, "é" is "e" and an accent in the range 0x300 to 0x36F, which is dropped. Joining
    // the rest again restores characters such as Korean syllables, which were split as well.
    const auto all = apart->normalize(icu::UnicodeString::fromUTF8(lower), error);
    icu::UnicodeString letters;
    for (int32_t i = 0; i < all.length(); i++)
        if (all[i] < 0x300 || all[i] > 0x36F) letters.append(all[i]);
    std::string folded;
    return together->normalize(letters, error).toUTF8String(folded);
}

SearchWords::SearchWords(const Words& typed) {
    Words folded;
    for (const std::string& word : typed) folded.push_back(Folded(word));
    size_t phraseEnd = 0;  // of what stands before "with"
    for (size_t i = 0, count; i < folded.size(); i += count) {
        // "L shaped" means something only together.
        std::string text;
        // The longest phrase of up to four words that has an alias wins. A single word ends the
        // loop in any case, so `count` is at least 1 and the outer loop moves on.
        for (count = std::min<size_t>(4, folded.size() - i); count > 0; count--) {
            text = Join({folded.begin() + long(i), folded.begin() + long(i + count)}, " ");
            if (count == 1 || !Storage::AliasOf(text).empty()) break;
        }
        if (count > 1) words_.push_back({FormsOf(text)});
        else if (!Storage::IsFiller(text)) std::ranges::move(Understood(text, typed[i]), std::back_inserter(words_));
        else if (phraseEnd == 0) phraseEnd = words_.size();
    }
    // If nothing but fillers was typed, they are searched for as they are, rather than finding
    // nothing.
    if (words_.empty())
        for (const std::string& word : folded) words_.push_back({{word}});
    if (phraseEnd == 0) phraseEnd = words_.size();

    for (size_t i = 0; i < words_.size(); i++) {
        words_[i].isVague = std::ranges::any_of(words_[i].forms, IsVague);
        words_[i].isExtra = i >= phraseEnd;
    }
    const bool isFirst = IsThingFirst(I18n::LanguageCodeUI());
    // The last match stays. For "round table with drawer" phraseEnd is 2 and thing_ becomes 1, as
    // "round" is vague. Where the thing comes first the places run backwards, so the first word
    // that isn't vague stays.
    for (size_t i = 0; i < phraseEnd; i++)
        if (const size_t place = isFirst ? phraseEnd - 1 - i : i; !words_[place].isVague) thing_ = place;
}

std::vector<SearchWords::Word> SearchWords::Understood(const std::string& folded, const std::string& typed) {
    Word word{FormsOf(folded)};
    // A text of the interface stands for the English one.
    AddOnce(word.forms, Folded(I18n::TranslateToEnglish(typed)));
    const auto add = [&](const Words& others) {
        for (const std::string& other : others)
            for (const std::string& form : FormsOf(other)) AddOnce(word.forms, form);
        return !others.empty();
    };
    // Goes from the surest guess to the loosest and stops at the first that finds something. A
    // word that is known gets no guesses, which would only blur the search.
    if (Storage::IsKnown(folded) || add(Storage::FindBegun(folded)) || add(Storage::FindStem(folded)) ||
        add(Storage::FindNear(folded, 1)))
        return {word};
    std::vector<Word> parts;
    for (const std::string& part : Storage::SplitCompound(folded)) parts.push_back({FormsOf(part)});
    if (!parts.empty()) return parts;
    // The wider search comes after the compound, so that a real compound isn't taken for a slip. A
    // word still unknown then is one that IsNamed doesn't ask for.
    word.isKnown = add(Storage::FindNear(folded, 2)) || std::ranges::any_of(word.forms, Storage::IsKnown);
    return {word};
}

SearchWords::Words SearchWords::Forms() const {
    Words forms;
    for (const Word& word : words_)
        for (const std::string& form : word.forms) AddOnce(forms, form);
    return forms;
}

SearchWords::Words SearchWords::TypedForms() const {
    Words forms;
    for (const Word& word : words_)
        for (const std::string& form : word.forms)
            if (word.IsTyped(form)) AddOnce(forms, form);
    return forms;
}

bool SearchWords::Word::IsTyped(const std::string& form) const {
    return form == forms[0] || form == Storage::ToSingleNumber(forms[0]);
}

SearchWords::Answer SearchWords::ByName(std::string_view english, std::string_view shown) const {
    const bool isFirst = IsThingFirst(I18n::LanguageCodeUI());
    Answer answer;
    for (const Word& word : words_) {
        int best = 0;
        for (const std::string& form : word.forms) {
            const int found = std::max(FindIn(english, form, false), FindIn(shown, form, isFirst));
            // The extra point breaks ties: a name with the typed word as its thing gives 13, one
            // with an alias 12.
            best = std::max(best, found > 0 && word.IsTyped(form) ? found + kAsTyped : found);
        }
        answer.push_back(best);
    }
    return answer;
}

SearchWords::Answer SearchWords::ByMention(std::string_view text) const {
    Answer answer;
    // A mention needs the form as a word, not inside another. Its 5 points are more than kInside
    // but less than kWhole, so a mention alone doesn't make IsNamed true for a known word.
    for (const Word& word : words_)
        answer.push_back(std::ranges::any_of(
                             word.forms, [&](const std::string& form) { return FindIn(text, form, false) >= kWhole; })
                             ? kMentioned
                             : 0);
    return answer;
}

void SearchWords::Improve(Answer& answer, const Answer& other) {
    for (size_t i = 0; i < answer.size(); i++) answer[i] = std::max(answer[i], other[i]);
}

bool SearchWords::IsNamed(const Answer& answer) const {
    // If the catalog knows none of the words this is true for any answer, even one of zeros.
    for (size_t i = 0; i < answer.size(); i++)
        if (answer[i] < kWhole && words_[i].isKnown) return false;
    return true;
}

int SearchWords::Sum(const Answer& answer) const {
    int things = 0, vague = 0;
    bool isAllVague = true;
    for (size_t i = 0; i < answer.size(); i++) {
        // For "bedside lamp" with answers 9 and 13 the sum is 9 + 12 + 13 * 2 + 12 = 59; with
        // "lamp" alone it is 38. Words behind "with" add their points without the 12.
        if (answer[i] > 0)
            (words_[i].isVague ? vague : things) +=
                answer[i] * (i == thing_ ? 2 : 1) + (words_[i].isExtra ? 0 : kAnswered);
        isAllVague &= words_[i].isVague;
    }
    // For "white lamp" a white sofa gets 0, because only the vague word is answered. If all words
    // are vague, they count.
    return things > 0 || isAllVague ? things + vague : 0;
}

}  // namespace document
