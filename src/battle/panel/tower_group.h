#pragma once

#include "battle/panel/production_group.h"

namespace qor {

// Menu items for towers. The player clicks a tower and then a cell of the battlefield, or drags the tower
// there.
class TowerFactoryGroup : public ProductionGroup {
public:
    TowerFactoryGroup(BattleGui& gui, ProductionInfoPanel& info, const Kinds& kinds);

private:
    void refresh(Item& item) override;
    const char* tipOf(const Item& item) const override;

    void choose(Item& item);
    void showRefusal();
    void cancelChoice() { m_gui._cursorDeativationRequired(); }
    void onChoiceCancelled() { m_chosen = nullptr; }
    void onPlaceChosen(GridPoint cell);
    void build(Item& item, GridPoint cell);

    Item* m_chosen = nullptr;  // the player is choosing a cell for this tower
    bool m_isRefused = false;  // the player pressed an item while another tower was being built
};

}  // namespace qor
