/*
 * Holds the data that CurrencyController works with: a JSON text of exchange rates and a table
 * from countries to currencies, built from two short lists on the first call. ParseRate reads the
 * text, so it must have "USD" among its "rates": every other number is divided by that one. Table
 * and rates are tied by the currency's code alone. A country whose currency has no rate gets its
 * prices in dollars; with the built-in text that happens to "SS", as "SSP" isn't in it.
 */
#include "document/retail/CurrencyController.h"
#include "engine/base/Text.h"

namespace document {

// Units for one euro. Those with four digits are estimates for that day.
const char CurrencyController::DefaultCurrencyText[] =
    R"({"success":true, "timestamp":1607088250, "base":"EUR", "date":"2020-12-04", "rates":{
    "AED":4.465, "AFN":93.6, "ALL":124, "AMD":622.4, "ANG":2.182, "AOA":795, "ARS":99.2, "AUD":1.636, "AWG":2.188,
    "AZN":2.067, "BAM":1.956, "BBD":2.431, "BDT":103.1, "BGN":1.956, "BHD":0.4583, "BIF":2358, "BMD":1.216,
    "BND":1.62, "BOB":8.388, "BRL":6.261, "BSD":1.216, "BTC":0.00006394, "BTN":89.71, "BWP":13.37, "BYN":3.112,
    "BYR":23830, "BZD":2.443, "CAD":1.563265, "CDF":2392, "CHF":1.083, "CLF":0.03282, "CLP":906.9, "CNY":7.938,
    "COP":4218, "CRC":733, "CUC":1.216, "CUP":32.21, "CVE":110.3, "CZK":26.5, "DJF":216, "DKK":7.445, "DOP":70.75,
    "DZD":157.4, "EGP":19.02, "ERN":18.23, "ETB":46.56, "EUR":1, "FJD":2.516, "FKP":0.903, "GBP":0.902968,
    "GEL":4.048, "GGP":0.903, "GHS":7.111, "GIP":0.903, "GMD":62.85, "GNF":12030, "GTQ":9.506, "GYD":254.1,
    "HKD":9.421, "HNL":29.42, "HRK":7.537, "HTG":81.45, "HUF":358.6, "IDR":17180, "ILS":3.975, "IMP":0.903,
    "INR":89.71, "IQD":1447, "IRR":51180, "ISK":152.6, "JEP":0.903, "JMD":177.5, "JOD":0.8619, "JPY":126.392028,
    "KES":134.9, "KGS":103.1, "KHR":4923, "KMF":492, "KPW":1094, "KRW":1318, "KWD":0.3708, "KYD":1.013, "KZT":511.8,
    "LAK":11280, "LBP":1838, "LKR":226.1, "LRD":192.1, "LSL":18.48, "LTL":3.59, "LVL":0.7355, "LYD":1.641,
    "MAD":10.92, "MDL":20.97, "MGA":4741, "MKD":61.63, "MMK":1617, "MNT":3465, "MOP":9.701, "MRO":434, "MUR":48.26,
    "MVR":18.72, "MWK":927.5, "MXN":24.07, "MYR":4.935, "MZN":90.44, "NAD":18.48, "NGN":463.2, "NIO":42.36,
    "NOK":10.67, "NPR":143.6, "NZD":1.725, "OMR":0.468, "PAB":1.216, "PEN":4.364, "PGK":4.279, "PHP":58.47,
    "PKR":194.7, "PLN":4.474, "PYG":8546, "QAR":4.426, "RON":4.875, "RSD":117.6, "RUB":90.101664, "RWF":1203,
    "SAR":4.56, "SBD":9.749, "SCR":25.29, "SDG":67.22, "SEK":10.26, "SGD":1.62, "SHP":0.903, "SLL":12280, "SOS":707.5,
    "SRD":17.2, "STD":24800, "SVC":10.64, "SYP":623.6, "SZL":18.48, "THB":36.65, "TJS":13.77, "TMT":4.255,
    "TND":3.294, "TOP":2.784, "TRY":9.482, "TTD":8.254, "TWD":34.34, "TZS":2819, "UAH":34.4, "UGX":4480,
    "USD":1.215636, "UYU":51.79, "UZS":12690, "VEF":12.14, "VND":28120, "VUV":134.9, "WST":3.1, "XAF":656,
    "XAG":0.05033, "XAU":0.0006613, "XCD":3.286, "XDR":0.8461, "XOF":656, "XPF":119.4, "YER":304.3, "ZAR":18.48,
    "ZMK":10940, "ZMW":25.53, "ZWL":391.4}})";

