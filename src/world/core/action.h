#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/signal.h"

namespace qor {

class Entity;
class FireMBasic;
class HurtMBasic;
class LogicalWorld;
class Owner;

// How the battle's picture draws a shot. It is read each time the action is scheduled.
enum Translation {
    NO_TRANS,
    BASIC_SHOT_TO_LIGHT_LASER,
    CONTINUAL_LASER_TRANS,
    AIM_ROCKET_TRANS,
};

// A piece of game logic that runs at a tick of the battle.
class IAction {
public:
    explicit IAction(int tick) : m_tick(tick) {}
    virtual ~IAction() = default;

    // True asks to run again, at the tick to which the action has moved itself on by then.
    virtual bool _execute() = 0;
    int _getActionTick() const { return m_tick; }
    virtual int _getTranslateIndex() const { return NO_TRANS; }

protected:
    int m_tick;
};

// Plain work at a tick, once, or again and again for as long as it answers true.
std::shared_ptr<IAction> actionOnce(int tick, std::function<void()> work);
std::shared_ptr<IAction> actionEvery(int period, int firstTick, std::function<bool()> work);

// An action that later orders name by its number: a production can be paused, resumed and cancelled.
class ITxAction {
public:
    virtual ~ITxAction() = default;
    int _getTxID() const { return m_txId; }
    void _setTxID(int id) { m_txId = id; }

private:
    int m_txId = -1;
};

// An action whose progress the player follows on the screen, also after its last run.
class IGuiAction : public ITxAction, public std::enable_shared_from_this<IGuiAction> {
public:
    enum Status { UNSET_STATUS, PAUSED, CANCELED, RUNNING, LIMITED };

    virtual ~IGuiAction() = default;
    virtual const std::string& _getTransactionId() const = 0;  // of the request that caused it
    virtual int _progress() const = 0;                         // percent
    virtual Status _status() const = 0;

    SafeSignal<> _progressChanged;
};

}  // namespace qor
