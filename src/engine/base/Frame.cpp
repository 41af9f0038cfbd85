/*
 * Drives one frame through its phases in a fixed order, with the routines run between them. Time
 * is kept in file-wide variables without a lock, so frames belong on one thread. Fixed steps draw
 * on time saved up across frames.
 */
#include "engine/base/Frame.h"

#include <algorithm>
#include <array>

#include "engine/base/Log.h"
#include "engine/base/Routine.h"

namespace engine {

namespace {

float frameTime = 1 / 60.f;
float unspentFixed = 0;
double now = 0;
int64_t count = 0;
bool running = false;

// A logged exception ends this phase only, so Run() still reaches the line that clears `running`.
void Raise(Frame::Phase phase) {
    Guarded("Frame", [&] { Frame::On(phase).Raise(); });
}

}  // namespace

Event<>& Frame::On(Phase phase) {
    static auto* events = new std::array<Event<>, 8>();
    return (*events)[size_t(phase)];
}

void Frame::Run(float seconds) {
    if (running) {
        Log::Error("Frame: a frame can't begin inside a frame");
        return;
    }
    // Declared before the phases run, so its end comes after the last of them.
    const Graveyard::Scope memory;
    running = true;
    seconds = std::max(seconds, 1e-6f);
    frameTime = seconds;
    now += seconds;
    ++count;

    Raise(Phase::Input);
    // After a long pause the steps that nobody could see are skipped.
    unspentFixed = std::min(unspentFixed + seconds, 0.5f);
    frameTime = kFixedStep;
    // With nothing left over, a frame of 0.05 s runs two steps and keeps 0.01 s for the next.
    for (; unspentFixed >= kFixedStep; unspentFixed -= kFixedStep) {
        Raise(Phase::Fixed);
        RoutineScheduler::RunFixedStep();
    }
    frameTime = seconds;
    Raise(Phase::Gestures);
    Raise(Phase::Step);
    RoutineScheduler::RunDue();
    Raise(Phase::Late);
    Raise(Phase::Layout);
    Raise(Phase::Draw);
    RoutineScheduler::RunEndOfFrame();
    Raise(Phase::End);
    running = false;
}

float Frame::Time() { return frameTime; }
double Frame::Now() { return now; }
int64_t Frame::Count() { return count; }

}  // namespace engine
