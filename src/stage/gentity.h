#pragma once

#include "stage/health_bar.h"
#include "stage/looks/entities.h"
#include "world/core/battle_view.h"

namespace qor {

// The pictures of one unit or tower: body, shadow, gun, health bar and icons.
class GEntity : public IGEntity {
public:
    // `look` is the id of a GEntitySettings. If it is unknown, logs an error and shows neither body, gun nor
    // shadow.
    GEntity(Gstage& stage, std::string_view look, std::string_view color, IntPoint at, IUserData object);
    ~GEntity() override;

    void _setPosition(IntPoint at);
    void _setAngle(int degrees);  // turns the body
    void _setGunAngle(double degrees);
    // Turns the gun towards the target, by 1/`ticks` of the remaining angle.
    void _setGunAngleByPoint(IntPoint target, int ticks);
    IntPoint _getGunPostion() const;  // the muzzle, where shots start

    void _setHealthBar(int percent) override { m_health._setHealth(percent); }
    void _setHealthBarView(HealthBar::Mode mode) { m_health._setHealthBarView(mode); }
    void _setGraphicsFreeze(bool frozen) override;
    void _setGraphicsGoldMining();
    void _setGraphicsSwithMode(int mode) override;
    void _setGraphicsShowPromotion(int level) override;
    void _setGraphicsShowCriticalShot() override;
    void _setGraphicsHealing() override;
    void _setGraphicsShowUpgreat() override;

    void _update();  // called once per tick

private:
    // Colours the unit or tower. The colour fades within 24 ticks.
    struct Flash {
        float red, green, blue;
        int visibleTicks;  // the colour appears when fewer than this many ticks of the flash are left
    };

    Own<Render> createRender(std::string_view suffix) const;
    void showEvent(std::string_view animation, const Flash& flash);
    void applyTint();

    Gstage& m_stage;
    const GEntitySettings* m_settings;
    const std::string m_color;
    IntPoint m_position;
    int m_angle = 0;
    double m_gunAngle = 0;

    Container m_bodyAndGun;
    Own<Render> m_shadow, m_body, m_top, m_badge, m_modeMark;
    Own<GuiButton> m_button;
    HealthBar m_health;
    WeakRef<Animation> m_mining;

    bool m_frozen = false;
    Flash m_flash{};
    int m_flashTicksLeft = 0;
};

}  // namespace qor
