/*
 * Checks translation, right-to-left text, the choice of the interface language, plural forms and
 * the writing of dates. Many tests build a TranslationModel from small tables of their own; others
 * switch the global language through I18n. Speak sets the culture first and then loads the texts
 * for it, while tests that need no texts call SetCultureName alone. Right-to-left results come out
 * in drawing order, so they are compared in that order or turned back first.
 */
#include "document/core/I18n.h"

#include <set>

#include <gtest/gtest.h>

#include "document/core/CityNames.h"
#include "document/core/DateTimeHelper.h"
#include "document/core/ReadingOrder.h"
#include "document/core/Settings.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/canvas/TextLayout.h"

using namespace document;
using namespace engine;

namespace {

// The source is the name that log messages give for the table. Elements of pugixml are handles
// into their document, which ends with this function, so the table must copy what it reads.
TranslationTable Table(const std::string& keys, const std::string& source) {
    pugi::xml_document document;
    document.load_string(("<Translations>" + keys + "</Translations>").c_str());
    return TranslationTable(document.document_element(), source);
}

std::string Key(const std::string& name, const std::string& text) {
    return "<Key name='" + name + "'>" + text + "</Key>";
}

class I18nTest : public testing::Test {
protected:
    // The culture is global, so each test hands English back to the next.
    ~I18nTest() override { Speak("en-US"); }
    static void Speak(const std::string& culture) {
        I18n::SetCultureName(culture);
        I18n::TranslateUI();
    }

    LogCapture log_;
};

}  // namespace

TEST_F(I18nTest, TextsFallBackToEnglishThenToTheirKey) {
    const TranslationModel model("de", Table(Key("#Chair", " Stuhl ") + Key("#Of", "{0} von {1}|heute"), "de.xml"),
                                 Table(Key("#Chair", "Chair") + Key("#Sofa", "Sofa"), "en.xml"), true);
    // Spaces around a text are cut off, and below '|' becomes a line break. An argument that is
    // itself a key is translated, and a placeholder without an argument stays as it stands.
    EXPECT_EQ(model.Translate("#Chair"), "Stuhl");
    EXPECT_EQ(model.Translate("#Of", {"3", "#Chair"}), "3 von Stuhl\nheute");
    EXPECT_EQ(model.Translate("#Of", {"3"}), "3 von {1}\nheute");
    // Without '#' a text that is in no table passes for plain words and is not reported.
    EXPECT_EQ(model.Translate("Plain words"), "Plain words");
    EXPECT_TRUE(log_.Lines().empty());
    for (int i = 0; i < 2; ++i) EXPECT_EQ(model.Translate("#Sofa"), "Sofa");
    EXPECT_EQ(model.Translate("#Lamp"), "#Lamp");
    // One for "#Sofa" and one for "#Lamp": a missing key is reported once, however often it is
    // asked for. Falling back to English counts as missing too.
    EXPECT_EQ(log_.Count(Log::Channel::Error), 2);
    EXPECT_TRUE(log_.Contains("translations '#Sofa' not found in de.xml"));
}

TEST_F(I18nTest, InDebugModeEnglishIsEnough) {
    Settings::SetIsDebug(true);
    const TranslationModel model("de", Table("", "de.xml"), Table(Key("#Pivot", "Pivot"), "en.xml"), true);
    EXPECT_EQ(model.Translate("#Pivot"), "Pivot");
    EXPECT_TRUE(log_.Lines().empty());
    // Missing in both tables, the key is still reported.
    EXPECT_EQ(model.Translate("#Lamp"), "#Lamp");
    EXPECT_TRUE(log_.Contains("translations '#Lamp' not found in de.xml"));
    Settings::SetIsDebug(false);
}

TEST_F(I18nTest, ANameIsNoKey) {
    const TranslationModel model("de", Table(Key("#Remove", "{0} weg?|Ja") + Key("Storage", "Lager"), "de.xml"),
                                 Table("", "en.xml"), true);
    for (const std::string name : {"Storage", "#2", "a|b", "{0}"})
        EXPECT_EQ(model.Translate("#Remove", {name}), name + " weg?\nJa");
    EXPECT_TRUE(log_.Lines().empty());

    Speak("de");
    const std::string storage = I18n::Translate("Storage");
    EXPECT_EQ(I18n::Concat({std::string("Storage"), ", ", "Storage"}), "Storage, " + storage);
    EXPECT_EQ(Caption("Storage").Text(), storage);
    EXPECT_EQ(Caption(std::string("Storage")).Text(), "Storage");
    // Captions made from the same letters differ when one is a key and the other a name, so a
    // comparison can't mistake one for the other.
    EXPECT_NE(Caption("Storage"), Caption(std::string("Storage")));
}

