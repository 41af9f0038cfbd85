#pragma once

namespace app {

// What has to be done now and then: the main loop runs it on about one frame in ten.
class TimersController {
public:
    static constexpr float CleanupTimeInSeconds = 2;

    static void ProcessTimers();
    // A screen or a popup went away. Two seconds after the first of several such calls, caches let go of what nobody
    // uses.
    static void ResetCleanupTimer();
};

}  // namespace app
