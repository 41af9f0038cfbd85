/*
 * Runs the application's online services against small local servers and checks what they ask for,
 * what they keep and what they do with an unusable answer. The server other_ returns whatever
 * answer_ holds at that moment, so a test sets the answer first, then calls Start with addresses
 * that lead there, and finally reads the recorded requests. Counting those requests shows what was
 * served from memory. The last test needs no application and only builds addresses from the
 * environment.
 */
#include "app/server/OnlineApplication.h"
#include "app/server/services/FirebaseController.h"
#include "app/server/services/GoogleTranslateApi.h"
#include "app/server/services/IpLocationController.h"
#include "app/server/services/ServerDirectLinksController.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "engine/base/Text.h"

using namespace app;

class Services : public OnlineApplication {
protected:
    // The culture and the kind of device are static, so a test that changes them would otherwise
    // pass them on to the next one.
    void TearDown() override {
        OnlineApplication::TearDown();
        I18n::SetCultureName(culture_);
        Device::SetKind(Device::Kind::Desktop);
    }
    // Joins all answers with "|", so a callback that came twice would give "a|a" and fail the
    // comparison. After a timeout the result is empty.
    std::string Translated(const std::string& text, const std::string& to = "de") {
        std::vector<std::string> answers;
        GoogleTranslateApi::Translate(text, "auto", to, [&](std::string answer) { answers.push_back(answer); });
        EXPECT_TRUE(driver_->WaitFor([&] { return !answers.empty(); }));
        return Join(answers, "|");
    }

    const std::string culture_ = I18n::CultureName();
    TestServer::Answer answer_;
    // The handler reads answer_ at each request, so assigning to it takes effect at once. It's
    // declared after answer_ and therefore destroyed before it.
    TestServer other_{[this](const TestServer::Request&) { return answer_; }};
};

TEST_F(Services, TranslationsAreKeptSharedAndAskedOfTheBackendOnceTheServiceHasHadEnough) {
    TestBackend backend;
    ServerAddresses addresses = backend.Url();
    addresses.translation = other_.Url("");
    Start(addresses);

    // An unreadable answer gives the text back unchanged and isn't kept, so the next call asks
    // again.
    answer_ = {"<html>"};
    EXPECT_EQ(Translated("Tom & Jerry"), "Tom & Jerry");
    answer_ = {R"([[["Tom",0],["und Jerry",0],7],null])"};
    for (int i = 0; i < 2; ++i) EXPECT_EQ(Translated("Tom & Jerry"), "Tom und Jerry");
    EXPECT_EQ(Translated("  "), "");
    // One request for the unreadable answer and one for the good one; the repeated call and the
    // blank text cause none.
    ASSERT_EQ(other_.Requests().size(), 2u);
    EXPECT_EQ(other_.Requests()[1].query, "client=gtx&sl=auto&tl=de&dt=t&q=Tom%20%26%20Jerry");
    EXPECT_TRUE(driver_->WaitFor(
        [&] { return backend.Ask("GET", "/accounts/translate?tl=de&q=Tom%20%26%20Jerry").body == "Tom und Jerry"; }));

    Form shared;
    shared.Add("tl", "fr"), shared.Add("q", "Tom & Jerry"), shared.Add("r", "Tom et Jerry");
    backend.Ask("POST", "/accounts/translate", shared);
    answer_ = {"", 429};
    EXPECT_EQ(Translated("Tom & Jerry", "fr"), "Tom et Jerry");
    EXPECT_EQ(Translated("Unknown"), "Unknown");
    // The third request is the one refused with 429. "Unknown" adds no fourth, as the service is
    // then left alone and the backend is asked instead.
    EXPECT_EQ(other_.Requests().size(), 3u);
}

TEST_F(Services, TheLocationIsAskedUntilItIsKnown) {
    ServerAddresses addresses;
    addresses.ipLocation = other_.Url("");
    answer_ = {"<html>Please log in</html>"};
    Start(addresses);
    ASSERT_TRUE(driver_->WaitFor([&] { return log_.Contains("IpLocation load error."); }));
    EXPECT_EQ(Profile().Location() + IpLocationController::CountryCode(), "");

    // The bracketed part and the trailing space of the city are dropped and the country code is
    // put in capitals.
    answer_ = {
        R"json({"city":"Halle (Saale) ","country":"Germany","countryCode":"de","timezone":"Europe/Berlin"})json"};
    Start(addresses);
    ASSERT_TRUE(driver_->WaitFor([] { return !IpLocationController::City().empty(); }));
    Start(addresses);
    EXPECT_EQ(Profile().Location(), "Halle, Germany");
    EXPECT_EQ(IpLocationController::CountryCode(), "DE");
    // The failed request and the good one; the third start uses the location already known.
    EXPECT_EQ(other_.Requests().size(), 2u);
}

