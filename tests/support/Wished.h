#pragma once

#include <cstdlib>
#include <optional>

#include "engine/base/Numbers.h"

// A number that whoever runs a test gives it in the environment: how long to search, or which seed to begin with.
inline std::optional<int> Wished(const char* variable) {
    const char* value = std::getenv(variable);
    return engine::ParseInt(value ? value : "");
}
