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

// Pixels, shared by all that show them. Colours given and taken are ARGB, not multiplied by alpha. Inside
// they are multiplied, since that draws quickest: where alpha is low, colours come back a little coarser.
class BitmapData {
public:
    static constexpr int MAX_EDGE = 32767;

    BitmapData(int width, int height, uint32_t fill = 0);
    BitmapData(int width, int height, std::shared_ptr<uint32_t[]> pixels);  // multiplied, row by row
    BitmapData(const BitmapData&);
    BitmapData& operator=(const BitmapData&) = delete;

    int width() const { return m_width; }
    int height() const { return m_height; }
    PixelRect area() const { return {0, 0, m_width, m_height}; }

    // Outside the bitmap: 0, and nothing is written.
    uint32_t pixel(int x, int y) const;
    void setPixel(int x, int y, uint32_t color);
    void fill(uint32_t color) { fill(area(), color); }
    void fill(PixelRect part, uint32_t color);

    // Copies a part to a place, cut at the edges. Without blending it replaces what was there, alpha too.
    void copy(const BitmapData& from, PixelRect part, IntPoint to, bool blend = false);
    // Draws an object's content; its own place, size, alpha and mask don't count.
    void draw(const DisplayObject& object, const Matrix& matrix = {}, Blend blend = Blend::normal,
              bool smooth = false, const ColorTransform& tint = {});
    void draw(const BitmapData& picture, const Matrix& matrix = {}, Blend blend = Blend::normal,
              bool smooth = false, const ColorTransform& tint = {});

    void apply(const ColorMatrix& matrix);
    // Box blur in as many passes as the quality says; amounts are whole or broken pixels.
    void blur(double x, double y, int quality = 1);

    // For drawing: premultiplied pixels. Whoever changes them says so.
    const uint32_t* row(int y) const { return &m_pixels[static_cast<size_t>(y) * m_width]; }
    uint32_t* row(int y) { return &m_pixels[static_cast<size_t>(y) * m_width]; }
    void markChanged() { m_stamp = ++s_lastStamp; }
    // Unlike that of every other bitmap and of its own earlier content.
    uint64_t version() const { return m_stamp; }
    uint64_t id() const { return m_id; }

private:
    std::span<uint32_t> all() const { return {m_pixels.get(), static_cast<size_t>(m_width) * m_height}; }

    static inline uint64_t s_lastStamp = 0;

    int m_width, m_height;
    std::shared_ptr<uint32_t[]> m_pixels;
    uint64_t m_id = ++s_lastStamp;
    uint64_t m_stamp = m_id;
};

// PNG files; reading one that is missing or broken throws a DataError that names it.
std::shared_ptr<BitmapData> readPng(const std::string& path);
void writePng(const BitmapData& bitmap, const std::string& path);

}  // namespace qor
