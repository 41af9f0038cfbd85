/*
 * Checks the filter BR3, which makes a bright background transparent and can also take away a
 * border of given width next to it. Drawn turns rows of text into a picture and Kept turns the
 * filter's alpha back into such rows.
 */
#include "document/core/CustomFilters.h"

#include <gtest/gtest.h>

namespace document {
namespace {

using Rows = std::vector<std::string>;

// "#" is dark, "." white.
ImageMatrix Drawn(const Rows& rows) {
    ImageMatrix picture{int(rows[0].size()), int(rows.size()), 3, {}};
    for (const std::string& row : rows)
        for (const char each : row) picture.data.insert(picture.data.end(), 3, each == '#' ? 40 : 255);
    return picture;
}

// Reads the fourth channel, so it needs a picture that has come out of the filter; Drawn makes
// only three.
Rows Kept(ImageMatrix picture) {
    Rows rows(size_t(picture.height));
    for (int y = 0; y < picture.height; y++)
        for (int x = 0; x < picture.width; x++) rows[size_t(y)] += picture.At(x, y)[3] ? '#' : '.';
    return rows;
}

TEST(CustomFilters, APixelStaysAsItIsUpToTheThreshold) {
    const struct {
        std::vector<uint8_t> pixel;
        int threshold;
        bool isKept;
    } cases[] = {{{255, 255, 255}, 250, false}, {{240, 240, 240}, 240, true}, {{241, 241, 241}, 240, false},
                 {{250, 250, 250}, 249, true},  {{255, 255, 0}, 200, true},   {{0, 255, 255}, 200, false},
                 {{0, 0, 255}, 200, true},      {{0, 0, 0}, 200, true}};  // the last two have no red, and are no holes
    for (const auto& [pixel, threshold, isKept] : cases) {
        // A removed pixel loses its color too: all four bytes are zero.
        const std::vector<uint8_t> kept{pixel[0], pixel[1], pixel[2], 255}, gone(4);
        EXPECT_EQ(CustomFilters::BR3({1, 1, 3, pixel}, threshold, 0).data, isKept ? kept : gone)
            << int(pixel[0]) << " " << int(pixel[1]) << " " << int(pixel[2]);
    }
}

TEST(CustomFilters, TheBorderGoesOnlyTowardsTheBackground) {
    const Rows rows{"####..##.",  //
                    "####..##.",  //
                    "####..##.",  //
                    "###...##."};
    EXPECT_EQ(Kept(CustomFilters::BR3(Drawn(rows), 200, 0)), rows);
    // With a border of 1 the left block loses its right column, while the two columns of the other
    // block both touch background and go. The edge of the picture is no background, so the first
    // column stays. Touching only at a corner is not enough: the third pixel of the third row
    // stays.
    EXPECT_EQ(Kept(CustomFilters::BR3(Drawn(rows), 200, 1)),
              (Rows{"###......", "###......", "###......", "##......."}));
    EXPECT_EQ(Kept(CustomFilters::BR3(Drawn(rows), 200, 2)),
              (Rows{"##.......", "##.......", "##.......", "#........"}));
    EXPECT_TRUE(CustomFilters::BR3({}, 200, 5).data.empty());
}

}  // namespace
}  // namespace document
