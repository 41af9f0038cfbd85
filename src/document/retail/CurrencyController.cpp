/*
 * Converts prices between dollars and the user's currency, rounds them to shop-like amounts and
 * writes them. The text of the rates comes from the settings and is parsed when a rate is first
 * needed; from the rates and the device's country follows one choice of currency, culture and
 * rate. Both are kept in one state: the choice is made again when the device's culture changes,
 * and SetCurrencyRateText drops the two together.
 */
#include "document/retail/CurrencyController.h"

#include <algorithm>
#include <cmath>

#include <nlohmann/json.hpp>

#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/retail/CultureFacts.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"

namespace document {

namespace {

constexpr char kRateKey[] = "CurrencyRateText", kDollars[] = "USD", kDollarCulture[] = "en-US";

// As it is made by default, it is the fallback to dollars. A rate of exactly 1 also tells
// GetPriceInfo to leave the price unrounded.
struct Choice {
    std::string deviceCulture;  // for which it was made
    std::string currency = kDollars, culture = kDollarCulture;
    float rate = 1;
};

struct State {
    // Empty means not parsed yet, so a text that can't be read is tried again at each call.
    CurrencyController::Rates rates;
    std::optional<Choice> choice;
};

State& Kept() {
    static auto* state = new State();
    return *state;
}

// 0 stands for a missing rate; ParseRate keeps none that is 0 or less.
float RateOf(std::string_view currency) {
    const auto& rates = CurrencyController::CurrencyRate();
    const auto found = rates.find(currency);
    return found == rates.end() ? 0 : found->second;
}

Choice Choose() {
    const std::string device = I18n::CultureName(), country = I18n::CountryCode();
    const std::string currency = CurrencyController::CurrencyOf(country);
    const float rate = RateOf(currency);
    const auto cultures =
        CultureFacts::IsKnown(device) ? std::vector{device} : CultureInfoHelper::GetCountryLocales(country);
    // A country without a currency ends here too, as its empty code finds no rate. The device's
    // culture is noted even so, or Chosen would choose again on every call.
    if (rate <= 0 || cultures.empty()) return {.deviceCulture = device};
    return {device, currency, cultures.front(), rate};
}

const Choice& Chosen() {
    auto& choice = Kept().choice;
    if (!choice || choice->deviceCulture != I18n::CultureName()) choice = Choose();
    return *choice;
}

}  // namespace

void CurrencyController::Load() { SetCurrencyRateText(DefaultCurrencyText); }

// ---- The user's currency ----

const std::string& CurrencyController::CurrencyCode() { return Chosen().currency; }

PriceInfo CurrencyController::GetPriceInfo(float dollars, const PriceInfo* maxPriceInfo) {
    const Choice& user = Chosen();
    // With the built-in rates, 100 dollars are 82.26 euros, which become 79.99. Very small amounts
    // would come out of the rounding as -0.01, hence the 0.
    const float amount = std::max(0.f, user.rate == 1 ? dollars : BeautifullyPrice(user.rate * dollars, true));
    return {amount, user.currency, GetLocalPriceString(amount, maxPriceInfo ? maxPriceInfo->price : kWholeAmountsFrom)};
}

std::optional<PriceInfo> CurrencyController::GetPriceInfoInUSD(PriceInfo price) {
    if (price.currencyCode != kDollars) {
        const float rate = RateOf(price.currencyCode);
        if (rate <= 0) {
            ErrorHelper::LogError("rate not found, CurrencyCode: " + price.currencyCode);
            return {};
        }
        // Rounded once more, so there and back isn't the same price: 79.99 euros are 97.24 dollars
        // and become 89. The new price has no text, so one is written below; a price that came in
        // dollars keeps its own.
        price = {std::max(0.f, BeautifullyPrice(price.price / rate, true)), kDollars};
    }
    if (price.localizedPrice.empty())
        price.localizedPrice = GetLocalPriceString(price.price, kWholeAmountsFrom, kDollarCulture);
    return price;
}

// ---- Writing ----

std::string CurrencyController::GetLocalPriceString(float locPrice, float maxPrice, const std::string& culture) {
    // The default of 100 isn't below the limit, so it means no decimals: 79.99 is written as 80.
    const bool useFractions = (maxPrice == 0 ? locPrice : maxPrice) < kWholeAmountsFrom;
    return I18n::Drawn(
        CleanupLocalizedPrice(FormatPriceString(locPrice, useFractions, culture.empty() ? Chosen().culture : culture)));
}

// The sign is that of the currency whose rate was used, even where the country has got another one since.
std::string CurrencyController::FormatPriceString(float locPrice, bool useFractions, const std::string& culture) {
    return CultureFacts::FormatMoney(culture, locPrice, useFractions ? 2 : 0,
                                     CurrencyOf(CultureInfoHelper::GetCountryCode(culture)));
}

std::string CurrencyController::CleanupLocalizedPrice(std::string_view priceText) {
    // Something other than a digit must follow the two zeros and is put back. That leaves the
    // thousands in "1,000" alone.
    static const auto* emptyDecimals = new Regex(R"([\.,]00([\s]*[^\d]))");
    return emptyDecimals->Replace(priceText, [](const Regex::Match& match) { return match.Group(1); });
}

float CurrencyController::BeautifullyPrice(float price, bool with99) {
    // The step depends on the price before rounding: 1234 goes down to 1200 and then 1199, 95 to
    // 90 and then 89. Exactly 90 still has a step of 5 and gives 89.99.
    const float step = price > 900 ? 100 : price > 250 ? 50 : price > 90 ? 10 : price > 25 ? 5 : price > 9 ? 1 : .5f;
    return std::trunc(price / step) * step - (!with99 ? 0 : price > 90 ? 1 : .01f);
}

// ---- Rates ----

std::string CurrencyController::CurrencyRateText() { return Settings::GetString(kRateKey, DefaultCurrencyText); }

void CurrencyController::SetCurrencyRateText(const std::string& text) {
    if (text != CurrencyRateText()) Settings::SetString(kRateKey, text);
    // The choice holds a rate from the old text, so it has to go as well. References that
    // CurrencyRate and CurrencyCode gave out end here.
    Kept() = {};
}

const CurrencyController::Rates& CurrencyController::CurrencyRate() {
    if (Kept().rates.empty()) Kept().rates = ParseRate(CurrencyRateText());
    return Kept().rates;
}

CurrencyController::Rates CurrencyController::ParseRate(std::string_view responseText) {
    const auto number = [](const nlohmann::json& value) {
        // A text that is no number throws, and the whole answer is then given up below.
        return value.is_string() ? ParseFloat(value.get<std::string>()).value() : value.get<float>();
    };
    if (responseText.empty()) return {};
    try {
        const auto answer = nlohmann::json::parse(responseText);
        // Dividing by the dollar's rate turns any base into units for one dollar. In the built-in
        // text a euro is 1 and a dollar 1.215636, so the euro's rate becomes 0.8226.
        const float dollar = number(answer.at("rates").at(kDollars));
        Rates rates;
        for (const auto& [currency, value] : answer.at("rates").items())
            if (const float rate = number(value) / dollar; dollar > 0 && rate > 0 && std::isfinite(rate))
                rates[currency] = rate;
        return rates;
    } catch (const std::exception& error) {
        Log::Debug(Concat("The exchange rates can't be read: ", error.what()));
        return {};
    }
}

// ---- Countries ----

std::string CurrencyController::CurrencyOf(std::string_view countryCode) {
    const auto found = CountryToCurrencyCode().find(countryCode);
    return found == CountryToCurrencyCode().end() ? "" : found->second;
}

std::string CurrencyController::GetCultureInfoByCurrency(std::string_view currencyCode) {
    static const auto* cultures = [] {
        auto* first = new std::map<std::string, std::string>();
        // The list is sorted and emplace keeps what is there, so the first culture by name stands
        // for a currency that several share.
        for (const std::string& culture : CultureFacts::All())
            if (std::string currency = CultureFacts::Currency(culture); !currency.empty())
                first->emplace(std::move(currency), culture);
        return first;
    }();
    const auto found = cultures->find(ToUpper(currencyCode));
    return found == cultures->end() ? "" : found->second;
}

std::string CurrencyController::GetCountryCodeByCurrency(std::string_view currencyCode) {
    const std::string culture = GetCultureInfoByCurrency(currencyCode);
    return culture.empty() ? "US" : CultureInfoHelper::GetCountryCode(culture);
}

}  // namespace document
