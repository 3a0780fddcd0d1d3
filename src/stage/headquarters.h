#pragma once

#include "display/text_field.h"
#include "stage/health_bar.h"
#include "stage/looks/headquarters.h"

namespace qor {

// A player's headquarters on the map. It falls apart as his lives go.
class BaseOnMap : public Listener {
public:
    BaseOnMap(Gstage& stage, const HeadquartersLook& look, IntPoint at, std::string_view color, int lives);

    void _updateLifes(int lives);
    void _update();  // one displayed frame

private:
    struct Fire {
        std::string_view animation;
        IntPoint at;
        int delay;
    };

    Own<Render> glow(std::string_view picture, IntPoint at, Point registration, int startFrame);
    void _gotoAnimationScene(int state);
    IntPoint at(IntPoint fromOrigin) const { return m_position + m_look.origin + fromOrigin; }
    bool isPointed() const;

    Gstage& m_stage;
    const HeadquartersLook& m_look;
    const IntPoint m_position;
    const std::string m_color;
    const int m_initialLifes;
    int m_state = 0;
    SheetBitmap m_building;
    Own<Render> m_light, m_radar;
    std::vector<Own<Render>> m_lamps;
    std::vector<WeakRef<Animation>> m_smoke;
    std::vector<Fire> m_fires;  // still to come
    HealthBar m_health;
    TextField m_lives{DISPLAY_FONT, 12, 0xFFFFFF};  // beside the bar
    bool m_pointed = false;
};

}  // namespace qor
