#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "engine/base/Event.h"
#include "engine/base/Routine.h"
#include "engine/net/Form.h"

namespace engine {

// A question to a web server or a local file, and its answer, whole in memory.
//
//     auto request = WebRequest::Get(url);
//     co_await request->Send();
//     if (request->IsOk()) Show(request->Answer());
//
// Any number may be under way; each ends with its last Ref. http, https (with the server's certificate checked) and
// file:/// work; a file's path stands as it is, without escapes.
class WebRequest : public Object {
public:
    static Ref<WebRequest> Get(std::string url) { return Make<WebRequest>("GET", std::move(url)); }
    static Ref<WebRequest> Post(std::string url, const Form& form);

    WebRequest(std::string method, std::string url, std::string body = "")
        : method(std::move(method)), url(std::move(url)), body(std::move(body)) {}

    // ---- To be set before it is sent ----
    std::string method, url;
    Headers headers;
    std::string body;
    bool followsRedirects = true;         // without it, a 302 is an ordinary answer
    int64_t largestAnswer = 256ll << 20;  // bytes; more is an error
    float timeout = 0;                    // seconds for the whole; 0: as long as something arrives now and then
    float patience = 120;                 // whole seconds without a byte, after which nothing more is expected

    RoutineWait Send();
    void Cancel();

    // ---- The answer ----
    bool IsDone() const { return isDone_; }
    bool IsOk() const { return isDone_ && error_.empty(); }
    // What went wrong, also for a status of 400 and above.
    const std::string& Error() const { return error_; }
    // No server answered, or not to the end.
    bool IsNetworkError() const { return isNetworkError_; }
    bool IsHttpError() const { return status_ >= 400; }
    int64_t Status() const { return status_; }  // 0 without an answer
    const std::string& Answer() const { return answer_; }
    const Headers& AnswerHeaders() const { return answerHeaders_; }  // several of one name are joined by ","

    // For tests: whoever fills it answers requests in the server's place, by Finish(), and returns true.
    static inline auto& Answering = *new Hook<bool(WebRequest&)>("WebRequest::Answering");
    void Finish(int64_t status, std::string answer, Headers headers = {}, std::string networkError = "");

private:
    friend class WebTransfers;
    void OnDestroy() override { Cancel(); }

    bool isDone_ = false, isSent_ = false, isNetworkError_ = false;
    std::string error_, answer_;
    int64_t status_ = 0;
    Headers answerHeaders_;
    void* transfer_ = nullptr;
};

}  // namespace engine
