#pragma once

#include <memory>

#include "stage/shots.h"
#include "world/core/action.h"

namespace qor {

class BattleView;
class FireMBasic;
class HurtMBasic;

// A visual effect. BattleView runs it at the end of the tick _getTick().
class IMAction {
public:
    explicit IMAction(int tick) : m_tick(tick) {}
    virtual ~IMAction() = default;

    int _getTick() const { return m_tick; }
    // Runs the effect. Returns true if it must run again, at the tick that _getTick() then returns.
    virtual bool _execute(BattleView& view) = 0;
    // Sets whether a continuous beam goes on after the weapon's current shot.
    virtual void _setRepeat(const IAction& /*beam*/, bool /*goesOn*/) {}

protected:
    int m_tick;  // the tick at which the effect runs next
};

// A visual effect of a shot. `shot` is the simulation's action for the same shot.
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
    IntPoint m_goal;  // the target's last known position
    int m_elapsedTicks = 0;
};

// A beam that lasts for a single shot.
class LaserLightMAction : public FireMAction {
public:
    using FireMAction::FireMAction;
    bool _execute(BattleView& view) override;

private:
    std::unique_ptr<FreeShot> m_beam;
};

// A beam that continues from shot to shot while the weapon fires at the same target.
class LaserContinualMAction : public FireMAction {
public:
    using FireMAction::FireMAction;
    bool _execute(BattleView& view) override;
    void _setRepeat(const IAction& beam, bool goesOn) override;

private:
    std::unique_ptr<FreeShot> m_beam;
    int m_shotEnd = 0;     // the tick at which the current shot ends
    bool m_repeat = true;  // whether the beam continues after the current shot
};

}  // namespace qor
