/*
 * Waits in a routine that watches the frame clock: Schedule starts it, Stop ends it, and Fire
 * calls the handler between waits.
 */
#include "app/editor/input/Timer.h"

#include <stdexcept>

#include "engine/base/Frame.h"
#include "engine/base/Log.h"

namespace app {

void Timer::Schedule() {
    if (isScheduled_) throw std::logic_error("the timer is scheduled already");
    isScheduled_ = true;
    waiting_ = StartRoutine(*this, Fire(this));
}

void Timer::Stop() {
    isScheduled_ = false;
    waiting_.Stop();
}

void Timer::SetDelay(float seconds) {
    if (isScheduled_) throw std::logic_error("the delay of a scheduled timer can't change");
    delay_ = seconds;
}

void Timer::SetPeriod(float seconds) {
    period_ = seconds;
    if (!isScheduled_) return;
    Stop();
    Schedule();
}

Routine Timer::Fire(WeakRef<Timer> timer) {
    // Moves on by whole periods: due at 10 with a period of 2 but reached at 15, it is next due at
    // 16.
    double next = Frame::Now() + timer->delay_;
    while (true) {
        co_await Until([next] { return Frame::Now() >= next; });
        const bool isLast = timer->period_ <= 0;
        // Cleared before the handler runs, or its own call of Schedule would throw.
        if (isLast) timer->isScheduled_ = false;
        timer->isRunning_ = true;
        Guarded("a timer", [&] { timer->handler_(*timer); });
        // The handler may have destroyed the timer.
        if (!timer) co_return;
        timer->isRunning_ = false;
        if (isLast) co_return;
        while (next <= Frame::Now()) next += timer->period_;
    }
}

}  // namespace app
