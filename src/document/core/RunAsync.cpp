/*
 * Runs an action later as a routine on a shared host object.
 */
#include "document/core/RunAsync.h"

namespace document {

namespace {

class Host : public Object {};

Routine Later(std::function<void()> action, float seconds, bool afterEndFrame) {
    if (seconds > 0) co_await Seconds(seconds);
    else if (!afterEndFrame) co_await NextFrame();
    if (afterEndFrame) {
        // The first wait ends with the current frame, the second with the next one.
        co_await EndOfFrame();
        co_await EndOfFrame();
    }
    action();
}

}  // namespace

Object& RoutineHost() {
    static auto* host = new Ref<Host>(Make<Host>());
    // Tested on each call, so that a host that is gone gets replaced.
    if (!*host) *host = Make<Host>();
    return **host;
}

void RunAsync(std::function<void()> action, float seconds, bool afterEndFrame) {
    if (action) StartRoutine(RoutineHost(), Later(std::move(action), seconds, afterEndFrame));
}

}  // namespace document
