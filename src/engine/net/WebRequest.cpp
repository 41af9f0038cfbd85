/*
 * Sends requests over HTTP, reads local files and keeps the answers in memory. Send offers a
 * request to the Answering hook first, then treats it as a file or hands it to WebTransfers, which
 * drives all of them through one libcurl multi handle, a step per frame. Files, finished transfers
 * and cancelled requests meet in Finish, which sets the flag that Send's wait looks at. libcurl
 * holds plain pointers to the requests, so a transfer must be ended before its request goes away;
 * OnDestroy sees to that through Cancel.
 */
#include "engine/net/WebRequest.h"

#include <curl/curl.h>

#include <cmath>

#include "engine/base/Files.h"
#include "engine/base/Frame.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace engine {

// All transfers that are under way; each frame takes them a step further.
class WebTransfers {
public:
    // Never deleted, so requests that are destroyed while the program exits can still end their
    // transfers.
    static WebTransfers& Instance() {
        static auto* transfers = new WebTransfers();
        return *transfers;
    }

    void Start(WebRequest& request) {
        CURL* curl = curl_easy_init();
        request.transfer_ = curl;
        // libcurl reads numbers here as long, hence the casts and the "l" endings. It copies
        // texts, so temporaries will do, except for CURLOPT_POSTFIELDS: the request's body must
        // stay as it is until the transfer ends.
        const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(curl, option, value); };
        set(CURLOPT_PRIVATE, &request);
        set(CURLOPT_URL, Escaped(request.url).c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        set(CURLOPT_NOSIGNAL, 1l);
        set(CURLOPT_NOPROXY, HostsWithoutProxy().c_str());
        set(CURLOPT_FOLLOWLOCATION, long(request.followsRedirects));
        set(CURLOPT_MAXREDIRS, 10l);
        set(CURLOPT_CONNECTTIMEOUT, 30l);
        set(CURLOPT_LOW_SPEED_LIMIT, 1l), set(CURLOPT_LOW_SPEED_TIME, long(std::ceil(request.patience)));
        set(CURLOPT_TIMEOUT_MS, long(request.timeout * 1000));
        set(CURLOPT_ACCEPT_ENCODING, "");
        set(CURLOPT_WRITEFUNCTION, &TakeBytes), set(CURLOPT_WRITEDATA, &request);
        set(CURLOPT_HEADERFUNCTION, &TakeHeader), set(CURLOPT_HEADERDATA, &request);

        if (request.method == "POST") set(CURLOPT_POST, 1l);  // becomes a GET where a redirect wants it
        else if (request.method == "HEAD") set(CURLOPT_NOBODY, 1l);
        else if (request.method != "GET") set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
        const bool hasBody = !request.body.empty() || request.method == "POST";
        if (hasBody) {
            set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
            set(CURLOPT_POSTFIELDS, request.body.data());
            // Setting a body turns the transfer into a POST, so a GET needs its name back.
            if (request.method == "GET") set(CURLOPT_CUSTOMREQUEST, "GET");
        }
        // A name without a value removes the header. libcurl would otherwise announce larger
        // bodies with it and wait for the server's consent.
        curl_slist* lines = curl_slist_append(nullptr, "Expect:");
        if (hasBody && !request.headers.contains("Content-Type"))
            lines = curl_slist_append(lines, "Content-Type: application/octet-stream");
        for (const auto& [name, value] : request.headers) {
            // In libcurl's notation "Name;" sends a header with an empty value, while "Name:"
            // would remove it.
            std::string line = value.empty() ? name + ";" : name + ": " + value;
            std::erase_if(line, [](char c) { return c == '\r' || c == '\n'; });  // a value can't add lines of its own
            lines = curl_slist_append(lines, line.c_str());
        }
        set(CURLOPT_HTTPHEADER, lines);
        // libcurl doesn't copy the list, so it is kept until End. The map also shows the frame
        // subscription whether anything is under way.
        headerLines_[curl] = lines;
        curl_multi_add_handle(multi_, curl);
        // The first step is taken at once instead of in the next frame. A transfer that fails
        // immediately may be finished before Start returns.
        Step();
    }

