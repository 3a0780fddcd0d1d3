#pragma once

#include <memory>

#include "base/point.h"
#include "world/orders/gui_action.h"

namespace qor {

// Produces a tower or a unit. Each tick costs an equal part of the price; with too little gold, production
// slows down. It waits while the limit of units or towers is reached.
class ActionAbstractProduction : public ActionAbstractGui {
public:
    ActionAbstractProduction(int tick, Entity& entity, std::string transactionId);

    bool _execute() override;
    Entity& _getEntity() const { return m_entity; }
    Status _status() const override;

    void _pause();
    void _resume();
    void _cancel();

protected:
    virtual bool begins() = 0;  // returns false if the entity can't be produced
    virtual void advanced(int /*percent*/) {}
    virtual void finished() = 0;
    virtual void cancelled() = 0;

    Entity& m_entity;

private:
    bool firstRun();
    bool laterRun();
    bool takeSlots();  // returns false if the limit of units or towers is reached
    void pay(int ticks);
    bool hasStopped();  // whether production is paused or cancelled; reports a pause to IGuiNotifier
    void finish();

    int m_goldCost;
    double m_goldRate;  // per tick
    double m_goldPaid = 0;
    int m_lastTick;
    bool m_started = false;
    bool m_scheduled = true;  // whether the world will run this action again
    bool m_paused = false;
    bool m_cancelled = false;
    bool m_limited = false;  // whether the limit of units or towers is reached
    bool m_finished = false;
};

class ActionTowerBuild : public ActionAbstractProduction {
public:
    ActionTowerBuild(int tick, Entity& tower, GridPoint cell, std::string transactionId);

protected:
    // Checks the order, which may be outdated or come from a modified program.
    virtual bool isAllowed() const;
    bool begins() override;
    void advanced(int percent) override;
    void finished() override;
    void cancelled() override;

    const GridPoint m_cell;
};

// Produces a unit, which then waits in its player's base.
class ActionUnitProduce : public ActionAbstractProduction {
public:
    using ActionAbstractProduction::ActionAbstractProduction;

protected:
    bool begins() override;
    void finished() override;
    void cancelled() override;
};

class ActionProduceChange : public IAction {
public:
    enum Change { PAUSE, RESUME, CANCEL };
    ActionProduceChange(int tick, std::shared_ptr<ActionAbstractProduction> production, Change change)
        : IAction(tick), m_production(std::move(production)), m_change(change) {}
    bool _execute() override;

private:
    std::shared_ptr<ActionAbstractProduction> m_production;
    Change m_change;
};

}  // namespace qor
