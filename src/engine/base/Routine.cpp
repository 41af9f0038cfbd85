/*
 * Runs coroutines in steps across frames. Start ties a routine to its host and runs it up to its
 * first wait; the wait is stored in the shared RoutineRun, and Enqueue puts the run into the queue
 * for that kind of wait. RunDue, RunEndOfFrame and RunFixedStep take runs out again and pass them
 * to Resume, which steps them and queues them anew until they finish, fail or are stopped.
 */
#include "engine/base/Routine.h"

#include <deque>
#include <queue>

#include "engine/base/Frame.h"
#include "engine/base/Log.h"

namespace engine {

struct RoutineRun : Subscription::Link {
    void End() override {
        active = false;
        // A coroutine must not be destroyed while it runs. When a routine stops itself or destroys
        // its host, Resume drops it after the step.
        if (!isExecuting) routine = Routine();
    }

    Routine routine;
    RoutineWait wait{};
    bool isExecuting = false;
};

namespace {

using Run = std::shared_ptr<RoutineRun>;

struct Queued {
    int64_t frame;  // it isn't due in the frame in which the wait began
    Run run;
};

struct Timed {
    double due;
    int64_t order;
    Queued queued;

    // priority_queue puts the largest on top, so the comparison is turned round. Waits due at the
    // same time resume in the order in which they were queued.
    bool operator<(const Timed& other) const {
        return due != other.due ? due > other.due : order > other.order;  // the top is the earliest
    }
};

struct Queues {
    std::deque<Queued> nextFrame;
    std::vector<Run> endOfFrame, fixedStep;
    std::vector<Queued> conditions;
    std::priority_queue<Timed> timed;
    int64_t timedSoFar = 0;
};

Queues& All() {
    static auto* queues = new Queues();
    return *queues;
}

void Enqueue(const Run& run) {
    Queues& queues = All();
    const Queued queued{Frame::Count(), run};
    switch (run->wait.kind) {
        case RoutineWait::Kind::NextFrame: queues.nextFrame.push_back(queued); break;
        case RoutineWait::Kind::EndOfFrame: queues.endOfFrame.push_back(run); break;
        case RoutineWait::Kind::FixedStep: queues.fixedStep.push_back(run); break;
        case RoutineWait::Kind::Condition: queues.conditions.push_back(queued); break;
        case RoutineWait::Kind::Seconds:
            queues.timed.push({Frame::Now() + run->wait.seconds, queues.timedSoFar++, queued});
            break;
    }
}

}  // namespace

Routine::Routine(Routine&& other) noexcept : coroutine_(std::exchange(other.coroutine_, nullptr)) {}

Routine& Routine::operator=(Routine&& other) noexcept {
    // The member holds its new value before the old coroutine is destroyed, and a move onto itself
    // leaves the routine intact.
    if (const Coroutine old = std::exchange(coroutine_, std::exchange(other.coroutine_, nullptr))) old.destroy();
    return *this;
}

Routine::~Routine() {
    if (coroutine_) coroutine_.destroy();
}

bool Routine::Step() {
    if (!coroutine_ || coroutine_.done()) return false;
    auto& promise = coroutine_.promise();
    // With nested routines the one that waits is resumed, not the outermost, which is itself
    // suspended until the inner one is through.
    const Coroutine next = promise.innermost ? promise.innermost : coroutine_;
    promise.innermost = nullptr;
    next.resume();
    if (!coroutine_.done()) return true;
    // Rethrown to the caller; in Resume, Guarded takes it and the run ends.
    if (const auto exception = std::exchange(promise.exception, nullptr)) std::rethrow_exception(exception);
    return false;
}

void RoutineWait::await_suspend(Routine::Coroutine coroutine) {
    auto& outermost = *coroutine.promise().outermost;
    // Leaves two notes on the outermost routine: which coroutine Step resumes next, and, through
    // the run, what Enqueue has to wait for.
    outermost.innermost = coroutine;
    if (outermost.run) outermost.run->wait = std::move(*this);
}

void RunningRoutine::Stop() {
    if (run_ && run_->active) run_->End();
}

bool RunningRoutine::IsRunning() const { return run_ && run_->active; }

RunningRoutine StartRoutine(Object& host, Routine routine) { return RoutineScheduler::Start(host, std::move(routine)); }

RunningRoutine RoutineScheduler::Start(Object& host, Routine routine) {
    RunningRoutine running;
    if (host.IsDestroyed() || !routine.coroutine_) return running;
    running.run_ = std::make_shared<RoutineRun>();
    // Set before the first step, since the first wait already writes through this pointer. The run
    // owns the routine, so the pointer holds as long as the coroutine.
    routine.coroutine_.promise().run = running.run_.get();
    running.run_->routine = std::move(routine);
    // Owned before the first step, so that a host destroyed during that step stops the routine.
    host.Own(Subscription(running.run_));
    Resume(running.run_);
    return running;
}

void RoutineScheduler::Resume(const Run& run) {
    // Stopping doesn't search the queues; a stopped run stays in its queue and is passed over
    // here.
    if (!run->active) return;
    run->isExecuting = true;
    bool goesOn = false;
    Guarded("Routine", [&] { goesOn = run->routine.Step(); });
    run->isExecuting = false;
    // After an exception goesOn is still false; after a stop during the step active is. Both end
    // the run below.
    if (goesOn && run->active) {
        Enqueue(run);
        return;
    }
    run->active = false;
    run->routine = Routine();
    run->wait = RoutineWait{};  // its condition may hold a whole answer from the network
}

void RoutineScheduler::RunDue() {
    Queues& queues = All();
    const int64_t frame = Frame::Count();
    // Entries are appended with the current frame, so the frames ascend and the first one from
    // this frame ends the loop. A routine that waits for the next frame again lands behind it.
    while (!queues.nextFrame.empty() && queues.nextFrame.front().frame < frame) {
        const Run run = std::move(queues.nextFrame.front().run);
        queues.nextFrame.pop_front();
        Resume(run);
    }
    std::vector<Timed> tooYoung;
    while (!queues.timed.empty() && queues.timed.top().due <= Frame::Now()) {
        const Timed timed = queues.timed.top();
        queues.timed.pop();
        if (timed.queued.frame < frame) Resume(timed.queued.run);
        else tooYoung.push_back(timed);
    }
    for (auto& timed : tooYoung) queues.timed.push(std::move(timed));

    // Taken out whole, because a resumed routine may queue a new condition while this loop runs.
    // Those not yet due go back.
    auto conditions = std::exchange(queues.conditions, {});
    for (Queued& queued : conditions) {
        bool isDue = false;
        if (!queued.run->active) continue;
        // A condition that fails ends its wait: the routine must see for itself.
        if (queued.frame < frame && !Guarded("Routine", [&] { isDue = queued.run->wait.condition(); })) isDue = true;
        if (isDue) Resume(queued.run);
        else queues.conditions.push_back(std::move(queued));
    }
}

void RoutineScheduler::RunEndOfFrame() {
    // The list is emptied first, so a routine that waits for the end of the frame again has its
    // turn at the next call.
    for (const Run& run : std::exchange(All().endOfFrame, {})) Resume(run);
}

void RoutineScheduler::RunFixedStep() {
    for (const Run& run : std::exchange(All().fixedStep, {})) Resume(run);
}

// Stopped runs count too until their queue comes to them.
int RoutineScheduler::Waiting() {
    const Queues& queues = All();
    return int(queues.nextFrame.size() + queues.endOfFrame.size() + queues.fixedStep.size() + queues.conditions.size() +
               queues.timed.size());
}

}  // namespace engine
