/*
 * Declares the queue that turns several orders into productions which run one after another.
 */
#pragma once

#include <vector>

#include "battle/panel/production_group.h"

namespace qor {

// Menu items for units, with a queue of ordered units.
class UnitFactoryGroup : public ProductionGroup {
public:
    UnitFactoryGroup(BattleGui& gui, ProductionInfoPanel& info, const Kinds& kinds);

private:
    void refresh(Item& item) override;
    const char* tipOf(const Item& item) const override { return isPaused(item) ? "Press to go on" : ""; }
    void onProductionEnded() override;

    void tap(Item& item);
    void order(Item& item, int amount);
    void orderOne(Item& item);
    void cancelWaiting(Item& item, int amount);
    void begin(Item& item);
    int waiting(const Item& item) const;

    // One entry for each waiting unit, in order of production, so an item may occur several times.
    // The unit in production isn't included.
    std::vector<Item*> m_queue;
};

}  // namespace qor
