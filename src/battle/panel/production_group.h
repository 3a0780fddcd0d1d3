#pragma once

#include "battle/panel/production_info_panel.h"
#include "battle/panel/production_item.h"

namespace qor {

// Menu items for towers or units, of which only one at a time is produced. Derived classes order a
// production, and call `trackProduction` to show its progress.
class ProductionGroup : public Container {
public:
    using Kinds = std::vector<BaseEntityFactory*>;

    std::optional<int> progress() const;  // percent; empty if nothing is being produced
    int columns() const { return std::min(m_columns, static_cast<int>(m_items.size())); }

protected:
    struct Item {
        BaseEntityFactory& kind;
        ItemProduction cell;
    };
    struct Production {
        Item* item;
        std::string transactionId;
        std::shared_ptr<IGuiAction> action = {};  // null until the production begins
        bool canPause = false, canCancel = false;
    };

    ProductionGroup(BattleGui& gui, ProductionInfoPanel& info, const Kinds& kinds, int columns,
                    bool takesAmounts);

    virtual void refresh(Item& item) = 0;  // called once a frame
    virtual const char* tipOf(const Item& item) const = 0;
    virtual void onProductionEnded() {}  // called when a production has finished or was cancelled

    void trackProduction(Item& item, std::string transactionId) {
        m_current = {&item, std::move(transactionId)};
    }
    const Production* productionOf(const Item& item) const;  // null if the item isn't being produced
    bool isPaused(const Item& item) const;
    void pause();
    void resume();

    BattleGui& m_gui;
    std::vector<std::unique_ptr<Item>> m_items;
    std::optional<Production> m_current;

private:
    using Action = std::shared_ptr<IGuiAction>;

    void cancel();
    bool isCurrent(const Action& action) const;
    void onFrame();
    void onFirstRound(const Action& action);
    void onPaused(const Action& action);
    void onResumed(const Action& action);
    void onEnded(const Action& action);

    const int m_columns;
};

}  // namespace qor
