/*
 * Puts a Russian city name into the form used after "in", by exchanging its ending; names without
 * Cyrillic letters come back unchanged.
 */
#include "document/core/CityNames.h"

#include "engine/base/Regex.h"
#include "engine/base/Text.h"

namespace document {

using namespace engine;

std::string GetCityLocationText(std::string_view city) {
    // The first ending that fits: so much is cut, that is put in its place.
    static constexpr struct {
        std::string_view ending, cut, added;
    } kRules[] = {{"ая", "ая", "ой"}, {"ое", "е", "м"}, {"ки", "и", "ах"}, {"мь", "ь", "и"},
                  {"нь", "ь", "и"},   {"ль", "ь", "е"}, {"а", "а", "е"},   {"ец", "ец", "це"},
                  {"ия", "я", "и"},   {"о", "", ""},    {"и", "", ""},     {"", "", "е"}};
    std::string text(city);
    static const auto* cyrillic = new Regex("[а-я]", Regex::IgnoreCase);
    if (!cyrillic->Matches(text)) return text;
    // Order matters: "ки" must precede "и", and the empty ending, which fits everything, comes
    // last. "Химки" becomes "Химках", "Сочи" stays.
    for (const auto& rule : kRules) {
        if (!text.ends_with(rule.ending)) continue;
        text.erase(text.size() - rule.cut.size());
        text += rule.added;
        break;
    }
    // Adjusts a leading adjective: "Нижний Новгороде" becomes "Нижнем Новгороде".
    return Replaced(text, "ий ", "ем ");
}

}  // namespace document
