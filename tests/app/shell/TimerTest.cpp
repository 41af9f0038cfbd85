/*
 * Checks when timers fire by running frames of a chosen length, without waiting for real time.
 * Delays and periods are met at the first frame that reaches them, so the expected counts follow
 * from the step. The tests cover repeating, the order within a frame, and handlers that change
 * their own timer or throw.
 */
#include "app/shell/Timer.h"

#include <gtest/gtest.h>

#include "engine/base/Frame.h"
#include "engine/base/Log.h"

using namespace app;

namespace {

void Pass(float seconds, float step = .125f) {
    // The half step keeps rounding in the sum from adding a frame: 1.5 seconds in steps of .375
    // are four frames.
    for (float passed = 0; passed < seconds - step / 2; passed += step) Frame::Run(step);
}

TEST(Timer, FiresOnceOrAgainAndAgain) {
    int once = 0, often = 0;
    // Adds one only if the timer calls itself running inside its own handler.
    const auto single = Make<Timer>([&](Timer& timer) { once += timer.IsRunning(); }, 2.f);
    const auto periodic = Make<Timer>([&](Timer&) { often++; }, 0.f, .125f);
    single->Schedule(), periodic->Schedule();
    EXPECT_THROW(single->SetDelay(1), std::logic_error);
    EXPECT_THROW(single->Schedule(), std::logic_error);
    EXPECT_FLOAT_EQ(single->Delay(), 2);
    Pass(1.5f, .375f);  // a slow machine: what it missed isn't made up for
    // Each frame spans three periods but fires once, hence 4 and not 12.
    EXPECT_EQ(often, 4);
    EXPECT_EQ(once, 0);
    Pass(3);
    EXPECT_EQ(once, 1);
    EXPECT_FALSE(single->IsScheduled() || single->IsRunning());

    periodic->Stop();
    often = 0;
    Pass(1);
    EXPECT_EQ(often, 0);
}

TEST(Timer, OfTwoForOneMomentTheLaterIsFirst) {
    std::string fired;
    // Nobody keeps these two, yet they fire: being scheduled is enough to keep a timer alive.
    for (const char name : {'a', 'b'}) Make<Timer>([&fired, name](Timer&) { fired += name; }, .55f)->Schedule();
    const auto delayed = Make<Timer>([&](Timer&) { fired += 'c'; }, .45f);
    delayed->Schedule();
    Pass(.25f);
    // Moves the end from .45 to .25 + .45 = .70 seconds, so c comes with the frame at .75, after
    // the other two at .625.
    delayed->SetPeriod(0);  // its delay begins anew
    Pass(.25f);
    EXPECT_EQ(fired, "");
    Pass(.125f);
    EXPECT_EQ(fired, "ba");
    Pass(.25f);
    EXPECT_EQ(fired, "bac");
}

TEST(Timer, AHandlerMayStopRestartDestroyOrFail) {
    LogCapture log;
    int stopped = 0, restarted = 0, failed = 0, destroyed = 0;
    const auto stopping = Make<Timer>(
        [&](Timer& timer) {
            if (++stopped == 2) timer.Stop();
        },
        0.f, .125f);
    const auto restarting = Make<Timer>(
        [&](Timer& timer) {
            // Needed before Schedule, which throws on a timer that is still scheduled.
            timer.Stop();
            if (++restarted < 3) timer.Schedule();
        },
        .125f);
    const auto destroying = Make<Timer>([&](Timer& timer) { destroyed++, timer.Destroy(); }, 0.f, .125f);
    const auto failing = Make<Timer>(
        [&](Timer&) {
            // It has no period, but a handler that throws is tried again in a later frame: two
            // failures are logged, and the third call ends it.
            if (++failed < 3) throw std::runtime_error("no");
        },
        0.f);
    for (const auto& timer : {stopping, restarting, destroying, failing}) timer->Schedule();
    Pass(2);
    EXPECT_EQ(stopped, 2);
    EXPECT_EQ(restarted, 3);
    EXPECT_EQ(destroyed, 1);
    EXPECT_EQ(failed, 3);
    EXPECT_EQ(log.Count(Log::Channel::Exception), 2);
    EXPECT_FALSE(stopping->IsScheduled() || restarting->IsScheduled() || failing->IsScheduled());
}

}  // namespace
