/*
 * Checks that requests to the backend end properly whatever the server does, and that tokens and
 * other secrets go only where they belong. The table kCalls holds the ways to ask, each reduced to
 * one success flag. ExpectEachEndsOnce starts them together, collects the flags and counts the
 * texts that appeared on the screen meanwhile. Tests set handler_ to choose how the server
 * behaves, then state whether a mere status or a readable answer is to be expected. Others look at
 * the addresses, headers and bodies of single requests.
 */
#include <nlohmann/json.hpp>

#include "app/server/OnlineApplication.h"
#include "app/server/account/AccountApi.h"
#include "app/server/account/SignInCommand.h"
#include "app/server/api/Connection.h"
#include "app/server/services/GoogleTranslateApi.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/Device.h"
#include "engine/base/Masking.h"
#include "engine/base/Text.h"

using namespace app;

namespace {

using Outcome = std::function<void(bool success)>;

// One of each way to ask. `readsAnswer`: a success status isn't enough for it.
struct Call {
    const char* name;
    bool readsAnswer;
    // The url matters only to the calls that take one. The rest use the application's current
    // backend, so a test should pass that backend's address.
    std::function<void(std::string url, Outcome)> make;
};

// A null result is how these calls report failure, so an empty object still counts as success.
ServerApi::JsonCallback AsJson(Outcome done) {
    return [done](const Json& result) { done(!result.is_null()); };
}
ServerApi::StatusCallback AsStatus(Outcome done) {
    return [done](bool success, int) { done(success); };
}
void Begin(Routine routine) { StartRoutine(ServerApi::Host(), std::move(routine)); }

// A new entry here takes part in each test that uses ExpectEachEndsOnce. The names are keys of the
// results and must differ.
const Call kCalls[] = {
    {"form", true, [](auto url, auto done) { Begin(ServerApi::SendFormRequest(url, AsJson(done), Form())); }},
    {"json", true, [](auto url, auto done) { Begin(ServerApi::SendJsonRequest(url, "{}", AsJson(done))); }},
    {"get", true,
     [](auto url, auto done) {
         const auto read = [done](const Json& result, const WebRequest&) { done(!result.is_null()); };
         ServerApi::GetJsonRequest(url, JsonKind::Object, read, "Test");
     }},
    {"authorised get", true,
     [](auto url, auto done) { ServerApi::GetAuthorizedRequest(url, JsonKind::Object, AsJson(done), "Test"); }},
    {"put", false,
     [](auto url, auto done) { ServerApi::SendAuthorizedRequest(url, WebRequestMethod::PUT, AsStatus(done)); }},
    {"anonymous post", false, [](auto url, auto done) { ServerApi::SendAnonymousRequest(url, AsStatus(done)); }},
    {"token", true,
     [](auto, auto done) {
         // There has to be a grant to exchange for a token.
         UserProfile::Current().googleAccessToken = "grant";
         Begin(ServerApi::SendAccessTokenRequest(SignInType::Google, [done](auto token) { done(!token.empty()); }));
     }},
    {"profile", true, [](auto, auto done) { Begin(AccountApi::SubmitCurrentUserProfileChanges(done)); }},
    {"skills", true, [](auto, auto done) { Begin(AccountApi::SubmitCurrentUserSkillsChanges(done)); }},
    {"avatar", false,
     [](auto, auto done) {
         AccountApi::UploadAvatar("picture", false, [done](bool success, int, const std::string&) { done(success); });
     }},
    {"notifications", true, [](auto, auto done) { AccountApi::RequestProfileNotifications(AsJson(done)); }},
    {"log out", false, [](auto, auto done) { Begin(AccountApi::LogOutDevice(done)); }},
    {"person", true, [](auto, auto done) { ServerApi::GetUserFullData("1", [done](auto user) { done(bool(user)); }); }},
    {"top", true, [](auto, auto done) { ServerApi::GetUserTopFullData("", [done](auto top) { done(bool(top)); }); }},
    {"feedback", false,
     [](auto, auto done) {
         Begin(ServerApi::SendFeedback(
             "Hi", [done] { done(true); }, [done](auto) { done(false); }));
     }},
};

// The least that satisfies each call: a bare text for the login, a list for the notifications and
// an object for the rest.
TestServer::Answer Good(const TestServer::Request& request) {
    return {Contains(request.path, "/login/") ? "token" : request.path == "/notifications" ? "[]" : "{}"};
}

}  // namespace

