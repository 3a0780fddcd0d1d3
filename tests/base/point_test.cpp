/*
 * Checks how grid cells of 35 pixels and screen pixels are converted into each other, and how real
 * numbers become 32-bit integers.
 */
#include "base/point.h"

#include <gtest/gtest.h>

#include <limits>

using namespace qor;

TEST(Points, CellsAndPixelsAreConvertedIntoEachOther) {
    EXPECT_EQ(_gridToScreenCenter({2, 0}, 35), (IntPoint{88, 18}));  // half of 35 is rounded up to 18
    EXPECT_EQ(_screenTopLeftScreenGrid({2, 1}, 35), (IntPoint{70, 35}));
    // The quotients are rounded down: 69 / 35 gives column 1, but 70 / 35 gives row 2, because a
    // pixel on the border belongs to the next cell.
    EXPECT_EQ(_screenToGrid({69, 70}, 35), (GridPoint{1, 2}));
    EXPECT_EQ(_screenCenterScreen({69, 70}, 35), (IntPoint{53, 88}));
    EXPECT_EQ(_screenTopLeftScreen({69, 70}, 35), (IntPoint{35, 70}));
}

TEST(Numbers, ToInt32TruncatesAndWrapsAround) {
    // Values outside the range keep their lowest 32 bits: 4294967297 is 2^32 + 1 and becomes 1.
    const struct {
        double real;
        int whole;
    } cases[] = {{-1.9, -1},
                 {2147483647.5, 2147483647},
                 {2147483648.0, -2147483647 - 1},
                 {4294967297.0, 1},
                 {-4294967297.0, -1},
                 {std::numeric_limits<double>::quiet_NaN(), 0},
                 {std::numeric_limits<double>::infinity(), 0}};
    for (const auto& c : cases) EXPECT_EQ(toInt32(c.real), c.whole) << c.real;
    EXPECT_EQ(roundHalfUp(-2.5), -2);
    EXPECT_EQ(roundHalfUp(2.5), 3);
}
