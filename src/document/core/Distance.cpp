/*
 * Turns a length held in metres into rounded parts and into the text the user reads. The unit in
 * use decides between the metric and the feet-and-inches branch, Fraction supplies the parts of an
 * inch, and I18n supplies the decimal sign, the unit's name and the order of drawing. For areas
 * and volumes the stored number already counts square or cubic metres, so it is formatted without
 * another conversion on the metric side.
 */
#include "document/core/Distance.h"

#include <cmath>
#include <tuple>

#include "document/core/Fraction.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/UnitBase.h"
#include "engine/base/Maths.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace document {

namespace {

// "0.00" stands for two decimals.
int Decimals(std::string_view format) {
    const size_t point = format.find('.');
    return point == std::string_view::npos ? 0 : int(format.size() - point - 1);
}

std::string Number(double value, int decimals, char decimalPoint = 0) {
    const std::string sign = decimalPoint ? std::string(1, decimalPoint) : I18n::CurrentCultureInfo().DecimalSign();
    return Replaced(ToFixedText(value, decimals), ".", sign);
}

// Where lines run from the right, the unit stands left of its number.
std::string WithUnit(const std::string& number, const std::string& unit, const char* power = "") {
    // Translated units come out ready for drawing, so the unit goes back to reading order before
    // Drawn arranges number and unit as one text.
    return I18n::Drawn(number + " " + ToReadingOrder(I18n::Translate(unit)) + power);
}

}  // namespace

std::pair<int, int> Distance::RoundedMetersAndCentimeters() const {
    // Rounding comes before the split, so the centimetres can't reach 100: 1.996 m is 200 cm,
    // which gives 2 and 0.
    const int centimeters = Round(TotalCentimeters());
    return {centimeters / 100, centimeters % 100};
}

std::pair<int, int> Distance::RoundedFootAndInches() const {
    const auto [feet, inches] = RoundedFootAndInchesDouble();
    return {feet, Round(inches)};
}

std::pair<int, double> Distance::RoundedFootAndInchesDouble() const {
    // Feet are counted from the rounded inches, so the rest can be slightly negative: 23.6 inches
    // give 2 feet and -0.4, which RoundedFootAndInches turns into 2 and 0 rather than 1 and 12.
    const int feet = Round(TotalInches()) / 12;
    return {feet, TotalInches() - 12 * feet};
}

float Distance::RoundFloatInches() const { return float(TotalInches()) - 12 * float(Round(float(TotalInches())) / 12); }

double Distance::RoundInches(double meters) { return std::nearbyint(meters * InchesPerMeter) / InchesPerMeter; }
double Distance::RoundToTensFeet(double meters) {
    return std::nearbyint(meters * FeetPerMeter / 10) * 10 / FeetPerMeter;
}
double Distance::RoundToTensSquareFeet(double squareMeters) {
    return std::nearbyint(squareMeters * FeetPerMeter * FeetPerMeter / 10) * 10 / FeetPerMeter / FeetPerMeter;
}

std::string Distance::ToStringMeters(const Style& style) const {
    // Opposite sides of a room differ by what floats can't hold, and are to be written alike also at half an inch.
    const Distance even(std::round(meters_ * 1e5) / 1e5);
    const Ref<UnitBase> unit = UnitsList::UsedUnit()();
    // For a metric unit this is how many of it make a metre; for an imperial one it is the
    // accuracy of the fraction, so 8 means eighths of an inch.
    const int delimeter = unit->Delimeter();
    if (!unit->IsImperial()) {
        const double value = even.meters_ * delimeter;
        const bool isWhole = style.trim && std::abs(value - std::nearbyint(value)) <= 0.0001;
        const std::string number =
            Number(value, isWhole ? 0 : Decimals(unit->Format().value_or("")), style.decimalPoint);
        return style.full ? WithUnit(number, *unit->Unit()) : number;
    }

    const bool hasFeet = unit->Unit() == "ft";
    // A fraction that rounds up to a full inch is already carried into `whole`, with numerator 0.
    const auto [whole, numerator, denominator] = Fraction::RoundToMixedFraction(even.TotalInches(), delimeter);
    const bool hasFraction = numerator > 0 && delimeter > 1;
    int feet = 0, inches = whole;
    if (hasFraction && hasFeet) feet = whole / 12, inches = whole % 12;
    else if (!hasFraction && hasFeet) std::tie(feet, inches) = even.RoundedFootAndInches();
    else if (!hasFraction) inches = Round(float(even.TotalInches()));
    std::string text = hasFeet && feet >= 1 ? Concat(feet, "' ", inches) : Concat(inches);
    if (hasFraction) text += Concat(" ", numerator, "/", denominator);
    return text + "\"";
}

std::string Distance::ToPowerString(double inFeet, const char* power) const {
    if (UnitsList::UseInches()) return WithUnit(ToText(Round(inFeet)), "ft", power);
    // Larger values need fewer decimals: 9.5 is written with two, 12.34 as 12.3 and 80.4 as 80.
    const int decimals = meters_ < 10 ? 2 : meters_ < 50 ? 1 : 0;
    return WithUnit(Number(meters_, decimals), "m", power);
}

std::string Distance::Times(const std::vector<std::string>& lengths) {
    std::vector<Caption> parts;
    for (const std::string& length : lengths) parts.insert(parts.end(), {" ", "x", " ", length});
    // Each length was added behind a separator of three parts, so skipping three drops the leading
    // one. An empty list has nothing to skip and returns early.
    return parts.empty() ? "" : I18n::Concat({parts.begin() + 3, parts.end()});
}

std::string Distance::ToStringCentimeters(bool isShort) const {
    const bool inches = UnitsList::UseInches();
    const std::string number = ToText(Round(inches ? TotalInches() : TotalCentimeters()));
    if (isShort) return inches ? number + "\"" : number;
    return WithUnit(number, inches ? "in" : "cm");
}

}  // namespace document
