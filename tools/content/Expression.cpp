/*
 * Works out the arithmetic in recipes while reading it, without building a tree, and splits recipe
 * lines into words and name=value pairs. Each level of Reader asks the next tighter one for its
 * operands: Comparison, Sum, Product, Factor; brackets and arguments lead back to Comparison. They
 * share one position, which Take moves only when the character matches. Spaces are not skipped, so
 * an expression has to be written without them. The text and the values are referred to, not
 * copied, and have to outlive the Reader.
 */
#include "content/Expression.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "content/Shape.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace content {

namespace {

class Reader {
public:
    Reader(std::string_view text, const Values& values) : text_(text), values_(values) {}

    float Whole() {
        const float value = Comparison();
        if (at_ < text_.size()) Fail();
        return value;
    }

private:
    [[noreturn]] void Fail() const {
        throw RecipeError(Concat("\"", text_, "\" is no number: look at character ", at_ + 1));
    }
    bool Take(char c) {
        if (at_ >= text_.size() || text_[at_] != c) return false;
        at_++;
        return true;
    }

    float Comparison() {
        // Takes one comparison and yields 1 or 0. In "1<2<3" the second < is left over, and Whole
        // fails on it.
        const float left = Sum();
        if (Take('<')) return left < Sum();
        if (Take('>')) return left > Sum();
        if (Take('=')) return std::abs(left - Sum()) < 1e-4f;
        return left;
    }
    float Sum() {
        float value = Product();
        // Goes from left to right, so 10-3-2 is 5, not 9.
        while (true) {
            if (Take('+')) value += Product();
            else if (Take('-')) value -= Product();
            else return value;
        }
    }
    float Product() {
        float value = Factor();
        while (true) {
            if (Take('*')) value *= Factor();
            else if (Take('/')) value /= Factor();
            else return value;
        }
    }
    float Factor() {
        if (Take('-')) return -Factor();
        if (Take('(')) {
            const float value = Comparison();
            if (!Take(')')) Fail();
            return value;
        }
        const size_t start = at_;
        // Digits are tried before names, so a name can't begin with one: "2x" is read as 2, and
        // the x left over makes Whole fail.
        const auto isDigit = [&] { return at_ < text_.size() && (std::isdigit(text_[at_]) || text_[at_] == '.'); };
        while (isDigit()) at_++;
        if (at_ > start) return ParseFloat(text_.substr(start, at_ - start)).value_or(0);
        while (at_ < text_.size() && (std::isalnum(text_[at_]) || text_[at_] == '_')) at_++;
        const std::string_view name = text_.substr(start, at_ - start);
        if (name.empty()) Fail();
        if (Take('(')) return Function(name);
        const auto value = values_.find(name);
        if (value == values_.end()) throw RecipeError(Concat("nothing is called \"", name, "\" in \"", text_, "\""));
        return value->second;
    }
    float Function(std::string_view name) {
        std::vector<float> a;
        do a.push_back(Comparison());
        while (Take(','));
        if (!Take(')')) Fail();
        const size_t n = a.size();
        if (name == "min" && n > 1) return *std::min_element(a.begin(), a.end());
        if (name == "max" && n > 1) return *std::max_element(a.begin(), a.end());
        // Both choices have been worked out by now, so an unknown name in the one not taken still
        // throws.
        if (name == "if" && n == 3) return a[0] != 0 ? a[1] : a[2];
        // The result takes the sign of the divisor: mod(-1,4) is -1 - 4 * -1 = 3.
        if (name == "mod" && n == 2) return a[0] - a[1] * std::floor(a[0] / a[1]);
        if (name == "rnd" && n == 2) {
            const auto i = values_.find("i");
            const float turn = i == values_.end() ? 0 : i->second;
            // The seed comes only from the bounds and "i", so the same call gives the same number
            // again. rnd(0,1) at i = 2 is seeded with 0 + 1777 + 15838 + 17 = 17632.
            Dice dice(uint32_t(int(a[0] * 131) + int(a[1] * 1777)) + uint32_t(turn * 7919) + 17);
            dice.Next();
            return dice.Between(a[0], a[1]);
        }
        if (n == 1) {
            if (name == "abs") return std::abs(a[0]);
            if (name == "floor") return std::floor(a[0]);
            if (name == "sqrt") return std::sqrt(a[0]);
            if (name == "sin") return std::sin(ToRadians(a[0]));
            if (name == "cos") return std::cos(ToRadians(a[0]));
        }
        throw RecipeError(Concat("\"", text_, "\" uses no known function, or gives it the wrong count of numbers"));
    }

    std::string_view text_;
    const Values& values_;
    size_t at_ = 0;
};

}  // namespace

float Evaluate(std::string_view text, const Values& values) { return Reader(text, values).Whole(); }

std::vector<std::string> WordsOf(std::string_view line) {
    std::vector<std::string> words;
    bool isQuoted = false, isOpen = false;
    for (const char c : line) {
        if (!isQuoted && (c == ' ' || c == '\t')) {
            isOpen = false;
            continue;
        }
        // Quotes are dropped but do open a word: "" gives an empty one, and name="a b" is a single
        // word.
        if (!isOpen) words.emplace_back(), isOpen = true;
        if (c == '"') isQuoted = !isQuoted;
        else words.back() += c;
    }
    return words;
}

std::pair<std::string, std::string> PairOf(std::string_view word) {
    const size_t at = word.find('=');
    // Splits at the first =, so a value may hold more of them or be empty, but a name may not be
    // empty.
    if (at == std::string_view::npos || at == 0) throw RecipeError(Concat("\"", word, "\" should be name=value"));
    return {std::string(word.substr(0, at)), std::string(word.substr(at + 1))};
}

}  // namespace content
