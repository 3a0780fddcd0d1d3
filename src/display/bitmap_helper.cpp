/*
 * Converts bitmaps to raw or JPEG bytes and back, makes scaled copies, and holds the picture of a
 * BitmapImage. The raw writer and reader must agree on one layout: 32-bit values with the highest
 * byte first, starting with the width and followed by the rows from top to bottom. The height
 * isn't stored, so the reader derives it from the number of bytes.
 */
#include "display/bitmap_helper.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/errors.h"
#include "base/jpeg.h"

namespace qor {

std::vector<uint8_t> BitmapDataHelper::_toByteArray(const BitmapData& bitmap) {
    std::vector<uint8_t> bytes;
    bytes.reserve(4 + static_cast<size_t>(bitmap.width()) * bitmap.height() * 4);
    const auto write = [&](uint32_t value) {
        for (int shift = 24; shift >= 0; shift -= 8) bytes.push_back(static_cast<uint8_t>(value >> shift));
    };
    write(static_cast<uint32_t>(bitmap.width()));
    for (int y = 0; y < bitmap.height(); ++y)
        for (int x = 0; x < bitmap.width(); ++x) write(bitmap.pixel(x, y));
    return bytes;
}

std::shared_ptr<BitmapData> BitmapDataHelper::_fromByteArray(std::span<const uint8_t> bytes) {
    const auto read = [&](size_t at) {
        return static_cast<uint32_t>(bytes[at]) << 24 | bytes[at + 1] << 16 | bytes[at + 2] << 8 |
               bytes[at + 3];
    };
    // Fewer than 4 bytes count as width 0, which also avoids the division by zero below. With
    // width 3, 28 bytes give (28 - 4) / 4 / 3 = 2 rows, and bytes after the last full row are
    // ignored.
    const size_t width = bytes.size() < 4 ? 0 : read(0);
    const size_t height = width == 0 ? 0 : (bytes.size() - 4) / 4 / width;
    // The limits must be checked before the sizes are narrowed to int and the bitmap is allocated.
    if (width == 0 || height == 0 || width > MAX_PICTURE_EDGE || height > MAX_PICTURE_EDGE)
        throw DataError(fmt::format("invalid picture size: {} x {} pixels", width, height));
    auto bitmap = std::make_shared<BitmapData>(static_cast<int>(width), static_cast<int>(height));
    size_t at = 0;
    // `at` is increased before each read, so the first pixel comes from offset 4, right after the
    // width.
    for (int y = 0; y < bitmap->height(); ++y)
        for (int x = 0; x < bitmap->width(); ++x) bitmap->setPixel(x, y, read(at += 4));
    return bitmap;
}

std::vector<uint8_t> BitmapDataHelper::_toByteArrayJPG(const BitmapData& bitmap, int quality) {
    Pixels pixels{bitmap.width(), bitmap.height(), {}};
    pixels.colors.reserve(static_cast<size_t>(bitmap.width()) * bitmap.height());
    for (int y = 0; y < bitmap.height(); ++y)
        for (int x = 0; x < bitmap.width(); ++x) pixels.colors.push_back(bitmap.pixel(x, y));
    return writeJpeg(pixels, quality);
}

std::shared_ptr<BitmapData> BitmapDataHelper::_fromByteArrayJPG(std::span<const uint8_t> bytes,
                                                                int reduction) {
    const Pixels pixels = readJpeg(bytes, reduction);
    auto bitmap = std::make_shared<BitmapData>(pixels.width, pixels.height);
    // JPEG pictures are opaque, so their colours needn't be premultiplied.
    std::ranges::copy(pixels.colors, bitmap->row(0));
    bitmap->markChanged();
    return bitmap;
}

std::shared_ptr<BitmapData> BitmapDataHelper::_scale(const BitmapData& bitmap, int width, int height) {
    auto scaled = std::make_shared<BitmapData>(width, height);
    // Each axis has its own factor, so the proportions can change: 200 x 100 to 50 x 50 gives 0.25
    // and 0.5.
    scaled->draw(bitmap, Matrix::scaling(double(width) / bitmap.width(), double(height) / bitmap.height()),
                 Blend::normal, true);
    return scaled;
}

void BitmapImage::assign(std::shared_ptr<const BitmapData> bitmap) {
    // The constructor and _setBitmapData() both pass through here. Throwing before the assignment
    // keeps the previous picture.
    if (!bitmap) throw ArgumentError("BitmapData cannot be null.");
    m_bitmapData = std::move(bitmap);
}

void BitmapImage::_setBitmapData(std::shared_ptr<const BitmapData> bitmap) {
    assign(std::move(bitmap));
    // Emitted after the assignment, so that listeners get the new picture from _getBitmapData().
    _onBitmapDataChanged();
}

}  // namespace qor
