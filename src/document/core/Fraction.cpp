/*
 * Exact arithmetic on whole-number fractions, and the rounding of decimals to them for display.
 * Results pass through the constructor, which reduces them and keeps the denominator positive; the
 * operators and the rounding rely on that.
 */
#include "document/core/Fraction.h"

#include <cmath>
#include <numeric>

#include "engine/base/Numbers.h"

namespace document {
using namespace engine;

Fraction::Fraction(std::string_view text) : Fraction() {
    const size_t slash = text.find('/');
    const auto numerator = ParseInt64(text.substr(0, slash));
    // Without a slash the first parse covers the whole text, and its result serves as both parts.
    const auto denominator = slash == std::string_view::npos ? numerator : ParseInt64(text.substr(slash + 1));
    if (numerator && denominator) *this = Fraction(*numerator, *denominator);
}

// Reduced crosswise first, which keeps the products small.
Fraction operator*(Fraction a, Fraction b) {
    // For 2/3 * 3/4 the pairs are 2/4 and 3/3, reduced to 1/2 and 1/1, so the product is 1/2.
    const Fraction first(a.numerator_, b.denominator_), second(b.numerator_, a.denominator_);
    return {first.numerator_ * second.numerator_, first.denominator_ * second.denominator_};
}

Fraction operator+(Fraction a, Fraction b) {
    // For 1/4 + 1/6 `shared` is 2 and `factor` 3, giving (3 * 1 + 2 * 1) / (3 * 4) = 5/12.
    const int64_t shared = std::gcd(a.denominator_, b.denominator_), factor = b.denominator_ / shared;
    return {factor * a.numerator_ + a.denominator_ / shared * b.numerator_, factor * a.denominator_};
}

std::string Fraction::ToString() const { return numerator_ == 0 ? "0" : Concat(numerator_, "/", denominator_); }

Fraction::MixedNumber Fraction::RoundToMixedFraction(double number, int accuracy) {
    int whole = int(number);
    const double rest = std::abs(number - whole);
    const int steps = int(std::floor(rest * accuracy + 0.5));
    // With accuracy 8, 3.97 gives 8 steps, a full unit, and becomes 4 without a fraction; 3.24
    // gives 2 steps and becomes 3 1/4.
    if (steps == 0 || steps >= accuracy) return {whole + (steps > 0), 0, 1};
    const Fraction fraction(steps, accuracy);
    return {whole, int(fraction.numerator_), int(fraction.denominator_)};
}

std::string Fraction::ToFractions(double number, int precision, bool withInt) {
    const auto [whole, numerator, denominator] = RoundToMixedFraction(number, precision);
    // A whole part of 0 is left out, so 0.5 reads "1/2".
    const bool hasWhole = whole >= 1 && withInt;
    if (numerator == 0) return hasWhole ? ToText(whole) : "0";
    return hasWhole ? Concat(whole, " ", numerator, "/", denominator) : Concat(numerator, "/", denominator);
}

}  // namespace document
