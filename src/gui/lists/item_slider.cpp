#include "gui/lists/item_slider.h"

#include <cmath>

namespace qor {
namespace {

constexpr double MOUSE_CLICK_TIME = 0.25, MOUSE_DOUBLECLICK_TIME = 0.25;  // seconds
constexpr double MAXIMUM_TOLERANCE_LENGTH = 20;  // pixels that the pointer may move during a click

}  // namespace

GItemLineRenderer::GItemLineRenderer() {
    childrenPointerEnabled = false;
    enter.add(*this, &GItemLineRenderer::onEnter);
    leave.add(*this, &GItemLineRenderer::onLeave);
}

void GItemLineRenderer::_select(bool selected) {
    m_selected = selected;
    refresh();
}

void GItemLineRenderer::onEnter(PointerEvent&) {
    m_over = true;
    refresh();
}

void GItemLineRenderer::onLeave(PointerEvent&) {
    m_over = false;
    refresh();
}

void GItemLineRenderer::refresh() { _setState(m_selected ? SELECTED : m_over ? OVER : NORMAL); }

TextField& GItemLineRenderer::addText(std::string_view text, double size, Point at, double width,
                                      uint32_t color) {
    TextField& field = addOwnedAt(make<TextField>(DISPLAY_FONT, size, color), at);
    field.setText(text);
    const double height = field.height();
    field.setSize(width, height);
    return field;
}

GItemSlider::GItemSlider(double width, double height, double lineHeight, MakeLine makeLine, bool hasBar)
    : ScrollView(width, height, hasBar), m_lineHeight(lineHeight), m_makeLine(std::move(makeLine)) {
    content.press.add(*this, &GItemSlider::onPress);
    content.release.add(*this, &GItemSlider::onRelease);
}

void GItemSlider::_setItems(int count) {
    m_lines.clear();
    m_count = count;
    m_selected = m_pressed.item = m_clicked.item = -1;
    setContentHeight(count * m_lineHeight);
}

void GItemSlider::_goToItem(int item) { scrollTo(item * m_lineHeight); }

void GItemSlider::_select(int item) {
    const auto mark = [this](bool selected) {
        const auto line = m_lines.find(m_selected);
        if (line != m_lines.end()) line->second->_select(selected);
    };
    mark(false);
    m_selected = item;
    mark(true);
}

void GItemSlider::onScrolled() {
    const int first = static_cast<int>(offset() / m_lineHeight);
    const int end =
        std::min(m_count, static_cast<int>(std::ceil((offset() + content.viewport->height) / m_lineHeight)));
    std::erase_if(m_lines, [&](const auto& line) { return line.first < first || line.first >= end; });
    for (int item = first; item < end; ++item) {
        Own<GItemLineRenderer>& line = m_lines[item];
        if (line) continue;
        line = m_makeLine(item);
        line->_select(item == m_selected);
        content.addAt(*line, {0, item * m_lineHeight});
    }
}

void GItemSlider::onFrame() {
    ++m_frames;
    ScrollView::onFrame();
}

int GItemSlider::itemAt(Point stagePosition) const {
    const int item = static_cast<int>((stageToLocal(stagePosition).y + offset()) / m_lineHeight);
    return item < m_count ? item : -1;
}

void GItemSlider::onPress(PointerEvent& event) {
    m_pressed = {itemAt(event.stagePosition), m_frames, event.stagePosition};
}

void GItemSlider::onRelease(PointerEvent& event) {
    const int item = std::exchange(m_pressed.item, -1);
    const auto within = [this](int since, double seconds) {
        return m_frames - since < seconds * stage()->frameRate;
    };
    const double distance =
        std::hypot(event.stagePosition.x - m_pressed.at.x, event.stagePosition.y - m_pressed.at.y);
    if (item < 0 || item != itemAt(event.stagePosition) || distance >= MAXIMUM_TOLERANCE_LENGTH ||
        !within(m_pressed.frame, MOUSE_CLICK_TIME))
        return;

    const bool again =
        doubleClicked && item == m_clicked.item && within(m_clicked.frame, MOUSE_DOUBLECLICK_TIME);
    if (!again) {
        m_clicked = {item, m_frames, event.stagePosition};
        _select(item);
    }
    const auto call = again ? doubleClicked : clicked;
    if (call) call(item);
}

}  // namespace qor
