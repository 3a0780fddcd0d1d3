#include "gui/icon_grid.h"

namespace qor {

IconGrid::IconGrid(int columns, int lines, int cell, int gap)
    : m_columns(columns),
      m_cell(cell),
      m_gap(gap),
      m_ground(columns * (cell + gap) - gap, lines * (cell + gap) - gap, 0),
      m_pictures(columns * lines) {
    childrenTakePointer = false;
    add(m_ground);
    press.add(*this, &IconGrid::onPress);
    release.add(*this, &IconGrid::onRelease);
    click.add(*this, &IconGrid::onClick);
}

void IconGrid::show(int index, Own<DisplayObject> picture) {
    m_pictures[index] = std::move(picture);
    if (!m_pictures[index]) return;
    const Point place = corner(index);
    m_pictures[index]->x = place.x;
    m_pictures[index]->y = place.y;
    add(*m_pictures[index]);
}

Point IconGrid::corner(int index) const {
    const int pitch = m_cell + m_gap;
    return {double(index % m_columns * pitch), double(index / m_columns * pitch)};
}

int IconGrid::cellAt(Point place) const {
    if (place.x < 0 || place.y < 0 || place.x >= m_ground.width()) return NONE;
    const int pitch = m_cell + m_gap;
    const IntPoint at{toInt32(place.x), toInt32(place.y)};
    if (at._x % pitch >= m_cell || at._y % pitch >= m_cell) return NONE;
    const int index = at._y / pitch * m_columns + at._x / pitch;
    return index < size() && m_pictures[index] ? index : NONE;
}

void IconGrid::onPress(PointerEvent& event) {
    m_pressed = cellAt(fromStage(event.at));
    if (m_pressed != NONE) _signalMouseDown(m_pressed);
}

void IconGrid::onRelease(PointerEvent& event) {
    if (m_pressed != NONE && cellAt(fromStage(event.at)) == m_pressed) _signalMouseUp(m_pressed);
}

void IconGrid::onClick(PointerEvent& event) {
    if (m_pressed != NONE && cellAt(fromStage(event.at)) == m_pressed) _signalClick(m_pressed);
}

}  // namespace qor
