/*
 * Paints the stage to a draw list and renders that list to the bitmap only if it has changed or
 * the bitmap is new.
 */
#include "display/software_renderer.h"

namespace qor {

bool SoftwareRenderer::draw() {
    const IntPoint size = m_size._x > 0 ? m_size : IntPoint{m_stage.stageWidth(), m_stage.stageHeight()};
    const bool fresh = !m_pixels || m_view.size() != size;
    if (fresh) {
        m_view.fit(size._x, size._y);
        m_pixels = std::make_unique<BitmapData>(size._x, size._y);
    }

    m_list.begin();
    Painter painter(m_list);
    m_view.paint(painter);
    // end() stands first so that it also runs for a new bitmap.
    if (!m_list.end() && !fresh) return false;

    m_pixels->fill(m_stage.backgroundColor);
    render(m_list, *m_pixels);
    return true;
}

}  // namespace qor
