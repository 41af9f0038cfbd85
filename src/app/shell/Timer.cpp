/*
 * Keeps the scheduled timers in one list, sorted by their next firing, and fires the due ones each
 * frame. The list holds a Ref to each timer, while the timer points back weakly; that pointer is
 * what IsScheduled tests. Step works on a copy of the due entries, because handlers may change the
 * list meanwhile.
 */
#include "app/shell/Timer.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/base/PerRun.h"

namespace app {

Timer::Timer(Handler handler, float delay, float period)
    : handler_(std::move(handler)), delay_(delay), period_(period) {
    Scheduler::SharedInstance();
}

void Timer::Schedule() { Scheduler::SharedInstance().Schedule(*this); }

void Timer::Stop() {
    if (scheduler_) scheduler_->Stop(*this);
}

void Timer::SetDelay(float seconds) {
    if (IsScheduled()) throw std::logic_error("the delay of a scheduled timer can't change");
    delay_ = seconds;
}

void Timer::SetPeriod(float seconds) {
    period_ = seconds;
    if (scheduler_) scheduler_->Reschedule(*this);
}

bool Timer::Fire() {
    isRunning_ = true;
    const bool succeeded = Guarded("a timer", [&] { handler_(*this); });
    isRunning_ = false;
    return succeeded;
}

Scheduler& Scheduler::SharedInstance() {
    static PerRun<WeakRef<Scheduler>> shared;
    if (!*shared) shared = SceneObject::Create("_Scheduler")->Add<Scheduler>();
    return **shared;
}

void Scheduler::Schedule(Timer& timer) {
    if (timer.IsScheduled()) throw std::logic_error("the timer is scheduled already");
    timer.scheduler_ = this;
    Insert({&timer, Frame::Now() + double(timer.Delay())});
}

void Scheduler::Stop(Timer& timer) {
    // The list may hold the last Ref; this one keeps the timer alive until its scheduler_ is
    // cleared.
    const Ref<Timer> held = &timer;
    std::erase_if(timers_, [&](const ScheduledTimer& each) { return each.timer == held; });
    timer.scheduler_ = nullptr;
}

void Scheduler::Reschedule(Timer& timer) {
    const Ref<Timer> held = &timer;
    Stop(timer);
    Schedule(timer);
}

// Of two for the same time, the one that came later is first.
void Scheduler::Insert(ScheduledTimer scheduled) {
    const auto place = std::ranges::lower_bound(timers_, scheduled.nextFireTime, {}, &ScheduledTimer::nextFireTime);
    timers_.insert(place, std::move(scheduled));
}

void Scheduler::Step() {
    const double now = Frame::Now();
    std::erase_if(timers_, [](const ScheduledTimer& each) { return !each.timer; });
    // Strictly earlier than now, so a timer that a handler schedules with no delay waits for a
    // later frame.
    const std::vector due(timers_.begin(), std::ranges::lower_bound(timers_, now, {}, &ScheduledTimer::nextFireTime));
    for (const ScheduledTimer& each : due) {
        // A handler may stop any timer, its own too, or schedule it anew.
        const auto isStillScheduled = [&] { return each.timer && std::ranges::find(timers_, each) != timers_.end(); };
        // Entries are compared by timer and time together, so one that its handler scheduled anew
        // no longer matches and keeps its new time. After a failure the entry stays as it is, and
        // is due again next frame.
        if (!isStillScheduled() || !each.timer->Fire() || !isStillScheduled()) continue;
        const double period = double(each.timer->Period());
        if (period <= 0) {
            Stop(*each.timer);
            continue;
        }
        std::erase(timers_, each);
        // Counted from the planned time and not from now, to keep the beat: planned for 10 with a
        // period of 2, at 15 it gives 10 + 2 * (2 + 1) = 16, and 12 and 14 are skipped.
        Insert({each.timer, each.nextFireTime + period * (std::floor((now - each.nextFireTime) / period) + 1)});
    }
}

}  // namespace app
