/*
 * Keeps a frame on the minimap and the position of the battlefield in step. Presses, drags, keys
 * and requests to centre the camera all end in moveFrame(), which limits the frame to the minimap
 * and emits the battlefield's new corner. Dragging and keys go through moveBy(), which converts
 * battlefield pixels to minimap pixels first. Separately, hits on the player's towers and lost
 * lives lead to showAlert(), which animates a single shared ring.
 */
#include "battle/field/minimap.h"

#include "display/tween.h"
#include "world/entities/entity.h"

namespace qor {
namespace {

constexpr int WIDTH = MinimapRadar::WIDTH, HEIGHT = MinimapRadar::HEIGHT;
constexpr int KEY_SPEED = 55;  // scrolling with the keyboard, in pixels per frame

// An alert is a ring that shrinks, stays and fades out.
constexpr int ALERT_RADIUS = 9, ALERT_SCALE = 4;
constexpr int ALERT_SHRINK_FRAMES = 20, ALERT_STAY_FRAMES = 60, ALERT_FADE_FRAMES = 20;
constexpr uint32_t ALERT_COLOR = 0xFFFFDC73;

constexpr int ATTACK_RADIUS = 250;   // hits within this distance, in pixels, belong to the same attack
constexpr int ATTACK_TIMEOUT = 300;  // an attack ends after this many ticks without a hit

}  // namespace

// The initialisers build on each other, so the order of the fields in the class matters: m_map and
// m_view, then m_scale, then m_maxFramePosition. For a battlefield 3240 pixels wide and a view of
// 1000, the scale is 0.1, the frame is 100 wide and its x goes up to 224.
Minimap::Minimap(BattleGui& gui)
    : Component(CSSDatabase::_minimapCSS),
      m_gui(gui),
      m_map{gui.view._getStage()._widthGstage(), gui.view._getStage()._heightGstage()},
      m_view(BattleGui::viewSize()),
      m_scale{double(WIDTH) / m_map._x, double(HEIGHT) / m_map._y},
      m_maxFramePosition{toInt32(WIDTH - m_scale.x * m_view._x), toInt32(HEIGHT - m_scale.y * m_view._y)},
      m_radar(gui.world),
      m_lives(gui.player._getResources()._lifes()),
      m_drag(gui.stage, [this](IntPoint distance) { moveBy(distance); }) {
    add(m_radar);
    add(m_shade);
    add(m_alert);
    add(m_frame);
    m_radar.pointerEnabled = m_radar.childrenPointerEnabled = false;
    setColor(m_frame.pen(), 0xFF666666);
    cairo_set_line_width(m_frame.pen(), 1);
    // The inset of half a pixel makes the line of width 1 cover whole pixels, inside the frame's
    // area.
    cairo_rectangle(m_frame.pen(), 0.5, 0.5, m_scale.x * m_view._x - 1, m_scale.y * m_view._y - 1);
    cairo_stroke(m_frame.pen());
    setColor(m_alert.pen(), ALERT_COLOR);
    cairo_set_line_width(m_alert.pen(), 2);
    cairo_arc(m_alert.pen(), 0, 0, ALERT_RADIUS, 0, 2 * PI);
    cairo_stroke(m_alert.pen());
    m_alert.name = "GUI_MINIMAP_ALERT";
    // The ring is drawn once and stays invisible until showAlert() raises its alpha.
    m_alert.alpha = 0;
    viewport = Rectangle{0, 0, WIDTH, HEIGHT};

    press.add(*this, &Minimap::onPress);
    gui.stage._press.add(*this, &Minimap::onAnyPress);
    gui.stage._release.add(*this, &Minimap::onAnyRelease);
    gui.stage._onEnterFrame.add(*this, &Minimap::onFrame);
    gui._minimapMoveCameraRequested.add(*this, &Minimap::centreOn);
    gui._checkpointsStartedDrag.add(*this, &Minimap::onWaypointDragged);
    gui.notifier._guiNotifTowerHit.add(*this, &Minimap::onTowerHit);
    gui.player._getResources()._lifesChanged.add(*this, &Minimap::onLives);
}

void Minimap::onPress(PointerEvent&) {
    m_held = true;
    followPointer();
}

void Minimap::onAnyPress(PointerEvent& event) {
    if (m_locked) return;
    // A drag begins on the battlefield itself or on an object with this name, so presses on other
    // objects don't scroll.
    if (&event.target == &m_gui.view._getStage() || event.target.name == "MAP_DRAG") m_drag._mouseDown();
}

// Listens to the whole stage, so that a hold also ends when the pointer is released outside the
// minimap.
void Minimap::onAnyRelease(PointerEvent&) {
    m_held = false;
    m_drag._mouseUp();
}

void Minimap::onWaypointDragged(bool dragged) {
    m_locked = dragged;
    if (dragged) m_drag._cancel();  // the press on the waypoint may have started to drag the battlefield
}

void Minimap::onFrame() {
    if (m_held) followPointer();
    // A positive distance pushes the battlefield to the right, which reveals what lies to the
    // left.
    if (_goLeft) moveBy({KEY_SPEED, 0});
    if (_goRight) moveBy({-KEY_SPEED, 0});
    m_radar._update();
}

void Minimap::followPointer() {
    const Point at = stageToLocal({double(m_gui.stage._mouseX()), double(m_gui.stage._mouseY())});
    // Half the frame's size is subtracted so that the pointer is at the frame's centre, not at its
    // corner.
    moveFrame({at.x - m_scale.x * m_view._x / 2, at.y - m_scale.y * m_view._y / 2});
}

void Minimap::centreOn(IntPoint at) {
    moveFrame({m_scale.x * (at._x - m_view._x / 2), m_scale.y * (at._y - m_view._y / 2)});
}

// Moves the battlefield by `distance`. The frame on the minimap moves in the opposite direction.
void Minimap::moveBy(IntPoint distance) {
    // `range` is how far the frame can move and `hidden` how far the battlefield can. With 224 and
    // 2240, a distance of 55 moves the frame by -5.5. If nothing is hidden on an axis, the frame
    // stays put and a division by zero is avoided.
    const auto moved = [](double from, int by, int range, int hidden) {
        return hidden == 0 ? from : from - double(range) / hidden * by;
    };
    moveFrame({moved(m_frame.x, distance._x, m_maxFramePosition._x, m_map._x - m_view._x),
               moved(m_frame.y, distance._y, m_maxFramePosition._y, m_map._y - m_view._y)});
}

void Minimap::moveFrame(Point to) {
    // The view must not be larger than the battlefield, because std::clamp needs an upper limit
    // that isn't below the lower one.
    m_frame.moveTo({std::clamp<double>(to.x, 0, m_maxFramePosition._x),
                    std::clamp<double>(to.y, 0, m_maxFramePosition._y)});
    const IntPoint corner{toInt32(-m_frame.x * m_map._x / WIDTH), toInt32(-m_frame.y * m_map._y / HEIGHT)};
    // Listeners hear only of real changes. The stored position is empty at first, so the first
    // call emits in any case.
    if (m_battlefieldPosition == corner) return;
    m_battlefieldPosition = corner;
    m_gui._minimapPositionChanged(corner);
}

// Alerts the player at the first hit of an attack.
void Minimap::onTowerHit(Entity& tower) {
    if (!m_gui.isMine(tower)) return;
    const IntPoint at = tower._getLogicalPositionAsIntPoint();
    const int tick = m_gui.world._getCurrentTick();
    // Old attacks must go before the search, or a hit after a long pause would revive one
    // silently. At tick 1000, an attack last hit at 700 is kept and one from 699 is dropped.
    std::erase_if(m_attacks, [&](const Attack& known) { return tick - known.lastHit > ATTACK_TIMEOUT; });
    for (Attack& known : m_attacks)
        if (std::hypot(known.at._x - at._x, known.at._y - at._y) < ATTACK_RADIUS) {
            // Each hit extends the attack's life but doesn't move its centre, so steady fire
            // around one place alerts the player once.
            known.lastHit = tick;
            return;
        }
    m_attacks.push_back({at, tick});
    showAlert(at);
}

void Minimap::onLives(int lives) {
    const MapDefinition& map = m_gui.world._getMapLogic()._getMapDefinition();
    if (lives < m_lives) showAlert(map.positionOf(m_gui.player._getMapPosition()).initialView());
    m_lives = lives;
}

// Marks a position of the battlefield on the minimap.
void Minimap::showAlert(IntPoint at) {
    // An alert may still be running. Its delayed fade would otherwise hide the new one too early.
    stopTweens(m_alert);
    m_alert.moveTo({at._x * m_scale.x, at._y * m_scale.y});
    m_alert.scaleX = m_alert.scaleY = ALERT_SCALE;
    m_alert.alpha = 1;
    tween(m_alert, ALERT_SHRINK_FRAMES, {{&DisplayObject::scaleX, 1}, {&DisplayObject::scaleY, 1}});
    // Both tweens are started now, and the delay lets the fade wait. The ring shrinks from radius
    // 36 to 9 by frame 20, and fades from frame 80 to 100.
    tween(m_alert, ALERT_FADE_FRAMES, {{&DisplayObject::alpha, 0}},
          {.delay = ALERT_SHRINK_FRAMES + ALERT_STAY_FRAMES});
}

}  // namespace qor
