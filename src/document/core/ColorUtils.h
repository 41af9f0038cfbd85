#pragma once

#include <string>
#include <string_view>

#include "engine/base/Maths.h"

namespace document {
using namespace engine;

// "#" and six or eight hexadecimal digits: red, green, blue, alpha. White for anything else.
Color ParseHexColor(std::string_view text);
// Eight digits in upper case, without "#".
std::string ToHex(Color color);

}  // namespace document
