#pragma once

#include "display/text_field.h"
#include "stage/health_bar.h"
#include "stage/looks/bases.h"

namespace qor {

// A player's base. It shows more damage the fewer lives the player has left.
class BaseOnMap : public Listener {
public:
    BaseOnMap(Gstage& stage, const BaseGraphics& look, IntPoint at, std::string_view color, int lives);

    void _updateLifes(int lives);
    void _update();  // called once per displayed frame

private:
    struct PendingExplosion {
        std::string_view animation;
        IntPoint at;
        int delay;  // displayed frames until the explosion starts
    };

    Own<Render> addLoopingPicture(std::string_view picture, IntPoint fromOrigin, Point registration,
                                  int startFrame);
    void _gotoAnimationScene(int state);
    IntPoint at(IntPoint fromOrigin) const { return m_position + m_graphics.origin + fromOrigin; }
    bool isPointerOver() const;

    Gstage& m_stage;
    const BaseGraphics& m_graphics;
    const IntPoint m_position;
    const std::string m_color;
    const int m_initialLifes;
    int m_state = 0;
    SheetBitmap m_building;
    Own<Render> m_light, m_radar;
    std::vector<Own<Render>> m_lamps;
    std::vector<WeakRef<Animation>> m_smoke;
    std::vector<PendingExplosion> m_pendingExplosions;
    HealthBar m_health;
    TextField m_lives{DISPLAY_FONT, 12, 0xFFFFFF};
    bool m_wasPointerOver = false;
};

}  // namespace qor
