/*
 * Checks how start arguments set edition, device, language and link, and how the culture is put
 * together from the language asked for and the country of the system. Apply changes static state
 * that other tests share, so both tests set usual values again before they end.
 */
#include "document/core/StartValues.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <map>
#include <optional>

#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"

using namespace document;

TEST(StartValues, SetEditionDeviceAndLanguage) {
    // A value may follow its name after "=" or as the next word; a word that belongs to no option
    // is taken as the link.
    const StartValues values =
        StartValues::Apply({"--edition=kitchen", "--device", "phone", "marbelvine://project/7", "--language", "he"});
    EXPECT_EQ(values.error, "");
    EXPECT_EQ(values.link, "marbelvine://project/7");
    EXPECT_EQ(Settings::App(), Settings::AppType::Kitchen);
    EXPECT_TRUE(Device::IsMobile());
    EXPECT_TRUE(I18n::IsRtl());
    EXPECT_EQ(StartValues::Apply({"--edition", "all", "--device", "desktop", "--language", "en"}).error, "");

    // The error repeats the words that weren't understood, and the device stays as it was.
    EXPECT_EQ(StartValues::Apply({"--device", "watch"}).error, "Not understood: --device watch");
    EXPECT_EQ(StartValues::Apply({"--edition"}).error, "Not understood: --edition");
    EXPECT_TRUE(Device::IsDesktop());
}

TEST(StartValues, UnitsAndPricesAreThoseOfTheSystemsCountryWhateverTheLanguage) {
    // LC_ALL goes before the others, so fr_FR gives FR although both say en_US. "C" names no
    // country, so the money's de_AT decides. A language with a country of its own keeps it: en-US
    // measures in inches even on a German system.
    const struct {
        const char *all, *measures, *money, *country, *language, *culture;
        bool inches;
    } cases[] = {{"", "de_DE.UTF-8", "de_DE.UTF-8", "DE", "en", "en-DE", false},
                 {"", "C", "de_AT@euro", "AT", "en", "en-AT", false},
                 {"", "en_US.UTF-8", "", "US", "he", "he-US", true},
                 {"", "de_DE.UTF-8", "", "DE", "en-US", "en-US", true},
                 {"fr_FR", "en_US", "en_US", "FR", "zh-hant", "zh-hant-FR", false}};
    std::map<std::string, std::optional<std::string>> before;
    const auto set = [&](const char* name, const char* value) {
        const char* old = std::getenv(name);
        // try_emplace keeps the first value seen, which is the one from before the test; later
        // cases don't replace it. Variables that weren't set are noted as nullopt and unset at the
        // end.
        before.try_emplace(name, old ? std::optional<std::string>(old) : std::nullopt);
        setenv(name, value, true);
    };
    for (const auto& each : cases) {
        set("LC_ALL", each.all), set("LC_MEASUREMENT", each.measures), set("LC_MONETARY", each.money);
        StartValues::Apply({"--language", each.language});
        EXPECT_EQ(I18n::CultureName(), each.culture);
        EXPECT_EQ(I18n::UseInchesDefault(), each.inches) << each.culture;
        EXPECT_EQ(CultureInfoHelper::GetCountryCode(CultureInfoHelper::SystemCultureName()), each.country);
    }
    for (const auto& [name, value] : before)
        value ? setenv(name.c_str(), value->c_str(), true) : unsetenv(name.c_str());
    I18n::SetCultureName("en-US");
}
