/*
 * Renders a stage to a bitmap in memory, and leaves the pixels alone if neither the draw list nor
 * the stage's size has changed.
 */
#include "display/memory_screen.h"

namespace qor {

bool MemoryScreen::draw() {
    const int width = m_stage.stageWidth(), height = m_stage.stageHeight();
    const bool fresh = !m_pixels || m_pixels->width() != width || m_pixels->height() != height;
    if (fresh) m_pixels = std::make_unique<BitmapData>(width, height);

    m_list.begin();
    Painter painter(m_list);
    Brush brush;
    brush.clip = m_pixels->area();
    painter.content(m_stage, brush);
    // end() comes first because the list must be finished in either case. A fresh bitmap has no
    // picture yet, so it is rendered even if the list is unchanged.
    if (!m_list.end() && !fresh) return false;

    m_pixels->fill(m_stage.color);
    render(m_list, *m_pixels);
    return true;
}

}  // namespace qor
