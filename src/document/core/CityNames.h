#pragma once

#include <string>
#include <string_view>

namespace document {

// A Russian city as it stands after "in": Москва becomes Москве. Other names stay as they are.
std::string GetCityLocationText(std::string_view city);

}  // namespace document
