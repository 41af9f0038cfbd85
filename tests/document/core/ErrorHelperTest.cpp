/*
 * Checks how errors and analytics events are filtered before they reach the log, the user and the
 * analytics services. The fixture puts itself at the far ends: a Recorder as service, and handlers
 * for ShowError and ReportError that collect texts. A test then compares what arrived at each of
 * them. The kind is set to phone, because events from a desktop are not sent.
 */
#include "document/core/ErrorHelper.h"

#include <gtest/gtest.h>

#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "document/core/Settings.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/net/WebRequest.h"

using namespace document;

namespace {

// Stands for an analytics service that can fail. "Break" makes it throw, as an event before it is
// recorded, but as an error only after, so a failing error still shows up in the list.
struct Recorder : AnalyticsService {
    std::vector<AnalyticsEventData> events;
    std::vector<std::string> errors;

    void LogEvent(const AnalyticsEventData& event) override {
        if (event.action == "Break") throw std::runtime_error("broken");
        events.push_back(event);
    }
    void LogError(const std::string& error) override {
        errors.push_back(error);
        if (error == "Break") throw std::runtime_error("broken");
    }
};

class ErrorHelperTest : public testing::Test {
protected:
    // The members are initialized before this body runs, so the folder and the service are ready
    // to be used here.
    ErrorHelperTest() {
        SetFolders(folder_ / "data", folder_ / "cache");
        Device::SetKind(Device::Kind::Phone);
        AppAnalytics::AddService(service_);
        ErrorHelper::ShowError.Set([this](const std::string& text) { shown_.push_back(text); });
        ErrorHelper::ReportError.Set([this](auto& error, auto&, auto&) { reported_.push_back(error); });
    }
    // The handlers refer to this fixture and the service was given to the global AppAnalytics, so
    // both have to be let go before the members are destroyed.
    ~ErrorHelperTest() override {
        Device::SetKind(Device::Kind::Desktop);
        ErrorHelper::ShowError.Reset();
        ErrorHelper::ReportError.Reset();
        service_->Destroy();
        SetFolders({}, {});
    }

    TemporaryFolder folder_;
    Ref<Recorder> service_ = Make<Recorder>();
    std::vector<std::string> shown_, reported_;
    LogCapture log_;
};

}  // namespace

TEST_F(ErrorHelperTest, ADistinctErrorCountsOnceARun) {
    AppSettingsController::SetAppSettingsData("<Items><Item reportFrequentErrors='true'><RenderInfo/></Item></Items>",
                                              false);
    // "a" counts once, "A" is another error because case matters, and the empty one is ignored,
    // which makes two. The second argument holds only a line break, and without real content in it
    // nothing goes to ReportError.
    for (const char* error : {"a", "a", "A", ""}) ErrorHelper::LogError(error, "\r\n");
    EXPECT_EQ(log_.Count(Log::Channel::Error), 2);
    EXPECT_EQ(service_->errors, (std::vector<std::string>{"a", "A"}));
    EXPECT_TRUE(reported_.empty());
    ErrorHelper::LogError("b", "state");
    EXPECT_EQ(reported_, (std::vector<std::string>{"b"}));
}

TEST_F(ErrorHelperTest, WebErrorsAreToldByTheirStatus) {
    // An expected status is still an error for the caller, but neither logged as one nor shown.
    // Silence only keeps it from the user: 500 is not in its list, so it is logged. Status 0
    // stands for a failed connection and is treated as quietly as an expected status.
    const struct {
        int status;
        std::vector<int64_t> expected;
        bool silent, isError, isLogged, isShown;
    } cases[] = {
        {200, {}, false, false, false, false},   {0, {}, false, true, false, false},
        {404, {404}, false, true, false, false}, {404, {}, false, true, true, true},
        {500, {404}, true, true, true, false},
    };
    for (const auto& each : cases) {
        shown_.clear();
        // The capture goes on counting through all cases, so each one compares with the count
        // before it.
        const int before = log_.Count(Log::Channel::Error);
        const auto request = WebRequest::Get("http://host/page");
        request->Finish(each.status, "", {}, each.status ? "" : "no network");
        EXPECT_EQ(ErrorHelper::ProcessWebError(*request, "Call", each.expected, each.silent), each.isError);
        EXPECT_EQ(log_.Count(Log::Channel::Error) - before, each.isLogged) << each.status;
        EXPECT_EQ(!shown_.empty(), each.isShown) << each.status;
    }
    // A failed connection does reach the log, only not its error channel.
    EXPECT_TRUE(log_.Contains("Call Error:no network, url:http://host/page"));
    EXPECT_TRUE(log_.Contains(", url:http://host/page, status: 404"));
}

TEST_F(ErrorHelperTest, InvalidNumbersAreReplaced) {
    const float nan = NAN, huge = 3e38f;
    EXPECT_EQ(ErrorHelper::FixNaN(1.f, 0.f, "x"), 1);
    EXPECT_EQ(ErrorHelper::FixNaN(INFINITY, 2.f), 2);
    // A vector is mended by component: only the invalid z is taken from the replacement.
    EXPECT_EQ(ErrorHelper::FixNaN(Vec3(1, 2, nan), Vec3(7, 8, 9)), Vec3(1, 2, 9));
    // 3e38 is itself a finite float, but its square is not, and vectors that large are replaced as
    // a whole.
    EXPECT_EQ(ErrorHelper::FixNaN(Vec2(huge, huge), Vec2(3, 4)), Vec2(3, 4));
    EXPECT_EQ(log_.Count(Log::Channel::Error), 0);
}

TEST_F(ErrorHelperTest, EventsAreCompletedAndSentFromPhonesOnly) {
    AppAnalytics::ScreenChanged("HomeAppScreen", "MyProjects");
    AppAnalytics::LogEvent("Editor", "Undo");  // too frequent
    // The empty category and the action "NULL" both count as missing and get placeholder names.
    AppAnalytics::LogEvent("", "NULL");
    AppAnalytics::LogEventOnce("a", "b", "c", 0);
    AppAnalytics::LogEventOnce("a", "b", "c", 0);
    // Of the five calls, two arrive: the completed event and the first of the two equal ones. The
    // change of screen is no event of its own, but names the screen of those that follow.
    ASSERT_EQ(service_->events.size(), 2u);
    EXPECT_EQ(service_->events[0].action, "EmptyEventAction");
    EXPECT_EQ(service_->events[0].category, "EmptyEventCategory");
    EXPECT_EQ(service_->events[1].screen, "HomeAppScreen_MyProjects");
    EXPECT_EQ(service_->events[1].value, 0);

    Device::SetKind(Device::Kind::Desktop);
    AppAnalytics::LogEvent("a", "d");
    Device::SetKind(Device::Kind::Phone);
    AppAnalytics::LogEvent("a", "Break");  // the service throws, and still hears the next one
    AppAnalytics::LogEvent("a", "e");
    // Only "e" has joined the two from before: "d" came from a desktop, and "Break" threw before
    // it was recorded.
    EXPECT_EQ(service_->events.size(), 3u);
    for (const char* error : {"Break", "later"}) AppAnalytics::LogError(error);  // but of errors no more
    AppAnalytics::LogEvent("a", "f");
    EXPECT_TRUE(service_->errors.back() != "later" && service_->events.size() == 4);
}