// The first list gives a currency and all its countries, the second only currencies whose first
// two letters are the country. A country belongs in one of them, since whichever is entered first
// wins. "AQ" is entered with an empty currency, which to a caller of CurrencyOf looks the same as
// a country that isn't there.
const std::map<std::string, std::string, std::less<>>& CurrencyController::CountryToCurrencyCode() {
    static constexpr std::pair<const char*, const char*> kShared[] = {
        {"EUR", "AD BE DE EE FI FR GF TF GR GP IE IT XK LV LU MT MQ YT MC ME NL AT PT RE SM BL SK SI ES PM VA CY"},
        {"USD", "AS IO EC SV GU VG VI MH FM MP TL PW PR TC US"},
        {"XCD", "AI AG DM GD MS KN LC VC"},
        {"AUD", "AU HM KI CC NR NF TV CX"},
        {"XOF", "BJ BF CI GW ML NE SN TG"},
        {"XAF", "GQ GA CM TD CF"},
        {"NZD", "CK NZ NU TK"},
        {"NOK", "BV NO SJ"},
        {"ANG", "CW AN SX"},
        {"DKK", "DK FO GL"},
        {"XPF", "PF NC WF"},
        {"GBP", "PN GS GB"},
        {"CDF", "CD CG"},
        {"ILS", "IL PS"},
        {"CHF", "LI CH"},
        {"MAD", "MA EH"},
        {"", "AQ"}};
    // Each begins with the code of its one country.
    static constexpr char kNational[] =
        "AED AFN ALL AMD AOA ARS AWG AZN BAM BBD BDT BGN BHD BIF BMD BND BOB BRL BSD BTN BWP BYR BZD CAD CLP CNY "
        "COP CRC CUP CVE CZK DJF DOP DZD EGP ERN ETB FJD FKP GEL GGP GHS GIP GMD GNF GTQ GYD HKD HNL HRK HTG HUF "
        "IDR IMP INR IQD IRR ISK JEP JMD JOD JPY KES KGS KHR KMF KPW KRW KWD KYD KZT LAK LBP LKR LRD LSL LTL LYD "
        "MDL MGA MKD MMK MNT MOP MRO MUR MVR MWK MXN MYR MZN NAD NGN NIO NPR OMR PAB PEN PGK PHP PKR PLN PYG QAR "
        "RON RSD RUB RWF SAR SBD SCR SDG SEK SGD SHP SLL SOS SRD SSP STD SYP SZL THB TJS TMT TND TOP TRY TTD TWD "
        "TZS UAH UGX UYU UZS VEF VND VUV WST YER ZAR ZMK ZWL";

    // Built once and kept to the end of the run, so the reference that is returned stays good.
    static const auto* table = [] {
        auto* currencies = new std::map<std::string, std::string, std::less<>>();
        // "XOF" with "BJ BF" gives the two entries "BJ" to "XOF" and "BF" to "XOF". Codes are
        // parted by single blanks, and the case they have here is the one they must be looked up
        // in.
        for (const auto& [currency, countries] : kShared)
            for (const std::string& country : engine::Split(countries, " ")) currencies->emplace(country, currency);
        // "AED" is entered for "AE". A currency that isn't named after its country, such as "XCD",
        // has to stand in the shared list instead, or it would go to a country "XC". As above,
        // each line of the list but the last needs its closing blank to keep two codes apart.
        for (const std::string& currency : engine::Split(kNational, " "))
            currencies->emplace(currency.substr(0, 2), currency);
        return currencies;
    }();
    return *table;
}

}  // namespace document
