/*
 * Runs the whole application against a given server and lets a test restart it in place. The
 * folder and the clock belong to the fixture, so a second Start finds what the first one stored,
 * at the time the test has reached. Uploads and Asked then let a test force a profile upload and
 * look at what the server received.
 */
#pragma once

#include "app/server/SignInAs.h"
#include "app/shell/App.h"
#include "app/start/Application.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/Settings.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "support/TestServer.h"

namespace app {

// The whole application on its home screen, with a server of the test's choice and a clock that the test moves.
class OnlineApplication : public testing::Test {
protected:
    void Start(ServerAddresses server, const std::string& link = "", glm::ivec2 window = {1280, 800}) {
        // The application goes before the driver it runs under, here and in TearDown.
        application_.reset();
        driver_.reset();
        driver_.emplace(window.x, window.y);
        auto native = std::make_unique<RecordingNative>();
        // The application takes ownership, so this pointer is valid only until the next Start or
        // TearDown.
        native_ = native.get();
        application_.emplace(Surroundings{.folder = folder_.Get(),
                                          .native = std::move(native),
                                          .utcNow = [this] { return now_; },
                                          .link = link,
                                          .server = std::move(server)});
        Settings::OnboardingIsShowed.Set(true);
        ASSERT_TRUE(driver_->WaitFor([] { return App::CurrentScreen() && !App::IsNavigating(); }));
    }
    void TearDown() override {
        application_.reset();
        driver_.reset();
    }

    void PassSeconds(int seconds) { now_ += seconds * Clock::kTicksPerSecond; }
    static UserProfile& Profile() { return UserProfile::Current(); }
    // As the profile is after a sign-in, for servers that only play the backend.
    static void PretendSignedIn(const std::string& token = "secret-token") {
        Profile().googleUserId = "g1";
        Profile().SetUserSignInType(SignInType::Google);
        UserProfile::SetUserToken(token);
    }
    testing::AssertionResult Uploads() {
        // Shared, because the callback may come after the wait has given up and this function has
        // returned.
        const auto isDone = std::make_shared<bool>();
        UserProfile::SaveChanges(true, [isDone] { *isDone = true; });
        return driver_->WaitFor([&] { return *isDone; });
    }
    // Those with that path.
    static std::vector<TestServer::Request> Asked(const TestServer& server, const std::string& path) {
        auto requests = server.Requests();
        std::erase_if(requests, [&](const auto& request) { return request.path != path; });
        return requests;
    }

    LogCapture log_;
    TemporaryFolder folder_;
    // Starts at the real time and then moves only through PassSeconds; running frames doesn't
    // advance it.
    int64_t now_ = Clock::UtcNow();
    RecordingNative* native_ = nullptr;
    std::optional<Driver> driver_;
    std::optional<Application> application_;
};

}  // namespace app
