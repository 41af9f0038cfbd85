// What routines cost that only wait.
#include <benchmark/benchmark.h>

#include "engine/base/Frame.h"
#include "engine/base/Routine.h"

using namespace engine;

namespace {

struct Host : Object {};

Routine Sleeping() { co_await Seconds(1e6f); }
Routine Ticking() {
    while (true) co_await NextFrame();
}

}  // namespace

// A frame while that many wait for a time that is far away: the number doesn't matter.
void FrameWithSleepers(benchmark::State& state) {
    const auto host = Make<Host>();
    for (int i = 0; i < state.range(0); i++) StartRoutine(*host, Sleeping());
    for (auto _ : state) Frame::Run(0.001f);
}
BENCHMARK(FrameWithSleepers)->Arg(0)->Arg(100'000)->Unit(benchmark::kMicrosecond);

// A frame in which each of them has a turn.
void FrameWithTickers(benchmark::State& state) {
    const auto host = Make<Host>();
    for (int i = 0; i < state.range(0); i++) StartRoutine(*host, Ticking());
    for (auto _ : state) Frame::Run(0.001f);
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(FrameWithTickers)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
