#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "document/model/RoomStyles.h"

namespace document {

// How popular catalog entries are in one kind of list, by kind of room and style: from
// "UsageStats/<kind>-<room>-<style>.txt", one key a line, the most used first.
class UsageStatsStorage {
public:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    // Positions from 0 by key: an item's id, or that, "-" and a variation's.
    using Order = std::unordered_map<std::string, int, Hash, std::equal_to<>>;

    explicit UsageStatsStorage(std::string kind) : kind_(std::move(kind)) {}
    // Of the furniture lists.
    static UsageStatsStorage& Furniture();

    // For the viewed room and the open project's first style. The same object as long as these stay; empty without
    // lists.
    const Order& SortOrder();
    // A short list for one style gives way to that for all styles; a missing one to that for all rooms.
    Order ReloadOrders(std::optional<RoomStyles> style, const std::string& roomType) const;
    std::string GetUsageStatsPath(const std::string& roomType, std::optional<RoomStyles> style) const;

private:
    std::string kind_;
    std::map<std::pair<RoomStyles, std::string>, Order> orders_;
};

}  // namespace document
