#pragma once

#include <functional>

#include "display/bitmap_data.h"

namespace qor {

// A picture that is loaded when first drawn. Picture files have twice the width and height at which they are
// shown, to stay sharp if the window enlarges the stage.
class Sheet {
public:
    // Loads the picture at its normal size (`density` 1) or at twice its width and height (2). Can throw a
    // DataError.
    using Reader = std::function<std::shared_ptr<const BitmapData>(int density)>;

    Sheet(IntPoint size, Reader read) : m_size(size), m_read(std::move(read)) {}
    explicit Sheet(std::shared_ptr<const BitmapData> pixels);  // ignores density()

    // The resolution of all pictures: 1 is normal, 2 means twice the width and height.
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
    mutable int m_density = 0;  // density() when m_pixels was loaded; 0 if it isn't loaded yet
};

// The PNG file is loaded when the picture is first drawn. `size` is the picture's size on the stage, half
// that of the file. If `size` is missing, it is read from the file now, which can throw a DataError.
std::shared_ptr<const Sheet> readSheet(const std::string& path, IntPoint size = {});

// Returns a copy with half the width and height.
std::shared_ptr<BitmapData> halved(const BitmapData& pixels);

}  // namespace qor