class Requests : public OnlineApplication {
protected:
    void SetUp() override { Start(server_.Url("")); }

    // Makes all calls at once; the number of different texts that were shown meanwhile.
    int ExpectEachEndsOnce(const std::string& url, bool hasStatus, bool hasAnswer) {
        std::map<std::string, std::vector<bool>> results;
        // What was on the screen before isn't counted, so a notice still standing from an earlier
        // round would hide a new one with the same text.
        const auto before = driver_->Texts();
        for (const Call& call : kCalls)
            call.make(url + "/x", [&, name = call.name](bool success) { results[name].push_back(success); });
        std::set<std::string> shown;
        // Looks at the screen on each check, since a notice may be gone by the time the last call
        // ends. It is satisfied once each call has at least one result.
        const auto watch = [&] {
            for (const std::string& text : driver_->Texts()) shown.insert(text);
            return results.size() == std::size(kCalls);
        };
        EXPECT_TRUE(driver_->WaitFor(watch));
        // Time for a second result, which would make the list longer than the single value
        // expected below.
        driver_->Seconds(0.5f);
        watch();
        for (const Call& call : kCalls)
            EXPECT_EQ(results[call.name], std::vector{call.readsAnswer ? hasAnswer : hasStatus}) << call.name;
        EXPECT_FALSE(PleaseWaitPopup::IsShown() || MessageBox::IsDialogShown());
        for (const std::string& text : before) shown.erase(text);
        for (const char* status : {"Preparing to sync", "Waiting to sync"}) shown.erase(status);  // no notices
        return int(shown.size());
    }
    // Returns the latest request to that path, once at least count of them have arrived.
    TestServer::Request Last(const std::string& path, size_t count = 1) {
        EXPECT_TRUE(driver_->WaitFor([&] { return Asked(server_, path).size() >= count; }));
        return Asked(server_, path).back();
    }

    // Declared before the server, which uses it, so that it is also destroyed after it.
    TestServer::Handler handler_ = Good;
    TestServer server_{[this](const TestServer::Request& request) { return handler_(request); }};
};

