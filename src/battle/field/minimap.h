#pragma once

#include "battle/field/radar.h"
#include "battle/gui.h"
#include "display/shape.h"
#include "gui/component.h"
#include "gui/gestures.h"

namespace qor {

// The minimap and the camera, which is the frame on it. The camera is moved by a press on the minimap, by
// dragging the battlefield and by keys, and centred on a point on request; it tells where the battlefield's
// corner lies then.
class Minimap : public Component {
public:
    explicit Minimap(BattleGui& gui);

    bool _goLeft = false, _goRight = false;  // as long as they are set

private:
    void onPress(PointerEvent&);
    void onAnyPress(PointerEvent& event);
    void onAnyRelease(PointerEvent&);
    void onFrame();
    void onPointDragged(bool dragged);
    void centreOn(IntPoint at);
    void moveBy(IntPoint way);
    void followPointer();
    void moveFrame(Point to);
    void onTowerHit(Entity& tower);
    void onLives(int lives);
    void warn(IntPoint at);

    BattleGui& m_gui;
    const IntPoint m_map, m_view;  // the battlefield, and what is seen of it at once
    const Point m_scale;           // of the minimap
    const IntPoint m_travel;       // how far the frame can go
    MinimapRadar m_radar;
    FilledRectangle m_shade{MinimapRadar::WIDTH, MinimapRadar::HEIGHT, 0x33000000};
    Shape m_frame, m_alert;
    int m_lives;
    struct Attack {
        IntPoint at;
        int lastHit;  // the tick
    };
    std::vector<Attack> m_attacks;     // that the player knows of
    std::optional<IntPoint> m_corner;  // as it was told last
    bool m_held = false, m_locked = false;
    MouseGestoControler m_drag;
};

}  // namespace qor
