#pragma once

#include <cstdint>

#include "engine/base/Event.h"

namespace engine {

// The main loop's one step. Whoever has work in a phase subscribes to it; tests call Run() by hand.
//
// Order: Input, Fixed (as many 0.02 s steps as are due), Gestures, Step, routines that are due, Late, Layout, Draw,
// routines that wait for the frame's end, End; then destroyed objects lose their memory.
class Frame {
public:
    enum class Phase { Input, Fixed, Gestures, Step, Late, Layout, Draw, End };
    static constexpr float kFixedStep = 0.02f;

    static Event<>& On(Phase phase);
    // `seconds` is the time since the frame before; it is taken as at least a microsecond.
    static void Run(float seconds = 1 / 60.f);

    // Seconds that this frame stands for; within a fixed step, that step's length. Never 0.
    static float Time();
    // Seconds of all frames so far.
    static double Now();
    // Frames begun so far.
    static int64_t Count();
};

}  // namespace engine
