/*
 * Finds a country's continent by looking for its two letters in one string of codes per continent.
 * The rows are searched from the top, and the first that has the code gives the answer.
 */
#include "document/retail/ContinentHelper.h"

#include "engine/base/Text.h"

namespace document {

namespace {

// Neighbouring literals are joined as they stand, so a line that another one follows must end in a
// blank. Without it two codes would run together.
constexpr std::pair<const char*, std::string_view> kCountries[] = {
    {"Africa",
     "AO BF BI BJ BW CD CF CG CI CM CV DJ DZ EG EH ER ET GA GH GM GN GQ GW KE KM LR LS LY MA MG ML MR MU MW MZ "
     "NA NE NG RE RW SC SD SH SL SN SO SS ST SZ TD TG TN TZ UG YT ZA ZM ZW"},
    {"Antarctica", "AQ BV GS HM TF"},
    {"Asia",
     "AE AF BD BH BN BT CC CN CX HK ID IL IN IO IQ IR JO JP KG KH KP KR KW LA LB LK MM MN MO MV MY NP OM PH PK "
     "PS QA SA SG SY TH TJ TL TM TW UZ VN XD XE XS YE"},
    {"Europe",
     "AD AL AM AT AX AZ BA BE BG BY CH CY CZ DE DK EE ES FI FO FR GB GE GG GI GR HR HU IE IM IS IT JE KZ LI LT "
     "LU LV MC MD ME MK MT NL NO PL PT RO RS RU SE SI SJ SK SM TR UA VA"},
    {"North America",
     "AG AI AN AW BB BL BM BQ BS BZ CA CR CU CW DM DO GD GL GP GT HN HT JM KN KY LC MF MQ MS MX NI PA PM PR SV "
     "SX TC TT UM US VC VG VI"},
    {"Oceania", "AS AU CK FJ FM GU KI MH MP NC NF NR NU NZ PF PG PN PW SB TK TO TV VU WF WS XX"},
    {"South America", "AR BO BR CL CO EC FK GF GY PE PY SR UY VE"},
};

}  // namespace

std::string ContinentHelper::GetContinentByCountry(std::string_view countryCode) {
    const std::string code = engine::ToUpper(countryCode);
    // The search below is for any part of a row, so "" or "E " would be found too. Two characters
    // without a blank can only match a whole code.
    if (code.size() != 2 || engine::Contains(code, " ")) return "";
    for (const auto& [continent, countries] : kCountries)
        if (engine::Contains(countries, code)) return continent;
    return "";
}

}  // namespace document
