/*
 * Keeps the interface's culture, language and translation tables in one shared state and answers
 * text requests from the current table. The culture yields a language code, which is narrowed to
 * one of the known languages; TranslateUI loads the table for it, or takes it from those already
 * loaded, and sets up layout and templates to match. Until then lookups return their keys. Culture
 * and language are worked out on first use, so no call is needed before asking for them.
 */
#include "document/core/I18n.h"

#include <algorithm>
#include <map>
#include <optional>

#include "document/core/ErrorHelper.h"
#include "document/core/XmlHelper.h"
#include "engine/base/Text.h"
#include "engine/canvas/Templates.h"
#include "engine/canvas/TextLayout.h"
#include "engine/resources/Resources.h"

namespace document {

using namespace engine;

namespace {

constexpr std::string_view kLanguages[] = {"en", "ar", "cs", "da", "de", "es", "fr",      "he",
                                           "hu", "id", "it", "ja", "ko", "nb", "nl",      "pl",
                                           "pt", "ro", "ru", "sv", "th", "tr", "zh-hans", "zh-hant"};
// Other codes for these languages, and languages whose readers know one of them.
constexpr std::pair<std::string_view, std::string_view> kAliases[] = {
    {"in", "id"}, {"be", "ru"}, {"uk", "ru"}, {"iw", "he"},         {"ji", "he"},
    {"yi", "he"}, {"nn", "nb"}, {"no", "nb"}, {"zh-hk", "zh-hant"}, {"zh-mo", "zh-hant"}};

struct State {
    std::optional<CultureInfoHelper> culture;
    std::string language;  // empty: follows the culture
    // Map entries stay where they are when others are added, so `current` remains valid as more
    // languages load.
    std::map<std::string, TranslationModel> models;
    const TranslationModel* current = nullptr;
};

State& Get() {
    static auto* state = new State();
    return *state;
}

TranslationTable Load(const std::string& language) {
    const std::string file = language + ".xml";
    const auto text = Resources::Read("Langs/" + file);
    // A file that can't be read is logged, and the table is then built from an empty node.
    if (!text) ErrorHelper::LogError("Unable to open Langs/" + file);
    pugi::xml_document document;
    // The parsed nodes belong to `document`, so the table is built here, while it still lives.
    return {text ? XmlHelper::Parse(document, *text, file) : pugi::xml_node(), file};
}

}  // namespace

void I18n::TranslateUI() {
    State& state = Get();
    const std::string& language = LanguageCodeUI();
    auto model = state.models.find(language);
    if (model == state.models.end()) {
        // English is loaded beside every language and handed to the model as its second table.
        TranslationTable english = Load("en");
        TranslationTable texts = language == "en" ? english : Load(language);
        model = state.models.emplace(language, TranslationModel(language, std::move(texts), std::move(english), true))
                    .first;
    }
    state.current = &model->second;
    TextLayout::SetLanguage(language);
    // Right-to-left translations come out already arranged, so the layout must take them as
    // prepared and not order them again.
    TextLayout::SetDefaultOrder(IsRtl() ? TextOrder::Prepared : TextOrder::Natural);
    Templates::SetMirrored(IsRtl());
}

std::string I18n::Translate(const std::string& key, const std::vector<Caption>& arguments) {
    return Get().current ? Get().current->Translate(key, arguments) : key;
}

std::string I18n::TranslateCaseInsensitive(const std::string& key, const std::vector<Caption>& arguments) {
    const std::string found = Get().current ? Get().current->FindKey(key) : "";
    return Translate(found.empty() ? Drawn(key) : found, arguments);
}

std::string I18n::TranslateToEnglish(const std::string& text) {
    return Get().current ? Get().current->TranslateToEnglish(text) : text;
}

std::string I18n::Concat(const std::vector<Caption>& parts) {
    std::string text;
    for (const Caption& part : parts) {
        const std::string& name = part.Name();
        // Blanks and single characters, such as the "x" between two measures, skip the lookup.
        // Drawn then arranges the joined text once, as a whole.
        const bool isText = !IsBlank(name) && CharacterCount(name) > 1;
        text += !isText ? name : Get().current ? Get().current->Part(part.Text()) : name;
    }
    return Drawn(text);
}

std::string I18n::Drawn(const std::string& text) { return Get().current ? Get().current->Drawn(text) : text; }

TranslationModel I18n::GetTranslationsFromXmlNode(pugi::xml_node node, const std::string& source) {
    const std::string& language = LanguageCodeUI();
    const pugi::xml_node translations = node.child("Translations"), own = translations.child(language.c_str());
    TranslationTable english(translations.child("en"), source + "/en");
    // A document without texts in the user's language falls back to English, and the model is then
    // marked "en" as well. Missing elements are empty pugi nodes, which can be asked for children
    // without a check.
    TranslationTable texts = own && language != "en" ? TranslationTable(own, source + "/" + language) : english;
    return TranslationModel(own ? language : "en", std::move(texts), std::move(english), false);
}

const std::string& I18n::LanguageCodeUI() {
    State& state = Get();
    // The returned reference points into the shared state: its text changes with SetLanguageCodeUI
    // and is emptied by SetCultureName until the next call here.
    if (state.language.empty()) state.language = GetLanguageCodeUI(LanguageCode());
    return state.language;
}

void I18n::SetLanguageCodeUI(std::string_view language) {
    const std::string code = GetLanguageCodeUI(language);
    // Asking for the current language also settles the culture, so creating the culture later
    // can't clear the choice made below. An unchanged language returns without loading anything.
    if (code == LanguageCodeUI()) return;
    Get().language = code;
    TranslateUI();
}

std::string I18n::GetLanguageCodeUI(std::string_view language) {
    // The full code is tried before the part ahead of the hyphen: "zh-hk" finds its alias at once,
    // while "de-AT" matches only as "de".
    for (const std::string_view candidate : {language, language.substr(0, language.find('-'))}) {
        if (std::ranges::find(kLanguages, candidate) != std::end(kLanguages)) return std::string(candidate);
        for (const auto& [code, known] : kAliases)
            if (candidate == code) return std::string(known);
    }
    // Unknown languages read English. Chinese that matched neither list is settled by the country
    // of the current culture: traditional script for TW, MO and HK, simplified for the rest.
    if (!language.starts_with("zh")) return "en";
    const std::string country = CountryCode();
    return country == "TW" || country == "MO" || country == "HK" ? "zh-hant" : "zh-hans";
}

bool I18n::IsRtl() { return LanguageCodeUI() == "ar" || LanguageCodeUI() == "he"; }

const std::string& I18n::CultureName() { return CurrentCultureInfo().Name(); }

void I18n::SetCultureName(std::string_view name) {
    // Clearing the language makes the next LanguageCodeUI derive it from the new culture. The
    // loaded texts stay in use until TranslateUI runs.
    Get().culture.emplace(CultureInfoHelper::FixCultureName(name)), Get().language.clear();
}

const CultureInfoHelper& I18n::CurrentCultureInfo() {
    if (!Get().culture) SetCultureName(CultureInfoHelper::SystemCultureName());
    return *Get().culture;
}

bool I18n::UseInchesDefault() { return CultureName().ends_with("-US") || CultureName().ends_with("-CA"); }

}  // namespace document
