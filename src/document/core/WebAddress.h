#pragma once

#include <string_view>

#include "engine/base/Text.h"

namespace document {

// Http or https. Any other address from a shop or in somebody's project may name a file here, or start a program.
inline bool IsWebAddress(std::string_view address) {
    const std::string start = engine::ToLower(address.substr(0, 8));
    return start.starts_with("http://") || start.starts_with("https://");
}

// "shop.example:80" of "https://shop.example:80/sofas".
inline std::string HostOf(std::string_view address) {
    const size_t start = address.find("//");
    if (start == std::string_view::npos) return "";
    const std::string_view rest = address.substr(start + 2);
    return engine::ToLower(rest.substr(0, rest.find_first_of("/?#")));
}

// Of this computer: nobody else can open it.
inline bool IsLocalAddress(std::string_view address) {
    const std::string host = HostOf(address);
    return host == "localhost" || host.starts_with("localhost:") || host.starts_with("127.") ||
           host.starts_with("[::1]");
}

}  // namespace document
