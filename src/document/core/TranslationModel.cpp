/*
 * Turns keys into the texts of one language, with English as the fallback, and lays right-to-left
 * texts out in drawing order. Translate() finds the text, puts the arguments in and passes the
 * whole to Drawn(), which records its result in a map that all models share. Through that map a
 * text that was already drawn is recognised and not reordered again, and TranslateToEnglish() and
 * ToReadingOrder() get back to the words behind it.
 */
#include "document/core/TranslationModel.h"

#include <algorithm>
#include <memory>

#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/ushape.h>

#include "document/core/ErrorHelper.h"
#include "document/core/ReadingOrder.h"
#include "document/core/Settings.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace document {

using namespace engine;

namespace {

// What Drawn() has handed out, with the text behind it in reading order.
std::unordered_map<std::string, std::string>& DrawnTexts() {
    // Allocated once and not deleted, so the reference stays good even while other static objects
    // are torn down.
    static auto* texts = new std::unordered_map<std::string, std::string>();
    return *texts;
}

// Around what is put into a right-to-left text, so that "2.5 m" stays in its own order.
constexpr char kIsolate[] = "\u2068", kEndIsolate[] = "\u2069";

// One line, joined and in drawing order. Lines without right-to-left letters stay as they are.
std::string DrawnLine(const std::string& line) {
    const std::u16string letters = ToUtf16(line);
    const auto isRightToLeft = [](char16_t letter) {
        const auto direction = u_charDirection(letter);
        return direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC;
    };
    // The isolate marks only steer the reordering, which such a line skips, so they are taken out
    // by hand here.
    if (std::ranges::none_of(letters, isRightToLeft)) return Replaced(Replaced(line, kIsolate, ""), kEndIsolate, "");

    // ICU calls do nothing once the status holds an error, so the one check at the end covers
    // every call that takes it.
    UErrorCode status = U_ZERO_ERROR;
    std::u16string joined(letters.size(), u' ');
    // Shaping comes before reordering because it looks for each letter's neighbours in reading
    // order. It can shorten the line, as lam and alef merge into one sign, hence the cut to the
    // returned length. The loop below maps vowel signs back in pairs: 0xFE76 and 0xFE77 both give
    // 0x064B + 3 = 0x064E.
    joined.resize(u_shapeArabic(letters.data(), int(letters.size()), joined.data(), int(joined.size()),
                                U_SHAPE_LETTERS_SHAPE | U_SHAPE_TEXT_DIRECTION_LOGICAL | U_SHAPE_LENGTH_GROW_SHRINK,
                                &status));
    // Vowel signs stand on their letters, not on a stroke of their own.
    for (char16_t& letter : joined)
        if (letter >= 0xFE70 && letter <= 0xFE7F) letter = char16_t(0x064B + (letter - 0xFE70) / 2);
    // The base direction is fixed, so a line that begins with a Latin word is still laid out from
    // the right. ICU keeps a pointer to `joined`, which must stay unchanged until the line is
    // written.
    const std::unique_ptr<UBiDi, void (*)(UBiDi*)> order(ubidi_open(), ubidi_close);
    ubidi_setPara(order.get(), joined.data(), int(joined.size()), UBIDI_RTL, nullptr, &status);
    std::u16string drawn(joined.size(), u' ');
    drawn.resize(ubidi_writeReordered(order.get(), drawn.data(), int(drawn.size()),
                                      UBIDI_DO_MIRRORING | UBIDI_KEEP_BASE_COMBINING | UBIDI_REMOVE_BIDI_CONTROLS,
                                      &status));
    return U_SUCCESS(status) ? FromUtf16(drawn) : line;
}

}  // namespace

TranslationTable::TranslationTable(pugi::xml_node translations, std::string source) : source_(std::move(source)) {
    for (const pugi::xml_node key : translations.children("Key")) {
        const std::string name = key.attribute("name").value(), text = Trimmed(key.text().get());
        if (name.empty()) {
            ErrorHelper::LogError("Empty translation key, file:" + source_);
            continue;
        }
        // An empty text is stored all the same, so Find() succeeds for it and Translate() doesn't
        // turn to English.
        if (text.empty()) ErrorHelper::LogError(Concat("Empty translation '", name, "' value in '", source_, "'"));
        const auto [place, isNew] = places_.try_emplace(name, entries_.size());
        if (isNew) {
            entries_.emplace_back(name, text);
        } else {
            // The last text wins but keeps the first place: A, B, A leaves A with its second text,
            // then B.
            ErrorHelper::LogError(Concat("Duplicated translation '", name, "' in '", source_, "'"));
            entries_[place->second].second = text;
        }
    }
}

