#include "display/bitmap_helper.h"

#include <fmt/format.h>

#include <csetjmp>
#include <cstdio>
#include <cstdlib>

// After <cstdio>, which it needs.
#include <jpeglib.h>

#include "base/errors.h"

namespace qor {
namespace {

void checkSize(size_t width, size_t height) {
    constexpr size_t MOST = BitmapDataHelper::LARGEST_EDGE;
    if (width == 0 || height == 0 || width > MOST || height > MOST)
        throw DataError(fmt::format("a picture of {} x {} pixels is refused", width, height));
}

// The library calls this instead of ending the program.
struct JpegErrors {
    jpeg_error_mgr manager;
    std::jmp_buf back;
    char text[JMSG_LENGTH_MAX];

    jpeg_error_mgr* use() {
        jpeg_std_error(&manager);
        manager.error_exit = [](j_common_ptr info) {
            auto* const self = reinterpret_cast<JpegErrors*>(info->err);
            info->err->format_message(info, self->text);
            std::longjmp(self->back, 1);
        };
        manager.output_message = [](j_common_ptr) {};
        return &manager;
    }
};

// False when the library gave up. It then jumps out of `work`, which may make nothing that has a destructor;
// what the caller holds stays whole.
template <class Work>
bool finished(JpegErrors& errors, const Work& work) {
    if (setjmp(errors.back)) return false;
    work();
    return true;
}

}  // namespace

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
    const size_t width = bytes.size() < 4 ? 0 : read(0);
    const size_t height = width == 0 ? 0 : (bytes.size() - 4) / 4 / width;
    checkSize(width, height);
    auto bitmap = std::make_shared<BitmapData>(static_cast<int>(width), static_cast<int>(height));
    size_t at = 0;
    for (uint32_t& pixel : bitmap->lock()) pixel = read(at += 4);
    bitmap->unlock();
    return bitmap;
}

std::vector<uint8_t> BitmapDataHelper::_toByteArrayJPG(const BitmapData& bitmap) {
    std::vector<uint8_t> row(static_cast<size_t>(bitmap.width()) * 3);
    unsigned char* written = nullptr;
    unsigned long size = 0;
    jpeg_compress_struct jpeg = {};
    JpegErrors errors;
    jpeg.err = errors.use();
    const bool fine = finished(errors, [&] {
        jpeg_create_compress(&jpeg);
        jpeg_mem_dest(&jpeg, &written, &size);
        jpeg.image_width = static_cast<JDIMENSION>(bitmap.width());
        jpeg.image_height = static_cast<JDIMENSION>(bitmap.height());
        jpeg.input_components = 3;
        jpeg.in_color_space = JCS_RGB;
        jpeg_set_defaults(&jpeg);
        jpeg_start_compress(&jpeg, true);
        while (jpeg.next_scanline < jpeg.image_height) {
            for (int x = 0; x < bitmap.width(); ++x) {
                const uint32_t color = bitmap.pixel(x, static_cast<int>(jpeg.next_scanline));
                for (int i = 0; i < 3; ++i) row[x * 3 + i] = static_cast<uint8_t>(color >> (16 - 8 * i));
            }
            JSAMPROW rows[] = {row.data()};
            jpeg_write_scanlines(&jpeg, rows, 1);
        }
        jpeg_finish_compress(&jpeg);
    });
    jpeg_destroy_compress(&jpeg);
    const std::vector<uint8_t> bytes(written, written + (fine ? size : 0));
    std::free(written);
    if (!fine) throw Error(fmt::format("a picture can't be written as JPEG: {}", errors.text));
    return bytes;
}

std::shared_ptr<BitmapData> BitmapDataHelper::_fromByteArrayJPG(std::span<const uint8_t> bytes) {
    JpegErrors errors;
    const auto end = [](jpeg_decompress_struct* jpeg) { jpeg_destroy_decompress(jpeg); };
    jpeg_decompress_struct jpeg = {};
    const std::unique_ptr<jpeg_decompress_struct, decltype(end)> ending(&jpeg, end);
    jpeg.err = errors.use();
    const auto check = [&](bool fine) {
        if (!fine) throw DataError(fmt::format("no JPEG picture: {}", errors.text));
    };
    check(finished(errors, [&] {
        jpeg_create_decompress(&jpeg);
        jpeg_mem_src(&jpeg, bytes.data(), static_cast<unsigned long>(bytes.size()));
        jpeg_read_header(&jpeg, true);
        jpeg.out_color_space = JCS_RGB;
    }));
    checkSize(jpeg.image_width, jpeg.image_height);
    auto bitmap =
        std::make_shared<BitmapData>(static_cast<int>(jpeg.image_width), static_cast<int>(jpeg.image_height));
    std::vector<uint8_t> row(static_cast<size_t>(jpeg.image_width) * 3);
    check(finished(errors, [&] {
        jpeg_start_decompress(&jpeg);
        while (jpeg.output_scanline < jpeg.output_height) {
            uint32_t* const to = bitmap->row(static_cast<int>(jpeg.output_scanline));
            JSAMPROW rows[] = {row.data()};
            jpeg_read_scanlines(&jpeg, rows, 1);
            for (int x = 0; x < bitmap->width(); ++x)
                to[x] = 0xFF000000u | row[x * 3] << 16 | row[x * 3 + 1] << 8 | row[x * 3 + 2];
        }
        jpeg_finish_decompress(&jpeg);
    }));
    bitmap->changed();
    return bitmap;
}

std::shared_ptr<BitmapData> BitmapDataHelper::_scale(const BitmapData& bitmap, int width, int height) {
    auto scaled = std::make_shared<BitmapData>(width, height);
    scaled->draw(bitmap, Matrix::scaled(double(width) / bitmap.width(), double(height) / bitmap.height()),
                 Blend::normal, true);
    return scaled;
}

void BitmapImage::hold(std::shared_ptr<const BitmapData> bitmap) {
    if (!bitmap) throw ArgumentError("BitmapData cannot be null.");
    m_bitmapData = std::move(bitmap);
}

void BitmapImage::_setBitmapData(std::shared_ptr<const BitmapData> bitmap) {
    hold(std::move(bitmap));
    _onBitmapDataChanged();
}

}  // namespace qor
