#pragma once

#include <set>

#include "engine/base/Text.h"

namespace document {

using namespace engine;

// `stored` with what somebody added to and took from the list that they were `told`; what is new comes first. Each has
// commas between the entries.
inline std::string MergedList(const std::string& stored, const std::string& told, const std::string& here) {
    const auto before = Split(told, ",", false), now = Split(here, ",", false);
    const std::set<std::string> was(before.begin(), before.end()), is(now.begin(), now.end());
    std::vector<std::string> merged;
    std::set<std::string> seen;
    for (const std::string& each : now)
        if (!was.contains(each) && seen.insert(each).second) merged.push_back(each);
    for (const std::string& each : Split(stored, ",", false))
        if ((is.contains(each) || !was.contains(each)) && seen.insert(each).second) merged.push_back(each);
    return Join(merged, ",");
}

}  // namespace document
