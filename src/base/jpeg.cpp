#include "base/jpeg.h"

#include <fmt/format.h>

#include <chrono>
#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <memory>

// After <cstdio>, which it needs.
#include <jpeglib.h>

#include "base/errors.h"

namespace qor {
namespace {

constexpr int MOST_SCANS = 50;                          // usual are 1 and 10
constexpr std::chrono::milliseconds LONGEST_WORK{500};  // the largest picture takes a tenth of it

// How long this thread has worked: a busy machine refuses no picture.
std::chrono::nanoseconds worked() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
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

// The library asks it again and again how far it is. A single scan may take its time, on a slow machine too:
// it is as much work as the picture is large.
struct Patience {
    jpeg_progress_mgr manager{};
    const std::chrono::nanoseconds end = worked() + LONGEST_WORK;

    jpeg_progress_mgr* use() {
        manager.progress_monitor = [](j_common_ptr info) {
            const auto* const self = reinterpret_cast<Patience*>(info->progress);
            const int scans = reinterpret_cast<j_decompress_ptr>(info)->input_scan_number;
            if (scans <= 1 || (scans <= MOST_SCANS && worked() < self->end)) return;
            auto* const errors = reinterpret_cast<JpegErrors*>(info->err);
            std::snprintf(errors->text, sizeof errors->text, "it would take too long to show");
            std::longjmp(errors->back, 1);
        };
        return &manager;
    }
};

}  // namespace

std::vector<uint8_t> writeJpeg(const Pixels& pixels, int quality) {
    std::vector<uint8_t> row(static_cast<size_t>(pixels.width) * 3);
    unsigned char* written = nullptr;
    unsigned long size = 0;
    jpeg_compress_struct jpeg = {};
    JpegErrors errors;
    jpeg.err = errors.use();
    const bool fine = finished(errors, [&] {
        jpeg_create_compress(&jpeg);
        jpeg_mem_dest(&jpeg, &written, &size);
        jpeg.image_width = static_cast<JDIMENSION>(pixels.width);
        jpeg.image_height = static_cast<JDIMENSION>(pixels.height);
        jpeg.input_components = 3;
        jpeg.in_color_space = JCS_RGB;
        jpeg_set_defaults(&jpeg);
        jpeg_set_quality(&jpeg, quality, true);
        jpeg_start_compress(&jpeg, true);
        for (const uint32_t* color = pixels.colors.data(); jpeg.next_scanline < jpeg.image_height;) {
            for (uint8_t* to = row.data(); to != row.data() + row.size(); ++color)
                for (const int shift : {16, 8, 0}) *to++ = static_cast<uint8_t>(*color >> shift);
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

Pixels readJpeg(std::span<const uint8_t> file, int shrunk) {
    JpegErrors errors;
    Patience patience;
    const auto end = [](jpeg_decompress_struct* jpeg) { jpeg_destroy_decompress(jpeg); };
    jpeg_decompress_struct jpeg = {};
    const std::unique_ptr<jpeg_decompress_struct, decltype(end)> ending(&jpeg, end);
    jpeg.err = errors.use();
    const auto check = [&](bool fine) {
        if (!fine) throw DataError(fmt::format("no JPEG picture: {}", errors.text));
    };
    check(finished(errors, [&] {
        jpeg_create_decompress(&jpeg);
        jpeg.progress = patience.use();
        jpeg_mem_src(&jpeg, file.data(), static_cast<unsigned long>(file.size()));
        jpeg_read_header(&jpeg, true);
        jpeg.out_color_space = JCS_RGB;
        jpeg.scale_denom = static_cast<unsigned>(shrunk);
        jpeg_calc_output_dimensions(&jpeg);
    }));
    if (jpeg.image_width > LONGEST_EDGE || jpeg.image_height > LONGEST_EDGE)
        throw DataError(
            fmt::format("a picture of {} x {} pixels is refused", jpeg.image_width, jpeg.image_height));

    Pixels pixels{static_cast<int>(jpeg.output_width), static_cast<int>(jpeg.output_height), {}};
    pixels.colors.resize(static_cast<size_t>(pixels.width) * pixels.height);
    std::vector<uint8_t> row(static_cast<size_t>(pixels.width) * 3);
    check(finished(errors, [&] {
        jpeg_start_decompress(&jpeg);
        for (uint32_t* color = pixels.colors.data(); jpeg.output_scanline < jpeg.output_height;) {
            JSAMPROW rows[] = {row.data()};
            jpeg_read_scanlines(&jpeg, rows, 1);
            for (const uint8_t* from = row.data(); from != row.data() + row.size(); from += 3)
                *color++ = 0xFF000000u | from[0] << 16 | from[1] << 8 | from[2];
        }
        jpeg_finish_decompress(&jpeg);
    }));
    return pixels;
}

}  // namespace qor
