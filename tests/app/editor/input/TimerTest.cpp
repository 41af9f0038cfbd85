/*
 * Checks with simulated frames when timers fire, and that their handlers may stop them, schedule
 * them anew or throw.
 */
#include "app/editor/input/Timer.h"

#include <gtest/gtest.h>

#include "engine/base/Frame.h"
#include "engine/base/Log.h"

using namespace app;

namespace {

void Pass(float seconds, float step = .1f) {
    for (float passed = 0; passed < seconds - step / 2; passed += step) Frame::Run(step);
}

}  // namespace

TEST(Timer, FiresOnceOrAgainAndAgain) {
    int once = 0, often = 0;
    const auto single = Make<Timer>([&](Timer&) { once++; }, 2.f);
    const auto periodic = Make<Timer>([&](Timer&) { often++; }, 0.f, .1f);
    single->Schedule(), periodic->Schedule();
    EXPECT_THROW(single->SetDelay(1), std::logic_error);
    EXPECT_THROW(single->Schedule(), std::logic_error);
    // Frames begin at 0, .35, .7 and 1.05, so there are four. The periodic timer fires once in
    // each, without catching up on missed periods.
    Pass(1.5f, .35f);  // a slow machine
    EXPECT_EQ(often, 4);
    Pass(3);
    EXPECT_EQ(once, 1);
    EXPECT_FALSE(single->IsScheduled());

    periodic->Stop();
    often = 0;
    Pass(1);
    EXPECT_EQ(often, 0);
}

TEST(Timer, ItsHandlerMayStopAndRestartIt) {
    LogCapture log;
    int stopped = 0, restarted = 0, failed = 0;
    const auto stopping = Make<Timer>(
        [&](Timer& timer) {
            if (++stopped == 2) timer.Stop();
        },
        0.f, .1f);
    const auto restarting = Make<Timer>(
        [&](Timer& timer) {
            // A timer without a period may schedule itself from its handler; the third call
            // doesn't, which ends it.
            if (++restarted < 3) timer.Schedule();
        },
        .1f);
    const auto failing = Make<Timer>([&](Timer&) { failed++, throw std::runtime_error("no"); }, 0.f, .5f);
    for (const auto& timer : {stopping, restarting, failing}) timer->Schedule();
    Pass(2);
    EXPECT_EQ(stopped, 2);
    EXPECT_EQ(restarted, 3);
    EXPECT_GE(failed, 3);
    // Each exception is logged, and the timer goes on firing.
    EXPECT_EQ(log.Count(Log::Channel::Exception), failed);
    EXPECT_FALSE(stopping->IsScheduled() || restarting->IsScheduled());
}
