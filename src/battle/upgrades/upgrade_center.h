#pragma once

#include "battle/gui.h"
#include "battle/upgrades/upgrade_tile.h"
#include "display/text_field.h"
#include "display/tween.h"
#include "gui/button.h"
#include "gui/component.h"
#include "gui/hold_slider.h"

namespace qor {

class UpgradeInfoPanelV2 : public Container {
public:
    UpgradeInfoPanelV2();
    void show(const RpgUpgradeGroup& group, bool isAffordable);

private:
    TextField m_price, m_required, m_about;
};

// The panel where the player buys upgrades with skill points.
class UpgradeCenterV2 : public Container {
public:
    explicit UpgradeCenterV2(BattleGui& gui);

private:
    void makeHeader();
    void makeTiles();
    void addCategory(RpgUpgradeGroup::Category category, const char* tab, const char* emptyTile);

    void _openCenter();
    void _closeCenter();
    double openY() const;
    // Returns the y coordinate at which the panel is completely above the screen.
    double hiddenY() const { return -m_panel.y - m_slidingPart.height(); }
    void onAskedClose(GuiCoordinator::Panel panel);

    void tapped(UpgradeTile& tile);
    void deselect();
    void refreshSelected();
    void onEnter(PointerEvent& event);
    void onLeave(PointerEvent&);
    void refreshInfo();
    void buy(UpgradeTile& tile);
    void refuse(const RpgUpgradeBacis& upgrade);

    void groupChanged(const std::string& groupId);
    void levelChanged();
    void refreshPoints(int points);
    void refreshExperience(int = 0);

    BattleGui& m_gui;
    RpgLogic& m_rpg;
    Component m_panel{CSSDatabase::_upgradeCenterPanel}, m_buttonPlace{CSSDatabase::_upgradeCenterButton};
    bool m_open = false;

    Button m_button;
    // On `m_button`, `m_fill` shows the player's experience, and `m_glow` shows that the player has reached a
    // new level.
    Own<Clip> m_fill, m_glow;
    WeakRef<Tween> m_pulse;
    Own<Clip> m_levelUp;

    Container m_slidingPart;
    Container m_header;
    Own<Clip> m_experience, m_star;
    TextField m_level, m_points;
    Button m_close;
    std::vector<Own<UpgradeTile>> m_tiles;
    int m_rows = 0;
    Own<Clip> m_buy;
    HoldSlider m_buyStrip;
    UpgradeInfoPanelV2 m_info;
    UpgradeTile *m_selected = nullptr, *m_pointed = nullptr;
};

}  // namespace qor
