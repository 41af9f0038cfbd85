/*
 * Lowercases the text and tries one regular expression for each listed word until one matches. The
 * lists come from resources and are kept by interface language for the run, so a change of
 * language loads another set.
 */
#include "app/social/api/TextCensorship.h"

#include <algorithm>

#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "engine/base/Log.h"
#include "engine/base/PerRun.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace app {

using namespace document;

namespace {

PerRun<std::map<std::string, std::vector<std::string>>> wordsByLanguage;

void Load(const std::string& language, std::vector<std::string>& words) {
    const auto text = Resources::Read("BadWords/BadWords." + language + ".txt");
    // An empty entry must stay out of the list: its pattern would be two word boundaries, which
    // match any text that has a word.
    for (std::string& word : Split(Replaced(ToLower(text.value_or("")), "\r", "\n"), "\n", false)) {
        if (std::ranges::find(words, word) == words.end()) words.push_back(std::move(word));
        else if (Settings::IsDebug()) Log::Warning("Duplicate word: " + word);
    }
}

const std::vector<std::string>& Words() {
    const std::string& language = I18n::LanguageCodeUI();
    // The entry is made before reading, so a missing file isn't tried again. All "zh-" variants
    // share one list, and English is added once to every language.
    const auto [entry, isNew] = wordsByLanguage->try_emplace(language);
    if (isNew && language != "en") Load(language.starts_with("zh-") ? "zh" : language, entry->second);
    if (isNew) Load("en", entry->second);
    return entry->second;
}

std::string GetPattern(const std::string& word) {
    return I18n::LanguageCodeUI() == "ru" ? "\\b(\\w*" + word + "\\w*)\\b" : "\\b" + word + "\\b";
}

}  // namespace

bool TextCensorship::HasBadWord(const std::string& text) {
    const std::string lower = ToLower(text);
    return std::ranges::any_of(Words(),
                               [&](const std::string& word) { return Regex(GetPattern(word)).Matches(lower); });
}

}  // namespace app
