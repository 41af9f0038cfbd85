#pragma once

#include <optional>
#include <string>
#include <vector>

namespace document {

class Entity;
class FurnitureVariationInfo;

// Leaves those variations of an item that have one id ("#12") or one caption. It is for the items that carry all
// `tags`.
struct VariationFilter {
    std::vector<std::string> tags;
    std::string value;

    VariationFilter(std::vector<std::string> tags, std::string value)
        : tags(std::move(tags)), value(std::move(value)) {}
    // What the variation's own item and others of its kind must have to go with it.
    explicit VariationFilter(const FurnitureVariationInfo& variation);
    friend bool operator==(const VariationFilter&, const VariationFilter&) = default;

    // An entity that doesn't say what it is passes.
    bool IsMatched(const Entity& variation) const;
    // "[BaseCabinet=#12]"
    std::string ToString() const;

    // Handles are never filtered.
    static bool Supports(const std::vector<std::string>& tags);
    static bool Supports(const FurnitureVariationInfo& variation);
    static std::string GenerateValue(const FurnitureVariationInfo& variation);
    // What other parts need to match the colour of this one; none for a part without colours.
    static std::optional<VariationFilter> CreateColorFilter(const FurnitureVariationInfo& variation);
};

using VariationFilters = std::vector<VariationFilter>;

}  // namespace document
