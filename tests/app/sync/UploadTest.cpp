/*
 * Runs the app against a local server that plays back prepared answers, and checks which requests
 * an upload sends, what it reports and which id the record ends up with. A test queues answers_,
 * starts an upload, waits for the report and then reads what the server noted in uploads_.
 * Requests use up the answers in the order they come in, so a queue spells out the expected
 * sequence.
 */
#include <gtest/gtest.h>

#include <deque>

#include "app/editor/export/ExportFactory.h"
#include "app/editor/export/share/ShareCommands.h"
#include "app/server/api/ProjectsApi.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/sync/Synced.h"
#include "document/core/CacheProvider.h"

using namespace app;

namespace {

class UploadTest : public OnlineApplication {
protected:
    void SetUp() override { Start(server_.Url("")); }

    // "ok" or "failed", as often as it was told.
    std::string Upload(const Ref<ProjectData>& record, ExportParameters parameters) {
        // Shared with the callback, which may still be called after this method has returned.
        const auto told = std::make_shared<std::string>();
        ExportFactory::Upload(parameters, record, [=, this](Ref<ProjectData> sent, std::string error) {
            *told += sent ? "ok" : "failed";
            error_ = error;
        });
        EXPECT_TRUE(driver_->WaitFor([&] { return !told->empty(); }));
        // Goes on after the first report, so that a second one shows up as "okok" and fails the
        // comparison.
        driver_->Seconds(1.5f);
        return *told;
    }
    static Ref<ProjectData> Record(const std::string& id = "", const std::string& document = "<Project/>") {
        const auto record = Make<ProjectData>();
        record->remoteId = id, record->project = document;
        return record;
    }

    std::string error_;
    // Declared before server_, whose handler uses both containers, so they outlive it.
    std::deque<TestServer::Answer> answers_;
    std::vector<TestServer::Request> uploads_;
    TestServer server_{[this](const TestServer::Request& request) -> TestServer::Answer {
        // Requests to other paths are not noted and use up no answer.
        if (!request.path.starts_with("/projects/") && !request.path.starts_with("/images/")) return {.status = 404};
        uploads_.push_back(request);
        if (answers_.empty()) return {.status = 500};
        // Copied, because pop_front destroys the element that front refers to.
        const auto answer = answers_.front();
        return answers_.pop_front(), answer;
    }};
};

}  // namespace

TEST_F(UploadTest, OnlyAConfirmedUploadSucceeds) {
    const TestServer::Answer good{R"({"_id":"new"})"}, error{.status = 500};
    struct Case {
        ExportType type;
        std::deque<TestServer::Answer> answers;
        const char *requests, *told, *id;
    };
    // The record starts as "old" and takes a new id only from a POST whose answer arrives whole
    // and carries an _id; "{}" is not enough there, though it is for the PUT. A render is posted a
    // second time after an error, a link is not.
    for (const Case& each : std::initializer_list<Case>{
             {ExportType::Link, {good}, "POST/projects/", "ok", "new"},
             {ExportType::Link, {error}, "POST/projects/", "failed", "old"},
             {ExportType::Link, {{"<html>"}}, "POST/projects/", "failed", "old"},
             {ExportType::Link, {{"{}"}}, "POST/projects/", "failed", "old"},
             {ExportType::Link, {{.body = good.body, .breakOff = 5}}, "POST/projects/", "failed", "old"},
             {ExportType::Project, {{"{}"}}, "PUT/projects/old", "ok", "old"},
             {ExportType::Project, {{""}}, "PUT/projects/old", "failed", "old"},
             {ExportType::Render, {error, good}, "POST/projects/POST/projects/", "ok", "new"},
             {ExportType::Render, {error, error}, "POST/projects/POST/projects/", "failed", "old"}}) {
        answers_ = each.answers, uploads_.clear();
        SCOPED_TRACE(Concat(int(each.type), " ", each.answers[0].body));
        const auto record = Record("old");
        EXPECT_EQ(Upload(record, {.exportType = each.type, .sceneXml = "<Scene/>"}), each.told);
        EXPECT_EQ(record->remoteId, each.id);
        if (each.type == ExportType::Link) EXPECT_FALSE(Contains(error_, "photo")) << "nobody has asked for one";
        std::string requests;
        for (const auto& request : uploads_) requests += request.method + request.path;
        EXPECT_EQ(requests, each.requests);
    }
}

