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

// How the view draws a shot.
enum Translation {
    NO_TRANS,
    BASIC_SHOT_TO_LIGHT_LASER,
    CONTINUAL_LASER_TRANS,
    AIM_ROCKET_TRANS,
};

// Game logic that runs at a given tick of the battle.
class IAction {
public:
    explicit IAction(int tick) : m_tick(tick) {}
    virtual ~IAction() = default;

    // Returns true to run again at the updated `m_tick`.
    virtual bool _execute() = 0;
    int _getActionTick() const { return m_tick; }
    virtual int _getTranslateIndex() const { return NO_TRANS; }

protected:
    int m_tick;
};

// The actions call `work` once, or every `period` ticks until it returns false.
std::shared_ptr<IAction> actionOnce(int tick, std::function<void()> work);
std::shared_ptr<IAction> actionEvery(int period, int firstTick, std::function<bool()> work);

// An action that orders can refer to by its id.
class ITxAction {
public:
    virtual ~ITxAction() = default;
    int _getTxID() const { return m_txId; }
    void _setTxID(int id) { m_txId = id; }

private:
    int m_txId = -1;
};

// An action whose progress is shown on the player's screen. The screen may keep this object after the action
// has ended.
class IGuiAction : public ITxAction, public std::enable_shared_from_this<IGuiAction> {
public:
    enum Status { UNSET_STATUS, PAUSED, CANCELED, RUNNING, LIMITED };

    virtual ~IGuiAction() = default;
    virtual const std::string& _getTransactionId() const = 0;  // id of the order that started the action
    virtual int _progress() const = 0;                         // percent
    virtual Status _status() const = 0;

    SafeSignal<> _progressChanged;
};

}  // namespace qor
