#pragma once

#include <string>

#include "document/core/Settings.h"

namespace app {

// Where the device is, by its public address: asked once, and kept for good. What isn't known is empty.
class IpLocationController {
public:
    // The service's answer as it came.
    static constexpr document::Setting<std::string> LocationString{"LocationString"};

    // Once at start-up.
    static void Load();

    static std::string City();
    static std::string Country();
    static std::string CountryCode();  // upper case
};

}  // namespace app
