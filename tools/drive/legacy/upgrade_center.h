#pragma once

#include "battle/upgrades/upgrade_center.h"

namespace qor::legacy {

// Shows the player's level and all upgrades, with a description of the upgrade under the pointer. Upgrades
// can't be bought here.
class UpgradeCenter : public Container {
public:
    explicit UpgradeCenter(BattleGui& gui);

private:
    void _openCenter();
    void _closeCenter();
    void onAskedClose(GuiCoordinator::Panel panel);
    void onFrame();
    void groupChanged(const std::string& groupId);
    void onEnter(PointerEvent& event);
    void onLeave(PointerEvent&) { m_info.visible = false; }

    BattleGui& m_gui;
    RpgLogic& m_rpg;
    Button m_key;
    Container m_panel;
    Own<Clip> m_ground, m_progress;
    TextField m_level, m_points;
    std::vector<Own<UpgradeTile>> m_tiles;
    UpgradeInfoPanelV2 m_info;
};

}  // namespace qor::legacy
