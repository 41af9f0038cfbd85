#pragma once

#include <string>
#include <vector>

#include "engine/base/Files.h"
#include "engine/net/WebRequest.h"

// The real backend program, with data of its own and on a free port. It lives in real time: wait for things, not for
// seconds.
//
//     TestBackend backend;
//     const std::string token = backend.SignIn("Ada");
//     EXPECT_EQ(backend.Ask("GET", "/projects/1/project", {}, token).status, 404);
class TestBackend {
public:
    struct Reply {
        int status = 0;  // 0 without an answer
        std::string body, location;
    };

    // `options` are those of the program, `environment` ("NAME=value") is added to ours.
    explicit TestBackend(std::vector<std::string> options = {}, std::vector<std::string> environment = {});
    ~TestBackend();
    TestBackend(const TestBackend&) = delete;

    std::string Url(const std::string& path = "") const { return address_ + path; }
    const engine::Path& Folder() const { return folder_.Get(); }

    // Asks it to end, and doesn't wait.
    void End();
    // Without warning, as a crash would.
    void Kill();
    // Again after Kill, with the same data and address.
    void Start();

    // ---- Beside the application: they wait for the answer, and no frame runs. `path` may be a whole address. ----
    Reply Ask(const std::string& method, const std::string& path, const engine::Form& form = {},
              const std::string& token = "") const;
    Reply Send(const std::string& method, const std::string& path, const std::string& body,
               engine::Headers headers) const;
    // Does what a person does in the browser on that sign-in page: the link by which it returns; "" when it refuses.
    std::string FillInSignInPage(const std::string& address, const std::string& name) const;
    // The token of a new session of that person.
    std::string SignIn(const std::string& name) const;

private:
    engine::TemporaryFolder folder_;
    std::vector<std::string> options_, environment_;
    std::string address_;
    int process_ = 0;
};
