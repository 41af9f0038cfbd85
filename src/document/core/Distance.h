#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace document {

// A length, and what the user reads of it. For areas and volumes the same number counts square or cubic metres.
class Distance {
public:
    static constexpr double MetersPerKilometer = 1000, CentimetersPerMeter = 100, MillimetersPerMeter = 1000,
                            CentimetersPerInch = 2.54, InchesPerFoot = 12, FeetPerYard = 3,
                            FeetPerMeter = 3.2808398950131235, InchesPerMeter = 39.37007874015748;

    constexpr explicit Distance(double meters = 0) : meters_(meters) {}
    static constexpr Distance FromMeters(double value) { return Distance(value); }
    static constexpr Distance FromKilometers(double value) { return Distance(value * MetersPerKilometer); }
    static constexpr Distance FromCentimeters(double value) { return Distance(value / CentimetersPerMeter); }
    static constexpr Distance FromMillimeters(double value) { return Distance(value / MillimetersPerMeter); }
    static constexpr Distance FromYards(double value) { return Distance(value * FeetPerYard / FeetPerMeter); }
    static constexpr Distance FromFeet(double value) { return Distance(value / FeetPerMeter); }
    static constexpr Distance FromInches(double value) { return Distance(value / InchesPerMeter); }
    static constexpr Distance FromFootAndInches(double foot, double inches) {
        return FromInches(foot * InchesPerFoot + inches);
    }

    constexpr double TotalMeters() const { return meters_; }
    constexpr double TotalKilometers() const { return meters_ / MetersPerKilometer; }
    constexpr double TotalCentimeters() const { return meters_ * CentimetersPerMeter; }
    constexpr double TotalFeet() const { return meters_ * FeetPerMeter; }
    constexpr double TotalYards() const { return meters_ * FeetPerMeter / FeetPerYard; }
    constexpr double TotalInches() const { return meters_ * InchesPerMeter; }
    constexpr double TotalSquareFeet() const { return meters_ * FeetPerMeter * FeetPerMeter; }
    constexpr double TotalCubicFeet() const { return TotalSquareFeet() * FeetPerMeter; }

    friend constexpr bool operator==(Distance a, Distance b) = default;
    friend constexpr bool operator<(Distance a, Distance b) { return a.meters_ < b.meters_; }
    friend constexpr bool operator>(Distance a, Distance b) { return a.meters_ > b.meters_; }
    // Strict, both: two equal lengths are neither.
    friend constexpr bool operator<=(Distance a, Distance b) { return a < b; }
    friend constexpr bool operator>=(Distance a, Distance b) { return a > b; }
    friend constexpr Distance operator+(Distance a, Distance b) { return Distance(a.meters_ + b.meters_); }
    friend constexpr Distance operator-(Distance a, Distance b) { return Distance(a.meters_ - b.meters_); }
    friend constexpr Distance operator-(Distance a) { return Distance(-a.meters_); }

    // Rounded to the smaller unit; halves go to the even neighbour, here and below.
    std::pair<int, int> RoundedMetersAndCentimeters() const;
    std::pair<int, int> RoundedFootAndInches() const;
    // The same feet, and all the rest.
    std::pair<int, double> RoundedFootAndInchesDouble() const;
    float RoundFloatInches() const;

    // Metres in and out, or square metres.
    static double RoundInches(double meters);
    static double RoundToTensFeet(double meters);
    static double RoundToTensSquareFeet(double squareMeters);

    // In the user's unit. Feet and inches carry their signs; a metric length carries its unit when it is `full`.
    struct Style {
        bool full = false;
        bool trim = false;  // a whole number without decimals
        // The sign before the decimals; none: as the interface's language has it.
        char decimalPoint = 0;
    };
    std::string ToStringMeters() const { return ToStringMeters(Style()); }
    std::string ToStringMeters(const Style& style) const;
    std::string ToAreaString() const { return ToPowerString(TotalSquareFeet(), "²"); }
    std::string ToVolumeString() const { return ToPowerString(TotalCubicFeet(), "³"); }
    // Whole centimetres or inches; `isShort`: without the unit's name.
    std::string ToStringCentimeters(bool isShort) const;
    // Written lengths as "2 m x 3 m", in the order of reading.
    static std::string Times(const std::vector<std::string>& lengths);

private:
    std::string ToPowerString(double inFeet, const char* power) const;

    double meters_;
};

}  // namespace document
