/*
 * Checks the row of openings in a wall on plain numbers, without a scene. A helper turns a list of
 * lengths, stretch and opening in turn, into the positions and locks that OpeningRow takes; the
 * tests then widen, move or refit the row and read its lengths back. As long as the ends stay put,
 * the lengths before and after a move have the same sum.
 */
#include "app/editor/walls/OpeningRow.h"

#include <gtest/gtest.h>

#include <numeric>

namespace app {
namespace {

// Of stretches and openings in turn; a lock is written as a negative length.
OpeningRow Row(std::vector<float> lengths) {
    std::vector<OpeningRow::Item> openings;
    std::vector<bool> locked;
    float x = 0;
    for (size_t i = 0; i < lengths.size(); i++) {
        const float length = std::abs(lengths[i]);
        // Even places are stretches and odd ones openings. {1, -.8f, .5f} becomes a locked opening
        // with its middle at 1.4, in a row from 0 to 2.3.
        if (i % 2) openings.push_back({x + length / 2, length, lengths[i] < 0});
        else locked.push_back(lengths[i] < 0);
        x += length;
    }
    return {0, x, openings, locked};
}

void ExpectLengths(const OpeningRow& row, const std::vector<float>& expected) {
    const auto lengths = row.Lengths();
    ASSERT_EQ(lengths.size(), expected.size());
    for (size_t i = 0; i < lengths.size(); i++) EXPECT_NEAR(lengths[i], expected[i], 1e-5f) << i;
}

TEST(OpeningRow, WidensWhereThereIsRoom) {
    // Both edges share the change equally until one side runs out: widening by 1.2 wants .6 on
    // each side, but only .5 is free on the right, so the left edge takes .7. A locked stretch
    // holds its edge.
    const struct {
        std::vector<float> lengths;
        float by;
        std::optional<OpeningRow::Edges> expected;
    } cases[] = {
        {{1, .8f, .5f}, .4f, {{-.2f, .2f}}},  {{1, .8f, .5f}, 1.2f, {{-.7f, .5f}}}, {{1, .8f, .5f}, 1.6f, {}},
        {{-1, .8f, .5f}, -.2f, {{0, -.2f}}},  {{1, .8f, -.5f}, -.2f, {{.2f, 0}}},   {{-1, .8f, -.5f}, -.2f, {}},
        {{.5f, .8f, 1}, 1.2f, {{-.5f, .7f}}},
    };
    for (const auto& each : cases) {
        const auto edges = Row(each.lengths).Widened(0, each.by);
        ASSERT_EQ(bool(edges), bool(each.expected)) << each.by;
        if (!edges) continue;
        EXPECT_NEAR(edges->left, each.expected->left, 1e-5f);
        EXPECT_NEAR(edges->right, each.expected->right, 1e-5f);
    }
}

TEST(OpeningRow, PushesOthersAndKeepsWhatIsLocked) {
    // Edges are offsets of the left and the right edge: equal ones shift the opening, unequal ones
    // change its width. Going right by 2.5 in a row of 5 brings the right edge to 4.5 and leaves
    // .5 for the neighbour.
    const struct {
        const char* what;
        std::vector<float> lengths;
        int index;
        OpeningRow::Edges edges;
        bool isPossible;
        std::vector<float> expected;
    } cases[] = {
        {"into free room", {1, 1, 1, 1, 1}, 0, {.5f, .5f}, true, {1.5f, 1, .5f, 1, 1}},
        {"against the next one", {1, 1, 1, 1, 1}, 0, {1.5f, 1.5f}, true, {2.5f, 1, 0, 1, .5f}},
        {"and making that narrower", {1, 1, 1, 1, 1}, 0, {2.5f, 2.5f}, true, {3.5f, 1, 0, .5f, 0}},
        {"and the one beyond that stays within",
         {0, 1, .5f, 1, .5f, 1, 0},
         0,
         {0, 1.5f},
         true,
         {0, 2.5f, 0, .5f, 0, 1, 0}},
        {"also to the left", {0, 1, .5f, 1, .5f, 1, 0}, 2, {-1.5f, 0}, true, {0, 1, 0, .5f, 0, 2.5f, 0}},
        {"which follows a narrower one", {-1, 1, -1, 1, -1, 1, -1}, 0, {0, -.5f}, true, {1, .5f, 1, 1.5f, 1, 1, 1}},
        {"too far", {1, 1, 1, 1, 1}, 0, {3, 3}, false, {}},
        {"with a locked stretch between them", {1, 1, -1, 1, 1}, 0, {.5f, .5f}, true, {1.5f, 1, 1, 1, .5f}},
        {"to the left", {1, 1, 1, 1, 1}, 1, {-1.5f, -1.5f}, true, {.5f, 1, 0, 1, 2.5f}},
        {"past a locked one", {1, -1, 0, 1, 1}, 1, {-1, -1}, true, {0, 1, 0, 1, 2}},
        {"not into locked ones", {-1, -1, -1, 1, 1}, 1, {-.1f, -.1f}, false, {}},
        {"one edge", {1, 1, 1}, 0, {0, .5f}, true, {1, 1.5f, .5f}},
        {"narrower than possible", {1, .15f, 1}, 0, {.1f, 0}, false, {}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        OpeningRow row = Row(each.lengths);
        EXPECT_EQ(row.CanMove(each.index, each.edges), each.isPossible);
        if (!each.isPossible) continue;
        row.Move(each.index, each.edges);
        ExpectLengths(row, each.expected);
    }
}

TEST(OpeningRow, LockedEndsFollowTheWall) {
    OpeningRow free = Row({1, 1, 1}), locked = Row({-1, 1, 1}), right = Row({1, 1, -1});
    // The row from 0 to 3 now reaches from .5 to 4. A free opening stays at 1 to 2 until an end
    // pushes it; a locked stretch takes it along.
    for (OpeningRow* row : {&free, &locked, &right}) row->SetEnds(.5f, 4);
    ExpectLengths(free, {.5f, 1, 2});
    ExpectLengths(locked, {1, 1, 1.5f});
    ExpectLengths(right, {1.5f, 1, 1});
    free.SetEnds(1.5f, 4);
    ExpectLengths(free, {0, 1, 1.5f});
}

TEST(OpeningRow, OverlappingOnesMoveFreely) {
    OpeningRow row = Row({1, 1, -.0f, 1, 1});
    // A negative length is a real overlap here, not a lock.
    row.SetLengths({1, 1, -.5f, 1, 1});
    EXPECT_TRUE(row.IsBroken());
    EXPECT_TRUE(row.CanMove(0, {-50, -50}));
    row.Move(0, {-.5f, -.5f});
    ExpectLengths(row, {.5f, 1, 0, 1, 1.5f});
    EXPECT_FALSE(row.IsBroken());
}

}  // namespace
}  // namespace app
