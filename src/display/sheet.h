#pragma once

#include <functional>

#include "display/bitmap_data.h"

namespace qor {

// A picture from a file, counted in pixels of the layout. Files have twice as many each way, for windows that
// enlarge the layout; all others are shown half of them. It is read when it is first drawn, and only what is
// shown is in memory.
class Sheet {
public:
    // Gives as many pixels as the density says, each way, for one of the layout. May throw DataError.
    using Reader = std::function<std::shared_ptr<const BitmapData>(int density)>;

    Sheet(IntPoint size, Reader read) : m_size(size), m_read(std::move(read)) {}
    explicit Sheet(std::shared_ptr<const BitmapData> pixels);  // that has no others

    // Of all sheets: 1 or 2.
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
    mutable int m_density = 0;  // for which they were read
};

// From a PNG file. Without its size it throws a DataError when the file is missing or none.
std::shared_ptr<const Sheet> readSheet(const std::string& path, IntPoint size = {});

// The mean of two by two pixels.
std::shared_ptr<BitmapData> halved(const BitmapData& pixels);

}  // namespace qor
