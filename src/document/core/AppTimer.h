#pragma once

#include <cstdint>

namespace document {

// Counts how long the application was in use over all its runs, in ticks of 100 ns. Time in the background doesn't
// count: the shell tells it of start, pause, resume and quit.
class AppTimer {
public:
    static int64_t TotalWorkTime();
    // Start and resume.
    static void ResumeTimer();
    // Pause and quit.
    static void PauseTimer();
};

}  // namespace document
