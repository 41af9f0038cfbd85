#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace document {

// "KitchenCabinets/wall-unit" is Kitchen, Cabinets, wall and unit.
std::vector<std::string> GetWords(std::string_view text);
// Whether words of its script are set apart by blanks. Chinese, Japanese, Korean and Thai ones stand in others.
bool StandsAlone(std::string_view word);
// "wALL" becomes "Wall".
std::string ToCamelCase(std::string_view text);

// Turns what people type into words of the catalog: without filler words and plurals, with what other words and the
// interface language call the same thing, and with one letter wrong, missing or too many.
class FurnitureSearchStorage {
public:
    // Each word, followed by the catalog's words for it.
    static std::vector<std::string> GetFixedKeywords(const std::vector<std::string>& searchKeywords);
    // "sofas" becomes "sofa", "shelves" "shelf" and "children's" "children"; "glass" stays.
    static std::string ToSingleNumber(std::string_view word);

    // ---- One word, in lower case and without accents ----
    // What the catalog calls it; empty when it has no other word for it.
    static std::string AliasOf(const std::string& word);
    // Whether it says nothing: "with".
    static bool IsFiller(std::string_view word);
    // Whether the catalog uses it, in English or in the interface language, also as a part of a longer one.
    static bool IsKnown(const std::string& word);
    // The words that the catalog uses and from which it differs by so many letters.
    static std::vector<std::string> FindNear(const std::string& word, int letters);
    // The word that it is a form of, by its ending: "graues" is "grau". Empty when there is none.
    static std::vector<std::string> FindStem(const std::string& word);
    // The words that begin with so few letters that no word holds them otherwise: "sof". Empty for more letters.
    static std::vector<std::string> FindBegun(const std::string& word);
    // "bunkbed" is "bunk" and "bed"; empty for no compound.
    static std::vector<std::string> SplitCompound(const std::string& word);

    // The next use reads the lists again.
    static void Reload();
};

}  // namespace document