TEST_F(UploadTest, AlsoWhoHasSignedOutPassesOnTheLinkOfTheirPhoto) {
    const TestServer::Answer notThere{.status = 404};
    // A GET asks first, and a 404 leads on to the PUT. How that PUT fails, with 404 or 500,
    // decides which error is told.
    const std::tuple<std::deque<TestServer::Answer>, const char*, const char*> cases[] = {
        {{{"https://files.example/1"}, notThere}, "GET", "ok"},  // somebody else's by now
        {{notThere, {"{}"}}, "GETPUT", "ok"},
        {{notThere, notThere}, "GETPUT", "#NotSignedIn"},  // it was ordered with an account
        {{notThere, {.status = 500}}, "GETPUT", "#CheckInternetConnectionAndTryAgain"},
    };
    for (const auto& [answers, methods, expected] : cases) {
        answers_ = answers, uploads_.clear();
        std::string told, asked;
        // Success comes as an empty error; it is written as "ok" because the wait below ends only
        // when told is no longer empty.
        ShareImageBase::AllowLink("photo", [&](const std::string& error) { told += error.empty() ? "ok" : error; });
        EXPECT_TRUE(driver_->WaitFor([&] { return !told.empty(); }));
        for (const auto& request : uploads_) asked += request.method;
        EXPECT_EQ(asked, methods);
        EXPECT_EQ(told, expected);
    }
}

TEST_F(UploadTest, TheFormSaysWhatIsOrdered) {
    const auto record = Record("", "<Room a/><Room b/>");
    record->roomType = "kids", record->title = "Tom & Jerry", record->updated = Clock::Join({2021, 3, 7, 14, 5, 9});
    Upload(record, {.renderQualityType = RenderQualityType::UltraHD,
                    .isPanoramaRender = true,
                    .width = 4,
                    .height = 2,
                    .sceneXml = "<Scene/>",
                    .roomMetadata = {{"area", "12.5"}}});
    std::string fields;
    // For device and bundleId only presence and place count. The other values are unescaped after
    // the split: had it not been escaped when sent, the & in "Tom & Jerry" would have cut the
    // title in two.
    for (const auto& [name, value] : UrlHelper::ParseQueryString(uploads_.at(0).body))
        fields += name + (name == "device" || name == "bundleId" ? "" : "=" + UriUnescaped(value)) + "|";
    EXPECT_EQ(
        fields,
        "project=<Room a/><Room b/>|room=all|device|bundleId|updated=03/07/2021 14:05:09|roomTypes=kids,all|"
        "platform=firebase|type=render|export=<Scene/>|title=Tom & Jerry|hdrender=true|pano=true|width=4|height=2|"
        "area=12.5|");
}

TEST_F(UploadTest, OwnPicturesGoFirstAndOnce) {
    CacheProvider::SaveItem("[custom]a?b/c.jpg", "picture", true);
    const auto record = Record("", R"(<Project Texture="[custom]a?b/c.jpg"/>)");
    // Only the question has an answer, and it names no address for the picture. Each attempt to
    // send it then meets an empty queue and gets 500.
    answers_ = {{"{}"}};
    EXPECT_EQ(Upload(record, {.exportType = ExportType::Link}), "failed");
    EXPECT_FALSE(Contains(error_, "photo")) << error_;
    ASSERT_EQ(uploads_.size(), 4u) << "the question, three attempts, and no project";
    EXPECT_EQ(uploads_[3].query, "") << "a name is one part of the path";

    // Five answers for two uploads: question, failed attempt, picture and project 1, then project
    // 2 alone. Were the picture asked for again, the last answer would go to that question and
    // none be left for the project.
    answers_ = {{"{}"},
                {.status = 500},
                {R"({"a?b/c.jpg":"https://files.example/1"})"},
                {R"({"_id":"1"})"},
                {R"({"_id":"2"})"}};
    EXPECT_EQ(Upload(record, {.exportType = ExportType::Link}), "ok");
    EXPECT_EQ(Upload(record, {.exportType = ExportType::Link}), "ok");
    EXPECT_EQ(record->remoteId, "2");
}

TEST_F(UploadTest, OwnPicturesGoAgainToABackendThatMayLackThem) {
    CacheProvider::SaveItem("[custom]a.jpg", "picture", true);
    const auto sendsPicture = [&] {
        uploads_.clear();
        // Enough for question, picture and project. If the picture is taken as known, the project
        // gets the first answer, "{}", which has no _id, so the result is false.
        answers_ = {{"{}"}, {R"({"a.jpg":"https://files.example/1"})"}, {R"({"_id":"1"})"}};
        const auto record = Record("", R"(<Project Texture="[custom]a.jpg"/>)");
        return Upload(record, {.exportType = ExportType::Link}) == "ok" && uploads_.size() == 3;
    };
    EXPECT_TRUE(sendsPicture());
    Start(server_.Url(""));
    EXPECT_FALSE(sendsPicture()) << "the same one has it";
    ProjectsSyncController::ForgetServerIds("1");
    EXPECT_TRUE(sendsPicture()) << "its data is new";
    // The server is the same one; a different text of its address is enough for the picture to go
    // again.
    Start(Replaced(server_.Url(""), "127.0.0.1", "localhost"));
    EXPECT_TRUE(sendsPicture()) << "another address";
}
