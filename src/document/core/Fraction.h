#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace document {

// A fraction of whole numbers in lowest terms, such as the 1/64 of an inch. The denominator is never 0.
class Fraction {
public:
    constexpr Fraction(int64_t numerator = 0, int64_t denominator = 1)
        : numerator_(numerator), denominator_(denominator) {
        Simplify();
    }
    // "3/4"; "3" is 3/3. Nothing, or what is no number, is 0.
    explicit Fraction(std::string_view text);

    int64_t Numerator() const { return numerator_; }
    int64_t Denominator() const { return denominator_; }

    friend bool operator==(const Fraction&, const Fraction&) = default;
    friend Fraction operator*(Fraction a, Fraction b);
    // By zero: by the inverse's denominator alone.
    friend Fraction operator/(Fraction a, Fraction b) { return a * Fraction(b.denominator_, b.numerator_); }
    friend Fraction operator+(Fraction a, Fraction b);
    friend Fraction operator-(Fraction a, Fraction b) { return a + -b; }
    friend Fraction operator-(Fraction a) { return {-a.numerator_, a.denominator_}; }

    double ToDouble() const { return double(numerator_) / double(denominator_); }
    std::string ToString() const;

    struct MixedNumber {
        int whole, numerator, denominator;
    };
    // To the nearest 1 / accuracy; halves go up.
    static MixedNumber RoundToMixedFraction(double number, int accuracy);
    // "3 1/4", or the fraction alone.
    static std::string ToFractions(double number, int precision, bool withInt);

private:
    constexpr void Simplify() {
        if (denominator_ < 0) numerator_ = -numerator_, denominator_ = -denominator_;
        if (numerator_ != 0 && denominator_ != 0) {
            int64_t a = numerator_ < 0 ? -numerator_ : numerator_, b = denominator_;
            while (b != 0) {
                const int64_t rest = a % b;
                a = b, b = rest;
            }
            numerator_ /= a, denominator_ /= a;
        }
        if (denominator_ == 0) denominator_ = 1;
    }

    int64_t numerator_, denominator_;
};

}  // namespace document
