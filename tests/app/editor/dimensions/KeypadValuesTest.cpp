#include "app/editor/dimensions/KeypadValues.h"

#include <gtest/gtest.h>

#include "app/ui/GuiUtils.h"
#include "document/core/Distance.h"
#include "engine/base/Text.h"

namespace app {
namespace {

constexpr float kInch = .0254f;

// A dimension that is just a number with limits a test can set. By default it allows 1 cm to 10 m,
// and the tests change the public fields before handing it to KeypadValues.
struct Length final : ChangeDimensionBase {
    Length(float value, float most = 10, int dim = 0)
        : ChangeDimensionBase("Length"), value(value), original(value), most(most), dim(dim) {}
    float Value() const override { return value; }
    // Counting the calls lets a test tell a length that was left alone from one that was written
    // with the same value.
    void SetValue(float metres) override { value = metres, writes++; }
    float MinValue() const override { return least; }
    float MaxValue() const override { return most; }
    float LargestUsual() const override { return usual; }
    // As likely starts at infinity, this equals most until a test sets a smaller one.
    float LikelyMost() const override { return std::min(likely, most); }
    float OriginalValue() const override { return original; }
    void SetOnlyInches(bool only) override { isSmall = only; }
    int Dim() const override { return dim; }

    float value, original, most, least = .01f, usual = 20, likely = INFINITY;
    int dim, writes = 0;
    bool isSmall = false;
};

class Keypad : public testing::Test {
protected:
    // Every test starts in metres, so those that never call Use can rely on it.
    Keypad() { UnitsList::UsedUnit().Set(GuiUtils::UsedUnit), Use("m"); }
    // The unit outlives the fixture, so a test that ended in feet would otherwise pass them on to
    // whatever runs next.
    ~Keypad() override { Use("m"); }
    static void Use(const char* unit, int index = 0) { GuiUtils::SetUsedUnit(UnitsList::GetUnit(unit, index)); }

