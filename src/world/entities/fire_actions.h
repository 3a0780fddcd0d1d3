#pragma once

#include "base/point.h"
#include "world/core/action.h"
#include "world/core/bonus.h"
#include "world/entities/attack.h"

namespace qor {

class MoveMBasic;

// A shot that hits its target at the action's tick, wherever the target is by then.
class ActionBasicFire : public IAction {
public:
    ActionBasicFire(int tick, Shot shot, HurtMBasic& target, Translation drawnAs)
        : IAction(tick), m_shot(shot), m_target(target), m_drawnAs(drawnAs) {}

    bool _execute() override;
    int _getTranslateIndex() const override { return m_drawnAs; }
    FireMBasic& _getCreator() const { return m_shot.factory->_getFireModule(); }
    HurtMBasic& _getTarget() const { return m_target; }

protected:
    Shot m_shot;
    HurtMBasic& m_target;
    Translation m_drawnAs;
};

// A shot that explodes where its target was when the shot was fired. The damage decreases with the distance.
class ActionSplashFire : public ActionBasicFire {
public:
    ActionSplashFire(int tick, Shot shot, HurtMBasic& target, int range);
    bool _execute() override;

private:
    IntPoint m_place;
    int m_range;
};

// The explosion of a kamikaze unit. It damages towers only.
class ActionSplashExplosion : public IAction {
public:
    ActionSplashExplosion(int tick, AttackFactoryKamikaze& weapon, IntPoint place)
        : IAction(tick), m_weapon(weapon), m_place(place) {}
    bool _execute() override;

private:
    AttackFactoryKamikaze& m_weapon;
    IntPoint m_place;
};

// A beam that hits at regular intervals until its weapon ends it.
class ActionContinualLaserFire : public ActionBasicFire {
public:
    ActionContinualLaserFire(int tick, Shot shot, HurtMBasic& target)
        : ActionBasicFire(tick, shot, target, CONTINUAL_LASER_TRANS) {}

    bool _execute() override;
    void _setRepeat(bool repeat) { m_repeat = repeat; }

protected:
    virtual void hit();
    virtual void end();

private:
    bool m_repeat = true;
};

class ActionContinualSlow : public ActionContinualLaserFire {
public:
    ActionContinualSlow(int tick, Shot shot, HurtMBasic& target, int slowAmount)
        : ActionContinualLaserFire(tick, shot, target), m_slowAmount(slowAmount) {}

protected:
    void hit() override;
    void end() override;

private:
    int m_slowAmount;
    bool m_applied = false;
    int m_decrease = 0;
};

class ActionRemoveSlowBonus : public IAction {
public:
    ActionRemoveSlowBonus(int tick, std::shared_ptr<Bonus> bonus, MoveMBasic& unit)
        : IAction(tick), m_bonus(std::move(bonus)), m_unit(unit) {}
    bool _execute() override;

private:
    std::shared_ptr<Bonus> m_bonus;
    MoveMBasic& m_unit;
};

}  // namespace qor
