// The photos of designs that are kept with the sources.

#include <gtest/gtest.h>

#include "content/PhotoOrders.h"
#include "engine/resources/Resources.h"

using namespace content;

// A missing list of marks is read as empty text, so the orders are reported one by one instead of
// the test stopping early.
TEST(Photos, ShowTheirDesignsAsTheyAreNow) {
    pugi::xml_document designs;
    ASSERT_TRUE(designs.load_file((Path(CONTENT_FOLDER) / "designs.xml").c_str()));
    const Path folder = Resources::HandWrittenFolder();
    const auto taken = ReadMarks(ReadFile(folder / "Designs/Taken").value_or(""));
    const auto orders = PhotoOrdersOf(designs.first_child());
    // Without this lower bound the loop below would pass on an empty list of orders.
    EXPECT_GE(orders.size(), designs.first_child().select_nodes("Project").size());
    for (const PhotoOrder& order : orders) {
        EXPECT_TRUE(taken.contains(order.file) && taken.at(order.file) == order.mark)
            << order.file << " is older than its design: cmake --build build/release --target photos";
        // A missing photo counts as 0 bytes and fails the lower bound.
        const size_t size = ReadFile(folder / order.file).value_or("").size();
        EXPECT_TRUE(size > 0 && size <= 150'000) << order.file << ": " << size;
    }
}
