#pragma once

#include "stage/health_bar.h"
#include "stage/looks/entities.h"
#include "world/core/battle_view.h"

namespace qor {

// One unit or tower as it is seen: body, shadow and gun, with all that shows its state.
class GEntity : public IGEntity {
public:
    // An unknown look is logged and shows nothing.
    GEntity(Gstage& stage, std::string_view look, std::string_view color, IntPoint at, IUserData object);
    ~GEntity() override;

    void _setPosition(IntPoint at);
    void _setAngle(int bearing);  // of the body
    void _setGunAngle(double bearing);
    // Turns the gun toward a point, so that it gets there in so many ticks.
    void _setGunAngleByPoint(IntPoint target, int ticks);
    IntPoint _getGunPostion() const;  // where shots leave it

    void _setHealthBar(int percent) override { m_health._setHealth(percent); }
    void _setHealthBarView(HealthBar::Mode mode) { m_health._setHealthBarView(mode); }
    void _setGraphicsFreeze(bool frozen) override;
    void _setGraphicsGoldMining();
    void _setGraphicsSwithMode(int mode) override;
    void _setGraphicsShowPromotion(int level) override;
    void _setGraphicsShowCriticalShot() override;
    void _setGraphicsHealing() override;
    void _setGraphicsShowUpgreat() override;

    void _update();  // one tick

private:
    struct Flash {
        float red, green, blue;
        int from;  // of its 24 ticks, the one with which it becomes visible
    };

    Own<Render> picture(std::string_view suffix) const;
    void signal(std::string_view animation, const Flash& flash);
    void applyTint();

    Gstage& m_stage;
    const GEntitySettings* m_look;
    const std::string m_color;
    IntPoint m_position;
    int m_angle = 0;
    double m_gunAngle = 0;

    Container m_standing;  // body and gun: nothing comes between them
    Own<Render> m_shadow, m_body, m_top, m_badge, m_modeMark;
    Own<GuiButton> m_button;
    HealthBar m_health;
    WeakRef<Animation> m_mining;

    bool m_frozen = false;
    Flash m_flash{};
    int m_flashLeft = 0;
};

}  // namespace qor
