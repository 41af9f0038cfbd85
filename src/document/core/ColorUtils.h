#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Maths.h"

namespace document {
using namespace engine;

// "#" and six or eight hexadecimal digits: red, green, blue, alpha. White for anything else.
Color ParseHexColor(std::string_view text);
// Eight digits in upper case, without "#".
std::string ToHex(Color color);

// Each from 0 to 1; the hue is a share of a full turn.
struct ColorHSL {
    float h = 0, s = 0, l = 0;
};

// The families by which rooms and furniture are sorted. The numbers are known to the backend.
enum class RoomColors { Dark, Light, Red, Orange, Brown, Yellow, Green, Cyan, Blue, Magenta, Pink, Gray, Black, White };

namespace ColorUtils {

// Also stands for "no colour" in old documents.
inline constexpr Color AmbientLight = Color::Bytes(215, 209, 193);
inline constexpr Color SlopeColor{1, 1, 1, 1};  // of reveals for which nobody chose one
inline constexpr RoomColors BaseColors[] = {RoomColors::Red,    RoomColors::Orange,  RoomColors::Brown,
                                            RoomColors::Yellow, RoomColors::Green,   RoomColors::Cyan,
                                            RoomColors::Blue,   RoomColors::Magenta, RoomColors::Pink};

// #RRGGBB, in upper case.
std::string ToHtmlRGBWithHash(Color color);
// As a person types it: 3, 4, 6 or 8 digits, with or without "#". Clear black for anything else.
Color ParseHtmlStringToColor(std::string_view text);

ColorHSL RGBtoHSL(Color color);

RoomColors DetermineLightDark(Color color);
// Dark or Light, then up to two families. A pale colour has none.
std::vector<RoomColors> DetermineColors(Color color);
// The families' names in lower case; at least one.
std::vector<std::string> DetermineFurnitureColors(Color averageColor);

}  // namespace ColorUtils

}  // namespace document
