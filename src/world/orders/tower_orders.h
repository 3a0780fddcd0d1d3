#pragma once

#include "base/point.h"
#include "world/orders/gui_action.h"

namespace qor {

struct Upgrade;

// Replaces a tower by another type, which takes over its angle, fire mode and experience.
class ActionUpgrade : public IAction, public IGuiAction {
public:
    // A bought upgrade is paid for when it begins. An automatic upgrade is free.
    ActionUpgrade(int tick, Entity& tower, const Upgrade& upgrade, bool bought,
                  std::string transactionId = {});

    bool _execute() override;
    const std::string& _getTransactionId() const override { return m_transactionId; }
    int _progress() const override { return 1; }
    Status _status() const override { return UNSET_STATUS; }

private:
    bool pay();
    void replace();

    Entity& m_tower;
    const Upgrade& m_upgrade;
    bool m_bought;
    std::string m_transactionId;
    int m_endTick = -1;
};

// Starts the automatic upgrades of all towers that are ready for them.
class ActionAutoLeveling : public IAction {
public:
    ActionAutoLeveling(int tick, LogicalWorld& world) : IAction(tick), m_world(world) {}
    bool _execute() override;

private:
    LogicalWorld& m_world;
};

// A sold tower stops fighting at once. It is removed after a delay, which is proportional to its build time.
class ActionSell : public IAction {
public:
    ActionSell(int tick, Entity& tower);
    bool _execute() override;

    static double _getPrice(const Entity& tower);  // what a sale would pay now

private:
    void end();

    Entity& m_tower;
    int m_duration;
    bool m_isFirstSale;  // false if an earlier order already sells the tower
    bool m_started = false;
};

// Switches a tower to another fire mode, with other weapons and auras.
class ActionToggleMode : public ActionAbstractGui {
public:
    ActionToggleMode(int tick, Entity& tower, int fireMode, std::string transactionId);
    bool _execute() override;

private:
    void toggle();

    Entity& m_tower;
    int m_fireMode;
};

}  // namespace qor
