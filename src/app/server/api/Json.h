#pragma once

#include <string>
#include <string_view>

#include <nlohmann/json_fwd.hpp>

namespace app {

// An answer as it was read; null stands for "no result". Who looks into one includes <nlohmann/json.hpp>.
using Json = nlohmann::json;

// Answers are hostile until read: none of these throws, whatever it is given.

// Null for what is no JSON, or is nested deeper than any real answer.
Json ParseJson(std::string_view text);
// The member of an object; null when there is none.
const Json& JsonMember(const Json& object, std::string_view key);
// The member's text form: a text as it is, a number or a boolean written out, else empty.
std::string JsonText(const Json& object, std::string_view key);
// From a number or from its text.
int JsonInt(const Json& object, std::string_view key, int fallback = 0);
// From a boolean or from its text, in any case.
bool JsonBool(const Json& object, std::string_view key, bool fallback = false);
// Compact; bytes that are no UTF-8 become U+FFFD.
std::string WriteJson(const Json& value);

}  // namespace app
