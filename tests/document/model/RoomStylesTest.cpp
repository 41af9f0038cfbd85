/*
 * Checks that style names are read into known styles, each listed once, and survive being written
 * and read again.
 */
#include "document/model/RoomStyles.h"

#include <gtest/gtest.h>

using namespace document;

TEST(RoomStyles, OlderNamesCountForTheirStyleAndUnknownOnesAreSkipped) {
    const auto styles = SplitStyles("Modern,Asian,Gothic,modern,,Other");
    EXPECT_EQ(JoinStyles(styles), "Contemporary,Traditional,Other");
    EXPECT_EQ(SplitStyles(JoinStyles(styles)), styles);
    EXPECT_EQ(JoinStyles({}), "");
}
