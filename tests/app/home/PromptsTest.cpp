/*
 * Plays through the prompts that the application raises by itself: the rating question, the
 * survey, the news after an update and the invitation to translate. The fixture starts the
 * application several times within one test, and what earlier runs left in the settings decides
 * what the next run may ask. The driver moves time for the interface, while PassSeconds moves it
 * for the rests between questions. Pages that a prompt opens are read back from native_.
 */
#include <gtest/gtest.h>

#include "app/server/OnlineApplication.h"
#include "app/shell/Main.h"
#include "app/shell/prompts/RateAppController.h"
#include "app/shell/prompts/UsersAppTranslateController.h"
#include "app/shell/prompts/WhatsNewController.h"
#include "app/ui/popups/NotificationPrompt.h"
#include "document/core/AppSettingsController.h"
#include "engine/base/Text.h"

using namespace app;

namespace {

class Prompts : public OnlineApplication {
protected:
    void SetUp() override { Restart(); }
    static ServerAddresses WithPages() {
        ServerAddresses addresses;
        addresses.pages = {.releaseNotes = "https://a.example/new", .rating = "https://a.example/rate"};
        return addresses;
    }
    // After an orderly end.
    void Restart(ServerAddresses server = WithPages()) {
        // Nothing runs yet when SetUp calls this, so the first call has nothing to quit. A test
        // that calls Start directly leaves out this step, which is how it imitates a crash.
        if (application_) Main::Instance()->Quit();
        Start(std::move(server));
        driver_->Seconds(1);
    }
    void Tap(std::initializer_list<const char*> steps) {
        driver_->Seconds(.6f);
        for (const char* step : steps) {
            // A failed assertion returns from Tap alone; the test that called it carries on.
            ASSERT_TRUE(driver_->Tap(step));
            driver_->Seconds(.6f);
        }
    }
    bool AsksForARating() {
        RateAppController::ShowReviewNotification("Test");
        return NotificationPrompt::IsShown();
    }
    bool BeginsTheSurvey() {
        AppSettingsController::ApplyStartupAppSettings("marbelvine://?appsettings&askPreferencesDialog=true");
        RateAppController::ShowAskPreferencesDialog("Test");
        return NotificationPrompt::IsShown();
    }
    void Say(const std::string& text) { Tap({"InputField"}), driver_->Type(text), Tap({"Submit"}); }
};

}  // namespace

TEST_F(Prompts, ARatingIsAskedForOnceARunUntilThereIsAnAnswer) {
    ASSERT_TRUE(AsksForARating());
    Tap({"Close"});
    EXPECT_FALSE(AsksForARating());
    Start(WithPages());
    EXPECT_FALSE(AsksForARating()) << "after a crash";
    Restart({});
    EXPECT_FALSE(AsksForARating()) << "without a page to rate it on";
    Restart();
    ASSERT_TRUE(AsksForARating());
    Tap({"Yes!"});
    EXPECT_TRUE(driver_->Shows("Would you rate us on a.example?"));
    Tap({"Sure"});
    EXPECT_EQ(OpenedPage(*native_), "https://a.example/rate?app=" + Settings::BundleId());
    Restart();
    EXPECT_FALSE(AsksForARating());
}

TEST_F(Prompts, TheSurveyFollowsUpABugAndRestsAfterwards) {
    ASSERT_TRUE(BeginsTheSurvey());
    Tap({"Close"});
    Restart();
    EXPECT_FALSE(BeginsTheSurvey()) << "it was skipped today";
    // 86400 seconds are one day, enough to end the rest after a skipped survey.
    PassSeconds(86400);
    ASSERT_TRUE(BeginsTheSurvey());
    Tap({"5"}), Say("Buggy!");
    EXPECT_TRUE(driver_->Shows("Sorry about that! What went wrong?"));
    Say("Doors");
    EXPECT_TRUE(log_.Contains("SurveyResultBuggy: Doors"));
    EXPECT_FALSE(AsksForARating());

    // An answered survey rests longer than a skipped one: 20 days later it is still refused, and
    // with one more day, 21 in all, it begins again.
    PassSeconds(20 * 86400), Restart();
    EXPECT_FALSE(BeginsTheSurvey());
    PassSeconds(86400);
    ASSERT_TRUE(BeginsTheSurvey());
    Tap({"5"}), Say("Easy to debug");
    EXPECT_TRUE(driver_->Shows("Sure")) << "those who love it are asked for a rating";
}

