/*
 * Checks that a set of text fingerprints keeps similar texts apart, also after many were erased.
 */
#include "engine/base/Fingerprints.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Fingerprints, TellsThousandsOfSimilarTextsApart) {
    const auto text = [](int number) { return "Models/sofas/" + std::to_string(number); };
    Fingerprints met;
    for (int i = 0; i < 5000; i++) ASSERT_TRUE(met.Insert(text(i)));
    // Goes beyond 5000 on purpose: erasing what was never inserted must change nothing.
    for (int i = 0; i < 6000; i += 2) met.Erase(text(i));
    for (int i = 0; i < 6000; i++) ASSERT_EQ(met.Contains(text(i)), i < 5000 && i % 2 == 1) << i;
    EXPECT_FALSE(met.Insert(text(1)));
}
