#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

#include "engine/base/Event.h"

namespace engine {

// Work that goes on over several frames: a coroutine that returns Routine.
//
//     Routine Opening(Ref<Popup> popup) {
//         co_await Seconds(0.3f);
//         if (!popup) co_return;          // after every wait, ask whether what you work on still exists
//         co_await LoadPicture(popup);    // another routine, to its end
//     }
//     StartRoutine(*host, Opening(popup));
//
// Parameters must be values (a Ref, a copy), never references to what may be gone after a wait; a lambda's captures die
// with the lambda, so pass them as parameters too. Objects in the coroutine's frame are destroyed on every way out.
class Routine {
public:
    struct promise_type;
    using Coroutine = std::coroutine_handle<promise_type>;

    Routine() = default;
    Routine(Routine&& other) noexcept;
    Routine& operator=(Routine&& other) noexcept;
    ~Routine();

    // By hand, waits pass immediately: runs to the next wait; false when it has ended. An exception reaches the caller.
    bool Step();
    void RunToEnd() {
        while (Step()) {
        }
    }

    // co_await routine: runs it to its end, without an extra frame. Its exception reaches the awaiter.
    auto operator co_await() &&;

private:
    friend class RoutineScheduler;
    explicit Routine(Coroutine coroutine) : coroutine_(coroutine) {}

    Coroutine coroutine_;
};

// A started routine. Copies stand for the same one; it goes on when they are gone.
class RunningRoutine {
public:
    RunningRoutine() = default;

    // Ends it at its present wait. From inside itself: at its next one.
    void Stop();
    bool IsRunning() const;

private:
    friend class RoutineScheduler;
    std::shared_ptr<struct RoutineRun> run_;
};

// Runs the routine at once up to its first wait. It ends with `host`; an exception ends it alone and is logged.
RunningRoutine StartRoutine(Object& host, Routine routine);

// What a routine can wait for.
struct RoutineWait {
    enum class Kind { NextFrame, EndOfFrame, Seconds, FixedStep, Condition };

    Kind kind;
    float seconds = 0;
    std::function<bool()> condition = nullptr;

    bool await_ready() const { return false; }
    void await_suspend(Routine::Coroutine coroutine);
    void await_resume() const {}
};

inline RoutineWait NextFrame() { return {RoutineWait::Kind::NextFrame}; }
// After drawing. Begun there, it means the next frame's end.
inline RoutineWait EndOfFrame() { return {RoutineWait::Kind::EndOfFrame}; }
// In a later frame, once that much frame time has passed.
inline RoutineWait Seconds(float seconds) { return {RoutineWait::Kind::Seconds, seconds}; }
inline RoutineWait NextFixedStep() { return {RoutineWait::Kind::FixedStep}; }
// Asked once a frame, for the first time in the next one.
inline RoutineWait Until(std::function<bool()> condition) {
    return {RoutineWait::Kind::Condition, 0, std::move(condition)};
}

// Called by Frame.
class RoutineScheduler {
public:
    static void RunDue();
    static void RunEndOfFrame();
    static void RunFixedStep();
    // Routines that wait now.
    static int Waiting();

private:
    friend struct RoutineWait;
    friend class RunningRoutine;
    friend RunningRoutine StartRoutine(Object& host, Routine routine);
    static RunningRoutine Start(Object& host, Routine routine);
    static void Resume(const std::shared_ptr<RoutineRun>& run);
};

struct Routine::promise_type {
    // Runs the awaiting routine on, or returns to whoever resumed.
    struct Ending {
        bool await_ready() const noexcept { return false; }
        std::coroutine_handle<> await_suspend(Coroutine coroutine) const noexcept {
            const auto& awaiting = coroutine.promise().awaiting;
            return awaiting ? awaiting : std::noop_coroutine();
        }
        void await_resume() const noexcept {}
    };

    Routine get_return_object() { return Routine(Coroutine::from_promise(*this)); }
    std::suspend_always initial_suspend() const noexcept { return {}; }
    Ending final_suspend() const noexcept { return {}; }
    void return_void() const {}
    void unhandled_exception() { exception = std::current_exception(); }

    std::coroutine_handle<> awaiting;
    std::exception_ptr exception;
    // The routine that was started or is stepped, and in it the innermost one that waits.
    promise_type* outermost = this;
    Coroutine innermost;
    RoutineRun* run = nullptr;
};

inline auto Routine::operator co_await() && {
    struct Awaiter {
        Routine routine;

        bool await_ready() const { return !routine.coroutine_ || routine.coroutine_.done(); }
        std::coroutine_handle<> await_suspend(Coroutine awaiting) {
            auto& promise = routine.coroutine_.promise();
            promise.awaiting = awaiting;
            promise.outermost = awaiting.promise().outermost;
            return routine.coroutine_;
        }
        void await_resume() const {
            if (routine.coroutine_ && routine.coroutine_.promise().exception)
                std::rethrow_exception(routine.coroutine_.promise().exception);
        }
    };
    return Awaiter{std::move(*this)};
}

}  // namespace engine
