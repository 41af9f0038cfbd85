#pragma once

#include <string_view>

#include "engine/base/Text.h"

namespace document {

// Http or https. Any other address from a shop or in somebody's project may name a file here, or start a program.
inline bool IsWebAddress(std::string_view address) {
    const std::string start = engine::ToLower(address.substr(0, 8));
    return start.starts_with("http://") || start.starts_with("https://");
}

}  // namespace document
