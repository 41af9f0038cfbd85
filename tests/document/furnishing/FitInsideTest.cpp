/*
 * Checks where a shape fits into a room and how the cabinets of a row make way for one that is
 * dragged along the wall. FitInside answers each question by itself, but a CabinetRow remembers
 * the drag: Follow takes its steps in order, and ShiftOf tells how far a cabinet stands from where
 * it was added. Cases worked out by hand come first, then thousands of random rows that are only
 * checked for overlaps and for the ends of the wall.
 */
#include "document/furnishing/FitInside.h"

#include <gtest/gtest.h>

#include <random>

#include "document/furnishing/CabinetRow.h"

namespace document {
namespace {

TEST(FitInsideTest, FindsTheNearestPlaceInARoomWithARecess) {
    // A square of 4 by 4 without its upper right quarter, so the corner at 2, 2 juts into the
    // room.
    const std::vector<Vec2> room{{0, 0}, {0, 4}, {2, 4}, {2, 2}, {4, 2}, {4, 0}};
    // The points are in no order and one comes twice, so they can't be taken for an outline as
    // they stand.
    const std::vector<Vec2> square{{-.5f, -.5f}, {.5f, .5f}, {-.5f, .5f}, {.5f, -.5f}, {.5f, .5f}};
    const std::vector<Vec2> diamond{{-.5f, 0}, {0, .5f}, {.5f, 0}, {0, -.5f}};
    // The square keeps half its side, .5, from the walls. The diamond's side runs where x + y is
    // .5 from its middle, so it touches the corner at 2, 2 when the middle is at 1.75, 1.75: 1.75
    // + 1.75 + .5 = 4.
    const struct {
        const char* what;
        const std::vector<Vec2>& shape;
        Vec2 wanted, place;
    } cases[] = {
        {"free", square, {1, 1}, {1, 1}},
        {"along a wall", square, {-3, 1.2f}, {.5f, 1.2f}},
        {"in a corner", square, {9, -9}, {3.5f, .5f}},
        {"beside the recess", square, {2.2f, 3}, {1.5f, 3}},
        {"below the recess", square, {3, 2.2f}, {3, 1.5f}},
        {"a side against the jutting corner", diamond, {1.9f, 1.9f}, {1.75f, 1.75f}},
    };
    for (const auto& each : cases)
        EXPECT_LT(glm::distance(FitInside(room, each.shape).Nearest(each.wanted).value(), each.place), 1e-4f)
            << each.what;
    // A shape 5 wide has no place in a room 4 wide, so the answer is empty.
    EXPECT_FALSE(FitInside(room, {{-2.5f, 0}, {2.5f, 0}, {0, 1}}).Nearest({1, 1}));
}

TEST(CabinetRowTest, CabinetsMakeWayOnceAndNeverRunIntoEachOther) {
    // A cabinet .6 wide and .9 high, given by its middle.
    const auto at = [](float x, float y = 0) { return Rect{x - .3f, y, .6f, .9f}; };
    // The two cabinets fill .3 to .9 and .9 to 1.5. At .32 the first one still stands, at .4 it
    // jumps by the dragged one's width to the other side, and going back to .28 doesn't undo that,
    // so a small tremble can't make it jump to and fro.
    const struct {
        const char* what;
        std::vector<Rect> way;
        Vec2 shifts;
    } cases[] = {
        {"not yet", {at(0), at(.32f)}, {0, 0}},
        {"one passed", {at(0), at(.4f)}, {-.6f, 0}},
        {"a trembling finger", {at(0), at(.4f), at(.28f)}, {-.6f, 0}},
        {"both in one step", {at(0), at(1.2f)}, {-.6f, -.6f}},
        {"and back", {at(0), at(1.2f), at(.6f)}, {-.6f, 0}},
        {"beyond the row", {at(0), at(1.2f), at(1.9f)}, {0, 0}},
        {"into it from the other end", {at(0), at(1.9f), at(1.4f)}, {0, .6f}},
        {"above it", {at(0, 1.4f), at(.6f, 1.4f)}, {0, 0}},
        {"from above into the first", {at(.6f, 1.4f), at(.6f)}, {0, 0}},
        {"and past the second, which needs the first one's place", {at(.6f), at(1.1f)}, {-.6f, -.6f}},
    };
    for (const auto& each : cases) {
        // Each case needs a new row, since Follow depends on the steps before. ShiftOf counts in
        // the order of Add.
        CabinetRow row(-3, 3);
        row.Add(at(.6f), CabinetRow::GivesWay), row.Add(at(1.2f), CabinetRow::GivesWay);
        for (const Rect step : each.way) row.Follow(step);
        EXPECT_LT(glm::distance(Vec2(row.ShiftOf(0), row.ShiftOf(1)), each.shifts), 1e-4f) << each.what;
    }
    // The cabinet begins at .3 and the wall at .1, so only .2 of the .6 is left to give.
    CabinetRow row(.1f, 3);
    row.Add(at(.6f), CabinetRow::GivesWay);
    row.Follow(at(0)), row.Follow(at(.5f));
    EXPECT_FLOAT_EQ(row.ShiftOf(0), -.2f) << "it stops at the end of the wall";

    CabinetRow below(0, 3.5f);
    below.Add(at(3), CabinetRow::GivesWay), below.Add(at(3, 1.4f), CabinetRow::Stays);
    // The dragged one is 2.1 high and the wall cabinet hangs at 1.4 and stays, so at 3.1 there is
    // no place to make way for.
    for (const float x : {1.2f, 3.1f}) below.Follow({x - .3f, 0, .6f, 2.1f});
    EXPECT_EQ(below.ShiftOf(0), 0) << "a high one has no room below a wall cabinet";
}

TEST(CabinetRowTest, CabinetsOfAllWidthsMakeWayWithoutRunningIntoEachOther) {
    // The fixed seed gives the same rows on each run, so a failure can be repeated.
    std::mt19937 chance{7};
    const auto below = [&](int count) { return int(chance() % unsigned(count)); };
    // One of the widths .3, .45, .6, .75 and .9.
    const auto any = [&] { return .3f + .15f * float(below(5)); };
    constexpr float kEnd = 4.2f;
    int madeWay = 0, madeRoom = 0;
    for (int i = 0; i < 3000; i++) {
        CabinetRow row(0, kEnd);
        std::vector<Rect> homes;
        std::string plan;
        // The width is drawn in the condition, so the row ends with the first cabinet that would
        // pass the end of the wall. Gaps of 0, .1 or .2 lie between them.
        for (float x = any() * float(below(3)), width; x + (width = any()) <= kEnd;
             x += width + .1f * float(below(3))) {
            const bool stays = below(8) == 0;
            homes.push_back({x, 0, width, below(5) ? .9f : 2.1f});
            row.Add(homes.back(), stays ? CabinetRow::Stays : CabinetRow::GivesWay);
            plan += Concat(stays ? " fixed " : " ", x, "-", x + width);
        }
        const auto places = [&](size_t k) { return Rect{homes[k].x + row.ShiftOf(k), 0, homes[k].width, .9f}; };
        // Looks at the row's own cabinets, not at the dragged one. About two centimetres of
        // overlap are let pass, at the ends as well. An ASSERT leaves only this lambda, so the
        // callers wrap it in ASSERT_NO_FATAL_FAILURE to stop the test.
        const auto check = [&](const std::string& what) {
            for (size_t k = 0; k < homes.size(); k++) {
                ASSERT_GT(places(k).x, -.021f) << what << plan;
                ASSERT_LT(places(k).Right(), kEnd + .021f) << what << plan;
                for (size_t m = 0; m < k; m++)
                    ASSERT_GT(std::max(places(k).x - places(m).Right(), places(m).x - places(k).Right()), -.021f)
                        << what << plan;
            }
        };
        const float width = any();
        for (int step = 0; step < 12; step++) {
            const float x = .05f * float(below(int((kEnd - width) / .05f)));
            plan += Concat(" to ", x);
            row.Follow({x, 0, width, .9f});
            for (size_t k = 0; k < homes.size(); k++) madeWay += row.ShiftOf(k) != 0;
            ASSERT_NO_FATAL_FAILURE(check(Concat(width, " dragged: ")));
        }
        row.Leave();
        // May begin as far as 3.95 and so reach beyond the end at 4.2; MakeRoomFor has to bring it
        // back.
        const Rect added{.05f * float(below(80)), 0, width, .9f};
        const auto way = row.MakeRoomFor(added);
        ASSERT_NO_FATAL_FAILURE(check(Concat(width, " added at ", added.x, ": ")));
        if (!way) continue;
        madeRoom++;
        // Where room was made, nothing is left to move, so WayOut must be about 0. The 9 makes a
        // missing answer fail.
        EXPECT_NEAR(row.WayOut({added.x + *way, 0, width, .9f}).value_or(9), 0, .021f) << plan;
    }
    // Without these the checks above could pass on rows in which hardly anything ever moved.
    EXPECT_GT(madeWay, 1000);
    EXPECT_GT(madeRoom, 1000);
}

TEST(CabinetRowTest, WhatIsLetGoFindsTheNearestFreePlaceOrNone) {
    // Between .8 and 1.4 a gap of .6 is free. A width of .5 starting at .2 goes .6 to the right;
    // .8 doesn't fit, unless the last one is flat and may be covered.
    const struct {
        const char* what;
        float width;
        CabinetRow::Kind last;
        std::optional<float> way;
    } cases[] = {
        {"beside them", .5f, CabinetRow::Stays, .6f},
        {"nowhere", .8f, CabinetRow::Stays, {}},
        {"before a picture", .8f, CabinetRow::IsFlat, .6f},
    };
    for (const auto& each : cases) {
        CabinetRow row(0, 2);
        row.Add({0, 0, .8f, .9f}, CabinetRow::GivesWay), row.Add({1.4f, 0, .6f, .9f}, each.last);
        const auto way = row.WayOut({.2f, 0, each.width, .9f});
        ASSERT_EQ(way.has_value(), each.way.has_value()) << each.what;
        if (way) EXPECT_NEAR(*way, *each.way, .001f) << each.what;
    }
    CabinetRow gap(0, 4);
    gap.Add({0, 0, .6f, .9f}, CabinetRow::GivesWay), gap.Add({1.2f, 0, .6f, .9f}, CabinetRow::GivesWay);
    // The gap from .6 to 1.2 is .6 wide and still takes .61; from .65 the way back is about .05.
    EXPECT_NEAR(gap.WayOut({.65f, 0, .61f, .9f}).value_or(9), -.05f, .02f) << "a gap that is a centimetre short";
    EXPECT_NEAR(gap.WayOut({1.785f, 0, .61f, .9f}).value_or(9), .015f, .001f) << "a little in the last one";

    CabinetRow row(0, 2);
    row.Add({1, .3f, .1f, .1f}, CabinetRow::IsFlat);
    EXPECT_EQ(row.WayOut({.8f, 0, .6f, 2}), 0) << "a fridge stands before its socket";
}

}  // namespace
}  // namespace document
