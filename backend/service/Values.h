#pragma once

#include <cstdint>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <string_view>

// Ids, secrets and times as the service makes and reads them.
namespace backend {

using Json = nlohmann::ordered_json;

// 24 and 48 hexadecimal digits from the system's source of chance.
std::string NewId();
std::string NewSecret();
// Letters, digits, "-", "_" and single dots within: it can't name another folder.
bool IsPlainName(std::string_view name);

// Times are whole seconds since 1970, UTC.
int64_t Now();
// "2021-03-07T14:05:09Z"
std::string TimeText(int64_t time);
// That form, or "03/07/2021 14:05:09", as the application sends it.
std::optional<int64_t> ReadTime(const std::string& text);

// A member of an object that came from outside; "" and 0 when it is missing or of another kind.
std::string TextOf(const Json& object, const char* key);
int64_t NumberOf(const Json& object, const char* key);

}  // namespace backend
