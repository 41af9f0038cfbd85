/*
 * Checks how lengths are rounded, converted and written, how fractions are reduced, and how units
 * are looked up. What a Distance writes depends on two shared settings, the unit in
 * UnitsList::UsedUnit and the culture in I18n. Tests that change them therefore set them before
 * writing and put them back at the end. Many checks are rows of a table, so a new case is mostly a
 * new row.
 */
#include <gtest/gtest.h>

#include "document/core/Distance.h"
#include "document/core/Fraction.h"
#include "document/core/I18n.h"
#include "document/core/UnitBase.h"

namespace document {
namespace {

using Units = std::vector<Ref<UnitBase>>;
// One inch in metres, so that 18 * kInch is a length of 18 inches.
constexpr double kInch = 1 / Distance::InchesPerMeter;

TEST(Distance, IsWrittenInTheUsersUnit) {
    const std::string before = I18n::CultureName();
    I18n::SetCultureName("en-US");
    using Write = std::string (*)(Distance);
    // Lambdas without captures convert to plain function pointers, which lets a row of the table
    // choose the method and its options.
    const Write plain = [](Distance d) { return d.ToStringMeters(); },
                full = [](Distance d) { return d.ToStringMeters({.full = true}); },
                trimmed = [](Distance d) { return d.ToStringMeters({.trim = true}); },
                area = [](Distance d) { return d.ToAreaString(); },
                volume = [](Distance d) { return d.ToVolumeString(); },
                small = [](Distance d) { return d.ToStringCentimeters(true); },
                smallFull = [](Distance d) { return d.ToStringCentimeters(false); };
    // The unit of a row is family[index]. For example, 2 m are 78.74 inches, or 6 feet and 6.74
    // inches, which Feets()[4] writes as 6' 6 3/4". With Feets()[3], 11.99 inches round up to 12
    // and have to carry into a whole foot, giving 1' 0" and not 12".
    const struct {
        double meters;
        const Units& family;
        size_t index;
        Write write;
        const char* text;
    } cases[] = {
        {2.5, UnitsList::Meters(), 0, full, "2.50 m"},
        {2, UnitsList::Meters(), 0, trimmed, "2"},
        {2.51, UnitsList::Meters(), 0, trimmed, "2.51"},
        {2.5, UnitsList::Centimeters(), 1, full, "250.0 cm"},
        {2.5, UnitsList::Centimeters(), 2, plain, "2500"},
        {18 * kInch, UnitsList::Feets(), 0, plain, "1' 6\""},
        {18.5 * kInch, UnitsList::Feets(), 1, plain, "1' 6 1/2\""},
        {18.6 * kInch, UnitsList::Inches(), 1, plain, "18 1/2\""},
        {2, UnitsList::Feets(), 4, plain, "6' 6 3/4\""},
        {0.1, UnitsList::Inches(), 2, plain, "4\""},
        {2.97 * kInch, UnitsList::Inches(), 3, plain, "3\""},
        {11.9 * kInch, UnitsList::Feets(), 3, plain, "11 7/8\""},
        {11.99 * kInch, UnitsList::Feets(), 3, plain, "1' 0\""},
        {100 * kInch, UnitsList::Inches(), 0, plain, "100\""},
        {12.5, UnitsList::Meters(), 0, area, "12.5 m²"},
        {10, UnitsList::Meters(), 0, area, "10.0 m²"},
        {8.25, UnitsList::Meters(), 0, area, "8.25 m²"},
        {60.4, UnitsList::Meters(), 0, area, "60 m²"},
        {10, UnitsList::Feets(), 0, area, "108 ft²"},
        {10, UnitsList::Feets(), 0, volume, "353 ft³"},
        {0.456, UnitsList::Meters(), 0, small, "46"},
        {0.456, UnitsList::Meters(), 0, smallFull, "46 cm"},
        {18 * kInch, UnitsList::Feets(), 0, small, "18\""},
    };
    for (const auto& [meters, family, index, write, text] : cases) {
        // The setting is a function that yields the unit, so the lambda keeps its own copy of the
        // reference.
        UnitsList::UsedUnit().Set([unit = family[index]] { return unit; });
        EXPECT_EQ(write(Distance(meters)), text);
    }
    // Both settings outlive the test; left as they are, they would change what later tests write.
    UnitsList::UsedUnit().Reset();
    I18n::SetCultureName(before);
}

TEST(Distance, IsWrittenAlikeWhereOnlyAFloatsErrorDiffers) {
    // The halves of a room, and of an inch or a centimetre.
    for (const auto& [unit, meters] : {std::pair(UnitsList::Feets()[0], 90.5 * kInch),
                                       {UnitsList::Inches()[0], 31.5 * kInch},
                                       {UnitsList::Meters()[0], 2.295}}) {
        UnitsList::UsedUnit().Set([unit] { return unit; });
        // Each length lies halfway between two written values, as 2.295 m does between 2.29 and
        // 2.30. Plain rounding would send the two neighbours, a millionth of a metre to either
        // side, to different texts.
        EXPECT_EQ(Distance(meters - 1e-6).ToStringMeters(), Distance(meters + 1e-6).ToStringMeters());
    }
    UnitsList::UsedUnit().Reset();
}

TEST(Distance, RoundsToWhatTheUserCounts) {
    // 0.2 m are 7.87 inches, which round to 8 inches or 0.2032 m.
    EXPECT_NEAR(Distance::RoundInches(0.2), 0.2032, 1e-9);
    // 10 m² are 107.6 square feet, which round to 110, or 10.219 m². Likewise 10 m are 32.8 feet,
    // which round to 30, or 9.144 m.
    EXPECT_NEAR(Distance::RoundToTensSquareFeet(10), 10.219, 1e-3);
    EXPECT_NEAR(Distance::RoundToTensFeet(10), 9.144, 1e-9);
    EXPECT_EQ(Distance(2.456).RoundedMetersAndCentimeters(), std::pair(2, 46));
    EXPECT_NEAR(Distance::FromFootAndInches(2, 7.75).RoundFloatInches(), 7.75, 1e-5);
    EXPECT_FALSE(Distance(1) <= Distance(1));
    EXPECT_TRUE(Distance(1) <= Distance(2));
}

TEST(Distance, IsTheSameInEveryUnit) {
    // A row checks both directions: distance goes from the unit to metres, and total goes from
    // metres to the unit and is scaled back by hand.
    const struct {
        Distance distance;
        double meters, total;
    } cases[] = {
        {Distance::FromKilometers(1.5), 1500, Distance(1500).TotalKilometers() * 1000},
        {Distance::FromMillimeters(250), .25, Distance(.25).TotalCentimeters() / 100},
        {Distance::FromFeet(10), 3.048, Distance(3.048).TotalFeet() * .3048},
        {Distance::FromYards(10), 9.144, Distance(9.144).TotalYards() * .9144},
        {Distance::FromInches(10), .254, Distance(.254).TotalInches() * .0254},
    };
    for (const auto& [distance, meters, total] : cases) {
        EXPECT_NEAR(distance.TotalMeters(), meters, 1e-9);
        EXPECT_NEAR(total, meters, 1e-9);
    }
}

TEST(Fraction, Reckons) {
    const Fraction half(1, 2), third(1, 3);
    // Dividing by zero leaves the dividend as it was. In the last row the product of the
    // denominators would be 2^80, too large for 64 bits, so the sum has to be found without
    // forming it.
    const struct {
        Fraction result, expected;
    } cases[] = {
        {half + third, {5, 6}},
        {half - third, {1, 6}},
        {-half * third, {-1, 6}},
        {half / third, {3, 2}},
        {half / Fraction(0), half},
        {Fraction(1, int64_t(1) << 40) + Fraction(1, int64_t(1) << 40), {1, int64_t(1) << 39}},
    };
    for (const auto& [result, expected] : cases) EXPECT_EQ(result, expected) << result.ToString();
}

TEST(Fraction, IsKeptInLowestTerms) {
    // The sign moves to the numerator and the common factor 2 goes.
    EXPECT_EQ(Fraction(6, -8).ToString(), "-3/4");
    EXPECT_EQ(Fraction("12/16"), Fraction(3, 4));
    EXPECT_EQ(Fraction("x").ToString(), "0");
    EXPECT_EQ(Fraction(0, 64).ToString(), "0");
    // The value is rounded to the nearest part: 3.3 * 8 = 26.4 gives 26/8, or 3 1/4, and 2.97 * 8
    // = 23.76 gives 24/8, or 3. With false as the last argument the whole part is left out, so
    // 18.6 in halves, 37/2, gives just 1/2.
    EXPECT_EQ(Fraction::ToFractions(3.3, 8, true), "3 1/4");
    EXPECT_EQ(Fraction::ToFractions(0.3, 8, true), "1/4");
    EXPECT_EQ(Fraction::ToFractions(2.97, 8, true), "3");
    EXPECT_EQ(Fraction::ToFractions(18.6, 2, false), "1/2");
}

TEST(UnitsList, AnUnknownUnitIsTheDefaultOne) {
    const auto centimeters = UnitsList::GetUnit("cm", 1);
    EXPECT_EQ(centimeters, UnitsList::Centimeters()[1]);
    EXPECT_EQ(centimeters->ToInt(), 1);
    // An index beyond the family and a family name that isn't known both fall back to the unit of
    // a default UnitBase.
    EXPECT_EQ(UnitsList::GetUnit("cm", 5)->Unit(), UnitBase().Unit());
    EXPECT_EQ(UnitsList::GetUnit("yd", 0)->Unit(), UnitBase().Unit());
    EXPECT_EQ(UnitsList::Feets()[3]->text, "1'6 1/8\"");
    EXPECT_EQ(UnitsList::Inches()[1]->text, "18\" 1/2\"");
}

}  // namespace
}  // namespace document
