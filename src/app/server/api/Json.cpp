/*
 * Reads answers without exceptions: nesting is measured before the library parses, and the typed
 * readers go through JsonText, so that a missing or odd member reaches them as empty text.
 */
#include "app/server/api/Json.h"

#include <limits>

#include <nlohmann/json.hpp>

#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace app {

using namespace engine;

namespace {

// Copying and writing a value go down its levels by recursion.
bool IsTooDeep(std::string_view text) {
    constexpr int kDeepest = 64;
    int depth = 0;
    bool isInText = false;
    for (size_t i = 0; i < text.size() && depth <= kDeepest; ++i) {
        if (text[i] == '"') isInText = !isInText;
        else if (isInText) i += text[i] == '\\';
        else depth += (text[i] == '[' || text[i] == '{') - (text[i] == ']' || text[i] == '}');
    }
    return depth > kDeepest;
}

}  // namespace

Json ParseJson(std::string_view text) {
    if (IsTooDeep(text)) return nullptr;
    Json value = Json::parse(text, nullptr, false);
    if (value.is_discarded()) return nullptr;
    return value;
}

const Json& JsonMember(const Json& object, std::string_view key) {
    static const auto* none = new Json();
    // On anything but an object, find gives end(), so arrays, texts and null need no check.
    const auto found = object.find(key);
    return found == object.end() ? *none : *found;
}

std::string JsonText(const Json& object, std::string_view key) {
    const Json& value = JsonMember(object, key);
    return value.is_string() ? value.get<std::string>() : value.is_number() || value.is_boolean() ? value.dump() : "";
}

int JsonInt(const Json& object, std::string_view key, int fallback) {
    const auto number = ParseDouble(JsonText(object, key));
    // The range is checked before the cast, which is undefined for a double that int can't hold:
    // 2.6 gives 3, 3e9 the fallback.
    return number && std::abs(*number) <= std::numeric_limits<int>::max() ? int(std::nearbyint(*number)) : fallback;
}

bool JsonBool(const Json& object, std::string_view key, bool fallback) {
    const std::string text = ToLower(JsonText(object, key));
    return text == "true" || (text != "false" && fallback);
}

std::string WriteJson(const Json& value) { return value.dump(-1, ' ', false, Json::error_handler_t::replace); }

}  // namespace app
