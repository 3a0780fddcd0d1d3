#include "gui/hold_slider.h"

#include "display/tween.h"

namespace qor {

HoldSlider::HoldSlider(DisplayObject& panel, int maskWidth, int maskHeight, Side side)
    : m_panel(panel), m_mask(maskWidth, maskHeight, 0), m_side(side) {
    add(m_mask);
    add(panel);
    panel.setMask(&m_mask);
    _refreshMaskSize(maskWidth, maskHeight);
}

void HoldSlider::_slideProgress(double progress, int frames) {
    if (progress == m_progress) return;
    m_progress = progress;
    slide(frames);
}

void HoldSlider::_refreshMaskSize(int width, int height) {
    m_mask.area = {m_side == TYPE_LEFT ? -width : 0.0, m_side == TYPE_TOP ? -height : 0.0, double(width),
                   double(height)};
    slide(0);
}

void HoldSlider::slide(int frames) {
    const bool sideways = m_side == TYPE_LEFT || m_side == TYPE_RIGHT;
    // On the left or top, the panel moves from 0 (hidden) to -size (visible); on the right or bottom, from
    // -size (hidden) to 0 (visible).
    const bool isNegative = m_side == TYPE_LEFT || m_side == TYPE_TOP;
    const double size = sideways ? m_panel.width() : m_panel.height();
    const double shown = std::clamp(m_progress, 0.0, 1.0);
    const double goal = std::trunc(-size * (isNegative ? shown : 1 - shown));
    tween(m_panel, frames, {{sideways ? &DisplayObject::x : &DisplayObject::y, goal}},
          {.done = [self = WeakRef<HoldSlider>(this)] {
              if (self && self->ended) self->ended(self->m_progress);
          }});
}

}  // namespace qor
