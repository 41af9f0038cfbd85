#include "document/core/ColorUtils.h"

#include <algorithm>
#include <charconv>

namespace document {

Color ParseHexColor(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    uint32_t value = 0;
    const auto read = std::from_chars(text.data() + 1, text.data() + text.size(), value, 16);
    if (read.ptr != text.data() + text.size()) return {};
    if (text.size() == 7) value = value << 8 | 255;
    return Color::Bytes(value >> 24, value >> 16 & 255, value >> 8 & 255, value & 255);
}

std::string ToHex(Color color) {
    std::string text;
    for (const float part : {color.r, color.g, color.b, color.a}) {
        const int byte = std::clamp(Round(part * 255), 0, 255);
        for (const int digit : {byte / 16, byte % 16}) text += "0123456789ABCDEF"[digit];
    }
    return text;
}

}  // namespace document
