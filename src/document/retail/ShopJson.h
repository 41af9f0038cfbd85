#pragma once

#include <string>
#include <string_view>
#include <vector>

#include <nlohmann/json.hpp>

// Reading what shops say. None of these throws: what is missing, or of another type, is null, empty, 0 or false.
namespace document::shop_json {

const nlohmann::json& Member(const nlohmann::json& object, std::string_view key);
// An array.
const nlohmann::json& List(const nlohmann::json& object, std::string_view key);
std::string Text(const nlohmann::json& object, std::string_view key);
std::vector<std::string> Texts(const nlohmann::json& object, std::string_view key);
// Finite.
float Number(const nlohmann::json& object, std::string_view key);
int Count(const nlohmann::json& object, std::string_view key);
bool Flag(const nlohmann::json& object, std::string_view key);

// The address when it is http or https, else nothing: a shop names no file here, and starts no program.
std::string OnlyWeb(std::string address);
// Those of them that are.
std::vector<std::string> OnlyWeb(std::vector<std::string> addresses);

}  // namespace document::shop_json
