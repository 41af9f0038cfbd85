/*
 * Reads sizes out of free text, in centimetres. ParseDimensions shortens the text and then tries
 * patterns from three values down to one; GetDim turns the groups of a match into a number by its
 * units. Texts with one or two values get the caller's thickness as depth. The patterns are built
 * at first use and kept.
 */
#include <algorithm>
#include <array>

#include "document/retail/IkeaUtils.h"
#include "engine/base/Numbers.h"
#include "engine/base/Regex.h"

namespace document {

// Feet or metres, then inches or centimetres; of a part that repeats the last counts. A number is taken whole and the
// repetitions are bounded, so that no text has more than a few ways to match.
const char IkeaUtils::SizeReTextToken[] = R"((([0-9.]++)\s*('|feet|ft|feets|m|м|meters|meter)){0,4}\s*)"
                                          R"((([0-9.]++)\s*("|in\.|in|inches|cm|см|)){0,4})";

namespace {

constexpr int kLongestText = 600;
constexpr float kInch = 2.54f, kFoot = 30.48f;

// Each "{0}" brings in six groups, on which GetDim's arithmetic rests: a group added to the token
// shifts all later values.
Regex Pattern(std::string_view text) { return Regex(Replaced(text, "{0}", IkeaUtils::SizeReTextToken)); }

struct Patterns {
    Regex three = Pattern(R"({0}\s*[Xx×]\s*{0}\s*[Xx×]\s*{0})");
    Regex threeNamed = Pattern("W {0} / D {0} / H {0}");
    Regex twoNamed = Pattern("[WL] {0} / [HDW] {0}");
    Regex two = Pattern(R"({0}\s*[Xx×]\s*{0})");
    Regex twoBare = Pattern(R"(([0-9.]++)\s*[Xx×]\s*([0-9.]+))");
    Regex twoMarked = Pattern(R"({0}\s*[WLwl]\s*[Xx×]\s*{0}\s*[HDWhdw])");
    Regex one = Pattern("{0}");
};

// The value at that place of a match, in centimetres.
float GetDim(const Regex::Match& match, size_t index, bool metersByDefault, bool forceMeters) {
    const auto group = [&](size_t number) { return match.Group(6 * index + number); };
    const std::string bigUnit = group(3), smallUnit = group(6);
    // The big unit decides if there is one. An "m" anywhere in the text makes values without a big
    // unit metric, so in "80x40x200 cm" the 80 and 40 are centimetres too.
    const bool isMetric = !bigUnit.empty() ? bigUnit.starts_with('m') || bigUnit == "м"
                                           : smallUnit == "cm" || smallUnit == "см" || forceMeters ||
                                                 (metersByDefault && smallUnit.empty());
    const float big = ParseFloat(group(2)).value_or(0), small = ParseFloat(group(5)).value_or(0);
    // "1m 20" gives 100 + 20 = 120, and 6 feet 2 inches give 182.88 + 5.08 = 187.96.
    return isMetric ? big * 100 + small : big * kFoot + small * kInch;
}

}  // namespace

std::string IkeaUtils::ForSizePatterns(std::string_view text) {
    // Leaves at most two blanks in a row.
    static const auto* moreBlanks = new Regex(R"((?<=\s\s)\s+)");
    return moreBlanks->Replace(Characters(text, 0, kLongestText), "");
}

Vec3 IkeaUtils::ParseDimensions(std::string_view sizeString, float defaultThickness, bool isWallFurniture,
                                bool metersByDefault) {
    if (sizeString.empty() || sizeString.find_first_of("()") != std::string_view::npos) return Vec3(0);
    static const auto* patterns = new Patterns();
    // Two apostrophes mean inches; left as they are, the first would be read as feet.
    const std::string text = Replaced(ForSizePatterns(sizeString), "''", "\"");
    const bool forceMeters = Contains(text, "m") || Contains(text, "м");
    const auto read = [&](const Regex& pattern) -> std::optional<Vec3> {
        const auto match = pattern.Find(text);
        if (!match) return {};
        const auto value = [&](size_t index) { return GetDim(*match, index, metersByDefault, forceMeters); };
        return Vec3(value(0), value(1), value(2));
    };

    // Must come before the patterns for two values, which would be content with the first two of
    // three. For wall furniture the second value is the depth: 80x40x200 gives width 80, height
    // 200, depth 40.
    if (const auto size = read(patterns->three)) return isWallFurniture ? Vec3(size->x, size->z, size->y) : *size;
    if (const auto named = read(patterns->threeNamed)) {
        Vec3 size{named->x, named->z, named->y};
        // The two swaps leave the smallest value as depth: W 80, D 200, H 90 ends as width 200,
        // height 90, depth 80.
        if (size.x < size.z) std::swap(size.x, size.z);
        if (size.y < size.z) std::swap(size.y, size.z);
        return size;
    }
    // Ignores units and takes both numbers as inches. It helps where an earlier "x" misleads the
    // pattern before it: in "Lux rug 24x36" that one matches the x of "Lux" with no numbers, while
    // this gives 60.96 by 91.44.
    const auto bare = [&]() -> std::optional<Vec3> {
        const auto match = patterns->twoBare.Find(text);
        if (!match) return {};
        return Vec3(ParseFloat(match->Group(1)).value_or(0), ParseFloat(match->Group(2)).value_or(0), 0) * kInch;
    };
    // The pattern also matches nothing at all, so it reads a number only at the start of the text
    // and otherwise gives 0.
    const float side = read(patterns->one).value_or(Vec3(0)).x;
    // The first face with two positive sides wins, so a match without numbers passes the turn on.
    // A single value serves as both width and height. Without a positive thickness the result is
    // zero.
    for (const auto& face : std::array<std::optional<Vec3>, 5>{read(patterns->twoNamed), read(patterns->two), bare(),
                                                               read(patterns->twoMarked), Vec3(side)})
        if (face && face->x > 0 && face->y > 0 && defaultThickness > 0) return {face->x, face->y, defaultThickness};
    return Vec3(0);
}

}  // namespace document
