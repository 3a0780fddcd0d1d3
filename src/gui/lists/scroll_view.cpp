#include "gui/lists/scroll_view.h"

namespace qor {
namespace {

constexpr double WHEEL_STEP = 1 / 3.0;   // one wheel step scrolls by this part of the view's height
constexpr double WHEEL_SPEED = 1 / 3.0;  // each frame scrolls by this part of the remaining distance

}  // namespace

ScrollView::ScrollView(double width, double height, bool hasBar)
    : m_hitArea(width, height, 0), m_bar(height) {
    content.viewport = {0, 0, width, height};
    m_area.add(m_hitArea);
    m_area.add(content);
    add(m_area);
    m_bar.moved = [this](double to) { scrollTo(to); };
    if (hasBar) addAt(m_bar, {width - GScrollBar::WIDTH, 0});

    m_area.press.add(*this, &ScrollView::onPress);
    wheel.add(*this, &ScrollView::onWheel);
    addedToStage.add(*this, &ScrollView::onAddedToStage);
}

void ScrollView::onAddedToStage() {
    if (m_stage) return;
    m_stage.emplace(stage());
    m_stage->_release.add(*this, &ScrollView::onRelease);
    m_stage->_onEnterFrame.add(*this, &ScrollView::onFrame);
    m_drag.emplace(
        *m_stage, [this](IntPoint by) { scrollTo(offset() - by._y); }, LIST_FLINGS);
}

void ScrollView::setContentHeight(double height) {
    m_contentHeight = height;
    scrollTo(offset());
}

void ScrollView::scrollTo(double to) {
    m_targetOffset = clamped(to);
    setOffset(m_targetOffset);
}

double ScrollView::clamped(double to) const {
    return std::clamp(to, 0.0, std::max(0.0, m_contentHeight - content.viewport->height));
}

void ScrollView::setOffset(double to) {
    content.viewport->y = to;
    m_bar._redraw(m_contentHeight, to);
    onScrolled();
}

void ScrollView::onPress(PointerEvent&) {
    m_targetOffset = offset();
    m_drag->_mouseDown();
    m_bar.highlight(true);
}

void ScrollView::onRelease(PointerEvent&) {
    m_drag->_mouseUp();
    m_bar.highlight(false);
}

void ScrollView::onWheel(PointerEvent& event) {
    if (m_contentHeight <= content.viewport->height) return;
    event.propagationStopped = true;
    m_targetOffset = clamped(m_targetOffset + event.wheelSteps * WHEEL_STEP * content.viewport->height);
}

void ScrollView::onFrame() {
    const double distance = m_targetOffset - offset();
    if (distance != 0) setOffset(std::abs(distance) < 1 ? m_targetOffset : offset() + distance * WHEEL_SPEED);
}

}  // namespace qor
