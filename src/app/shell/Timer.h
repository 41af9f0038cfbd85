#pragma once

#include <functional>
#include <vector>

#include "engine/scene/Component.h"

namespace app {

using namespace engine;

class Scheduler;

// Calls its handler once after a delay, or with a period again and again. For a single wait within other work, a
// `Routine` is simpler. Nobody needs to hold a scheduled timer.
class Timer final : public Object {
public:
    using Handler = std::function<void(Timer&)>;

    // Without a period it fires once. Both are seconds.
    explicit Timer(Handler handler, float delay = 0, float period = 0);

    // Throws when it is scheduled already.
    void Schedule();
    void Stop();
    bool IsScheduled() const { return bool(scheduler_); }
    bool IsRunning() const { return isRunning_; }  // the handler

    float Delay() const { return delay_; }
    void SetDelay(float seconds);  // throws while it is scheduled
    float Period() const { return period_; }
    void SetPeriod(float seconds);  // while it is scheduled, its delay begins anew

private:
    friend class Scheduler;
    bool Fire();

    Handler handler_;
    float delay_, period_;
    bool isRunning_ = false;
    WeakRef<Scheduler> scheduler_;
};

// Fires the timers that are due, once a frame. Firings that a slow frame missed aren't made up for. A handler that
// fails is tried again in the next frame, and keeps no other from running.
class Scheduler final : public Component {
public:
    // The one of all timers, on a scene object of its own. Made with the first timer.
    static Scheduler& SharedInstance();

    // Throws when the timer is scheduled already.
    void Schedule(Timer& timer);
    void Stop(Timer& timer);
    void Reschedule(Timer& timer);

    void Step() override;

private:
    struct ScheduledTimer {
        Ref<Timer> timer;
        double nextFireTime;
        bool operator==(const ScheduledTimer&) const = default;
    };
    void Insert(ScheduledTimer scheduled);

    std::vector<ScheduledTimer> timers_;  // the earliest first
};

}  // namespace app
