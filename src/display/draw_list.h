#pragma once

#include <cstring>
#include <vector>

#include "display/bitmap_data.h"

namespace qor {

// One picture as it comes to the screen. All that is ever shown is made of these.
struct DrawItem {
    const BitmapData* picture;  // to be read only while the list is fresh
    uint64_t stamp;             // of the picture
    Matrix matrix;              // from the part's top left corner to the target
    ColorTransform tint;
    PixelRect part;
    PixelRect clip;
    Blend blend;
    bool smooth;
    uint8_t unused[6] = {};  // no gaps: items are compared byte by byte
    bool operator==(const DrawItem& other) const { return std::memcmp(this, &other, sizeof other) == 0; }
};
static_assert(sizeof(DrawItem) == 136);

// What a frame shows, from the bottom up. It knows whether anything differs from the frame before.
class DrawList {
public:
    void begin() {
        m_count = 0;
        m_changed = false;
        m_kept.clear();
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
    // True when something changed.
    bool end() {
        if (m_count != m_items.size()) {
            m_items.resize(m_count);
            m_changed = true;
        }
        return m_changed;
    }
    // Until the next frame begins.
    void keepAlive(std::shared_ptr<const BitmapData> pixels) { m_kept.push_back(std::move(pixels)); }

    const std::vector<DrawItem>& items() const { return m_items; }

private:
    std::vector<DrawItem> m_items;
    std::vector<std::shared_ptr<const BitmapData>> m_kept;
    size_t m_count = 0;
    bool m_changed = false;
};

// Whatever is drawn for the screen alone is cut beyond this.
constexpr int MAX_DRAWN_SIZE = 8000;

// Draws into memory.
void render(const DrawItem& item, BitmapData& target);
inline void render(const DrawList& list, BitmapData& target) {
    for (const DrawItem& item : list.items()) render(item, target);
    target.markChanged();
}

}  // namespace qor
