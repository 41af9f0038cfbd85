/*
 * Sends requests to a small server in the same process and compares what comes back. Handle picks
 * the answer by path, and "/echo" returns the method, query, content type and body it received, so
 * that one string shows the whole request. TestServer::Wait brings a request to its end before its
 * answer, status and error are read. The last tests cover coroutines that wait for requests, and
 * the limits of unpacking.
 */
#include "engine/net/WebRequest.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "support/TestServer.h"

using namespace engine;

namespace {

// The content type is asked for in two spellings, which works only while the headers' keys ignore
// case. An answer is text, status and headers, with the status left out where the default will do.
TestServer::Answer Handle(const TestServer::Request& request) {
    if (request.path == "/echo")
        return {Concat(request.method, "|", request.query, "|",
                       request.headers.count("Content-Type") ? request.headers.at("content-TYPE") : "", "|",
                       request.body)};
    if (request.path == "/moved") return {"", 302, {{"Location", "/echo?there"}}};
    if (request.path == "/file") return {"", 302, {{"Location", "file:///etc/hostname"}}};
    if (request.path == "/slow") return {.body = "late", .delay = 5};
    // Only the first 4 bytes, "only", are sent before the connection ends.
    if (request.path == "/broken") return {.body = "only a part", .breakOff = 4};
    if (request.path == "/packed") return {Gzip("unpacked"), 200, {{"Content-Encoding", "gzip"}}};
    return {"nothing here", 404};
}

}  // namespace

TEST(WebRequest, SendsEveryMethodWithItsBody) {
    TestServer server(Handle);
    Form texts, files;
    // Reserved characters and bytes beyond ASCII are escaped one by one: the space becomes %20, &
    // becomes %26, = becomes %3D and the two bytes of the letter %C3%A4. An empty value keeps its
    // "c=".
    texts.Add("a b", "1&2=\xc3\xa4");
    texts.Add("c", "");
    files.Add("title", "Room");
    // Only a name and bytes are given here. The file name thumb.png and the type image/png,
    // checked at the end, are added by the form.
    files.AddFile("thumb", "\x89PNG\r\n\x1a\n...");
    const auto make = [&](const char* method, const char* body) {
        return Make<WebRequest>(method, server.Url("/echo?q=1 2"), body);
    };
    struct Case {
        Ref<WebRequest> request;
        std::string answer;
    };
    // A content type goes along only with a body: DELETE with "token" has one, DELETE without a
    // body has none. The space in the address arrives as %20.
    for (const Case& each :
         {Case{make("GET", ""), "GET|q=1%202||"},
          {make("DELETE", "token"), "DELETE|q=1%202|application/octet-stream|token"},
          {make("DELETE", ""), "DELETE|q=1%202||"},
          {make("PUT", "data"), "PUT|q=1%202|application/octet-stream|data"},
          {WebRequest::Post(server.Url("/echo"), texts),
           "POST||application/x-www-form-urlencoded|a%20b=1%262%3D%C3%A4&c="},
          {WebRequest::Post(server.Url("/echo"), files), Concat("POST||", files.ContentType(), "|", files.Body())}}) {
        ASSERT_TRUE(TestServer::Wait(*each.request));
        EXPECT_EQ(each.request->Answer(), each.answer);
        EXPECT_TRUE(each.request->IsOk());
    }
    EXPECT_TRUE(
        Contains(files.Body(), "name=\"thumb\"; filename=\"thumb.png\"\r\nContent-Type: image/png\r\n\r\n\x89PNG"));
}

