#pragma once

#include <functional>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace content {

// What is wrong with a recipe; the message is for the one who wrote it.
struct RecipeError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

using Values = std::map<std::string, float, std::less<>>;

// A number such as "W/2-4", "max(a,3)" or "if(n>2,10,0)": + - * / and brackets, comparisons that give 1 or 0, the names
// in `values`, and the functions min, max, abs, floor, mod, sqrt, sin, cos (degrees), if, and rnd(low,high), which
// gives the same number for the same two bounds and values["i"].
float Evaluate(std::string_view text, const Values& values);

// The words of a recipe's line, split at blanks; what stands in quotes is one word, without them.
std::vector<std::string> WordsOf(std::string_view line);
// "name=value".
std::pair<std::string, std::string> PairOf(std::string_view word);

}  // namespace content
