/*
 * Turns what is known of a room into pairs of key and text in a fixed order, leaving out numbers
 * that are zero, negative or not finite, and lists of colors or styles without entries.
 */
#include "document/model/ServerRoomInfo.h"

#include <cmath>

#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace document {

ServerRoomInfo::Params ServerRoomInfo::GetServerParams() const {
    Params params;
    const auto addNumber = [&](const char* key, float value) {
        // NaN fails the comparison, infinity the second test.
        if (value > 0 && std::isfinite(value)) params.emplace_back(key, ToGeneralText(value, 7));
    };
    const auto addList = [&](const char* key, const auto& values) {
        std::vector<std::string> names;
        for (const auto value : values) names.push_back(NameOf(value));
        if (!names.empty()) params.emplace_back(key, Join(names, ","));
    };
    if (floorMaterialType) params.emplace_back("floorMaterialType", NameOf(*floorMaterialType));
    addNumber("roomLength", length);
    addNumber("roomWidth", width);
    addNumber("area", area);
    addNumber("budget", budget);
    addNumber("budgetPerMeter", budgetPerMeter);
    addList("floorColors", floorColors);
    addList("colors", colors);
    addList("styles", styles);
    addList("wallColors", wallColors);
    // A list that is set but empty still makes a field here; only an unset one makes none.
    if (furniture) params.emplace_back("furniture", Join(*furniture, ","));
    if (!shapeIndex.empty()) params.emplace_back("shapeIndex", shapeIndex);
    return params;
}

}  // namespace document
