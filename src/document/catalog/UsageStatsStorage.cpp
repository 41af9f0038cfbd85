/*
 * Ranks catalog keys by their place in usage lists, one list for each kind of room and style.
 * SortOrder picks the room and style from the current services and caches what ReloadOrders
 * returns. ReloadOrders falls back to broader lists by calling itself with the room or the style
 * left out.
 */
#include "document/catalog/UsageStatsStorage.h"

#include "document/catalog/CatalogServices.h"
#include "document/catalog/FileSystem.h"
#include "document/core/ErrorHelper.h"
#include "engine/base/Text.h"

namespace document {

UsageStatsStorage& UsageStatsStorage::Furniture() {
    static auto* stats = new UsageStatsStorage("AddOrReplaceFurnitureList");
    return *stats;
}

const UsageStatsStorage::Order& UsageStatsStorage::SortOrder() {
    const auto& services = CatalogServices::Instance();
    const auto styles = services.projectStyles();
    const RoomStyles style = styles.empty() ? RoomStyles::Other : styles[0];
    const auto room = services.viewedRoom();
    const std::string type = room && !room->type.empty() ? room->type : "livingroom";
    // Map entries don't move, so orders handed out earlier stay valid when others are added. An
    // empty result is cached as well and not read again.
    const auto [place, isNew] = orders_.try_emplace({style, type});
    if (isNew) place->second = ReloadOrders(style, type);
    return place->second;
}

UsageStatsStorage::Order UsageStatsStorage::ReloadOrders(std::optional<RoomStyles> style,
                                                         const std::string& roomType) const {
    constexpr size_t kEnough = 200;
    const IFileSystem& files = FileSystemFactory::ResourceFileSystem();
    const std::string path = GetUsageStatsPath(roomType, style);
    const std::string text = files.Exists(path) ? files.Read(path).value_or("") : "";
    Order order;
    for (const std::string& line : Split(Replaced(text, "\r", "\n"), "\n", false)) {
        // The size is taken before the key goes in, so the first key gets 0. A first line "12:3"
        // gives "12:3" place 0 and "12" place 1.
        const auto add = [&](const std::string& key) { order[key] = int(order.size()); };
        add(line);
        if (const size_t colon = line.find(':'); colon != line.npos) add(line.substr(0, colon));
    }
    // Without any keys the room is dropped first and the style kept. The error is logged only once
    // the room is empty too, which also ends the recursion.
    if (order.empty()) {
        if (!roomType.empty()) return ReloadOrders(style, "");
        ErrorHelper::LogError(Concat("Unable to parse order for room '", roomType, "' and style '",
                                     style ? JoinStyles({*style}) : "", "'"));
        return order;
    }
    // Counts keys, not lines, so a line with ':' can add two.
    return style && order.size() < kEnough ? ReloadOrders({}, roomType) : order;
}

std::string UsageStatsStorage::GetUsageStatsPath(const std::string& roomType, std::optional<RoomStyles> style) const {
    // Left-out parts keep their dashes: "livingroom" without a style ends in "-livingroom-.txt".
    return Concat("UsageStats/", Replaced(kind_, "_TagsFilter", ""), "-", roomType, "-",
                  style ? JoinStyles({*style}) : "", ".txt");
}

}  // namespace document
