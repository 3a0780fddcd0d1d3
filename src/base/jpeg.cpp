#include "base/jpeg.h"

#include <fmt/format.h>

#include <chrono>
#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <memory>

// jpeglib.h needs <cstdio>, but doesn't include it.
#include <jpeglib.h>

#include "base/errors.h"

namespace qor {
namespace {

constexpr int MAX_SCANS = 50;  // JPEG files usually have 1 scan, or 10 if they are progressive
// Limit for the CPU time of decoding. Valid pictures need at most a tenth of it.
constexpr std::chrono::milliseconds MAX_DECODE_TIME{500};

// Unlike real time, CPU time doesn't depend on how busy the machine is.
std::chrono::nanoseconds threadCpuTime() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

// By default, libjpeg ends the program after an error. This handler jumps back to runJpeg() instead.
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

// Returns false if libjpeg reports an error. Errors leave `work` by longjmp, so `work` must not create
// objects that have a destructor.
template <class Work>
bool runJpeg(JpegErrors& errors, const Work& work) {
    if (setjmp(errors.back)) return false;
    work();
    return true;
}

// Stops decoding if a file has too many scans or takes too long. The first scan has no time limit, because
// its work is limited by the size of the picture.
struct DecodeLimit {
    jpeg_progress_mgr manager{};
    const std::chrono::nanoseconds end = threadCpuTime() + MAX_DECODE_TIME;

    jpeg_progress_mgr* use() {
        manager.progress_monitor = [](j_common_ptr info) {
            const auto* const self = reinterpret_cast<DecodeLimit*>(info->progress);
            const int scans = reinterpret_cast<j_decompress_ptr>(info)->input_scan_number;
            if (scans <= 1 || (scans <= MAX_SCANS && threadCpuTime() < self->end)) return;
            auto* const errors = reinterpret_cast<JpegErrors*>(info->err);
            std::snprintf(errors->text, sizeof errors->text, "decoding takes too long");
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
    const bool succeeded = runJpeg(errors, [&] {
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
    const std::vector<uint8_t> bytes(written, written + (succeeded ? size : 0));
    std::free(written);
    if (!succeeded) throw Error(fmt::format("can't write the picture as JPEG: {}", errors.text));
    return bytes;
}

Pixels readJpeg(std::span<const uint8_t> file, int divisor) {
    JpegErrors errors;
    DecodeLimit limit;
    const auto destroy = [](jpeg_decompress_struct* jpeg) { jpeg_destroy_decompress(jpeg); };
    jpeg_decompress_struct jpeg = {};
    const std::unique_ptr<jpeg_decompress_struct, decltype(destroy)> destroyer(&jpeg, destroy);
    jpeg.err = errors.use();
    const auto check = [&](bool succeeded) {
        if (!succeeded) throw DataError(fmt::format("can't read the JPEG picture: {}", errors.text));
    };
    check(runJpeg(errors, [&] {
        jpeg_create_decompress(&jpeg);
        jpeg.progress = limit.use();
        jpeg_mem_src(&jpeg, file.data(), static_cast<unsigned long>(file.size()));
        jpeg_read_header(&jpeg, true);
        jpeg.out_color_space = JCS_RGB;
        jpeg.scale_denom = static_cast<unsigned>(divisor);
        jpeg_calc_output_dimensions(&jpeg);
    }));
    if (jpeg.image_width > MAX_PICTURE_EDGE || jpeg.image_height > MAX_PICTURE_EDGE)
        throw DataError(
            fmt::format("the picture is too large: {} x {} pixels", jpeg.image_width, jpeg.image_height));

    Pixels pixels{static_cast<int>(jpeg.output_width), static_cast<int>(jpeg.output_height), {}};
    pixels.colors.resize(static_cast<size_t>(pixels.width) * pixels.height);
    std::vector<uint8_t> row(static_cast<size_t>(pixels.width) * 3);
    check(runJpeg(errors, [&] {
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
