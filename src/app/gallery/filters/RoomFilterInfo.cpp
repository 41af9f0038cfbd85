#include "app/gallery/filters/RoomFilterInfo.h"

#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace app {

void RoomFilterInfo::Set(float& field, float value) {
    if (std::abs(field - value) >= 0.0001f) Replace(field, value);
}

ServerRoomInfo::Params RoomFilterInfo::GetServerParams() const {
    ServerRoomInfo wanted = room_;
    std::erase(wanted.styles, RoomStyles::Other);
    // The backend takes the longer side for the length.
    if (wanted.length > 0 && wanted.width > wanted.length) std::swap(wanted.length, wanted.width);
    ServerRoomInfo::Params params = wanted.GetServerParams();
    const auto addBounds = [&](const std::string& key, float from, float to) {
        params.emplace_back(key + "From", ToGeneralText(from, 7));
        params.emplace_back(key + "To", ToGeneralText(to, 7));
    };
    if (areaTo_ > 0 && areaFrom_ >= 0) addBounds("area", areaFrom_, areaTo_);
    const auto addSide = [&](const std::string& key, float side) {
        if (side > 0) addBounds(key, side * (1 - RangeInPercent), side * (1 + RangeInPercent));
    };
    addSide("roomWidth", wanted.width);
    addSide("roomLength", wanted.length);
    return params;
}

std::string RoomFilterInfo::GetUrlParamsString() const {
    std::string text;
    for (const auto& [key, value] : GetServerParams()) text += "&" + key + "=" + UriEscaped(value);
    return text;
}

}  // namespace app
