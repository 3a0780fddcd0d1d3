#pragma once

#include <cstring>
#include <vector>

#include "display/bitmap_data.h"

namespace qor {

struct DrawItem {
    const BitmapData* picture;  // valid until the frame has been drawn
    uint64_t version;           // BitmapData::version()
    Matrix matrix;              // converts coordinates within `part` to pixels of the window or bitmap
    ColorTransform tint;
    PixelRect part;  // the part of the picture to draw
    PixelRect clip;  // the part of the window or bitmap to draw on
    Blend blend;
    bool smooth;
    uint8_t unused[6] = {};  // fills the padding, because items are compared byte by byte
    bool operator==(const DrawItem& other) const { return std::memcmp(this, &other, sizeof other) == 0; }
};
static_assert(sizeof(DrawItem) == 136);

// All pictures of a frame in drawing order.
class DrawList {
public:
    void begin() {
        m_count = 0;
        m_changed = false;
        m_keptAlive.clear();
    }
    void add(const DrawItem& item) {
        if (m_count == m_items.size()) {
            m_items.push_back(item);
            m_changed = true;
        } else if (!(m_items[m_count] == item)) {
            m_items[m_count] = item;
            m_changed = true;
        }
        ++m_count;
    }
    // Returns true if anything has changed since the previous frame.
    bool end() {
        if (m_count != m_items.size()) {
            m_items.resize(m_count);
            m_changed = true;
        }
        return m_changed;
    }
    // Keeps a bitmap in memory until the next frame begins.
    void keepAlive(std::shared_ptr<const BitmapData> pixels) { m_keptAlive.push_back(std::move(pixels)); }

    const std::vector<DrawItem>& items() const { return m_items; }

private:
    std::vector<DrawItem> m_items;
    std::vector<std::shared_ptr<const BitmapData>> m_keptAlive;
    size_t m_count = 0;
    bool m_changed = false;
};

// Maximum width and height of texts and other cached pictures, in pixels. Larger ones are cut off.
constexpr int MAX_DRAWN_SIZE = 8000;

// These functions draw with the CPU.
void render(const DrawItem& item, BitmapData& target);
inline void render(const DrawList& list, BitmapData& target) {
    for (const DrawItem& item : list.items()) render(item, target);
    target.markChanged();
}

}  // namespace qor
