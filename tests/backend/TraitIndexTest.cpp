/*
 * Fills an index with 20,000 things and checks that searches combine wanted and unwanted traits,
 * keep to their limit and follow later changes.
 */
#include "service/TraitIndex.h"

#include <gtest/gtest.h>

using backend::TraitIndex;

TEST(TraitIndex, FindsCombinationsAcrossBlocksAndFollowsChanges) {
    using Ids = std::vector<std::string>;
    TraitIndex index;
    for (int thing = 0; thing < 20000; thing++) {
        TraitIndex::Traits traits{{"color", uint64_t(1) << thing % 64}};
        if (thing % 8191 == 0) traits.push_back({"rug"});
        index.Put(std::to_string(thing), traits);
    }
    constexpr uint64_t kFirst = 1, kLast = uint64_t(1) << 63;
    EXPECT_EQ(index.Find({{"rug"}}, {}, 3), (Ids{"0", "8191", "16382"}));
    // Three match but two are allowed: the answer is nothing at all, not a shortened list.
    EXPECT_EQ(index.Find({{"rug"}}, {}, 2), std::nullopt);
    // 8191 % 64 is 63, the last bit; 16382 % 64 is 62, which is neither.
    EXPECT_EQ(index.Find({{"rug"}, {"color", kFirst | kLast}}, {}, 9), (Ids{"0", "8191"}));
    EXPECT_EQ(index.Find({{"rug"}}, {{"color", kLast}, {"crib"}}, 9), (Ids{"0", "16382"}));
    EXPECT_EQ(index.Find({{"crib"}}, {}, 9), Ids());

    index.Put("0", {{"crib"}});
    index.Remove("16382");
    index.Remove("unknown");
    EXPECT_EQ(index.Find({{"rug"}}, {}, 9), Ids{"8191"});
    EXPECT_EQ(index.Find({}, {{"color", ~uint64_t(0)}}, 9), Ids{"0"});
}
