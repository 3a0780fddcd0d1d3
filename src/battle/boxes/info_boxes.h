#pragma once

#include "battle/boxes/building_box.h"
#include "battle/boxes/tower_box.h"

namespace qor {

// Shows the info box of the selected tower.
class InfoBoxes : public Container {
public:
    explicit InfoBoxes(BattleGui& gui);

private:
    void selected(const IUserData& object);
    void showTower(Entity& tower);
    void close();
    void onAskedClose(GuiCoordinator::Panel panel);

    BattleGui& m_gui;
    InfoBoxTower m_tower;
    InfoBoxMyBuildingObject m_building;
};

}  // namespace qor
