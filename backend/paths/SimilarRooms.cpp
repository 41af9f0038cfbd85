// Published rooms that are like somebody's own, to take tips from. It reads the tables of Gallery.cpp.

#include <cmath>

#include "engine/base/Numbers.h"
#include "paths/Paths.h"

namespace backend {

namespace {

// Of the best liked rooms of that kind, those from half to twice the area. The same walls and openings come first, then
// as many corners, then the nearest in size.
constexpr char kSimilar[] = R"(
    SELECT project FROM (SELECT project FROM shelves WHERE shelf = ?1 ORDER BY likes DESC, updated DESC LIMIT 2000)
    CROSS JOIN rooms USING (project)
    WHERE shapeIndex != '' AND area BETWEEN ?2 / 2 AND ?2 * 2
    ORDER BY shapeIndex = ?3 DESC, corners = ?4 DESC, abs(area - ?2) LIMIT 20)";

Answer Similar(Call& call) {
    const double area = ParseDouble(call.Field("area")).value_or(0);
    if (!std::isfinite(area) || area <= 0) throw Refusal{400, "A room has an area"};
    const std::string& shape = call.Field("shapeIndex");
    Json list = Json::array();
    for (const Row& row :
         call.db.All(kSimilar, {call.Field("roomType"), area, shape, int64_t(std::ranges::count(shape, 'c'))}))
        list.push_back({{"id", row.Text("project")}});
    return list;
}

}  // namespace

void AddSimilarRooms(Service& service) { service.On("GET", "/projects/similar", Similar); }

}  // namespace backend