TEST_F(I18nTest, FaultsOfATableAreReported) {
    // Three faults: a doubled name, an empty name and an empty text. The later of the doubled
    // texts wins.
    const TranslationTable table = Table(Key("a", "1") + Key("a", "2") + Key("", "3") + Key("b", ""), "x.xml");
    EXPECT_EQ(*table.Find("a"), "2");
    EXPECT_EQ(table.Entries().size(), 2u);
    EXPECT_EQ(log_.Count(Log::Channel::Error), 3);
}

TEST_F(I18nTest, WordsAreFoundInEnglish) {
    const TranslationModel model("fr", Table(Key("Armchair", "Fauteuil"), ""), Table(Key("Armchair", "Armchair"), ""),
                                 true);
    // The lookup ignores case, but a word in small letters also comes back in small letters.
    // Unknown words are returned unchanged.
    EXPECT_EQ(model.TranslateToEnglish("fauteuil"), "armchair");
    EXPECT_EQ(model.TranslateToEnglish("Fauteuil"), "Armchair");
    EXPECT_EQ(model.TranslateToEnglish("Lampe"), "Lampe");
    EXPECT_EQ(model.FindKey("ARMCHAIR"), "Armchair");
}

// Letters stand below in reading order; what is expected, from left to right.
TEST_F(I18nTest, RightToLeftTextsComeOutInDrawingOrder) {
    const TranslationModel hebrew("he", Table(Key("#Room", "חדר") + Key("#Size", "{0} ({1}): {2}|סוף."), ""),
                                  Table(Key("#Room", "Room"), ""), true);
    const std::string room = "\u05E8\u05D3\u05D7";  // resh, dalet, het
    EXPECT_EQ(hebrew.Translate("#Room"), room);
    // Text that is already in drawing order must pass through unchanged, or it would be reversed a
    // second time.
    EXPECT_EQ(hebrew.Drawn(hebrew.Translate("#Room")), room);
    // The first line stays first, brackets keep embracing, numbers and Latin words keep their order.
    EXPECT_EQ(hebrew.Translate("#Size", {hebrew.Translate("#Room"), "2.5 m", "Ann Lee"}),
              "Ann Lee :(2.5 m) " + room + "\n.\u05E3\u05D5\u05E1");
    // The word is given in drawing order, as the interface holds it, and is still found.
    EXPECT_EQ(hebrew.TranslateToEnglish(room), "room");

    const TranslationModel arabic("ar", Table(Key("#No", "لا {0}"), ""), Table("", ""), true);
    EXPECT_EQ(arabic.Translate("#No", {"12"}), "12 \uFEFB");  // lam and alef become one
    // Purely Latin text keeps its full stop at the end, even in a right-to-left language.
    EXPECT_EQ(arabic.Translate("Hello."), "Hello.");
}

// What is prepared here looks like the same text ordered and joined by the text element itself.
TEST_F(I18nTest, LabelsDrawPreparedTextsAsTheyStand) {
    const auto drawn = [](const std::string& text, TextOrder order) {
        const TextLayout layout(text, {.wraps = false, .order = order});
        std::set<int> places;
        // Only the places of the glyphs are compared, to a quarter of a unit. A set leaves out
        // their order, which may differ between the two ways.
        for (const auto& glyph : layout.Glyphs()) places.insert(Round(glyph.x * 4));
        return places;
    };
    for (const char* culture : {"he-IL", "ar-SA"}) {
        Speak(culture);
        const std::string text = culture[0] == 'h' ? "למחוק את (החדר)?" : "هل تريد حذف هذه الغرفة؟";
        // On the left the text is prepared by I18n and drawn as it stands, on the right the raw
        // text is ordered by the layout.
        EXPECT_EQ(drawn(I18n::Drawn(text), TextOrder::Default), drawn(text, TextOrder::Natural)) << culture;
    }
}

