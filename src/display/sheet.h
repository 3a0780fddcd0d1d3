#pragma once

#include <functional>

#include "display/bitmap_data.h"

namespace qor {

// A picture whose size is given in pixels of the layout. Picture files have twice this resolution, which is
// used if the window enlarges the layout; otherwise the picture is loaded at half size. It is loaded when it
// is first drawn.
class Sheet {
public:
    // Loads the picture. `density` is its width in pixels divided by width(): 1 or 2. May throw DataError.
    using Reader = std::function<std::shared_ptr<const BitmapData>(int density)>;

    Sheet(IntPoint size, Reader read) : m_size(size), m_read(std::move(read)) {}
    explicit Sheet(std::shared_ptr<const BitmapData> pixels);  // uses these pixels at every density

    // Pixels per layout pixel in each direction, for all sheets: 1 or 2.
    static int density() { return s_density; }
    static void setDensity(int density) { s_density = density; }

    int width() const { return m_size._x; }
    int height() const { return m_size._y; }
    PixelRect area() const { return {0, 0, m_size._x, m_size._y}; }
    const BitmapData& pixels() const;

private:
    static inline int s_density = 1;

    const IntPoint m_size;
    const Reader m_read;
    mutable std::shared_ptr<const BitmapData> m_pixels;
    mutable int m_density = 0;  // the density of m_pixels; 0 before they are loaded
};

// Returns a sheet that loads a PNG file later. If `size` is missing, it is read from the file now, and a
// DataError is thrown if that fails.
std::shared_ptr<const Sheet> readSheet(const std::string& path, IntPoint size = {});

// Returns a copy of half the width and height.
std::shared_ptr<BitmapData> halved(const BitmapData& pixels);

}  // namespace qor
