#pragma once

#include "battle/field/radar.h"
#include "battle/gui.h"
#include "display/shape.h"
#include "gui/component.h"
#include "gui/gestures.h"

namespace qor {

// The minimap, with a frame that shows the camera's view. It also moves the camera when the player presses
// the minimap, drags the battlefield or holds a key, and emits the new position of the battlefield.
class Minimap : public Component {
public:
    explicit Minimap(BattleGui& gui);

    bool _goLeft = false, _goRight = false;  // the camera moves while one of these is set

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
    const Point m_scale;           // from the battlefield to the minimap
    const IntPoint m_maxFramePosition;
    MinimapRadar m_radar;
    FilledRectangle m_shade{MinimapRadar::WIDTH, MinimapRadar::HEIGHT, 0x33000000};
    Shape m_frame, m_alert;
    int m_lives;
    struct Attack {
        IntPoint at;
        int lastHit;  // the tick
    };
    std::vector<Attack> m_attacks;                  // for which the player has been alerted
    std::optional<IntPoint> m_battlefieldPosition;  // as last emitted
    bool m_held = false, m_locked = false;
    MouseGestoControler m_drag;
};

}  // namespace qor
