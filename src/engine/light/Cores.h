#pragma once

#include <functional>

namespace engine {

// Calls action(0) to action(count - 1), on all cores at once, and returns when all are done.
void ForEachOnAllCores(int count, const std::function<void(int)>& action);

}  // namespace engine
