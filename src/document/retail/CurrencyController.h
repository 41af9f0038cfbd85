#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace document {

struct PriceInfo {
    float price = 0;
    std::string currencyCode;    // ISO 4217; may be empty
    std::string localizedPrice;  // for display, with the currency's sign; may be empty
};

// Prices are kept in US dollars everywhere. This turns them into the currency of the device's country, rounded as a
// shop would, and writes them as the device's culture does. Any gap falls back to dollars, written the "en-US" way.
//
//     CurrencyController::GetPriceString(100)   // "$100" in Boston, "80 €" in Bonn
//
// A culture is given by its name. Like translations, the texts come out ready to be drawn.
class CurrencyController {
public:
    using Rates = std::map<std::string, float, std::less<>>;  // units of a currency for one dollar

    // At start-up: every run begins with the built-in rates.
    static void Load();

    // ---- The user's currency ----
    static const std::string& CurrencyCode();
    // Never below 0. The text has decimals only when `maxPriceInfo`, the largest of a row of prices, is under 100.
    static PriceInfo GetPriceInfo(float dollars, const PriceInfo* maxPriceInfo = nullptr);
    static std::string GetPriceString(float dollars) { return GetPriceInfo(dollars).localizedPrice; }
    // None, logged, for a currency without a rate.
    static std::optional<PriceInfo> GetPriceInfoInUSD(PriceInfo price);

    // ---- Writing amounts that are converted already ----
    // With decimals when `maxPrice`, or for 0 the amount itself, is under 100. No culture: the user's.
    static constexpr float kWholeAmountsFrom = 100;
    static std::string GetLocalPriceString(float locPrice, float maxPrice = kWholeAmountsFrom,
                                           const std::string& culture = "");
    static std::string FormatPriceString(float locPrice, bool useFractions, const std::string& culture);
    // "12,00 €" becomes "12 €".
    static std::string CleanupLocalizedPrice(std::string_view priceText);
    // Down to a round amount, and with `with99` just below it: 72.9 becomes 69.99.
    static float BeautifullyPrice(float price, bool with99);

    // ---- Rates ----
    static const char DefaultCurrencyText[];
    // JSON with an object "rates", on any base. Setting it counts from the next price on.
    static std::string CurrencyRateText();
    static void SetCurrencyRateText(const std::string& text);
    // Empty while the text can't be read.
    static const Rates& CurrencyRate();
    static Rates ParseRate(std::string_view responseText);

    // ---- Countries, in upper case ----
    static const std::map<std::string, std::string, std::less<>>& CountryToCurrencyCode();
    // Empty for a country that isn't in that table.
    static std::string CurrencyOf(std::string_view countryCode);
    // The first culture that pays with it; empty when none does.
    static std::string GetCultureInfoByCurrency(std::string_view currencyCode);
    // "US" when no culture pays with it.
    static std::string GetCountryCodeByCurrency(std::string_view currencyCode);
};

}  // namespace document
