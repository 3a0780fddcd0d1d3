/*
 * Checks BitmapData pixel by pixel: reading and writing colours, copying, blurring, drawing
 * display objects and other bitmaps through a matrix, and loading PNG files. Colours are written
 * as 0xAARRGGBB with straight alpha. The bitmaps are only a few pixels large, so each expected
 * value can be worked out by hand, and pixels just inside and just outside an edge are compared to
 * catch shifts by one.
 */
#include "display/bitmap_data.h"

#include <gtest/gtest.h>

#include "base/errors.h"
#include "display/bitmap.h"
#include "display/container.h"

using namespace qor;

TEST(BitmapData, ReturnsColoursWithoutPremultipliedAlpha) {
    BitmapData bitmap(2, 1);
    bitmap.setPixel(0, 0, 0x80FF0000);
    bitmap.setPixel(1, 0, 0xFF0000FF);
    bitmap.setPixel(2, 0, 0xFFFFFFFF);  // outside the bitmap, so it has no effect
    EXPECT_EQ(bitmap.pixel(0, 0), 0x80FF0000);
    EXPECT_EQ(bitmap.pixel(1, 0), 0xFF0000FF);
    EXPECT_EQ(bitmap.pixel(2, 0), 0u);
    EXPECT_THROW(BitmapData(0, 5), ArgumentError);
}

TEST(BitmapData, CopiesAreClippedAndWorkWithinTheSameBitmap) {
    BitmapData from(4, 4, 0x80FFFFFF), to(4, 4, 0xFF000000);
    // The last two numbers of the area are its right and bottom edges. Source (-2, -2) maps to (1,
    // 1), so the first existing pixel (0, 0) lands on (3, 3), while (2, 2) would need (-1, -1) and
    // stays black.
    to.copy(from, {-2, -2, 2, 2}, {1, 1});
    EXPECT_EQ(to.pixel(2, 2), 0xFF000000);
    EXPECT_EQ(to.pixel(3, 3), 0x80FFFFFF);
    // Only source column 3 reaches the target, at x = 0. The last argument blends instead of
    // replacing: half transparent white over black gives 0x80 grey.
    to.copy(from, {0, 0, 9, 9}, {-3, 0}, true);
    EXPECT_EQ(to.pixel(0, 3), 0xFF808080);
    EXPECT_EQ(to.pixel(1, 0), 0xFF000000);

    BitmapData row(1, 4);
    for (int y = 0; y < 4; ++y) row.setPixel(0, y, 0xFF000000 + y);
    // Rows 0 to 2 move down by one within the same bitmap. Row 3 must receive the old row 2; a
    // plain copy from top to bottom would spread row 0 over all of them.
    row.copy(row, {0, 0, 1, 3}, {0, 1});
    EXPECT_EQ(row.pixel(0, 3), 0xFF000002);
    EXPECT_EQ(row.pixel(0, 1), 0xFF000000);
}

TEST(BitmapData, BlurKeepsTheTotalBrightness) {
    BitmapData bitmap(9, 1);
    bitmap.setPixel(4, 0, 0xFFFFFFFF);
    bitmap.blur(2, 0);
    // The full alpha of 255 is shared out as a quarter, a half and a quarter: 64, 128 and 64 after
    // rounding.
    EXPECT_EQ(bitmap.pixel(3, 0) >> 24, 64u);
    EXPECT_EQ(bitmap.pixel(4, 0) >> 24, 128u);
    EXPECT_EQ(bitmap.pixel(5, 0) >> 24, 64u);
    EXPECT_EQ(bitmap.pixel(2, 0), 0u);
}

TEST(BitmapData, DrawsAnObjectsContentButIgnoresItsOwnPositionAndAlpha) {
    Container holder;
    FilledRectangle box(2, 2, 0xFF112233);
    holder.add(box);
    holder.x = 50;
    holder.alpha = 0.2;
    box.x = 1;
    BitmapData bitmap(8, 4);
    // The box spans x = 1 to 3 in its holder, so doubling puts it at 2 to 6. With the holder's own
    // x of 50 it would lie outside the bitmap.
    bitmap.draw(holder, Matrix::scaling(2, 1));
    EXPECT_EQ(bitmap.pixel(1, 0), 0u);
    EXPECT_EQ(bitmap.pixel(2, 0), 0xFF112233);
    EXPECT_EQ(bitmap.pixel(5, 1), 0xFF112233);
    EXPECT_EQ(bitmap.pixel(6, 0), 0u);
}

TEST(BitmapData, RotatesAndScalesPictures) {
    BitmapData picture(4, 2, 0xFFFFFFFF), to(12, 12);
    // Maps (x, y) to (6 - y, x + 2), so the 4 x 2 picture fills x = 4 to 6 and y = 2 to 6.
    to.draw(picture, Matrix{0, 1, -1, 0, 6, 2});  // a quarter turn
    EXPECT_EQ(to.pixel(3, 2), 0u);
    EXPECT_EQ(to.pixel(4, 2), 0xFFFFFFFF);
    EXPECT_EQ(to.pixel(5, 5), 0xFFFFFFFF);
    EXPECT_EQ(to.pixel(5, 6), 0u);

    BitmapData two(2, 1, 0xFF000000), wide(8, 1);
    two.setPixel(1, 0, 0xFFFFFFFF);
    wide.draw(two, Matrix::scaling(4, 1), Blend::normal, true);
    EXPECT_EQ(wide.pixel(0, 0), 0xFF000000);
    // With smoothing, the centre of pixel 3 lies at 3.5 / 4 - 0.5 = 0.375 of the way from the
    // black to the white source pixel, and 0.375 * 255 is about 0x60.
    EXPECT_EQ(wide.pixel(3, 0), 0xFF606060);
    EXPECT_EQ(wide.pixel(7, 0), 0xFFFFFFFF);
}

TEST(BitmapData, ReadingAMissingFileThrowsAnErrorWithItsPath) {
    try {
        readPng("tests/display/none.png");
        // Reached only if nothing was thrown; without it the test would pass silently.
        FAIL();
    } catch (const DataError& error) {
        EXPECT_NE(std::string(error.what()).find("tests/display/none.png"), std::string::npos);
    }
}
