/*
 * Implements pixel access, copying, drawing, colour filters, blurring and PNG files for bitmaps.
 * Colours from callers pass through multiplied() on their way into memory and through straight()
 * on their way out, while copies, blurs and PNG files work on the stored premultiplied values
 * directly. Scaled, tinted or blended drawing is left to render(), which takes this bitmap as its
 * target.
 */
#include "display/bitmap_data.h"

#include <cairo.h>
#include <fmt/format.h>

#include <cstring>

#include "base/errors.h"
#include "display/painter.h"

namespace qor {
namespace {

// Adding 127 before the division rounds to the nearest integer: 255 * 128 / 255 gives 128, not 127
// or 129.
uint32_t scale(uint32_t value, uint32_t by) { return (value * by + 127) / 255; }

// 0x80FF0000 becomes 0x80800000. With alpha 0 the colour is lost entirely, so such pixels are
// always stored as 0.
uint32_t multiplied(uint32_t color) {
    const uint32_t a = color >> 24;
    if (a == 255) return color;
    if (a == 0) return 0;
    return a << 24 | scale(color >> 16 & 255, a) << 16 | scale(color >> 8 & 255, a) << 8 |
           scale(color & 255, a);
}

// Reverses multiplied(): 0x80800000 becomes 0x80FF0000, as (128 * 255 + 64) / 128 is 255. The
// limit of 255 matters for pixels with a channel above their alpha, which would otherwise spill
// into the neighbouring channel.
uint32_t straight(uint32_t color) {
    const uint32_t a = color >> 24;
    if (a == 255) return color;
    if (a == 0) return 0;
    const auto part = [&](int shift) {
        return std::min<uint32_t>(255, ((color >> shift & 255) * 255 + a / 2) / a) << shift;
    };
    return a << 24 | part(16) | part(8) | part(0);
}

// Clamps before the cast, because casting a negative float to an unsigned integer is undefined.
// Adding 0.5 makes the truncation round.
uint32_t clamped(float value) { return static_cast<uint32_t>(std::clamp(value + 0.5f, 0.0f, 255.0f)); }

}  // namespace

BitmapData::BitmapData(int width, int height, std::shared_ptr<uint32_t[]> pixels)
    : m_width(width), m_height(height), m_pixels(std::move(pixels)) {
    if (width < 1 || height < 1 || width > MAX_EDGE || height > MAX_EDGE)
        throw ArgumentError(fmt::format("invalid bitmap size: {} x {} pixels", width, height));
}

// Delegates with a null pointer first, so that the size is checked before memory is allocated for
// it.
BitmapData::BitmapData(int width, int height, uint32_t fill) : BitmapData(width, height, nullptr) {
    m_pixels = std::make_shared<uint32_t[]>(all().size(), multiplied(fill));
}

// The copy has its own pixels and also its own id and version, since those come from the member
// initializers. The memory needn't be cleared because every pixel is overwritten.
BitmapData::BitmapData(const BitmapData& other)
    : BitmapData(other.m_width, other.m_height,
                 std::make_shared_for_overwrite<uint32_t[]>(other.all().size())) {
    std::ranges::copy(other.all(), m_pixels.get());
}

uint32_t BitmapData::pixel(int x, int y) const {
    if (x < 0 || y < 0 || x >= m_width || y >= m_height) return 0;
    return straight(row(y)[x]);
}

void BitmapData::setPixel(int x, int y, uint32_t color) {
    if (x < 0 || y < 0 || x >= m_width || y >= m_height) return;
    row(y)[x] = multiplied(color);
    markChanged();
}

void BitmapData::fill(PixelRect part, uint32_t color) {
    part = part & area();
    if (part.empty()) return;
    for (int y = part.top; y < part.bottom; ++y)
        std::fill(row(y) + part.left, row(y) + part.right, multiplied(color));
    markChanged();
}

void BitmapData::copy(const BitmapData& from, PixelRect part, IntPoint to, bool blend) {
    const int dx = to._x - part.left, dy = to._y - part.top;
    // Clips in the coordinates of the source. Copying columns 0 to 8 to x = 5 in a bitmap 10
    // pixels wide gives dx = 5 and the limits -5 to 5, so only columns 0 to 5 are copied.
    part = part & from.area() & PixelRect{-dx, -dy, m_width - dx, m_height - dy};
    if (part.empty()) return;
    if (blend && &from != this) {
        render({&from,
                from.version(),
                Matrix::translation(part.left + dx, part.top + dy),
                {},
                part,
                area(),
                Blend::normal,
                false},
               *this);
    } else {
        // Within the same bitmap, don't overwrite rows before they are copied.
        const bool upward = &from == this && dy > 0;
        for (int i = 0; i < part.height(); ++i) {
            // When rows 0 to 2 move down by one, row 2 must go first, or row 1 would overwrite it.
            // Overlap within a row is handled by memmove().
            const int y = upward ? part.bottom - 1 - i : part.top + i;
            std::memmove(row(y + dy) + part.left + dx, from.row(y) + part.left,
                         part.width() * sizeof(uint32_t));
        }
    }
    markChanged();
}

// Records the object's content in a temporary list, and renders it only after end() has completed
// the list.
void BitmapData::draw(const DisplayObject& object, const Matrix& matrix, Blend blend, bool smooth,
                      const ColorTransform& tint) {
    DrawList list;
    list.begin();
    Painter painter(list);
    painter.drawContent(object, {matrix, tint, area(), blend, smooth});
    list.end();
    render(list, *this);
}

void BitmapData::draw(const BitmapData& picture, const Matrix& matrix, Blend blend, bool smooth,
                      const ColorTransform& tint) {
    render({&picture, 0, matrix, tint, picture.area(), area(), blend, smooth}, *this);
    markChanged();
}

// The matrix has a row of five numbers for each of red, green, blue and alpha, starting at 0, 5,
// 10 and 15: four factors and an offset on the scale of 0 to 255.
void BitmapData::apply(const ColorMatrix& m) {
    for (uint32_t& color : all()) {
        // For an empty pixel the new alpha is just the offset m[19]. If that isn't positive, the
        // pixel stays 0 and the work can be skipped.
        if (color == 0 && m[19] <= 0) continue;
        const uint32_t from = straight(color);
        const float r = from >> 16 & 255, g = from >> 8 & 255, b = from & 255, a = from >> 24;
        const auto channel = [&](int i) {
            return clamped(m[i] * r + m[i + 1] * g + m[i + 2] * b + m[i + 3] * a + m[i + 4]);
        };
        color = multiplied(channel(15) << 24 | channel(0) << 16 | channel(5) << 8 | channel(10));
    }
    markChanged();
}

namespace {

// Blurs a row or column whose pixels are `step` apart in memory. If the radius is a fraction, the outermost
// pixels count only partly.
void blurLine(uint32_t* line, int count, size_t step, double radius, std::vector<uint32_t>& copy) {
    const int whole = static_cast<int>(radius);
    // The weight of the outermost pixels in 256ths. A box of 4 pixels has radius 1.5, so `whole`
    // is 1, `part` is 128 and `total` is 3 * 256 + 2 * 128 = 1024.
    const uint32_t part = static_cast<uint32_t>((radius - whole) * 256);
    const uint32_t total = (1 + 2 * whole) * 256 + 2 * part;
    copy.resize(count);
    // The line is overwritten below while its old values are still needed. The caller passes the
    // same buffer for each line to save allocations.
    for (int i = 0; i < count; ++i) copy[i] = line[i * step];
    // Pixels beyond the ends count as 0 but still take part in the average, so the picture fades
    // out at its edges.
    const auto at = [&](int i, int shift) { return i < 0 || i >= count ? 0u : copy[i] >> shift & 255; };
    uint32_t sums[4] = {};
    for (int channel = 0; channel < 4; ++channel)
        for (int i = -whole; i <= whole; ++i) sums[channel] += at(i, channel * 8);
    for (int i = 0; i < count; ++i) {
        uint32_t color = 0;
        for (int channel = 0; channel < 4; ++channel) {
            const int shift = channel * 8;
            const uint32_t edges = at(i - whole - 1, shift) + at(i + whole + 1, shift);
            // With radius 1.5, a lone channel value of 255 spreads to 64 on its own pixel and both
            // neighbours, and to 32 on the next ones.
            color |= (sums[channel] * 256 + edges * part + total / 2) / total << shift;
            // Moves the window on by one pixel instead of summing it again. The unsigned
            // difference may wrap around, but the sum comes out right.
            sums[channel] += at(i + whole + 1, shift) - at(i - whole, shift);
        }
        line[i * step] = color;
    }
}

}  // namespace

// A box is separable, so blurring rows and then columns equals a two-dimensional box, apart from
// rounding. Sizes up to 1 leave that direction unchanged, and repeated passes approach a Gaussian
// blur.
void BitmapData::blur(double x, double y, int quality) {
    std::vector<uint32_t> copy;
    for (int pass = 0; pass < quality; ++pass) {
        if (x > 1)
            for (int i = 0; i < m_height; ++i) blurLine(row(i), m_width, 1, (x - 1) / 2, copy);
        if (y > 1)
            for (int i = 0; i < m_width; ++i) blurLine(row(0) + i, m_height, m_width, (y - 1) / 2, copy);
    }
    markChanged();
}

std::shared_ptr<BitmapData> readPng(const std::string& path) {
    const std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> file(
        cairo_image_surface_create_from_png(path.c_str()), cairo_surface_destroy);
    // Cairo reports a failed load through the status of the surface, not through a null pointer.
    const cairo_status_t status = cairo_surface_status(file.get());
    if (status)
        throw DataError(fmt::format("can't access picture {}: {}", path, cairo_status_to_string(status)));

    const int width = cairo_image_surface_get_width(file.get());
    const int height = cairo_image_surface_get_height(file.get());
    auto bitmap = std::make_shared<BitmapData>(width, height);
    const bool alpha = cairo_image_surface_get_format(file.get()) == CAIRO_FORMAT_ARGB32;
    // Copies row by row, because Cairo's stride may be larger than the width of a row.
    for (int y = 0; y < height; ++y) {
        uint32_t* row = bitmap->row(y);
        std::memcpy(row,
                    cairo_image_surface_get_data(file.get()) + y * cairo_image_surface_get_stride(file.get()),
                    width * sizeof(uint32_t));
        // Without an alpha channel, the top byte of Cairo's pixels is undefined, so it is set to
        // opaque.
        if (!alpha)
            for (int x = 0; x < width; ++x) row[x] |= 0xFF000000;
    }
    return bitmap;
}

void writePng(const BitmapData& bitmap, const std::string& path) {
    // The surface borrows the bitmap's memory, so the bitmap must outlive it. Cairo's ARGB32 is
    // premultiplied as well, which makes a conversion unnecessary. The const_cast only satisfies
    // the signature, as writing a PNG just reads the pixels.
    const std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> surface(
        cairo_image_surface_create_for_data(
            reinterpret_cast<unsigned char*>(const_cast<uint32_t*>(bitmap.row(0))), CAIRO_FORMAT_ARGB32,
            bitmap.width(), bitmap.height(), bitmap.width() * 4),
        cairo_surface_destroy);
    const cairo_status_t status = cairo_surface_write_to_png(surface.get(), path.c_str());
    if (status)
        throw DataError(fmt::format("can't access picture {}: {}", path, cairo_status_to_string(status)));
}

}  // namespace qor