TEST(WebRequest, TellsEachWayToFailApart) {
    const TemporaryFolder folder;
    WriteFile(folder / "a b#1%20.txt", "local");
    // The server is gone at the end of the block, so its address is well formed but nobody answers
    // there.
    std::string closed;
    { closed = TestServer(Handle).Url(); }
    TestServer server(Handle);
    struct Case {
        std::string url, answer;
        int status;
        bool isNetworkError;
    };
    // A network error can still carry a status and a part of the answer: "/broken" keeps 200 and
    // "only", and the refused redirect to a file keeps 302. Where no answer began, the status is
    // 0. In a file address # and %20 are taken literally as parts of the name, and a file that was
    // read counts as 200.
    for (const Case& each : {Case{server.Url("/moved"), "GET|there||", 200, false},
                             {server.Url("/packed"), "unpacked", 200, false},
                             {server.Url("/none"), "nothing here", 404, false},
                             {server.Url("/broken"), "only", 200, true},
                             {server.Url("/file"), "", 302, true},
                             {closed, "", 0, true},
                             {"ftp://127.0.0.1/", "", 0, true},
                             {"no address", "", 0, true},
                             {"file://" + (folder / "a b#1%20.txt").string(), "local", 200, false},
                             {"file:///no/such/file", "", 0, true}}) {
        SCOPED_TRACE(each.url);
        const auto request = WebRequest::Get(each.url);
        ASSERT_TRUE(TestServer::Wait(*request));
        EXPECT_EQ(request->Answer(), each.answer);
        EXPECT_EQ(request->Status(), each.status);
        EXPECT_EQ(request->IsNetworkError(), each.isNetworkError);
        EXPECT_EQ(request->IsHttpError(), each.status == 404);
        // An error text is there exactly when the request isn't OK, whichever way it failed.
        EXPECT_EQ(request->IsOk(), request->Error().empty());
        EXPECT_EQ(request->IsOk(), !each.isNetworkError && each.status != 404);
    }
}

TEST(WebRequest, ShowsARedirectAndKeepsLimits) {
    TestServer server(Handle);
    auto request = WebRequest::Get(server.Url("/moved"));
    // When redirects aren't followed, the 302 is itself the answer and counts as OK.
    request->followsRedirects = false;
    request->headers["X-Name"] = "a\r\nX-Other: b";  // stays one header
    ASSERT_TRUE(TestServer::Wait(*request));
    EXPECT_EQ(request->Status(), 302);
    EXPECT_TRUE(request->IsOk());
    EXPECT_EQ(request->AnswerHeaders().at("LOCATION"), "/echo?there");
    EXPECT_FALSE(server.Requests().back().headers.contains("X-Other"));

    request = WebRequest::Get(server.Url("/none"));
    // "nothing here" has 12 bytes, more than the 5 allowed.
    request->largestAnswer = 5;
    ASSERT_TRUE(TestServer::Wait(*request));
    EXPECT_EQ(request->Error(), "The answer is larger than allowed");
}

TEST(WebRequest, RoutinesWaitForIt) {
    TestServer server(Handle);
    const auto host = Make<WebRequest>("", "");  // any object
    std::string order;
    // The address is a parameter by value, because the coroutine keeps its parameters while it is
    // suspended. The string behind the pointer must outlive the routine.
    const auto load = [](std::string url, std::string* order) -> Routine {
        const auto request = WebRequest::Get(url);
        co_await request->Send();
        *order += request->Answer() + " ";
    };
    // The slow one starts first, yet "unpacked" is there before it, so a waiting routine doesn't
    // hold up the next.
    StartRoutine(*host, load(server.Url("/slow"), &order));
    StartRoutine(*host, load(server.Url("/packed"), &order));
    auto given = StartRoutine(*host, load(server.Url("/slow"), &order));
    ASSERT_TRUE(TestServer::WaitFor([&] { return !order.empty(); }));
    given.Stop();  // its request ends with it
    // "unpacked " has 9 characters, so more than 9 means that a second routine has finished. The
    // stopped one must add nothing and no longer count as waiting.
    ASSERT_TRUE(TestServer::WaitFor([&] { return order.size() > 9; }));
    EXPECT_EQ(order, "unpacked late ");
    EXPECT_EQ(RoutineScheduler::Waiting(), 0);
}

TEST(Gzip, DamagedAndEndlessDataIsRefused) {
    const LogCapture log;
    const std::string packed = Gzip(std::string(100'000, 'x'));
    EXPECT_LT(packed.size(), 1000u);
    EXPECT_EQ(Gunzip(packed).size(), 100'000u);
    // The limit is one byte below the real size, and nothing is returned rather than a part.
    EXPECT_EQ(Gunzip(packed, 99'999), "");
    for (size_t length = 0; length < packed.size(); length++) EXPECT_EQ(Gunzip(std::string(packed, 0, length)), "");
    // One error for each shortened input, the empty one included, and one for the limit.
    EXPECT_EQ(log.Count(Log::Channel::Error), int(packed.size()) + 1);
}
