/*
 * Checks that damaged, oversized and very slow pictures are refused quickly, while a wide one with
 * few layers is still read.
 */
#include "base/jpeg.h"

#include <gtest/gtest.h>

#include <ctime>

#include "base/errors.h"
#include "base/progressive_jpeg.h"

namespace qor {
namespace {

TEST(JpegTest, InvalidHugeAndSlowPicturesAreRefused) {
    std::vector<uint8_t> huge = writeJpeg({1, 1, {0}});
    // Bytes 5 and 7 from the marker are the high bytes of height and width, so 1 becomes 0xFF01 =
    // 65281.
    for (size_t i = 0; i + 8 < huge.size(); ++i)  // set a large size in the header
        if (huge[i] == 0xFF && huge[i + 1] == 0xC0) huge[i + 5] = huge[i + 7] = 0xFF;
    const std::clock_t before = std::clock();
    for (const auto& file : {{}, {1, 2, 3}, huge, progressiveJpeg(2048, 50000)})
        EXPECT_THROW(readJpeg(file), DataError);
    EXPECT_LT(std::clock() - before, 2 * CLOCKS_PER_SEC);
    EXPECT_EQ(readJpeg(progressiveJpeg(2048, 10)).width, 2048);
}

}  // namespace
}  // namespace qor
