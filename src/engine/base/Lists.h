#pragma once

#include <algorithm>
#include <ranges>

namespace engine {

template <class List, class Value>
bool Holds(const List& list, const Value& value) {
    return std::ranges::find(list, value) != std::ranges::end(list);
}

// At the end, unless it is there already.
template <class List, class Value>
void AddOnce(List& list, const Value& value) {
    if (!Holds(list, value)) list.push_back(value);
}

}  // namespace engine
