#pragma once

#include "battle/field/radar.h"
#include "battle/gui.h"
#include "display/shape.h"
#include "gui/component.h"
#include "gui/gestures.h"

namespace qor {

// Shows the minimap, and scrolls the battlefield when the player presses the minimap, drags the battlefield
// or holds an arrow key.
class Minimap : public Component {
public:
    explicit Minimap(BattleGui& gui);

    bool _goLeft = false, _goRight = false;  // the battlefield scrolls while one of these is true

private:
    void onPress(PointerEvent&);
    void onAnyPress(PointerEvent& event);
    void onAnyRelease(PointerEvent&);
    void onFrame();
    void onWaypointDragged(bool dragged);
    void centreOn(IntPoint at);
    void moveBy(IntPoint distance);
    void followPointer();
    void moveFrame(Point to);
    void onTowerHit(Entity& tower);
    void onLives(int lives);
    void showAlert(IntPoint at);

    BattleGui& m_gui;
    const IntPoint m_map, m_view;  // sizes in pixels: of the battlefield, and of its visible part
    const Point m_scale;           // minimap pixels per battlefield pixel
    const IntPoint m_maxFramePosition;
    MinimapRadar m_radar;
    FilledRectangle m_shade{MinimapRadar::WIDTH, MinimapRadar::HEIGHT, 0x33000000};
    Shape m_frame, m_alert;
    int m_lives;
    struct Attack {
        IntPoint at;
        int lastHit;  // tick
    };
    std::vector<Attack> m_attacks;                  // attacks about which the player has been alerted
    std::optional<IntPoint> m_battlefieldPosition;  // the last one emitted by `_minimapPositionChanged`
    bool m_held = false, m_locked = false;
    MouseGestoControler m_drag;
};

}  // namespace qor
