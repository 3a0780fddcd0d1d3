#pragma once

#include "battle/panel/production_group.h"

namespace qor {

// Towers. One is chosen and then its place, by two clicks or by dragging it there. While it is built the
// group makes no other.
class TowerFactoryGroup : public ProductionGroup {
public:
    TowerFactoryGroup(BattleGui& gui, ProductionInfoPanel& info, const Kinds& kinds);

private:
    void refresh(Item& item) override;
    const char* tipOf(const Item& item) const override;

    void choose(Item& item);
    void explain();
    void drop() { m_gui._cursorDeativationRequired(); }
    void onDropped() { m_chosen = nullptr; }
    void onPlaceChosen(GridPoint cell);
    void build(Item& item, GridPoint cell);

    Item* m_chosen = nullptr;  // it waits for its place
    bool m_isRefused = false;  // what was pressed last, since another is built
};

}  // namespace qor
