#pragma once

#include <string>
#include <string_view>

namespace document {

class ContinentHelper {
public:
    // "Europe", "North America", ... for a country's two letters in any case; empty for an unknown one.
    static std::string GetContinentByCountry(std::string_view countryCode);
};

}  // namespace document
