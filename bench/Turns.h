#pragma once

#include <benchmark/benchmark.h>

#include <ctime>
#include <functional>

// Ours beside the bare library. Both draw until their shaders are compiled; then they take turns, so that whatever else
// the machine does meets both alike. It counts the processor's time, for the drawing itself runs on it too where there
// is no graphics card.
inline void TakeTurns(benchmark::State& state, const std::function<void()>& ours, const std::function<void()>& bare) {
    const auto timed = [](const std::function<void()>& frame) {
        const std::clock_t begin = std::clock();
        frame();
        return double(std::clock() - begin) * 1000 / CLOCKS_PER_SEC;
    };
    for (int i = 0; i < 5; i++) ours(), bare();
    double oursSum = 0, bareSum = 0;
    for (auto _ : state) oursSum += timed(ours), bareSum += timed(bare);
    state.counters["ours_ms"] = oursSum / double(state.iterations());
    state.counters["bare_ms"] = bareSum / double(state.iterations());
    state.counters["ratio"] = oursSum / bareSum;
}
