#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "display/color.h"
#include "display/matrix.h"

namespace qor {

class DisplayObject;

// The pixels of a picture. Functions take and return ARGB colours without premultiplied alpha. The pixels are
// stored with premultiplied alpha, so nearly transparent colours lose some precision.
class BitmapData {
public:
    static constexpr int MAX_EDGE = 32767;

    BitmapData(int width, int height, uint32_t fill = 0);
    BitmapData(int width, int height, std::shared_ptr<uint32_t[]> pixels);  // premultiplied ARGB, row by row
    BitmapData(const BitmapData&);
    BitmapData& operator=(const BitmapData&) = delete;

    int width() const { return m_width; }
    int height() const { return m_height; }
    PixelRect area() const { return {0, 0, m_width, m_height}; }

    // Outside the bitmap, pixel() returns 0 and setPixel() does nothing.
    uint32_t pixel(int x, int y) const;
    void setPixel(int x, int y, uint32_t color);
    void fill(uint32_t color) { fill(area(), color); }
    void fill(PixelRect part, uint32_t color);

    // Copies `part` of another bitmap to `to`, clipped to this bitmap. Without `blend`, the old pixels are
    // replaced, including their alpha.
    void copy(const BitmapData& from, PixelRect part, IntPoint to, bool blend = false);
    // Draws an object's content without the object's own position, scale, alpha and mask.
    void draw(const DisplayObject& object, const Matrix& matrix = {}, Blend blend = Blend::normal,
              bool smooth = false, const ColorTransform& tint = {});
    void draw(const BitmapData& picture, const Matrix& matrix = {}, Blend blend = Blend::normal,
              bool smooth = false, const ColorTransform& tint = {});

    void apply(const ColorMatrix& matrix);
    // Applies a box blur `quality` times. `x` and `y` are the box's size in pixels and may be fractions.
    void blur(double x, double y, int quality = 1);

    // A row of premultiplied pixels. Call markChanged() after writing to it.
    const uint32_t* row(int y) const { return &m_pixels[static_cast<size_t>(y) * m_width]; }
    uint32_t* row(int y) { return &m_pixels[static_cast<size_t>(y) * m_width]; }
    void markChanged() { m_version = ++s_lastId; }
    // Returns a number that changes with the content and is unique among all bitmaps.
    uint64_t version() const { return m_version; }
    uint64_t id() const { return m_id; }

private:
    std::span<uint32_t> all() const { return {m_pixels.get(), static_cast<size_t>(m_width) * m_height}; }

    static inline uint64_t s_lastId = 0;

    int m_width, m_height;
    std::shared_ptr<uint32_t[]> m_pixels;
    uint64_t m_id = ++s_lastId;
    uint64_t m_version = m_id;
};

// Both functions throw a DataError if they fail.
std::shared_ptr<BitmapData> readPng(const std::string& path);
void writePng(const BitmapData& bitmap, const std::string& path);

}  // namespace qor