    void End(WebRequest& request) {
        // Clearing the pointer first makes a second call do nothing. The header lines are freed
        // only after the handle that uses them; the map needs just its address as a key.
        CURL* curl = std::exchange(request.transfer_, nullptr);
        if (!curl) return;
        curl_multi_remove_handle(multi_, curl);
        curl_easy_cleanup(curl);
        curl_slist_free_all(headerLines_[curl]);
        headerLines_.erase(curl);
    }

private:
    WebTransfers() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi_ = curl_multi_init();
        curl_multi_setopt(multi_, CURLMOPT_MAX_HOST_CONNECTIONS, 8l);
        curl_multi_setopt(multi_, CURLMOPT_MAX_TOTAL_CONNECTIONS, 32l);
        frame_ = Frame::On(Frame::Phase::Input).Subscribe([this] {
            if (!headerLines_.empty()) Step();
        });
    }

    void Step() {
        int running = 0, left = 0;
        curl_multi_perform(multi_, &running);
        while (const CURLMsg* message = curl_multi_info_read(multi_, &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            // The message is gone once its handle is cleaned up, so everything needed from it is
            // read before End.
            const CURLcode result = message->data.result;
            WebRequest* request = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &request);
            // TakeBytes stops a transfer by refusing bytes, which libcurl reports as a write
            // error. The size tells this case from others.
            const bool isTooLarge =
                result == CURLE_WRITE_ERROR && int64_t(request->answer_.size()) > request->largestAnswer;
            std::string error = isTooLarge           ? "The answer is larger than allowed"
                                : result != CURLE_OK ? curl_easy_strerror(result)
                                                     : "";
            long status = 0;
            curl_easy_getinfo(message->easy_handle, CURLINFO_RESPONSE_CODE, &status);
            End(*request);
            request->Finish(status, std::move(request->answer_), std::move(request->answerHeaders_), std::move(error));
        }
    }

    // What is meant for this machine travels in the clear, and must not leave it.
    static std::string HostsWithoutProxy() {
        const char* own = std::getenv("no_proxy");
        if (!own) own = std::getenv("NO_PROXY");
        const std::string hosts = own ? own : "";
        return hosts == "*" ? hosts : "localhost,127.0.0.1,127.0.0.0/8,::1," + hosts;
    }

    // Addresses come with letters and blanks that the wire doesn't take.
    static std::string Escaped(const std::string& url) {
        std::string escaped;
        // A percent sign stays, so what is escaped already isn't escaped twice. An "ä" in UTF-8 is
        // the bytes C3 A4 and becomes "%C3%A4".
        for (const char c : url) escaped += c == ' ' || c & 0x80 ? UriEscapedByte(c) : std::string(1, c);
        return escaped;
    }
    static std::string UriEscapedByte(char c) {
        constexpr char digits[] = "0123456789ABCDEF";
        return {'%', digits[uint8_t(c) >> 4], digits[uint8_t(c) & 15]};
    }

    static size_t TakeBytes(const char* bytes, size_t, size_t size, WebRequest* request) {
        request->answer_.append(bytes, size);
        // Returning less than was offered makes libcurl abort. An answer of exactly largestAnswer
        // bytes still passes.
        return int64_t(request->answer_.size()) > request->largestAnswer ? 0 : size;
    }

    static size_t TakeHeader(const char* bytes, size_t, size_t size, WebRequest* request) {
        const std::string_view line(bytes, size);
        // Each response begins with a status line, so headers and bytes of the one before are
        // dropped.
        if (line.starts_with("HTTP/")) request->answerHeaders_.clear(), request->answer_.clear();  // after a redirect
        if (const size_t colon = line.find(':'); colon != line.npos) {
            std::string& value = request->answerHeaders_[Trimmed(line.substr(0, colon))];
            // Two lines of one name with "Accept" and "Cookie" become "Accept,Cookie".
            value += (value.empty() ? "" : ",") + Trimmed(line.substr(colon + 1));
        }
        return size;
    }

    CURLM* multi_;
    std::map<CURL*, curl_slist*> headerLines_;
    Subscription frame_;
};

Ref<WebRequest> WebRequest::Post(std::string url, const Form& form) {
    auto request = Make<WebRequest>("POST", std::move(url), form.Body());
    request->headers["Content-Type"] = form.ContentType();
    return request;
}

RoutineWait WebRequest::Send() {
    // Sending again starts nothing new and only gives another wait. A request cancelled before it
    // was sent is done and stays unsent.
    if (!isSent_ && !isDone_) {
        isSent_ = true;
        if (Answering(*this)) {
        } else if (url.starts_with("file://")) {
            const auto bytes = ReadFile(Path(url.substr(7)));
            Finish(bytes ? 200 : 0, bytes.value_or(""), {}, bytes ? "" : "There is no such file");
        } else {
            WebTransfers::Instance().Start(*this);
        }
    }
    // The wait holds a Ref, so the request lives at least as long as somebody waits for it.
    return Until([self = Ref<WebRequest>(this)] { return self->isDone_; });
}

void WebRequest::Cancel() {
    // An answer that has arrived is kept.
    if (isDone_) return;
    if (transfer_) WebTransfers::Instance().End(*this);
    Finish(0, "", {}, "Cancelled");
}

void WebRequest::Finish(int64_t status, std::string answer, Headers headers, std::string networkError) {
    isDone_ = true;
    status_ = status, answer_ = std::move(answer), answerHeaders_ = std::move(headers);
    isNetworkError_ = !networkError.empty();
    // A network error goes before the status. A 404 gives "The server answered 404", while a 302
    // leaves the error empty and so counts as ok.
    error_ = isNetworkError_ ? std::move(networkError) : status >= 400 ? Concat("The server answered ", status) : "";
}

}  // namespace engine
