#pragma once

#include <memory>

#include "stage/shots.h"
#include "world/core/action.h"

namespace qor {

class BattleView;
class FireMBasic;
class HurtMBasic;

// A visual effect that BattleView runs at the end of one or more ticks.
class IMAction {
public:
    explicit IMAction(int tick) : m_tick(tick) {}
    virtual ~IMAction() = default;

    int _getTick() const { return m_tick; }
    // Returns true if the effect must run again, at the new `_getTick()`.
    virtual bool _execute(BattleView& view) = 0;
    // Tells a continuous beam whether it lasts for another period or ends after the present one.
    virtual void _setRepeat(const IAction& /*beam*/, bool /*goesOn*/) {}

protected:
    int m_tick;  // when the effect runs next
};

// The effect of a shot. It keeps the simulation's action of the shot, which knows the shooter and the target.
class FireMAction : public IMAction {
public:
    FireMAction(int tick, std::shared_ptr<IAction> shot);

protected:
    const std::shared_ptr<IAction> m_action;
    FireMBasic& m_creator;
    HurtMBasic& m_target;
};

// A projectile that follows its target until it hits.
class AimedRocketMAction : public FireMAction {
public:
    using FireMAction::FireMAction;
    bool _execute(BattleView& view) override;

private:
    void launch(BattleView& view);

    std::unique_ptr<FlyShot> m_shot;
    IntPoint m_goal;   // the target's last known position
    int m_passed = 0;  // ticks
};

// A beam that lasts for the weapon's shot duration.
class LaserLightMAction : public FireMAction {
public:
    using FireMAction::FireMAction;
    bool _execute(BattleView& view) override;

private:
    std::unique_ptr<FreeShot> m_beam;
};

// A beam that lasts as long as the weapon fires at the same target.
class LaserContinualMAction : public FireMAction {
public:
    using FireMAction::FireMAction;
    bool _execute(BattleView& view) override;
    void _setRepeat(const IAction& beam, bool goesOn) override;

private:
    std::unique_ptr<FreeShot> m_beam;
    int m_periodEnd = 0;   // tick
    bool m_repeat = true;  // whether the beam continues after m_periodEnd
};

}  // namespace qor
