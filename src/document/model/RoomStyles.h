#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace document {

// The design styles of a project. Stored by name.
enum class RoomStyles { Contemporary, Other, Traditional };

// "Contemporary,Traditional"; empty for no styles.
std::string JoinStyles(const std::vector<RoomStyles>& styles);
// In order, without the names that mean nothing. Older names, such as "Asian", count for the style they belong to.
std::vector<RoomStyles> SplitStyles(std::string_view names);

}  // namespace document
