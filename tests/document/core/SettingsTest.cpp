/*
 * Checks the stored settings, the edition and the use time. The fixture gives each test its own
 * data and cache folders and a clock that stands still until the test moves now_, so no test waits
 * for real time. Settings, Device and Clock keep static state, which is why the destructor puts
 * them back for the tests that follow in the same process.
 */
#include "document/core/Settings.h"

#include <gtest/gtest.h>

#include "document/core/AppTimer.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/UnitBase.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/resources/Preferences.h"

using namespace document;

namespace {

class SettingsTest : public testing::Test {
protected:
    // The folders come first, so that Clean and whatever is stored afterwards work on the
    // temporary ones.
    SettingsTest() {
        SetFolders(folder_ / "data", folder_ / "cache");
        Settings::Clean();
        Clock::SetUtcNow([this] { return now_; });
    }
    ~SettingsTest() override {
        // The clock holds a lambda that captures this, so it has to let go before the fixture is
        // gone.
        Clock::SetUtcNow(nullptr);
        Settings::SetAppId("all");
        Device::SetKind(Device::Kind::Desktop);
        Settings::Clean();
        SetFolders({}, {});
    }

    TemporaryFolder folder_;
    // Noon in local time, turned into UTC, so that the text expected in DatesSurvive is the same
    // in any time zone.
    int64_t now_ = Clock::ToUtc(Clock::Join({2026, 3, 1, 12}));
};

}  // namespace

TEST_F(SettingsTest, FlagsAreOneOrZero) {
    EXPECT_TRUE(Settings::BasicCatalogShowed());
    EXPECT_FALSE(Settings::CameraHintShowed());
    // Only a stored 1 counts as set; 2 reads as false.
    Settings::SetInt("CameraHintShowed", 2);
    EXPECT_FALSE(Settings::CameraHintShowed());
    Settings::CameraHintShowed.Set(true);
    EXPECT_EQ(Preferences::GetInt("CameraHintShowed"), 1);
    Settings::BasicCatalogShowed.Set(false);
    EXPECT_FALSE(Settings::BasicCatalogShowed());
}

TEST_F(SettingsTest, TheFirstAnswerStaysUntilTheKeyIsWrittenOrReset) {
    EXPECT_EQ(Settings::GetInt("count", 3), 3);
    // The default of the first read is remembered, so 7 has no effect until the key is reset.
    EXPECT_EQ(Settings::GetInt("count", 7), 3);
    Settings::ResetSetting("count");
    EXPECT_EQ(Settings::GetInt("count", 7), 7);
    Settings::SetInt("count", 5);
    EXPECT_EQ(Settings::GetInt("count"), 5);
}

TEST_F(SettingsTest, OnlyDebugModeShowsTheDebugLines) {
    for (const bool isDebug : {true, false}) {
        LogCapture log;
        Settings::SetIsDebug(isDebug);
        Log::Debug("inside");
        EXPECT_EQ(log.Contains("inside"), isDebug);
    }
}

TEST_F(SettingsTest, DatesSurvive) {
    // A text that is no date yields the default and stays stored; with true as third argument the
    // default replaces it.
    Settings::SetString("seen", "soon");
    EXPECT_EQ(Settings::GetDateTime("seen", 42), 42);
    EXPECT_EQ(Settings::GetString("seen"), "soon");
    EXPECT_EQ(Settings::GetDateTime("seen", now_, true), now_);
    EXPECT_EQ(Settings::GetDateTime("seen", 0), now_);

    // There is no month 99, so the current local time is taken and stored, and a day later the
    // answer is still the same.
    Settings::SetString("StartedUsing", "2026-99-01T10:00:00");
    const int64_t first = Settings::StartedUsing();
    EXPECT_EQ(first, Clock::LocalNow());
    now_ += Clock::kTicksPerDay;
    EXPECT_EQ(Settings::StartedUsing(), first);
    EXPECT_EQ(Settings::GetString("StartedUsing"), "2026-03-01T12:00:00");
}

TEST_F(SettingsTest, PictureNamesAreCompleted) {
    // The empty name between the commas is dropped, and a name without an extension gets ".jpg".
    Settings::SetString("PublishedCustomImages", "a.png,,b");
    EXPECT_EQ(Settings::PublishedCustomImages(), (std::vector<std::string>{"a.png", "b.jpg"}));
}

TEST_F(SettingsTest, UnitsComeBackAsTheListsOwnObjects) {
    I18n::SetCultureName("de-DE");
    EXPECT_EQ(Settings::GetUnit("Units")->Unit(), "m");
    Settings::SetUnit("Units", *UnitsList::Inches()[3]);
    // Compares pointers, not values: the setting must lead back to the object in the list.
    EXPECT_EQ(Settings::GetUnit("Units"), UnitsList::Inches()[3]);
    I18n::SetCultureName("en-US");
}

TEST_F(SettingsTest, TheEditionIsAStartUpValue) {
    // An unknown edition is refused and the current one stays.
    EXPECT_FALSE(Settings::SetAppId("garage"));
    EXPECT_EQ(Settings::App(), Settings::AppType::All);
    EXPECT_TRUE(Settings::SetAppId("livingroom"));
    EXPECT_EQ(Settings::App(), Settings::AppType::LivingRoom);
    EXPECT_EQ(Settings::BundleId(), "com.marbelvineapp.livingroom");
    Device::SetKind(Device::Kind::Phone);
    EXPECT_EQ(Settings::BundleId(), "com.marbelvineapp.living");
}

TEST_F(SettingsTest, UseTimeLeavesOutTheBackground) {
    const auto wait = [&](int seconds) { now_ += seconds * Clock::kTicksPerSecond; };
    AppTimer::ResumeTimer();
    wait(60);
    AppTimer::PauseTimer();
    wait(3600);
    AppTimer::ResumeTimer();
    wait(10);
    // The 60 and the 10 seconds count, the 3600 between pause and resume don't.
    EXPECT_NEAR(double(AppTimer::TotalWorkTime()) / Clock::kTicksPerSecond, 70.2, 0.01);
}
