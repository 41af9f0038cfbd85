/*
 * Keeps one sorted vector of hashes, so that lookups are binary searches.
 */
#include "engine/base/Fingerprints.h"

#include <algorithm>
#include <functional>

namespace engine {

namespace {

constexpr std::hash<std::string_view> kHash;
static_assert(sizeof(size_t) == sizeof(uint64_t), "shorter hashes would meet too often");

}  // namespace

bool Fingerprints::Insert(std::string_view text) {
    const uint64_t print = kHash(text);
    const auto place = std::ranges::lower_bound(sorted_, print);
    if (place != sorted_.end() && *place == print) return false;
    // Inserting at the lower bound keeps the order: 5 goes in front of 9 in {3, 9}.
    sorted_.insert(place, print);
    return true;
}

bool Fingerprints::Contains(std::string_view text) const { return std::ranges::binary_search(sorted_, kHash(text)); }

void Fingerprints::Erase(std::string_view text) {
    // Insert() admits no hash twice, so this range holds one or none.
    const auto [first, last] = std::ranges::equal_range(sorted_, kHash(text));
    sorted_.erase(first, last);
}

}  // namespace engine
