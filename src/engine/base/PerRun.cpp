#include "engine/base/PerRun.h"

#include <vector>

namespace engine {

namespace {

std::vector<std::function<void()>>& Ends() {
    static auto* ends = new std::vector<std::function<void()>>();
    return *ends;
}

}  // namespace

void WhenRunEnds(std::function<void()> end) { Ends().push_back(std::move(end)); }

void EndRun() {
    while (!Ends().empty()) {  // one value's end may ask for another value
        const auto end = std::move(Ends().back());
        Ends().pop_back();
        end();
    }
}

}  // namespace engine
