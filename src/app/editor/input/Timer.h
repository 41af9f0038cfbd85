#pragma once

#include <functional>

#include "engine/base/Routine.h"

namespace app {

using namespace engine;

// Calls its handler after a delay, and with a period again and again. Firings that a slow frame missed aren't made up
// for. The handler may stop it or schedule it anew; one that fails counts as done.
class Timer final : public Object {
public:
    using Handler = std::function<void(Timer&)>;

    explicit Timer(Handler handler, float delay = 0, float period = 0)
        : handler_(std::move(handler)), delay_(delay), period_(period) {}

    // Throws when it is scheduled already.
    void Schedule();
    void Stop();
    bool IsScheduled() const { return isScheduled_; }
    bool IsRunning() const { return isRunning_; }  // the handler

    // Seconds.
    float Delay() const { return delay_; }
    void SetDelay(float seconds);  // throws while it is scheduled
    float Period() const { return period_; }
    void SetPeriod(float seconds);  // while it is scheduled, its delay begins anew

private:
    static Routine Fire(WeakRef<Timer> timer);

    Handler handler_;
    float delay_, period_;
    bool isScheduled_ = false, isRunning_ = false;
    RunningRoutine waiting_;
};

}  // namespace app
