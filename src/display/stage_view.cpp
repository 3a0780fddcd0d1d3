/*
 * Fits the stage into a window and fills the space around it with border pictures. fit() has to
 * run before paint(), which uses the matrix, size and borders that it stored. The stage is centred
 * horizontally but stays at the top, so spare height is filled only below it.
 */
#include "display/stage_view.h"

#include <cmath>

namespace qor {

void StageView::fit(int width, int height) {
    const double wide = m_stage.stageWidth(), high = m_stage.stageHeight();
    constexpr double MIN_SCALE = 0.05;  // some desktops create windows with height 0
    // A stage of 1024 x 768 in a window of 1920 x 1080 gets the scale min(1.875, 1.40625) =
    // 1.40625. It is then 1440 pixels wide, which leaves 240 on each side.
    const double scale = std::max(MIN_SCALE, std::min(width / wide, height / high));
    const double left = std::floor((width - wide * scale) / 2);
    m_size = {width, height};
    m_matrix = {scale, 0, 0, scale, left, 0};

    m_borders.clear();
    constexpr double SIDE = 256, FOOT = 320;
    // The window's right edge in stage pixels, because the matrix also scales the borders.
    const double right = (width - left) / scale;
    for (double x = wide; x < right; x += SIDE) {
        addBorder("Window_Side", wide - x - SIDE, 0);
        // The negative scale mirrors the picture to the left of its origin, so it covers x to x +
        // SIDE.
        addBorder("Window_Side", x + SIDE, 0, -1);
    }
    for (double y = high; y < height / scale; y += FOOT) addBorder("Window_Foot", 0, y);
}

void StageView::addBorder(std::string_view name, double x, double y, double scaleX) {
    Clip& border = *m_borders.emplace_back(makeSymbol(name));
    border.x = x;
    border.y = y;
    border.scaleX = scaleX;
}

void StageView::paint(Painter& painter) const {
    // Above this scale, draw pictures in twice the resolution, because even slightly enlarged pictures look
    // blurred.
    constexpr double ENLARGED = 1.01;
    Sheet::setDensity(m_matrix.a > ENLARGED ? 2 : 1);
    RenderState state;
    state.matrix = m_matrix;
    state.clip = {0, 0, m_size._x, m_size._y};
    for (const Own<Clip>& border : m_borders) painter.draw(*border, state);
    // Borders may paint anywhere in the window, but the stage's content is cut off at the stage's
    // edges.
    state.clip = roundedToPixels(
        m_matrix(Rectangle{0, 0, double(m_stage.stageWidth()), double(m_stage.stageHeight())}));
    painter.drawContent(m_stage, state);
}

}  // namespace qor
