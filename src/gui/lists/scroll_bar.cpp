#include "gui/lists/scroll_bar.h"

#include "display/stage.h"
#include "display/tween.h"

namespace qor {
namespace {

constexpr int THUMB_WIDTH = 11, MIN_THUMB_HEIGHT = 24, FADE_FRAMES = 24;
constexpr double IDLE_ALPHA = 0.5;

}  // namespace

GScrollBar::GScrollBar(double height)
    : m_height(height), m_track(WIDTH, height, 0x80464157), m_thumbShape(THUMB_WIDTH, 0, 0xFFFFFFFF) {
    add(m_track);
    m_thumb.add(m_thumbShape);
    m_thumb.x = (WIDTH - THUMB_WIDTH) / 2;
    m_thumb.alpha = IDLE_ALPHA;
    m_thumb.handCursor = true;
    m_thumb.press.add(*this, &GScrollBar::onPress);
    add(m_thumb);
    visible = false;
}

void GScrollBar::_redraw(double contentHeight, double offset) {
    visible = contentHeight > m_height;
    if (!visible) return;
    m_contentHeight = contentHeight;
    m_thumbShape.area.height =
        std::max<double>(MIN_THUMB_HEIGHT, std::trunc(m_height / contentHeight * m_height));
    m_thumb.y = offset / (contentHeight - m_height) * (m_height - m_thumbShape.area.height);
}

void GScrollBar::highlight(bool on) {
    tween(m_thumb, FADE_FRAMES, {{&DisplayObject::alpha, on ? 1 : IDLE_ALPHA}});
}

void GScrollBar::onPress(PointerEvent& event) {
    m_grabOffset = stageToLocal(event.stagePosition).y - m_thumb.y;
    stage()->move.add(*this, &GScrollBar::onMove);
    stage()->release.addOnce(*this, &GScrollBar::onRelease);
    highlight(true);
}

void GScrollBar::onMove(PointerEvent& event) {
    const double distance = m_height - m_thumbShape.area.height;
    if (moved)
        moved((stageToLocal(event.stagePosition).y - m_grabOffset) / distance * (m_contentHeight - m_height));
}

// Uses the event's stage, because the scroll bar may have been removed from the stage.
void GScrollBar::onRelease(PointerEvent& event) {
    event.currentTarget->stage()->move.remove(*this, &GScrollBar::onMove);
    highlight(false);
}

}  // namespace qor
