/*
 * Checks how the application settings are read from an XML document, downloaded, kept for later
 * starts and overridden by a link. A test hands a document to SetAppSettingsData, or lets Load
 * fetch one through the handler in WebRequest::Answering, and then reads the outcome through
 * Data(). EndRun stands for the end of a run, so what is still true after it was kept outside the
 * per-run state. Folders, clock and stored settings are global, which is why the fixture puts them
 * back after each test.
 */
#include <gtest/gtest.h>

#include "document/core/AppSettingsController.h"
#include "document/core/CacheProvider.h"
#include "document/core/Settings.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Frame.h"
#include "engine/base/PerRun.h"
#include "engine/net/WebRequest.h"

using namespace document;

namespace {

// The destructor's body runs before folder_ is destroyed, so the global folders stop pointing at
// the temporary one while it still exists.
class AppSettingsTest : public testing::Test {
protected:
    ~AppSettingsTest() override {
        Clock::SetUtcNow(nullptr);
        Settings::Clean();
        SetFolders({}, {});
    }
    static std::string Items(const std::string& first, const std::string& second = "") {
        // The document begins with a byte order mark and a space, so the tests that use it also
        // check that the parser gets past both.
        return "\uFEFF <Items><Item id='one' " + first + "><RenderInfo/></Item>" +
               (second.empty() ? "" : "<Item id='two' " + second + "><RenderInfo/></Item>") + "</Items>";
    }
    static const AppSettingsInfo& Data() { return AppSettingsController::AppSettingsData(); }

    TemporaryFolder folder_;
    // The comma expression calls SetFolders while the members are initialized. It has to stay
    // below folder_, because members are initialized in the order of their declaration.
    bool areFoldersSet_ = (SetFolders(folder_ / "data", folder_ / "cache"), true);
};

}  // namespace

TEST_F(AppSettingsTest, SwitchesAreReadByTheirRules) {
    Settings::SetInt("AppSettingsSelectedItemIndex", 5);  // beyond the variants: the first
    AppSettingsController::SetAppSettingsData(
        Items("enableLayoutTips='1' editRoomMode='TRUE' furnitureCatalogPhotoIcons='' "
              "houzzProductsCount='many' enableTipsForBlankByDefault='3' "
              "reportFrequentErrors='1039'",
              "enableLayoutTips='true'"),
        false);
    EXPECT_EQ(Data().id, "one");
    // '1' does not switch this one on, and the 'true' of the second item must not leak into the
    // first.
    EXPECT_FALSE(Data().enableLayoutTips);
    EXPECT_TRUE(Data().editRoomModeAllowed);
    EXPECT_TRUE(Data().furnitureCatalogPhotoIcons);
    EXPECT_EQ(Data().houzzProductsCount, -1);
    EXPECT_EQ(Data().enableTipsForBlankByDefault, 3);
    EXPECT_TRUE(Data().reportFrequentErrors);
}

TEST_F(AppSettingsTest, AnIncompleteDocumentIsRefusedForThePackagedOne) {
    const LogCapture log;
    AppSettingsController::SetAppSettingsData("<Items><Item id='bad'/></Items>", false);
    AppSettingsController::SetAppSettingsData("<Items><Item", false);
    // The first document is well formed but its item has no RenderInfo, the second breaks off
    // inside a tag. Neither replaces the packaged settings with the id "default".
    EXPECT_TRUE(log.Contains("RenderInfo not found"));
    EXPECT_EQ(Data().id, "default");
    EXPECT_TRUE(Data().enableResizeMarkers);
}

