#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace document {

// "KitchenCabinets/wall-unit" is Kitchen, Cabinets, wall and unit.
std::vector<std::string> GetWords(std::string_view text);
// "wALL" becomes "Wall".
std::string ToCamelCase(std::string_view text);

// Turns what people type into words of the catalog: without filler words and plurals, with what other words and the
// interface language call the same thing, and with one letter wrong, missing or too many.
class FurnitureSearchStorage {
public:
    // Each word, followed by the catalog's words for it.
    static std::vector<std::string> GetFixedKeywords(const std::vector<std::string>& searchKeywords);
    // "sofas" becomes "sofa", "glass" stays.
    static std::string ToSingleNumber(std::string_view word);

    // The next use reads the lists again.
    static void Reload();
};

}  // namespace document
