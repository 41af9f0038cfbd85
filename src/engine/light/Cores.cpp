/*
 * Spreads numbered work over threads that draw from one shared counter.
 */
#include "engine/light/Cores.h"

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

namespace engine {

void ForEachOnAllCores(int count, const std::function<void(int)>& action) {
    std::atomic<int> next = 0;
    // Declared after `next`, so the threads are joined before the counter goes.
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); i++)
        threads.emplace_back([&] {
            for (int index; (index = next++) < count;) action(index);
        });
}

}  // namespace engine
