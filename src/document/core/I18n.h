#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "document/core/CultureInfoHelper.h"
#include "document/core/TranslationModel.h"

namespace document {

// The texts of the interface in the user's language, and the culture behind them.
//
// Code names a text by its key, most beginning with "#"; the tables are `resources/Langs/<language>.xml`. Texts in
// Arabic and Hebrew come out ready to be drawn from left to right; what people type doesn't pass here.
class I18n {
public:
    // Loads the texts of the interface language. Before, each text is its key.
    static void TranslateUI();
    static std::string Translate(const std::string& key, const std::vector<Caption>& arguments = {});
    static std::string TranslateCaseInsensitive(const std::string& key, const std::vector<Caption>& arguments = {});
    static std::string TranslateToEnglish(const std::string& text);
    // All parts in reading order. Those of one character stay as they are.
    static std::string Concat(const std::vector<Caption>& parts);
    // A text that is no translation (a date, a name) in the form in which translations come out.
    static std::string Drawn(const std::string& text);
    // The texts in a document's own `Translations` element.
    static TranslationModel GetTranslationsFromXmlNode(pugi::xml_node node, const std::string& source);

    // The language that the interface is in: one of the tables' names. Setting another loads it.
    static const std::string& LanguageCodeUI();
    static void SetLanguageCodeUI(std::string_view language);
    static std::string GetLanguageCodeUI(std::string_view language);
    static bool IsRtl();

    // ---- What the system is set to ----
    static const std::string& CultureName();
    static void SetCultureName(std::string_view name);
    static std::string LanguageCode() { return CultureInfoHelper::GetLanguageCode(CultureName()); }
    static std::string CountryCode() { return CultureInfoHelper::GetCountryCode(CultureName()); }
    static const CultureInfoHelper& CurrentCultureInfo();
    static bool UseInchesDefault();
};

}  // namespace document
