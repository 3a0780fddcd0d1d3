#include "gui/lists/scroll_bar.h"

#include "display/stage.h"
#include "display/tween.h"

namespace qor {
namespace {

constexpr int THUMB_WIDTH = 11, LEAST_THUMB = 24, FADE = 24;
constexpr double AT_REST = 0.5;

}  // namespace

GScrollBar::GScrollBar(double height)
    : m_height(height), m_ground(WIDTH, height, 0x80464157), m_thumbArea(THUMB_WIDTH, 0, 0xFFFFFFFF) {
    add(m_ground);
    m_thumb.add(m_thumbArea);
    m_thumb.x = (WIDTH - THUMB_WIDTH) / 2;
    m_thumb.alpha = AT_REST;
    m_thumb.handCursor = true;
    m_thumb.press.add(*this, &GScrollBar::onPress);
    add(m_thumb);
    visible = false;
}

void GScrollBar::_redraw(double contentHeight, double offset) {
    visible = contentHeight > m_height;
    if (!visible) return;
    m_contentHeight = contentHeight;
    m_thumbArea.area.height = std::max<double>(LEAST_THUMB, std::trunc(m_height / contentHeight * m_height));
    m_thumb.y = offset / (contentHeight - m_height) * (m_height - m_thumbArea.area.height);
}

void GScrollBar::light(bool on) { tween(m_thumb, FADE, {{&DisplayObject::alpha, on ? 1 : AT_REST}}); }

void GScrollBar::onPress(PointerEvent& event) {
    m_grip = stageToLocal(event.stagePosition).y - m_thumb.y;
    stage()->move.add(*this, &GScrollBar::onMove);
    stage()->release.addOnce(*this, &GScrollBar::onRelease);
    light(true);
}

void GScrollBar::onMove(PointerEvent& event) {
    const double way = m_height - m_thumbArea.area.height;
    if (moved) moved((stageToLocal(event.stagePosition).y - m_grip) / way * (m_contentHeight - m_height));
}

// It may have left the stage meanwhile.
void GScrollBar::onRelease(PointerEvent& event) {
    event.currentTarget->stage()->move.remove(*this, &GScrollBar::onMove);
    light(false);
}

}  // namespace qor
