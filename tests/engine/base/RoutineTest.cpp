/*
 * Drives coroutines by running frames one at a time and compares the letters they append to a
 * string with the expected order. The small routines above the tests each write after a wait, so
 * the string shows what has run and when. Started routines belong to a host object and move on
 * with Frame::Run, while the last test steps a routine itself, without host or frames.
 */
#include "engine/base/Routine.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

#include "engine/base/Frame.h"
#include "engine/base/Log.h"

using namespace engine;

namespace {

struct Host : Object {};

// Appends "~" when the routine's locals are destroyed, which proves cleanup on a normal end, a
// stop and an exception alike.
struct Guard {
    std::string* log;
    ~Guard() { *log += "~"; }
};

Routine Inner(std::string* log, int frames) {
    for (int i = 0; i < frames; i++) co_await NextFrame();
    *log += "i";
}

Routine Outer(std::string* log, int frames) {
    const Guard guard{log};
    *log += "a";
    co_await Inner(log, frames);
    *log += "b";
    co_await NextFrame();
    *log += "c";
}

Routine Failing(std::string* log) {
    const Guard guard{log};
    co_await NextFrame();
    throw std::runtime_error("broken");
}

Routine Catching(std::string* log) {
    try {
        co_await Failing(log);
    } catch (const std::runtime_error& error) {
        *log += error.what();
    }
}

Routine EndsOfFrame(std::string* log) {
    co_await EndOfFrame();
    *log += "1";
    co_await EndOfFrame();
    *log += "2";
}

Routine WaitsFor(std::string* log, float seconds, std::string name) {
    co_await Seconds(seconds);
    *log += name;
}

Routine WaitsUntil(std::string* log, const bool* flag) {
    co_await Until([flag] { return *flag; });
    *log += "u";
}

}  // namespace

TEST(Routine, RunsAtOnceToItsFirstWaitAndNestedOnesCostNoFrame) {
    std::string log;
    const auto host = Make<Host>();
    const auto running = StartRoutine(*host, Outer(&log, 0));
    EXPECT_EQ(log, "aib");
    Frame::Run();
    EXPECT_EQ(log, "aibc~");
    EXPECT_FALSE(running.IsRunning());

    log.clear();
    StartRoutine(*host, Outer(&log, 2));
    Frame::Run();
    // One of Inner's two waits is still open, so neither Inner nor the waiting Outer has written
    // more.
    EXPECT_EQ(log, "a");
    Frame::Run();
    EXPECT_EQ(log, "aib");
}

TEST(Routine, EndsWithItsHostAndWhenStopped) {
    std::string log;
    auto host = Make<Host>();
    StartRoutine(*host, Outer(&log, 1));
    host->Destroy();
    EXPECT_EQ(log, "a~");
    Frame::Run();
    EXPECT_EQ(log, "a~");

    host = Make<Host>();
    log.clear();
    auto running = StartRoutine(*host, Outer(&log, 1));
    running.Stop();
    EXPECT_EQ(log, "a~");
}

TEST(Routine, AFailureEndsOnlyTheRoutineThatFailed) {
    std::string log;
    const auto host = Make<Host>();
    LogCapture capture;
    StartRoutine(*host, Failing(&log));
    StartRoutine(*host, Catching(&log));
    StartRoutine(*host, Inner(&log, 1));
    Frame::Run();
    // The first "~" is Failing run alone. The second is the nested one, unwound before Catching
    // writes "broken". The "i" shows that a later routine still gets its turn.
    EXPECT_EQ(log, "~~brokeni");
    EXPECT_EQ(capture.Count(Log::Channel::Exception), 1);
}

TEST(Routine, EachWaitEndsInItsPlaceInTheFrame) {
    std::string log;
    const auto host = Make<Host>();
    auto step = Frame::On(Frame::Phase::Step).Subscribe([&] {
        if (log.empty()) StartRoutine(*host, EndsOfFrame(&log)), StartRoutine(*host, Inner(&log, 1));
        log += "s";
    });
    Frame::Run();
    EXPECT_EQ(log, "s1");  // the routine begun in this frame's step is due in the next
    Frame::Run();
    // In the second frame the step writes "s", then Inner's NextFrame wait ends with "i", and the
    // end of the frame adds "2".
    EXPECT_EQ(log, "s1si2");
    step.End();

    log.clear();
    bool flag = false;
    StartRoutine(*host, WaitsFor(&log, 0.5f, "b"));
    StartRoutine(*host, WaitsFor(&log, 0.25f, "a"));
    StartRoutine(*host, WaitsUntil(&log, &flag));
    Frame::Run(0.2f);
    EXPECT_EQ(log, "");
    // The time adds up to 0.6 seconds, past both waits. The shorter one ends first although it was
    // started second.
    Frame::Run(0.4f);
    EXPECT_EQ(log, "ab");
    flag = true;
    Frame::Run();
    EXPECT_EQ(log, "abu");
}

TEST(Routine, ByHandAllWaitsPassImmediately) {
    std::string log;
    Routine routine = Outer(&log, 3);
    EXPECT_EQ(log, "");
    // Step goes as far as the first wait inside Inner. RunToEnd then passes the other waits
    // without any frame.
    EXPECT_TRUE(routine.Step());
    EXPECT_EQ(log, "a");
    routine.RunToEnd();
    EXPECT_EQ(log, "aibc~");
    Routine failing = Failing(&log);
    EXPECT_THROW(failing.RunToEnd(), std::runtime_error);
}