TEST_F(I18nTest, TheInterfaceLanguageFollowsTheCulture) {
    // A culture is first completed: a missing country is filled in, an unknown one replaced, as in
    // es-419, and without any known part it becomes en-US. The interface language is chosen apart
    // from it: Ukrainian gets Russian texts, the old code iw gets he, zh follows its country to
    // hans or hant, and languages without texts get English.
    const struct {
        const char *culture, *fixed, *language, *country, *ui;
    } cases[] = {
        {"pt-BR", "pt-BR", "pt", "BR", "pt"},
        {"pt", "pt-BR", "pt", "BR", "pt"},
        {"zh-Hant-TW", "zh-Hant-TW", "zh-hant", "TW", "zh-hant"},
        {"zh-TW", "zh-TW", "zh", "TW", "zh-hant"},
        {"zh-SG", "zh-SG", "zh", "SG", "zh-hans"},
        {"zh-hans", "zh-hans-CN", "zh-hans", "CN", "zh-hans"},
        {"uk", "uk-UA", "uk", "UA", "ru"},
        {"no", "nb-NO", "nb", "NO", "nb"},
        {"ar", "ar-SA", "ar", "SA", "ar"},
        {"iw-IL", "iw-IL", "iw", "IL", "he"},
        {"es-419", "es-ES", "es", "ES", "es"},
        {"hi-IN", "hi-IN", "hi", "IN", "en"},
        {"sw-KE", "sw-KE", "sw", "KE", "en"},
        {"", "en-US", "en", "US", "en"},
        {"qq", "en-US", "en", "US", "en"},
        {"qq-DE", "de-DE", "de", "DE", "de"},  // an unknown language of a known country
    };
    for (const auto& each : cases) {
        I18n::SetCultureName(each.culture);
        EXPECT_EQ(I18n::CultureName(), each.fixed) << each.culture;
        EXPECT_EQ(I18n::LanguageCode(), each.language) << each.culture;
        EXPECT_EQ(I18n::CountryCode(), each.country) << each.culture;
        EXPECT_EQ(I18n::LanguageCodeUI(), each.ui) << each.culture;
    }
    I18n::SetCultureName("fr-CA");
    EXPECT_TRUE(I18n::UseInchesDefault());
    I18n::SetCultureName("en-GB");
    EXPECT_FALSE(I18n::UseInchesDefault());
    // Upper and lower case make no difference to the lookup.
    EXPECT_EQ(CultureInfoHelper::GetLanguageLocales("ZH-HANT").size(), 3u);
    EXPECT_EQ(CultureInfoHelper::GetCountryLocales("DK").front(), "da-DK");
}

TEST_F(I18nTest, AgesAreCountedInPluralForms) {
    Speak("en-GB");
    const int64_t now = Clock::UtcNow();
    // With the clock held still, the time taken by the test can't turn 59 seconds into a minute.
    Clock::SetUtcNow([=] { return now; });
    constexpr int kMinute = 60, kHour = 3600, kDay = 86400;
    // The units change before the full amount is reached: 46 minutes are already an hour and 362
    // days a year. The same 30 hours are "yesterday" or "a day ago" depending on the flag, and 45
    // days are a month when months are checked.
    const struct {
        int seconds;
        bool useYesterday, checkMonth;
        const char* text;
    } cases[] = {{1, false, false, "a second ago"},           {59, false, false, "59 seconds ago"},
                 {61, false, false, "a minute ago"},          {44 * kMinute, false, false, "44 minutes ago"},
                 {46 * kMinute, false, false, "an hour ago"}, {23 * kHour, false, false, "23 hours ago"},
                 {30 * kHour, true, false, "yesterday"},      {30 * kHour, false, false, "a day ago"},
                 {21 * kDay, false, false, "21 days ago"},    {45 * kDay, false, true, "a month ago"},
                 {100 * kDay, false, false, "3 months ago"},  {362 * kDay, false, false, "a year ago"},
                 {800 * kDay, false, false, "2 years ago"}};
    for (const auto& each : cases)
        EXPECT_EQ(DateTimeHelper::GetRelativeDate(Clock::LocalNow() - each.seconds * Clock::kTicksPerSecond,
                                                  each.useYesterday, each.checkMonth),
                  each.text);
    // The numbers sit where the plural form changes. Russian has different forms for 12, 21 and
    // 22, while Polish takes the same form for 21 as for many. Romanian adds "de" from 20 on, and
    // Arabic changes the noun again after 10.
    for (const auto& [culture, minutes, text] : std::vector<std::tuple<const char*, int, const char*>>{
             {"ru-RU", 12, "12 минут назад"},
             {"ru-RU", 21, "21 минуту назад"},
             {"ru-RU", 22, "22 минуты назад"},
             {"pl-PL", 21, "21 minut temu"},
             {"ro-RO", 19, "acum 19 minute"},
             {"ro-RO", 23, "acum 23 de minute"},
             {"ar-SA", 2, "قبل 2 دقائق"},
             {"ar-SA", 5, "قبل 5 دقائق"},
             {"ar-SA", 23, "قبل 23 دقيقة"}}) {
        Speak(culture);
        const int64_t then = Clock::LocalNow() - minutes * kMinute * Clock::kTicksPerSecond;
        // The text comes in drawing order and is turned back, so that the expected ones can be
        // written in reading order.
        EXPECT_EQ(ToReadingOrder(DateTimeHelper::GetRelativeDate(then)), text);
    }
    // The fixture does not reset the clock, so the test does it itself.
    Clock::SetUtcNow(nullptr);
}

