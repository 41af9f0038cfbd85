#pragma once

#include "engine/base/Event.h"

namespace app {

// What has to be done now and then: the main loop runs it on about one frame in ten.
class TimersController {
public:
    static constexpr float CleanupTimeInSeconds = 2;

    static void ProcessTimers();
    // For the timers of higher rooms, each of which keeps to its own period.
    static inline auto& Due = *new engine::Event<>();
    // A screen or a popup went away. Two seconds after the first of several such calls, caches let go of what nobody
    // uses.
    static void ResetCleanupTimer();
};

}  // namespace app
