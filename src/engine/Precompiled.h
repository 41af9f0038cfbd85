#pragma once

// Compiled once, by the build; nobody includes it. Only what most files read and few changes touch belongs here.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <numeric>
#include <optional>
#include <ranges>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "engine/base/Clock.h"
#include "engine/base/Event.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Maths.h"
#include "engine/base/Numbers.h"
#include "engine/base/Object.h"
#include "engine/base/Routine.h"
#include "engine/base/Text.h"