TEST_F(Prompts, ABugIsHeardOfInEveryScript) {
    // "Fehlerfrei" contains "Fehler" and yet is praise, so finding the word inside another isn't
    // enough. The Japanese, Chinese and Thai answers have no spaces that would separate the words.
    const struct {
        const char *language, *answer;
        bool speaksOfABug;
    } cases[] = {{"de", "Ein Fehler!", true}, {"de", "Fehlerfrei", false},     {"ja", "すぐ落ちるので困る", true},
                 {"ja", "使いやすい", false}, {"zh-hans", "总是闪退啊", true}, {"th", "แอปค้างบ่อยมาก", true},
                 {"ar", "فيه خطأ كبير", true}};
    for (const auto& [language, answer, speaksOfABug] : cases) {
        document::I18n::SetLanguageCodeUI(language);
        EXPECT_EQ(RateAppController::ContainsBugWord(answer), speaksOfABug) << answer;
    }
    // The language is set through a static call and would otherwise stay for the tests that
    // follow.
    document::I18n::SetLanguageCodeUI("en");
}

TEST_F(Prompts, WhatsNewIsOfferedOnceAfterAnUpdate) {
    EXPECT_FALSE(NotificationPrompt::IsShown());
    // Both versions are stored before the restart because the offer is made while the application
    // starts.
    Settings::SavedAppVersion.Set("1000");
    WhatsNewController::LastShowedWhatsNewVersion.Set(1000);
    Restart();
    Tap({"Learn more"});
    EXPECT_EQ(OpenedPage(*native_), "https://a.example/new");
    Settings::SavedAppVersion.Set("1030");
    Restart();
    EXPECT_FALSE(NotificationPrompt::IsShown());
}

TEST_F(Prompts, TheBackendInvitesToTranslate) {
    // The text in when is inserted as it stands, so it must be empty or end with a comma. For
    // example, invitation(kNow, "1") begins with
    // {"installDays":0,"workingHours":"0","locale":{"en":{"probability":1.
    const auto invitation = [](const char* when, const char* probability, const char* language = "en") {
        return Concat("{", when, R"("workingHours":"0","locale":{")", language, R"(":{"probability":)", probability,
                      R"(,"message":"Help?","yes":"Gladly","no":"Never","later":"Later","url":"https://t.example"}}})");
    };
    constexpr char kNow[] = R"("installDays":0,)";
    // In turn: no install days given, three days required, a language other than the current one,
    // broken JSON, and a probability of 0. Only the last settles the question for good; the others
    // show nothing but leave it open.
    for (const auto& [json, isOver] : {std::pair(invitation("", "1"), false),
                                       {invitation(R"("installDays":3,)", "1"), false},
                                       {invitation(kNow, "1", "de"), false},
                                       {"[", false},
                                       {invitation(kNow, "0"), true}}) {
        UsersAppTranslateController::ProcessJson(json);
        EXPECT_FALSE(NotificationPrompt::IsShown()) << json;
        EXPECT_EQ(UsersAppTranslateController::DontAskAppTranslate(), isOver) << json;
    }
    // The last case above left this set to true.
    UsersAppTranslateController::DontAskAppTranslate.Set(false);
    const TestBackend backend;
    WriteFile(backend.Folder() / "apptranslate.json", invitation(kNow, "1"));
    Restart(backend.Url());
    ASSERT_TRUE(driver_->WaitFor(NotificationPrompt::IsShown));
    Tap({"Gladly"});
    EXPECT_EQ(OpenedPage(*native_), "https://t.example");
    EXPECT_TRUE(UsersAppTranslateController::DontAskAppTranslate());
}
