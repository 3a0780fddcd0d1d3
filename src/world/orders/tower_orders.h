#pragma once

#include "base/point.h"
#include "world/orders/gui_action.h"

namespace qor {

struct Upgrade;

// Another type of tower takes a tower's place, with its angle, mode and experience.
class ActionUpgrade : public IAction, public IGuiAction {
public:
    // Bought ones are paid for when they begin; those that come by themselves cost nothing.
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

// Starts the upgrades that towers have earned by fighting.
class ActionAutoLeveling : public IAction {
public:
    ActionAutoLeveling(int tick, LogicalWorld& world) : IAction(tick), m_world(world) {}
    bool _execute() override;

private:
    LogicalWorld& m_world;
};

// The tower stops fighting at once and is gone after a part of its build time; its health decides what it
// brings.
class ActionSell : public IAction {
public:
    ActionSell(int tick, Entity& tower);
    bool _execute() override;

    static double _getPrice(const Entity& tower);  // what it would bring as it stands there

private:
    void end();

    Entity& m_tower;
    int m_duration;
    bool m_first;  // of the tower's sales; a later one does nothing
    bool m_started = false;
};

// Other weapons and auras of the tower begin to work, and these stop.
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