TEST_F(Services, DirectHostsAreUsedInOneCountryWhileOnlyTheyAnswer) {
    int status = 503;
    const TestServer standard([&](const auto&) { return TestServer::Answer{"{}", status}; });
    ServerAddresses addresses = standard.Url("");
    addresses.backendDirect = other_.Url("");
    addresses.filesDirect = "https://files.example";
    answer_ = {"", 503};
    Start(addresses);
    EXPECT_EQ(Asked(standard, "/status").size(), 0u);

    I18n::SetCultureName("en-RU");
    Start(addresses);
    ASSERT_TRUE(driver_->WaitFor([&] { return !Asked(other_, "/status").empty(); }));
    EXPECT_EQ(ServerApi::BackendUrl(), addresses.backend);
    answer_ = {"OK"};
    // The comma runs a frame before each look and makes the second value the result.
    ASSERT_TRUE(driver_->WaitFor([] { return Frame::Run(1), ServerDirectLinksController::UseDirectLinks(); }));
    EXPECT_EQ(ServerApi::BackendUrl() + ServerApi::ShareUrl(), addresses.backendDirect + addresses.backendDirect);
    EXPECT_EQ(ServerDirectLinksController::ProcessFilesUrl(addresses.files + "/a.jpg"), "https://files.example/a.jpg");

    // The direct host still answers here, yet a standard host that works again is preferred.
    status = 200;
    Start(addresses);
    EXPECT_TRUE(driver_->WaitFor([&] { return ServerApi::BackendUrl() == addresses.backend; }));
}

TEST_F(Services, APushTokenGoesToTheBackendOnceThePersonWasAsked) {
    struct Phone : Native {
        bool StartPush() override { return true; }
    };
    answer_ = {"{}"};
    Start(other_.Url(""));
    Device::SetKind(Device::Kind::Tablet);
    Native::Use(std::make_unique<Phone>());
    FirebaseController::Reset();
    // A token that comes before the permissions were requested must not be taken.
    Native::PushTokenReceived.Raise("early");
    EXPECT_FALSE(FirebaseController::IsTokenAssigned());

    int actions = 0;
    FirebaseController::RequestPermissions([&] { ++actions; });
    Native::PushTokenReceived.Raise("push-token");
    ASSERT_TRUE(Uploads());
    EXPECT_EQ(actions, 1);
    EXPECT_TRUE(Contains(Asked(other_, "/accounts/").back().body, R"("deviceToken":"push-token")"));
    Native::PushReceived.Raise({{"page", "x"}}, false);
    EXPECT_TRUE(log_.Contains("Non processed remote push, "));
}

TEST_F(Services, LinksOfOthersChangeNothingAndAnIdStaysInItsPlace) {
    answer_ = {"", 404};
    Start(other_.Url(""));
    const bool before = AppSettingsController::AppSettingsData().hideKitchen;
    // Asks for the opposite of the current setting, so a link that was wrongly obeyed would show.
    const std::string query = Concat("?appsettings&hideKitchen=", !before);
    const size_t lines = log_.Lines().size();
    Native::LinkActivated.Raise("fb123://authorize" + query);
    EXPECT_EQ(log_.Lines().size(), lines);
    Native::LinkActivated.Raise("https://elsewhere.example/a" + query);
    EXPECT_TRUE(log_.Contains("unexpected deep link path:https://elsewhere.example/a"));
    EXPECT_EQ(AppSettingsController::AppSettingsData().hideKitchen, before);

    // The id must stay encoded: decoded, "..%2Fprojects%3Fx" would become "../projects?x" and lead
    // the request out of "/accounts/".
    Native::LinkActivated.Raise(other_.Url("/all/profile/..%2Fprojects%3Fx") + query);
    EXPECT_NE(AppSettingsController::AppSettingsData().hideKitchen, before);
    EXPECT_TRUE(driver_->WaitFor([&] { return !Asked(other_, "/accounts/..%2Fprojects%3Fx/profile").empty(); }));
}

TEST(ServerAddresses, ComeFromTheBuildTheEnvironmentAndTheStart) {
    EXPECT_EQ(ServerAddresses::OfBuild({}).backend, "");
    setenv("MARBELVINE_BACKEND", "https://a.example/", 1);
    setenv("MARBELVINE_BACKEND_DIRECT", "http://b.example", 1);
    const ServerAddresses built = ServerAddresses::OfBuild({}), local = ServerAddresses::OfBuild("http://127.0.0.1:1"),
                          none = ServerAddresses::OfBuild("none");
    // Cleared before the checks, so that later tests don't inherit the variables.
    unsetenv("MARBELVINE_BACKEND"), unsetenv("MARBELVINE_BACKEND_DIRECT");
    EXPECT_EQ(built.files + built.backendDirect, "https://a.examplehttp://b.example");
    // An address given at the start overrides both variables, and leaves no direct host.
    EXPECT_EQ(local.models + local.backendDirect, "http://127.0.0.1:1");
    EXPECT_EQ(none.backend + none.share, "");
}
