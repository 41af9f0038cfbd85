/*
 * Reads members of JSON values without throwing, and filters addresses. The typed readers go
 * through Member and check the type before they convert.
 */
#include "document/retail/ShopJson.h"

#include <algorithm>
#include <cmath>

#include "document/core/WebAddress.h"

namespace document::shop_json {

using Json = nlohmann::json;

const Json& Member(const Json& object, std::string_view key) {
    // Never deleted, so a reference to it stays valid until the program ends. Other results point
    // into `object` and live no longer than it does.
    static const auto* none = new Json();
    // On a value that isn't an object, find gives end() too.
    const auto found = object.find(key);
    return found == object.end() ? *none : *found;
}

const Json& List(const Json& object, std::string_view key) {
    static const auto* none = new Json(Json::value_t::array);
    const Json& member = Member(object, key);
    return member.is_array() ? member : *none;
}

std::string Text(const Json& object, std::string_view key) {
    const Json& member = Member(object, key);
    return member.is_string() ? member.get<std::string>() : "";
}

std::vector<std::string> Texts(const Json& object, std::string_view key) {
    std::vector<std::string> texts;
    // Other entries are skipped, so positions may differ from those in the array.
    for (const Json& each : List(object, key))
        if (each.is_string()) texts.push_back(each.get<std::string>());
    return texts;
}

float Number(const Json& object, std::string_view key) {
    const Json& member = Member(object, key);
    // Compared as a double, because 1e300 would already be infinite as a float.
    return member.is_number() && std::abs(member.get<double>()) < 1e30 ? member.get<float>() : 0;
}

int Count(const Json& object, std::string_view key) { return int(std::clamp(Number(object, key), -2e9f, 2e9f)); }

bool Flag(const Json& object, std::string_view key) { return Member(object, key) == true; }

std::string OnlyWeb(std::string address) { return IsWebAddress(address) ? address : ""; }

std::vector<std::string> OnlyWeb(std::vector<std::string> addresses) {
    std::erase_if(addresses, [](const std::string& address) { return !IsWebAddress(address); });
    return addresses;
}

}  // namespace document::shop_json