TEST_F(AppSettingsTest, ADownloadServesItsOwnStartAndTheNextOnes) {
    int asked = 0;
    AppSettingsController::BackendUrl.Set([] { return std::string("https://host"); });
    WebRequest::Answering.Set([&](WebRequest& request) {
        EXPECT_EQ(request.url, "https://host/assets/app/appsettings.xml");
        // The first request gets a broken document and later ones a good one. The counter also
        // tells below how many downloads were made.
        request.Finish(200, ++asked == 1 ? "<broken" : Items("praiseUser='false'"));
        return true;
    });
    int64_t now = Clock::UtcNow();
    Clock::SetUtcNow([&] { return now; });
    // One start of the application: the per-run state goes, Load begins, and three frames let the
    // request finish and be applied before the id is read.
    const auto start = [&] {
        EndRun();
        AppSettingsController::Load();
        for (int i = 0; i < 3; ++i) Frame::Run();
        return Data().id;
    };
    EXPECT_EQ(start(), "default");  // the first answer was no document
    EXPECT_EQ(start(), "one");
    EXPECT_EQ(start(), "one");
    // Three starts made two requests: the broken answer was not kept, so the second start asked
    // again, while the third used the stored document.
    EXPECT_EQ(asked, 2);
    now += 15 * Clock::kTicksPerDay;
    EXPECT_EQ(start(), "one");
    EXPECT_EQ(asked, 3);
    // The fixture does not reset these two handlers. This one holds references to locals of the
    // test and must not outlive them.
    WebRequest::Answering.Reset();
    AppSettingsController::BackendUrl.Reset();
}

TEST_F(AppSettingsTest, ALinkOverridesThisRun) {
    const char* link = "marbelvine://x?appsettings&numericKeypad=true;praiseUser=true&praiseUser=false&id=9";
    // Without the word "appsettings" a link changes nothing, as the check of numericKeypad shows.
    AppSettingsController::ApplyStartupAppSettings("marbelvine://x?numericKeypad=true");
    AppSettingsController::SetAppSettingsData(Items("praiseUser='true'"), false);
    EXPECT_FALSE(Data().numericKeypad);
    // The first pass applies the link to settings that are already there. Before the second, a new
    // run gets the link ahead of its document. Of the two values for praiseUser the last one wins,
    // '&' and ';' both separate, and the id can't be overridden.
    for (int when = 0; when < 2; ++when) {
        AppSettingsController::ApplyStartupAppSettings(link);
        EXPECT_TRUE(Data().numericKeypad);
        EXPECT_FALSE(Data().praiseUser);
        EXPECT_EQ(Data().id, "one");
        EndRun();
        AppSettingsController::ApplyStartupAppSettings(link);  // now before there are any
        AppSettingsController::SetAppSettingsData(Items("praiseUser='true'"), false);
    }
}

TEST_F(AppSettingsTest, ErrorReportsEndAfterADay) {
    int64_t now = Clock::UtcNow();
    Clock::SetUtcNow([&] { return now; });
    const auto reports = [&] {
        EndRun();
        AppSettingsController::SetAppSettingsData(Items("reportFrequentErrors='true'"), false);
        return Data().reportFrequentErrors;
    };
    EXPECT_TRUE(reports());
    // One tick more than a day has passed since the first report. That start is refused, and the
    // next one at the same moment is allowed again.
    now += Clock::kTicksPerDay + 1;
    EXPECT_FALSE(reports());
    EXPECT_TRUE(reports());
}

TEST_F(AppSettingsTest, TheShellHearsOnceAndMayAdaptThem) {
    int count = 0;
    // Counts the calls and changes the settings in place, which the check of inStockLabel sees
    // later.
    AppSettingsController::Applied.Set([&](AppSettingsInfo& info) { info.inStockLabel = ++count > 0; });
    bool hasRun = false;
    AppSettingsController::RunAfterLoad([&] { hasRun = true; });
    Data();  // early readers don't need the shell
    Frame::Run();
    EXPECT_EQ(count, 0);
    EXPECT_FALSE(hasRun);
    AppSettingsController::Load();
    Frame::Run();
    EXPECT_EQ(count, 1);
    EXPECT_TRUE(Data().inStockLabel);
    EXPECT_TRUE(hasRun);
    AppSettingsController::Applied.Reset();
}