    // "<" clears, ">" goes to the next field.
    static void Type(KeypadValues& values, const std::string& keys) {
        // The order of these checks matters: whatever matches none of them is taken for a digit,
        // so a new special key needs its own branch before the last one.
        for (const char key : keys) {
            if (key == '.') values.Point();
            else if (key == '<') values.Clear();
            else if (key == '>') values.NextField();
            else if (Contains("'\" /", std::string(1, key))) values.Mark(key);
            else if (key == 'm' || key == 'c') values.UnitLetter(key);
            else values.Digit(key - '0');
        }
    }
    static std::string Row(const KeypadValues& values, int row = 0) {
        std::vector<std::string> texts;
        // Only fields the current unit shows are joined. The same length of 75.6 inches is thus
        // "75|5/8" in inches but "6|3|5/8" in feet, and one without fractions has fewer parts.
        for (int field = 0; field < KeypadValues::FieldCount; field++)
            if (KeypadValues::IsShown(KeypadValues::Field(field)))
                texts.push_back(values.Text(row, KeypadValues::Field(field)));
        return Join(texts, "|");
    }
};

TEST_F(Keypad, ShowsALengthInEveryUnit) {
    // The index picks the precision within a unit. Rounding has to carry into the larger field:
    // 75.99 inches give "76|0" rather than 75 and a full fraction, and 71.7 inches give "6|0"
    // rather than "5|12". 71.4 inches round down to "5|11".
    const struct {
        const char* unit;
        int index;
        float metres;
        const char* shown;
    } cases[] = {{"m", 0, 3, "3"},
                 {"m", 0, 2.5f, "2.50"},
                 {"m", 1, 2.5f, "2.500"},
                 {"cm", 0, 2.5f, "250"},
                 {"cm", 2, 2.5f, "2500"},
                 {"in", 4, 75.6f * kInch, "75|5/8"},
                 {"ft", 4, 75.6f * kInch, "6|3|5/8"},
                 {"in", 4, 75.99f * kInch, "76|0"},
                 {"ft", 0, 71.7f * kInch, "6|0"},
                 {"ft", 0, 71.4f * kInch, "5|11"}};
    for (const auto& each : cases) {
        Use(each.unit, each.index);
        EXPECT_EQ(Row(KeypadValues({{"", {Make<Length>(each.metres)}}})), each.shown);
    }
}

TEST_F(Keypad, KeysEditTheActiveFieldAndLeavingItKeepsTheLimits) {
    // What is shown while typing may differ from what is applied. "55" stays "55" until the field
    // is left, yet Apply already takes it as 0.55 m, because 55 m is beyond the most of 10. "12"
    // is cut to 10 instead. A zero counts as no entry once the field is left, so "0>" brings back
    // the 2. In feet, too many inches are carried over on leaving: 5 feet and 13 inches become
    // "6|1".
    const struct {
        const char *unit, *keys, *shown;
        float applied;
    } cases[] = {{"m", "05", "5", 5},
                 {"m", ".5.5", "0.55", .55f},
                 {"m", "3.", "3.", 3},
                 {"m", "34<<7", "7", 7},
                 {"m", "0.005", "0.005", 2},  // too short: left alone
                 {"m", "0>", "2", 2},
                 {"m", "55", "55", .55f},
                 {"m", "55>", "0.55", .55f},
                 {"m", "12", "12", 10},
                 {"m", "380", "380", 3.8f},  // as some plans have it
                 {"m", "380>", "3.80", 3.8f},
                 {"cm", "125", "125", 1.25f},
                 {"cm", "0.8", "0.8", .8f},
                 {"cm", "1.20", "1.20", 1.2f},
                 {"cm", "2.2", "2.2", 2.2f},
                 {"in", "40", "40", 40 * kInch},
                 {"ft", "5.>3", "5|3", 63 * kInch},
                 {"ft", "5.5", "5.5|0", 66 * kInch},
                 {"ft", "5.5>", "5|6", 66 * kInch},
                 {"ft", "0>0>", "6|7", 2},
                 {"ft", "3>0>>>0>8", "0|8", 8 * kInch},
                 {"ft", "5>13>", "6|1", 73 * kInch},
                 {"ft", "0>32>", "2|8", 32 * kInch}};
    for (const auto& each : cases) {
        Use(each.unit);
        const auto length = Make<Length>(2.f);
        // The second row is there for moving between fields: after its inches, the next field is
        // the feet of the first row again. "3>0>>>0>8" relies on that to go round once and replace
        // the 3 by 0.
        KeypadValues values({{"", {length, Make<Length>(1.f)}}});
        Type(values, each.keys);
        EXPECT_EQ(Row(values), each.shown) << each.keys;
        // Typing alone must not change the length, whatever the fields show by now.
        EXPECT_EQ(length->writes, 0);
        EXPECT_TRUE(values.Apply());
        EXPECT_NEAR(length->value, each.applied, 1e-5) << each.keys;
        EXPECT_EQ(length->isSmall, each.unit == std::string("cm") || each.unit == std::string("in"));
    }
}

// Each of a length that is about as long as before.
TEST_F(Keypad, KnowsWhichMetricUnitIsMeant) {
    // A bare number may mean metres or centimetres whichever of the two is in use, and the length
    // before and its limits decide. "10" for a wall of 0.2 m can't be metres, as its most is 1, so
    // it becomes 0.1. "7" in centimetres for a room 4 m wide becomes 7 m. "4" for a window of 1.2
    // m with a most of 2.4 is cut to that most, since 4 cm would be far off. An explicit mark, as
    // in the last case, leaves nothing to guess.
    const struct {
        const char *unit, *keys;
        float before, least, most, meant;
    } cases[] = {{"m", "10", .2f, .02f, 1, .1f},        // a wall's thickness
                 {"m", "5", .3f, .01f, 1, .05f},        // a thin one
                 {"m", "5", .365f, .01f, 1, .05f},      // from a thick one
                 {"m", "11.5", .365f, .02f, 1, .115f},  // another one
                 {"m", "4", 1.2f, .01f, 2.4f, 2.4f},    // a window, as wide as it can be
                 {"m", "6", 1.2f, .01f, 2.4f, 2.4f},    // so, too
                 {"m", "90", 1.2f, .01f, 2.4f, .9f},    // a smaller one
                 {"m", "30", 2, .01f, 4, .3f},          // a slit
                 {"m", "15", .29f, 0, 3, .15f},         // a distance
                 {"m", "50", 2.5f, 0, 4, .5f},          // another one
                 {"m", "10", 0, 0, 5, .1f},             // a height above the floor
                 {"m", "3", .04f, 0, 4, 3},             // a much longer distance
                 {"m", "90", 3.73f, .1f, 1000, .9f},    // a corridor
                 {"m", "40", 3.8f, .1f, 100, 40},       // a long wall
                 {"m", "380", 4, .1f, 1000, 3.8f},      // a short one
                 {"m", "120", 30, .1f, 1000, 120},      // a plot
                 {"cm", "7", 4, .1f, 100, 7},           // a room's width
                 {"cm", "3", 9, .1f, 10, 3},            // a smaller one
                 {"cm", "12.50", 5, .1f, 100, 12.5f},   // a wall
                 {"cm", "1.8", .85f, .01f, 5, 1.8f},    // a sofa
                 {"cm", "7", .2f, .02f, 1, .07f},       // a thickness
                 {"cm", "7.62", .1f, .01f, 3, .0762f},  // another one, converted
                 {"cm", "7.5", .1f, .01f, 3, .075f},    // another one
                 {"cm", "2.5", .3f, 0, 4, .025f},       // a distance
                 {"cm", "2.5", .6f, 0, 4, .025f},       // another one
                 {"cm", "1.2", 4.05f, 0, 5, 1.2f},      // a longer one
                 {"cm", "1.5", 1.4f, 0, 4, 1.5f},       // a longer one
                 {"cm", "1.20", .5f, 0, 4, 1.2f},       // another one
                 {"cm", "1.20", .03f, 0, 4, 1.2f},      // another one
                 {"cm", "1.20", 0, 0, 4, 1.2f},         // a height above the floor
                 {"cm", "0.9", .15f, 0, 4, .9f},        // a longer distance
                 {"m", "25", 0, .3f, 100, 25},          // a side of a house on a picture
                 {"cm", "3.80", 0, .3f, 100, 3.8f},     // another one
                 {"cm", "12", 0, .3f, 100, 12},         // another one
                 {"m", "10", .32f, .01f, 100, .1f},     // a shelf's depth
                 {"cm", "32\"", .9f, .01f, 90, 32 * kInch}};
    for (const auto& each : cases) {
        Use(each.unit);
        const auto length = Make<Length>(each.before, each.most);
        // Set before the values are built, so that they see the same limits from the start.
        length->least = each.least;
        KeypadValues values({{"", {length}}});
        Type(values, each.keys);
        EXPECT_TRUE(values.Apply());
        EXPECT_NEAR(length->value, each.meant, 1e-5) << each.keys << each.unit;
    }
}

// For which its wall grows.
TEST_F(Keypad, ALengthThatIsALittleTooLongForItsWallIsNoHundredTimesLonger) {
    Use("cm");
    // The likely most is no hard limit. 75 cm is a little more than the likely 0.7 m and still
    // means 0.75 m, although 75 m would be allowed by the most of 100. The last case goes the
    // other way: "10.20" exceeds the likely 9.6 but is meant in metres, as the length was 9 m
    // before.
    for (const auto& [before, likely, typed, meant] : {std::tuple(.65f, .7f, "75", .75f),
                                                       {3.4f, 3.6f, "11.5", .115f},
                                                       {3.4f, 3.6f, "87.50", .875f},
                                                       {3.4f, 3.6f, "7.5", .075f},
                                                       {9, 9.6f, "10.20", 10.2f}}) {
        const auto length = Make<Length>(before, 100.f);
        length->least = 0, length->likely = likely;
        KeypadValues values({{"", {length}}});
        Type(values, typed);
        EXPECT_TRUE(values.Apply());
        EXPECT_NEAR(length->value, meant, 1e-5) << typed;
    }
}

TEST_F(Keypad, TakesThePatternOfATileForCentimetresAndThatOfAPhotoForMetres) {
    // With a most of 2048 the hard limit excludes none of these numbers, so the largest usual
    // length of 10 has to decide. "15" and even "10" itself become centimetres, while "5.25" and
    // "3" stay metres.
    for (const auto& [keys, before, meant] :
         {std::tuple("15", 1.f, .15f), {"10", 1, .1f}, {"5.25", 1, 5.25f}, {"3", 1, 3}}) {
        const auto length = Make<Length>(before, 2048.f);
        length->usual = 10;
        KeypadValues values({{"", {length}}});
        Type(values, keys);
        EXPECT_TRUE(values.Apply());
        EXPECT_NEAR(length->value, meant, 1e-5) << keys;
    }
}

TEST_F(Keypad, TakesFeetAndInchesAsTheyAreWritten) {
    // The foot mark or a space ends the feet, and an inch mark behind a lone number makes all of
    // it inches: "35 3/4\"" is 35.75 inches, not 35 feet. A fraction without its lower number is
    // ignored. Each "<" takes back one character, so "35 5<3/8<4\"" ends as 35 3/4 inches. With
    // ">7 3/8" the 6 feet from before stay, giving 72 + 7.375 inches.
    const struct {
        const char *unit, *keys;
        float inches;
    } cases[] = {{"ft", "12'7", 151},
                 {"ft", "12 7", 151},
                 {"ft", "12' 7 3/8", 151.375f},
                 {"ft", "12' 3/8", 144.375f},
                 {"ft", "12'7.5", 151.5f},
                 {"ft", "12' 7 3/", 151},
                 {"ft", "32\"", 32},
                 {"ft", "158 \"", 158},
                 {"ft", "35 3/4\"", 35.75f},
                 {"ft", "35 5<3/8<4\"", 35.75f},
                 {"ft", "12 7\"", 151},
                 {"ft", "12'7\"", 151},
                 {"ft", "12' 3/8\"", 144.375f},
                 {"ft", "12 ' 7 \"", 151},
                 {"ft", "12 7 3/8", 151.375f},
                 {"ft", ">7 3/8", 79.375f},
                 {"in", "12'7", 151},
                 {"in", "12 ' 7 3/8", 151.375f},
                 {"in", "151 3/8", 151.375f},
                 {"m", "1 2/", 12 / kInch}};
    // The result must not depend on whether the unit has a field for fractions, so each case runs
    // at two precisions; metres keep index 0 both times.
    for (const int precision : {0, 3})
        for (const auto& each : cases) {
            Use(each.unit, each.unit == std::string("m") ? 0 : precision);
            // The most of 20 m is about 787 inches, so none of the typed lengths is cut.
            const auto length = Make<Length>(78.75f * kInch, 20.f);
            KeypadValues values({{"", {length}}});
            Type(values, each.keys);
            EXPECT_TRUE(values.Apply());
            EXPECT_NEAR(length->value / kInch, each.inches, 1e-3) << each.unit << precision << ": " << each.keys;
        }
}

TEST_F(Keypad, TabSelectsTheNextFieldAndWithShiftTheOneBefore) {
    KeypadValues single({{"", {Make<Length>(3.8f)}}});
    Type(single, ">4");
    EXPECT_EQ(Row(single), "4") << "the only field is the next one, too";

    Use("ft");
    KeypadValues values({{"", {Make<Length>(2.f), Make<Length>(1.f)}}});
    // Going backwards from the first field visits the inches and feet of the second row, then the
    // inches and feet of the first, so the digits end up in reverse order.
    for (const char* keys : {"1", "2", "3", "4"}) {
        values.NextField(true);
        Type(values, keys);
    }
    EXPECT_EQ(Row(values, 0), "4|3");
    EXPECT_EQ(Row(values, 1), "2|1");
}

TEST_F(Keypad, SelectsAllOfARowOfFeetAndInches) {
    Use("ft");
    // Selecting must work on an untouched row and on one with typed text, where the inches are
    // active: the new 12'6 starts at the feet again and leaves nothing of 11'5, which makes 144 +
    // 6 inches.
    for (const char* before : {"", "11'5"}) {
        const auto length = Make<Length>(2.f, 20.f);
        KeypadValues values({{"", {length}}});
        Type(values, before);
        values.SelectRow();
        Type(values, "12'6");
        EXPECT_TRUE(values.Apply());
        EXPECT_NEAR(length->value / kInch, 150, 1e-3);
    }
}

// Of 12' 3 5/8" and 4' 3 5/8".
TEST_F(Keypad, AFootageThatIsTypedAnewBringsNoOldInchesAlong) {
    // New feet set inches and fraction of their own row to zero, as "13" alone should mean 13 feet
    // sharp. Editing only the inches keeps both neighbours, so ">6" gives "12|6|5/8". The fraction
    // field is no stop on the way: ">>5" already lands on the feet of the second row.
    const struct {
        const char *unit, *keys, *shown, *second;
    } cases[] = {{"ft", "13", "13|0|0", "4|3|5/8"},  {"ft", "13>6", "13|6|0", "4|3|5/8"},
                 {"ft", "<", "0|0|0", "4|3|5/8"},    {"ft", ">6", "12|6|5/8", "4|3|5/8"},   // only these
                 {"ft", ">>5", "12|3|5/8", "5|0|0"}, {"ft", ">6a13", "13|0|0", "4|3|5/8"},  // "a": select all
                 {"in", "80", "80|0", "51|5/8"}};
    for (const auto& each : cases) {
        Use(each.unit, 4);
        KeypadValues values({{"", {Make<Length>(147.625f * kInch), Make<Length>(51.625f * kInch)}}});
        // "a" is caught here because Type would pass it on as a digit.
        for (const char key : std::string(each.keys)) key == 'a' ? values.SelectRow() : Type(values, {key});
        EXPECT_EQ(Row(values), each.shown) << each.keys;
        EXPECT_EQ(Row(values, 1), each.second) << each.keys;
    }
    Use("ft", 4);
    KeypadValues values({{"", {Make<Length>(2.f), Make<Length>(147.625f * kInch)}}});
    // Once a fraction has been chosen by hand, feet that are typed afterwards no longer reset the
    // smaller fields.
    values.BeginFraction(1), values.SetFraction(1, "1/2");
    values.Activate(1, KeypadValues::Feet);
    Type(values, "13");
    EXPECT_EQ(Row(values, 1), "13|3|1/2") << "begun from behind";
}

TEST_F(Keypad, TakesALengthInTheUnitThatIsWrittenBehindIt) {
    // The number is converted to the unit in use as soon as its unit is complete, and deleting
    // then works on the converted text: "38 cm" turns into 0.38, two "<" leave "0.", and "5 m"
    // makes it 0.5. A lone "c" is not yet a unit, so "5 c" stays 5 feet. Rounding affects only the
    // display: "36cm" shows 14 inches but applies 0.36 m, not 0.3556. Spaces between digits are
    // ignored, as in "1 200".
    const struct {
        const char* unit;
        int index;
        const char *keys, *shown;
        float metres;
    } cases[] = {{"m", 0, "380 cm", "3.8", 3.8f},
                 {"m", 0, "2.20 m", "2.2", 2.2f},
                 {"m", 0, "2205 mm", "2.205", 2.205f},
                 {"cm", 0, "4.35 m", "435", 4.35f},
                 {"cm", 0, "380 cm", "380", 3.8f},
                 {"cm", 0, "3805mm", "380.5", 3.805f},
                 {"cm", 2, "380.5 cm", "3805", 3.805f},
                 {"m", 0, "38 cm<<5 m", "0.5", .5f},
                 {"ft", 0, "360 cm", "11|10", 3.6f},
                 {"in", 0, "36cm", "14", .36f},
                 {"in", 0, "99999999999 m", "787", 20},
                 {"ft", 0, "5 c", "5|0", 60 * kInch},
                 {"m", 0, "84\"", "2.1336", 84 * kInch},
                 {"cm", 0, "12' 7\"", "383.54", 151 * kInch},
                 {"m", 0, "12' 7 1/2\"", "3.8481", 151.5f * kInch},
                 {"m", 0, "84 1/2\"", "2.1463", 84.5f * kInch},
                 {"m", 0, "84 \"c", "2.1336", 84 * kInch},  // "84 inches"
                 {"m", 0, "1 200 mm", "1.2", 1.2f},
                 {"cm", 0, "3m60", "360", 3.6f},
                 {"m", 0, "3m 5 cm", "3.05", 3.05f},
                 {"cm", 0, "1 200", "1200", 12}};
    for (const auto& each : cases) {
        Use(each.unit, each.index);
        const auto length = Make<Length>(2.f, 20.f);
        KeypadValues values({{"", {length}}});
        Type(values, each.keys);
        EXPECT_EQ(Row(values), each.shown) << each.keys;
        EXPECT_TRUE(values.Apply());
        EXPECT_NEAR(length->value, each.metres, 1e-5) << each.keys;
    }
}

TEST_F(Keypad, KeptProportionsLeaveAUnitTheNumberThatWasTypedBeforeIt) {
    const auto wide = Make<Length>(.5f, 5.f), high = Make<Length>(.7f, 2.9f);
    // The last argument keeps the proportions from the start, here 0.5 to 0.7.
    KeypadValues values({{"", {wide, high}}}, true);
    Type(values, "80");
    // Without a unit, 80 would take the height far over its most, so it stops at 2.9 for now.
    EXPECT_EQ(Row(values, 1), "2.90");
    Type(values, " cm");
    // The typed 80 must have survived that limit: 0.8 m wide times 1.4 gives 1.12 m.
    EXPECT_EQ(Row(values) + " " + Row(values, 1), "0.8 1.12");

    Use("ft");
    for (const char* keys : {"84\"", "84 \""}) {
        // Until the inch mark arrives, the 84 reads as feet and is far over the most of 6 m. With
        // the mark, 84 of 90 inches shrink the other length from 30 to 28 inches, shown as "2|4".
        KeypadValues feet({{"", {Make<Length>(90 * kInch, 6.f), Make<Length>(30 * kInch, 6.f)}}}, true);
        Type(feet, keys);
        EXPECT_EQ(Row(feet) + " " + Row(feet, 1), "0|84 2|4") << keys;
    }

    Use("ft", 4);
    // A most of 6.01 m is about 19' 8 5/8\", so a fraction left over from cutting to it would show
    // up here.
    KeypadValues exact({{"", {Make<Length>(90 * kInch, 6.01f)}}}, true);
    Type(exact, "84 \"");
    EXPECT_EQ(Row(exact), "0|84|0") << "without the fraction of its most";
}

TEST_F(Keypad, AWrittenFractionGoesToItsField) {
    Use("ft", 4);
    KeypadValues values({{"", {Make<Length>(2.f, 20.f)}}});
    Type(values, "12' 7 3/8>");
    EXPECT_EQ(Row(values), "12|7|3/8");
    // The first ">" leads from the feet to the inches, as the ">" typed before went from the
    // inches back to the feet.
    Type(values, ">5 1/2");
    // A fraction picked from the list replaces the 1/2 typed among the inches.
    values.BeginFraction(0), values.SetFraction(0, "1/4");
    EXPECT_EQ(Row(values), "12|5|1/4");

    Use("ft");  // without that field it stays where it is
    KeypadValues whole({{"", {Make<Length>(2.f, 20.f)}}});
    // Inches typed before the feet are kept when the feet change, together with the fraction in
    // their text.
    Type(whole, ">7 3/8>12");
    EXPECT_EQ(Row(whole), "12|7 3/8");
}

TEST_F(Keypad, EveryTypedFractionReadsTheSameOnTheLabel) {
    Use("ft", 6);
    // Odd numerators only, since even ones would be shortened and read differently on the label:
    // 2/64 is 1/32.
    for (int steps = 1; steps < 64; steps += 2) {
        // The most has to be well above 98 feet, nearly 30 m, or the length would be cut.
        const auto length = Make<Length>(2.f, 100.f);
        KeypadValues values({{"", {length}}});
        Type(values, "97>11");
        values.BeginFraction(0);
        values.SetFraction(0, Concat(steps, "/64"));
        values.Apply();
        EXPECT_EQ(Distance(length->value).ToStringMeters(), Concat("97' 11 ", steps, "/64\""));
    }
}

TEST_F(Keypad, AClearedRowIsAnErrorButTheOthersAreApplied) {
    const auto first = Make<Length>(2.f), second = Make<Length>(1.f), third = Make<Length>(1.f);
    KeypadValues values({{"", {first, second, third}}});
    Type(values, "3");
    values.ClearRow(1);
    EXPECT_EQ(Row(values, 1), "0");
    // The cleared row makes the result false, but the 3 typed in the first row is still written.
    EXPECT_FALSE(values.Apply());
    EXPECT_EQ(first->value, 3);
    // The third row was not edited, so a plain Apply doesn't write it either.
    EXPECT_EQ(second->writes + third->writes, 0);
    // With true, the unedited third row is written as well.
    values.Apply(true);
    EXPECT_EQ(third->writes, 1);

    Use("ft", 2);
    KeypadValues feet({{"", {Make<Length>(75.5f * kInch)}}});
    feet.Activate(0, KeypadValues::Inches);
    // Clearing goes in two steps when the inches are active: first inches and fraction, then the
    // feet.
    feet.ClearRow(0);
    EXPECT_EQ(Row(feet), "6|0|0");
    feet.ClearRow(0);
    EXPECT_EQ(Row(feet), "0|0|0");
}

TEST_F(Keypad, TabsShareOnlyRowsOfTheSameKind) {
    // The differing dim values keep a and b apart, although both stand in the first row of their
    // tab; the second row is one and the same length in both tabs.
    const auto a = Make<Length>(2.f, 10.f, 0), b = Make<Length>(3.f, 10.f, 4), both = Make<Length>(.2f, 1.f, 2);
    KeypadValues values({{"A", {a, both}}, {"B", {b, both}}});
    Type(values, "5>.3");
    values.ChangeTab(1);
    // The 5 typed for a must not appear as b, which still shows its 3, while the 0.3 typed for the
    // shared length comes along.
    EXPECT_EQ(Row(values, 0) + " " + Row(values, 1), "3 0.30");
    values.Apply();
    // Apply covers the tab that is open. The 5 typed in the other tab is not written, and b was
    // not edited.
    EXPECT_EQ(a->writes + b->writes, 0);
    EXPECT_FLOAT_EQ(both->value, .3f);
}

TEST_F(Keypad, WhoSwitchesKeptProportionsOnTypesTheLengthAnew) {
    KeypadValues values({{"", {Make<Length>(1.5f), Make<Length>(.6f)}}});
    values.SetKeepAspectRatio(true);
    // No digit had been typed before the switch, so these replace the 1.5 instead of being
    // appended to it. The other length follows at 0.4 of the width: 0.72.
    Type(values, "1.8");
    EXPECT_EQ(Row(values) + " " + Row(values, 1), "1.8 0.72");
}

TEST_F(Keypad, KeptProportionsStopWhereTheFirstLengthReachesItsMost) {
    // The narrow one has less room to grow in metres, the wide one by its share.
    const auto wide = Make<Length>(2.f, 3.f), narrow = Make<Length>(.2f, 1.f);
    KeypadValues values({{"", {wide, narrow}}});
    Type(values, "1");
    // Here typing had already begun, so the switch adapts the second row at once and leaves the
    // entry open: the ".5" below continues the 1 to 1.5.
    values.SetKeepAspectRatio(true);
    EXPECT_EQ(Row(values, 1), "0.10");
    Type(values, ".5");
    EXPECT_EQ(Row(values, 0) + " " + Row(values, 1), "1.5 0.15");
    // A width of 9 m for the narrow one would need 90 m for the wide one, whose most is 3. That
    // limit is reached first, so the narrow one ends at 0.3 although its own most is 1.
    Type(values, ">9");
    EXPECT_EQ(Row(values, 0) + " " + Row(values, 1), "3 0.30");
    values.Apply();
    EXPECT_FLOAT_EQ(wide->value / narrow->value, 10);
}

}  // namespace
}  // namespace app