// The pointer leads into the table's own entries, so it must not outlive the table.
const std::string* TranslationTable::Find(const std::string& key) const {
    const auto place = places_.find(key);
    return place == places_.end() ? nullptr : &entries_[place->second].second;
}

TranslationModel::TranslationModel(std::string language, TranslationTable texts, TranslationTable english,
                                   bool reportsMissing)
    : language_(std::move(language)),
      texts_(std::move(texts)),
      english_(std::move(english)),
      reportsMissing_(reportsMissing) {}

std::string TranslationModel::Translate(const std::string& key, const std::vector<Caption>& arguments) const {
    if (key.empty()) return key;
    const std::string* found = texts_.Find(key);
    if (!found) {
        found = english_.Find(key);
        const bool isEnough = found && Settings::IsDebug();  // the makers' tools speak English only
        if (!isEnough && key.starts_with('#') && reportsMissing_)
            ErrorHelper::LogError(Concat("translations '", key, "' not found in ", texts_.Source()));
    }

    // An argument that is a key comes back from the inner call already drawn. Part() returns it to
    // reading order, so that the whole sentence is reordered just once.
    std::vector<std::string> texts;
    for (const Caption& argument : arguments)
        texts.push_back(Part(argument.IsKey() ? Translate(argument.Name()) : argument.Name()));
    // "|" is replaced before the arguments go in, so one inside an argument stays as it is.
    return Drawn(Filled(Replaced(found ? *found : InReadingOrder(key), "|", "\n"), texts));
}

std::string TranslationModel::TranslateToEnglish(const std::string& shown) const {
    const std::string text = InReadingOrder(shown);
    if (text.empty()) return text;
    const auto entry =
        std::ranges::find_if(texts_.Entries(), [&](const auto& each) { return EqualIgnoringCase(each.second, text); });
    if (entry == texts_.Entries().end()) return text;
    const std::string& key = entry->first;
    const std::string* found = english_.Find(key);
    // A key without "#" serves as its own English text.
    const std::string english = found ? *found : key.starts_with('#') ? "" : key;
    if (english.empty()) return text;
    // "door" gives lower case, "Door" a capital first letter, and "DOOR" the English as it is
    // stored. Scripts without letter case, such as Hebrew, take the first branch.
    if (text == ToLower(text)) return ToLower(english);
    return text == UpperFirst(ToLower(text)) ? UpperFirst(ToLower(english)) : english;
}

std::string TranslationModel::FindKey(std::string_view text) const {
    for (const auto& [key, english] : english_.Entries())
        if (EqualIgnoringCase(key, text)) return key;
    // A second pass, so that a matching key wins over a matching text that stands earlier in the
    // table.
    for (const auto& [key, english] : english_.Entries())
        if (EqualIgnoringCase(english, text)) return key;
    return "";
}

std::string TranslationModel::Drawn(const std::string& text) const {
    if (!IsRtl() || DrawnTexts().contains(text)) return text;
    std::vector<std::string> lines;
    // Each line is reordered alone; otherwise the lines themselves could change places.
    for (const std::string& line : Split(text, "\n")) lines.push_back(DrawnLine(line));
    const std::string drawn = Join(lines, "\n");
    if (drawn != text) DrawnTexts()[drawn] = text;
    return drawn;
}

std::string TranslationModel::Part(const std::string& text) const {
    return IsRtl() ? kIsolate + InReadingOrder(text) + kEndIsolate : text;
}

// Keeps the isolate marks, which the text needs if it goes through Drawn() again; ToReadingOrder()
// strips them.
std::string TranslationModel::InReadingOrder(const std::string& text) {
    const auto drawn = DrawnTexts().find(text);
    return drawn == DrawnTexts().end() ? text : drawn->second;
}

std::string ToReadingOrder(const std::string& drawn) {
    const auto found = DrawnTexts().find(drawn);
    return found == DrawnTexts().end() ? drawn : Replaced(Replaced(found->second, kIsolate, ""), kEndIsolate, "");
}

}  // namespace document
