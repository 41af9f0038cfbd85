/*
 * Checks how dollar prices are shown in the user's country and how foreign prices are turned into
 * dollars. CurrencyController keeps one set of rates for the whole process: Load sets the starting
 * ones and SetCurrencyRateText replaces them. The current culture picks the currency, and the
 * converted amount is rounded to a shop-like price before it is formatted. Where a country has no
 * usable rate, the price stays in dollars.
 */
#include <gtest/gtest.h>

#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/retail/CurrencyController.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

using namespace document;

namespace {

// The folders are set before Load, which runs anew for each test, so rates replaced by one test
// don't reach the next. The destructor's body runs before the members go, so the folders are let
// go before the temporary one is removed.
class Prices : public testing::Test {
protected:
    Prices() { SetFolders(folder / "data", folder / "cache"), CurrencyController::Load(); }
    ~Prices() override { Settings::Clean(), I18n::SetCultureName("en-US"), SetFolders({}, {}); }
    // Leaves the culture set after the call. The non-breaking space is replaced so that expected
    // texts can be typed plainly.
    static std::string In(const char* culture, float dollars) {
        I18n::SetCultureName(culture);
        return Replaced(CurrencyController::GetPriceString(dollars), "\u00A0", " ");
    }

    TemporaryFolder folder;
    LogCapture log;
};

TEST_F(Prices, FollowTheCountryAndFallBackToDollars) {
    // 100 dollars become 79.99 euros and are shown without cents as 80. Dollars aren't given a
    // shop-like ending: 1299.5 is just rounded to 1,300.
    for (const auto& [culture, dollars, text] :
         std::vector<std::tuple<const char*, float, std::string>>{{"en-US", 1299.5f, "$1,300"},
                                                                  {"de-DE", 100, "80 €"},
                                                                  {"de-DE", 2000, "1.599 €"},
                                                                  {"ja-JP", 100, "￥10,299"},
                                                                  {"en-GB", 100, "£70"},
                                                                  {"de-DE", 0, "0 €"},
                                                                  {"de-DE", .3f, "0 €"},
                                                                  {"en-AQ", 100, "$100"},
                                                                  {"en-SS", 100, "$100"}})
        EXPECT_EQ(In(culture, dollars), text) << culture;
    I18n::SetCultureName("de-DE");
    EXPECT_FLOAT_EQ(CurrencyController::GetPriceInfo(100).price, 79.99f);
    // A local price is formatted without conversion. Cents are left out here when they are zero,
    // but the explicit "en-US" shows them.
    EXPECT_EQ(CurrencyController::GetLocalPriceString(12.5f, 0), "12,50\u00A0€");
    EXPECT_EQ(CurrencyController::GetLocalPriceString(12, 0), "12\u00A0€");
    EXPECT_EQ(CurrencyController::GetLocalPriceString(12, 0, "en-US"), "$12.00");
}

TEST_F(Prices, UseOtherRatesUntilTheNextStart) {
    // Rates are relative to that of USD: 100 * 1 / 2 gives 50 euros, and 100 * 300 / 2 gives
    // 15,000 yen, rounded to 14,999. A rate given as text is accepted; a rate of 0 counts as none.
    CurrencyController::SetCurrencyRateText(R"({"rates":{"USD":2,"EUR":1,"JPY":"300","GBP":0}})");
    EXPECT_EQ(In("de-DE", 100), "50 €");
    EXPECT_EQ(In("ja-JP", 100), "￥14,999");
    EXPECT_EQ(In("en-GB", 100), "$100");
    // Damaged text also drops the rates that were in use, so prices go back to dollars. A missing
    // or zero USD rate is damage too, as the others are divided by it.
    for (const char* damaged :
         {"", "[", R"({"rates":{"EUR":1}})", R"({"rates":{"USD":0,"EUR":1}})", R"({"rates":{"USD":1,"EUR":[]}})"}) {
        CurrencyController::SetCurrencyRateText(damaged);
        EXPECT_EQ(In("de-DE", 100), "$100") << damaged;
    }
    CurrencyController::Load();
    EXPECT_EQ(In("de-DE", 100), "80 €");
    // Apart from these two, no country in the table may lack a rate.
    for (const auto& [country, currency] : CurrencyController::CountryToCurrencyCode())
        EXPECT_EQ(CurrencyController::CurrencyRate().contains(currency), country != "AQ" && country != "SS") << country;
}

TEST_F(Prices, AreRoundedLikeAShopsAndTurnedBackIntoDollars) {
    // A price goes down to a round number and then a little below it: 1234.5 to 1200 and 1199,
    // 72.9 to 70 and 69.99. Between 90 and 91 the step below changes from a cent to a whole unit.
    for (const auto& [price, rounded] : std::vector<std::pair<float, float>>{{1234.5f, 1199},
                                                                             {900.5f, 899},
                                                                             {900, 899},
                                                                             {251, 249},
                                                                             {250, 249},
                                                                             {91, 89},
                                                                             {90, 89.99f},
                                                                             {72.9f, 69.99f},
                                                                             {25, 24.99f},
                                                                             {9.7f, 8.99f},
                                                                             {3.3f, 2.99f}})
        EXPECT_FLOAT_EQ(CurrencyController::BeautifullyPrice(price, true), rounded) << price;
    EXPECT_EQ(CurrencyController::GetPriceInfoInUSD({100, "EUR"})->localizedPrice, "$119");
    // A price already in dollars is passed on without rounding, and zero stays zero. An unknown
    // currency gives no result, which differs from a price of 0.
    EXPECT_EQ(CurrencyController::GetPriceInfoInUSD({12.3f, "USD"})->price, 12.3f);
    EXPECT_EQ(CurrencyController::GetPriceInfoInUSD({0, "EUR"})->price, 0);
    EXPECT_FALSE(CurrencyController::GetPriceInfoInUSD({1, "ZZZ"}));
    // Case doesn't matter, and an unknown currency falls back to the US.
    for (const auto& [currency, country] : {std::pair("usd", "US"), {"JPY", "JP"}, {"GBP", "GB"}, {"ZZZ", "US"}})
        EXPECT_EQ(CurrencyController::GetCountryCodeByCurrency(currency), country);
}

}  // namespace