TEST_F(Requests, EachEndsOnceAndNoFailureLooksLikeASuccess) {
    PretendSignedIn();
    Profile().favorites = "kept";
    const std::string url = server_.Url("");
    EXPECT_EQ(ExpectEachEndsOnce(url, true, true), 0);
    // The same answers a second late: waiting alone must not end a call or bring up a text.
    handler_ = [](const auto& request) { return TestServer::Answer{.body = Good(request).body, .delay = 1}; };
    EXPECT_EQ(ExpectEachEndsOnce(url, true, true), 0);

    // In the first four the status is a success but the body is useless, so only calls that read
    // it fail. The last sends spaces after the object, so the part that arrives may already parse;
    // the broken transfer has to count all the same.
    const struct {
        const char* name;
        TestServer::Answer answer;
        bool hasStatus;
    } cases[] = {{"empty", {""}, true},
                 {"mangled", {"{\"id\": [1, \xff"}, true},
                 {"a page", {"<html>Please log in</html>"}, true},
                 {"endlessly nested", {std::string(200'000, '[') + std::string(200'000, ']')}, true},
                 {"missing", {"{}", 404}, false},
                 {"an error", {"{}", 500}, false},
                 {"refused", {"{}", 403}, false},
                 {"cut off", {.body = "{}        ", .breakOff = 2}, false}};
    int notices = 0;
    for (const auto& [name, answer, hasStatus] : cases) {
        SCOPED_TRACE(name);
        handler_ = [&](const auto&) { return answer; };
        notices += ExpectEachEndsOnce(url, hasStatus, false);
        // A notice left standing would be taken for an old text in the next round and not be
        // counted.
        ASSERT_TRUE(driver_->WaitFor([] { return !NotificationBox::IsShown(); }));
    }
    // One notice for all eight cases together, not one for each.
    EXPECT_EQ(notices, 1);
    // Not even the 403 signs the user out, and no useless answer replaces the favourites.
    EXPECT_TRUE(Profile().IsAuthenticated());
    EXPECT_EQ(Profile().favorites, "kept");
}

TEST_F(Requests, AServerThatTakesThemAndStaysSilentHoldsNobodyUp) {
    PretendSignedIn();
    // Ends the upload that signing in causes before the time limit is shortened.
    ASSERT_TRUE(Uploads());
    // The limit is shared by the whole program, so it is set back at the end.
    const float usual = std::exchange(ServerApi::SecondsToAnswer, 0.1f);
    handler_ = [](const auto&) { return TestServer::Answer{.delay = 1e9f}; };
    EXPECT_EQ(ExpectEachEndsOnce(server_.Url(""), false, false), 1);
    // Signing out also talks to the server, and must not leave its waiting popup up when no answer
    // comes.
    Make<SignOutCommand>()->Click();
    EXPECT_TRUE(driver_->WaitFor([] { return !PleaseWaitPopup::IsShown(); }));
    ServerApi::SecondsToAnswer = usual;
}

TEST_F(Requests, ToThisMachineTakeNoProxy) {
    const TestServer proxy(Good);
    const auto ask = [&](const std::string& url) {
        const auto request = WebRequest::Get(url);
        request->Send();
        return TestServer::Wait(*request);
    };
    const std::string before = std::getenv("http_proxy") ? std::getenv("http_proxy") : "";
    setenv("http_proxy", proxy.Url("").c_str(), 1);
    // Names under .invalid never resolve, so the second request can succeed only through the
    // proxy, while the first must go straight to the server.
    EXPECT_TRUE(ask(server_.Url("/near")) && ask("http://far.invalid/"));
    setenv("http_proxy", before.c_str(), 1);
    EXPECT_EQ(Asked(server_, "/near").size(), 1u);
    EXPECT_EQ(proxy.Requests().size(), 1u);
}

TEST_F(Requests, ADeadBackendIsToldOnceHoweverLongItStaysAway) {
    TestBackend backend;
    Start(backend.Url());
    // This backend checks its users, so the token comes from a sign-in with it and not from the
    // default text.
    PretendSignedIn(backend.SignIn("Ada"));
    ASSERT_TRUE(Uploads());
    backend.Kill();
    // An answer that was still on its way would count as the backend's return.
    const double drained = Clock::Steady() + .2;
    ASSERT_TRUE(driver_->WaitFor([&] { return Clock::Steady() > drained && !NotificationBox::IsShown(); }));
    // Otherwise troubles met earlier could count as already told, and the notice expected next
    // would not come.
    Connection::ForgetTroubles();
    EXPECT_EQ(ExpectEachEndsOnce(backend.Url(), false, false), 1);
    // Even after the quiet time has passed the second round stays silent, because the backend
    // hasn't come back in between.
    Frame::Run(float(Connection::kQuietSeconds));
    ASSERT_TRUE(driver_->WaitFor([] { return !NotificationBox::IsShown(); }));
    EXPECT_EQ(ExpectEachEndsOnce(backend.Url(), false, false), 0);
}

TEST_F(Requests, WithoutABackendNothingIsSaidUntilThePersonNeedsOne) {
    Start({});
    Profile().AddToFavorites("a");
    Profile().AddSkills(5, false);
    driver_->Seconds(1);
    EXPECT_FALSE(NotificationBox::IsShown());

    std::vector<bool> results;
    SignInDialogController::CheckAuthorised([&](bool isSignedIn) { results.push_back(isSignedIn); });
    // Checked without running a frame: the answer is given during the call, with a notice and
    // without a dialog.
    EXPECT_EQ(results, std::vector{false});
    EXPECT_TRUE(NotificationBox::IsShown());
    EXPECT_FALSE(MessageBox::IsDialogShown());
    PretendSignedIn();
    // With no backend at all each call still has to end exactly once, and as a failure.
    ExpectEachEndsOnce("", false, false);
}

TEST_F(Requests, GoAsTheDeviceOrAsTheAccount) {
    const std::string device = "device=" + Device::UniqueIdentifier();
    ServerApi::GetAnonymousRequest(server_.Url("/a?x=1"), JsonKind::Any, nullptr, "");
    ServerApi::SendAnonymousRequest(server_.Url("/b"), nullptr);
    // The device's id joins the parameters already there in a GET, and is the body of a POST.
    EXPECT_EQ(Last("/a").query, "x=1&" + device);
    EXPECT_EQ(Last("/b").body, device);
    EXPECT_FALSE(Last("/a").headers.contains("Authorization"));

    PretendSignedIn();
    // The same function as for /a, but with somebody signed in the token goes along and the
    // device's id is left out.
    ServerApi::GetAnonymousRequest(server_.Url("/c"), JsonKind::Any, nullptr, "");
    Form fields;
    fields.Add("text", "a&b");
    ServerApi::SendAuthorizedRequest(server_.Url("/d"), WebRequestMethod::PUT, ServerApi::StatusCallback(), fields);
    Begin(ServerApi::SendJsonRequest(server_.Url("/e"), "[1]", nullptr));
    for (const char* path : {"/c", "/d", "/e"}) EXPECT_EQ(Last(path).headers["Authorization"], "Bearer secret-token");
    EXPECT_EQ(Last("/c").query, "");
    EXPECT_EQ(Last("/d").method + " " + Last("/d").body, "PUT text=a%26b");
    // Only the header shows that the body was packed, because the request is seen here already
    // unpacked.
    EXPECT_EQ(Last("/e").headers["Content-Encoding"] + Last("/e").body, "gzip[1]");

    EXPECT_EQ(Gunzip(ServerApi::GetGzipFormRequest("", "PUT", fields)->body), "text=a%26b");
    // With a file among the fields the body is no longer packed.
    fields.AddFile("picture", "bytes");
    EXPECT_FALSE(ServerApi::GetGzipFormRequest("", "PUT", fields)->headers.contains("Content-Encoding"));

    // The account remains but its token is gone. The request then ends during the call with status
    // 0, and the user no longer counts as signed in.
    UserProfile::SetUserToken("");
    int status = -1;
    ServerApi::SendAnonymousRequest(server_.Url("/f"), [&](bool, int given) { status = given; });
    EXPECT_EQ(status, 0);
    EXPECT_FALSE(Profile().IsAuthenticated());
}

TEST_F(Requests, ATokenTravelsOnlyToItsBackendOverHttpsOrOnThisMachine) {
    // The direct address is changed to the main one before the token is added. An empty last
    // column means refusal: hosts that only begin like the right one, port 80 for port 8, a name
    // before an @, and plain http to another machine.
    const struct {
        const char *backend, *asked, *sentTo;
    } cases[] = {{"https://main.example", "https://main.example/a", "https://main.example/a"},
                 {"https://main.example", "http://direct.example/a?b", "https://main.example/a?b"},
                 {"https://main.example", "http://direct.example.evil.example/a", ""},
                 {"https://main.example", "https://main.example.evil.example/a", ""},
                 {"http://127.0.0.1:8", "http://127.0.0.1:8/a", "http://127.0.0.1:8/a"},
                 {"http://127.0.0.1:8", "http://127.0.0.1:80/a", ""},
                 {"http://localhost", "http://localhost/a", "http://localhost/a"},
                 {"http://127.0.0.1.evil.example", "http://127.0.0.1.evil.example/a", ""},
                 {"http://localhost:1@evil.example", "http://localhost:1@evil.example/a", ""},
                 {"http://192.168.0.2", "http://192.168.0.2/a", ""}};
    for (const auto& [backend, asked, sentTo] : cases) {
        (ServerAddresses::Current() = backend).backendDirect = "http://direct.example";
        PretendSignedIn();
        const auto request = WebRequest::Get(asked);
        ServerApi::SetAuthorizationHeader(*request);
        // A refused request has no header and is already marked as failed, so it can't go out
        // without its token either.
        EXPECT_EQ(request->headers.contains("Authorization") ? request->url : "", sentTo) << asked;
        EXPECT_EQ(request->IsNetworkError(), !*sentTo) << asked;
    }
    // The addresses are global and would stay for the next test.
    ServerAddresses::Current() = {};
}

TEST_F(Requests, AddressesHoldWhatWasAskedAndOutsideTextStaysInItsPlace) {
    const std::string base = server_.Url("");
    const auto person = Make<UserTopInfo>();
    person->id = "u/1";
    Profile().firstName = "Ada";
    // Outside text must not leave its place: slashes, question marks and ampersands are escaped.
    // Two dots are escaped twice, since URL parsers treat %2E%2E like the dots themselves. An
    // empty room type drops the parameter, while {} sends it without a value.
    const std::pair<std::string, std::string> cases[] = {
        {ServerApi::GetProjectListUrl({}, 0), "/projects/list?sort=landscape&lang=en"},
        {ServerApi::GetProjectListUrl({true, true, false, true, "kids", "&area=1"}, 20),
         "/projects/list?following=1&editable=true&sort=updated&pano=1&skip=20&roomType=kids&lang=en&area=1"},
        {ServerApi::GetProjectListUrlById("a,b&c=1"), "/projects/list?ids=a,b%26c%3D1"},
        {ServerApi::GetNewsListUrl(0), "/articles"},
        {ServerApi::GetNewsListUrl(20), "/articles?skip=20"},
        {ServerApi::GetSimilarProjectsUrl(12.5f, "c", ""), "/projects/similar?area=12.5&shapeIndex=c"},
        {ServerApi::GetSimilarProjectsUrl(9, "", {}), "/projects/similar?area=9&shapeIndex=&roomType="},
        {ServerApi::GetProjectUrl("../accounts?"), "/projects/..%2Faccounts%3F/project"},
        {ServerApi::GetProjectSnapshotUrl("..", "url"), "/projects/%252E%252E/image.url"},
        {ServerApi::GetShareProfileUrl(*person), "/all/profile/u%2F1"},
        {ServerApi::GetShareUrl("7"),
         "/all/project/7?t=" + UriEscaped(ToBase64("Ada: Look at this room")) + "&lang=en"}};
    // This parameter isn't what is tested, so it is taken out where it occurs.
    for (const auto& [url, path] : cases) EXPECT_EQ(Replaced(url, "&near=true", ""), base + path);
    EXPECT_TRUE(ServerApi::GetShareUrl("").starts_with(base + "/all/invite?lang=en&id="));
    // An invitation has an id of its own and must not give away the device's.
    EXPECT_FALSE(Contains(ServerApi::GetShareUrl(""), Device::UniqueIdentifier()));
}

TEST_F(Requests, WhatALinkSaysReadsInABrowserAsItDoesHere) {
    I18n::SetLanguageCodeUI("he");
    // Letters outside ASCII show whether UTF-8 is used. A project link carries the text in Base64,
    // an invitation only escaped.
    const std::string title = "תראו את החדר הזה";
    EXPECT_TRUE(Contains(ServerApi::GetShareUrl("7"), "?t=" + UriEscaped(ToBase64(title)) + "&lang=he"));
    EXPECT_TRUE(ServerApi::GetShareUrl("").ends_with("&t=" + UriEscaped(title)));
}

TEST_F(Requests, OneErrorReportARunIsSentWithoutSecrets) {
    // With no stack and only a line break as data there is nothing to send, and this must not use
    // up the one report of the run.
    ServerApi::SendErrorReport("Nothing to go by", "", "\r\n");
    ServerApi::SendErrorReport("First", "stack", "url:/me?access_token=abc");
    ServerApi::SendErrorReport("Second", "stack", "data");
    const std::string text = UriUnescaped(Last("/feedback/").body);
    EXPECT_TRUE(text.starts_with("text=Error:First\n\nStack:stack\n\nData:\nurl:/me?access_token=***\n\nDevice:\n"));
    // An upload gives a wrongly sent second report time to arrive before the count.
    ASSERT_TRUE(Uploads());
    EXPECT_EQ(Asked(server_, "/feedback/").size(), 1u);
}

TEST(Masking, TakesOutSecretsAndNothingElse) {
    // A name counts only as a whole, so zipcode is left alone, and so is code after a blank, where
    // no parameter begins. In JSON the device's id is hidden but a plain id is not, and an empty
    // value has nothing to hide.
    const std::pair<const char*, const char*> cases[] = {
        {"url:/me?a=1&access_token=x%2B, status: 401", "url:/me?a=1&access_token=***, status: 401"},
        {"app://apple?code=x&user=y#state=z", "app://apple?code=***&user=y#state=***"},
        {"Authorization: Bearer x.y\nnext", "Authorization: Bearer ***\nnext"},
        {R"({"idToken": "x","deviceId":"y","id":"1"})", R"({"idToken": "***","deviceId":"***","id":"1"})"},
        {"?zipcode=1 error code=2 ?code=", "?zipcode=1 error code=2 ?code="}};
    for (const auto& [text, masked] : cases) EXPECT_EQ(WithoutSecrets(text), masked);
}
