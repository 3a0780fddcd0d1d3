#pragma once

#include "battle/panel/production_info_panel.h"
#include "battle/panel/production_item.h"

namespace qor {

// Items of the control panel of which one at a time is made. Whoever orders it says so by `follow`; from then
// on the item shows how it stands with it, and pauses and cancels it.
class ProductionGroup : public Container {
public:
    using Kinds = std::vector<BaseEntityFactory*>;

    std::optional<int> progress() const;  // in percent, of what is being made
    int columns() const { return std::min(m_columns, static_cast<int>(m_items.size())); }

protected:
    struct Item {
        BaseEntityFactory& kind;
        ItemProduction cell;
    };
    struct Production {
        Item* item;
        std::string transactionId;
        std::shared_ptr<IGuiAction> action = {};  // once it has begun
        bool canPause = false, canCancel = false;
    };

    ProductionGroup(BattleGui& gui, ProductionInfoPanel& info, const Kinds& kinds, int columns,
                    bool takesAmounts);

    // Once a frame.
    virtual void refresh(Item& item) = 0;
    virtual const char* tipOf(const Item& item) const = 0;
    virtual void ended() {}

    void follow(Item& item, std::string transactionId) { m_current = {&item, std::move(transactionId)}; }
    const Production* productionOf(const Item& item) const;  // null: it isn't the one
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
