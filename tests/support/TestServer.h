#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/net/WebRequest.h"

// A web server on this machine for tests. It works within the frame loop, so its handler may look at everything the
// test does, and its delays are frame time.
class TestServer {
public:
    struct Request {
        std::string method, path, query;
        engine::Headers headers;
        std::string body;  // unpacked when it came as gzip
    };
    struct Answer {
        std::string body;
        int status = 200;
        engine::Headers headers;
        float delay = 0;         // seconds before anything is sent
        size_t breakOff = ~0ul;  // the connection ends after that many bytes of the body
    };
    using Handler = std::function<Answer(const Request&)>;

    explicit TestServer(Handler handler);
    ~TestServer();

    std::string Url(const std::string& path = "/") const;
    const std::vector<Request>& Requests() const { return requests_; }

    // Runs frames until the request has its answer; false after ten real seconds.
    static bool Wait(engine::WebRequest& request);
    // Runs frames until the condition holds.
    static bool WaitFor(const std::function<bool()>& condition);

private:
    struct Connection;
    void Step();
    bool Read(Connection& connection);

    Handler handler_;
    int socket_ = -1, port_ = 0;
    std::vector<std::unique_ptr<Connection>> connections_;
    std::vector<Request> requests_;
    engine::Subscription frame_;
};
