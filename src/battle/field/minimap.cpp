#include "battle/field/minimap.h"

namespace qor {
namespace {

constexpr int WIDTH = MinimapRadar::WIDTH, HEIGHT = MinimapRadar::HEIGHT;
constexpr int KEY_SPEED = 55;  // pixels of the battlefield in a frame

}  // namespace

Minimap::Minimap(BattleGui& gui)
    : Component(CSSDatabase::_minimapCSS),
      m_gui(gui),
      m_map{gui.picture._getStage()._widthGstage(), gui.picture._getStage()._heightGstage()},
      m_view(BattleGui::viewSize()),
      m_scale{double(WIDTH) / m_map._x, double(HEIGHT) / m_map._y},
      m_travel{toInt32(WIDTH - m_scale.x * m_view._x), toInt32(HEIGHT - m_scale.y * m_view._y)},
      m_radar(gui.world),
      m_drag(gui.stage, [this](IntPoint way) {
          if (!m_locked) moveBy(way);
      }) {
    add(m_radar);
    add(m_shade);
    add(m_frame);
    m_radar.takesPointer = m_radar.childrenTakePointer = false;
    setColor(m_frame.pen(), 0xFF666666);
    cairo_set_line_width(m_frame.pen(), 1);
    cairo_rectangle(m_frame.pen(), 0.5, 0.5, m_scale.x * m_view._x - 1, m_scale.y * m_view._y - 1);
    cairo_stroke(m_frame.pen());

    press.add(*this, &Minimap::onPress);
    gui.stage._press.add(*this, &Minimap::onAnyPress);
    gui.stage._release.add(*this, &Minimap::onAnyRelease);
    gui.stage._onEnterFrame.add(*this, &Minimap::onFrame);
    gui._minimapMoveCameraRequested.add(*this, &Minimap::centreOn);
    gui._checkpointsStartedDrag.add(*this, &Minimap::onPointDragged);
}

void Minimap::onPress(PointerEvent&) {
    m_held = true;
    followPointer();
}

void Minimap::onAnyPress(PointerEvent& event) {
    if (&event.target == &m_gui.picture._getStage() || event.target.name == "MAP_DRAG") m_drag._mouseDown();
}

void Minimap::onAnyRelease(PointerEvent&) {
    m_held = false;
    m_drag._mouseUp();
}

void Minimap::onFrame() {
    if (m_held) followPointer();
    if (_goLeft) moveBy({KEY_SPEED, 0});
    if (_goRight) moveBy({-KEY_SPEED, 0});
    m_radar._update();
}

void Minimap::followPointer() {
    const Point at = fromStage({double(m_gui.stage._mouseX()), double(m_gui.stage._mouseY())});
    moveFrame({at.x - m_scale.x * m_view._x / 2, at.y - m_scale.y * m_view._y / 2});
}

void Minimap::centreOn(IntPoint at) {
    moveFrame({m_scale.x * (at._x - m_view._x / 2), m_scale.y * (at._y - m_view._y / 2)});
}

// The way of the battlefield: the view goes the other way.
void Minimap::moveBy(IntPoint way) {
    const auto moved = [](double from, int by, int travel, int hidden) {
        return hidden == 0 ? from : from - double(travel) / hidden * by;
    };
    moveFrame({moved(m_frame.x, way._x, m_travel._x, m_map._x - m_view._x),
               moved(m_frame.y, way._y, m_travel._y, m_map._y - m_view._y)});
}

void Minimap::moveFrame(Point to) {
    m_frame.x = std::clamp<double>(to.x, 0, m_travel._x);
    m_frame.y = std::clamp<double>(to.y, 0, m_travel._y);
    const IntPoint corner{toInt32(-m_frame.x * m_map._x / WIDTH), toInt32(-m_frame.y * m_map._y / HEIGHT)};
    if (m_corner == corner) return;
    m_corner = corner;
    m_gui._minimapPositionChanged(corner);
}

}  // namespace qor
