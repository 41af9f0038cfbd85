/*
 * Checks that a per-run string and number come back empty and zero after EndRun, even when another
 * value's destructor writes to one during the ending.
 */
#include "engine/base/PerRun.h"

#include <gtest/gtest.h>

#include <string>

using namespace engine;

TEST(PerRun, EachRunMakesItsValuesAnew) {
    static PerRun<std::string> text;
    static PerRun<int> count;
    struct Late {
        ~Late() { text = "asked for when it had gone"; }
    };
    static PerRun<Late> late;
    *late, *text = "a", count = 7;
    EXPECT_TRUE(*text == "a" && count == 7);
    EndRun();
    EXPECT_TRUE(text->empty() && count == 0);
}