TEST_F(I18nTest, RussianCitiesAreDeclined) {
    // The ending alone does not decide: Пермь and Ярославль both end in a soft sign but are
    // declined differently. Names of two words change in both, Сочи stays as it is, and so do
    // Latin names.
    for (const auto& [city, inCity] :
         std::vector<std::pair<const char*, const char*>>{{"Москва", "Москве"},
                                                          {"Пермь", "Перми"},
                                                          {"Ярославль", "Ярославле"},
                                                          {"Череповец", "Череповце"},
                                                          {"Химки", "Химках"},
                                                          {"Видное", "Видном"},
                                                          {"Сочи", "Сочи"},
                                                          {"Омск", "Омске"},
                                                          {"Нижний Новгород", "Нижнем Новгороде"},
                                                          {"Paris", "Paris"}})
        EXPECT_EQ(GetCityLocationText(city), inCity);
}

TEST_F(I18nTest, DatesFollowTheCulture) {
    // One minute before midnight, so a shift to a later time would show as the 27th.
    const int64_t date = Clock::Join({2026, 12, 26, 23, 59});
    // Thailand counts years 543 ahead: 2026 is 2569, written as 69. Its short form keeps the year
    // even where only day and month are asked for.
    for (const auto& [culture, longDate, monthAndDay] :
         std::vector<std::array<std::string, 3>>{{"en-US", "December 26, 2026", "December 26"},
                                                 {"de-DE", "26. Dezember 2026", "26. Dezember"},
                                                 {"ja-JP", "2026年12月26日", "12月26日"},
                                                 {"th-TH", "26/12/69", "26/12/69"}}) {
        I18n::SetCultureName(culture);
        EXPECT_EQ(DateTimeHelper::ToLongDateWithoutWeekDayString(date), longDate);
        EXPECT_EQ(DateTimeHelper::GetMonthString(date), monthAndDay);
    }
    // A German who has chosen English reads no German month, and somebody in Japan no English one.
    for (const auto& [culture, language, monthAndDay] :
         {std::tuple("de-DE", "en", "26 December"), {"en-US", "ja", "12月26日"}, {"ja-JP", "de", "26. Dezember"}}) {
        I18n::SetCultureName(culture);
        // Has to follow SetCultureName, which chooses an interface language of its own. The order
        // of day and month comes from the culture where the language allows it: "26 December" for
        // an English reader in Germany.
        I18n::SetLanguageCodeUI(language);
        EXPECT_EQ(DateTimeHelper::GetMonthString(date), monthAndDay);
    }
    EXPECT_EQ(CultureInfoHelper("de-DE").DecimalSign(), ",");
    // January 1, 2026 is a Thursday, so its week is the first, and Monday the 5th begins the
    // second.
    EXPECT_EQ(CultureInfoHelper("de-DE").WeekOfYear(Clock::Join({2026, 1, 5})), 2);
}
