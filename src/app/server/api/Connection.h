#pragma once

namespace engine {
class WebRequest;
}

namespace app {

// Tells the person once, calmly, that the server can't be used, however many calls fail. The details go to the log.
class Connection {
public:
    // The notice may come again when the server has answered since, and this many seconds have passed.
    static constexpr double kQuietSeconds = 600;

    // For what the person asked for and can't be done without a backend: false, and a notice, where there is none.
    static bool Require();
    // Hears of a finished request. True when it went to one of our own hosts, whose failures are told here.
    static bool Judge(const engine::WebRequest& request, bool isToBeTold);
    // The next trouble is told as if it were the first.
    static void ForgetTroubles();
};

}  // namespace app
