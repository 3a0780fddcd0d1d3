#pragma once

#include <memory>

#include "stage/shots.h"
#include "world/core/action.h"

namespace qor {

class BattlePicture;
class FireMBasic;
class HurtMBasic;

// Something that the battle's picture does at the end of a tick, and perhaps of later ones.
class IMAction {
public:
    explicit IMAction(int tick) : m_tick(tick) {}
    virtual ~IMAction() = default;

    int _getTick() const { return m_tick; }
    // True asks to run again, at the tick to which the action has moved itself on by then.
    virtual bool _execute(BattlePicture& picture) = 0;
    // Of held beams: the world's action goes on for another period, or ends.
    virtual void _setRepeat(const IAction& /*beam*/, bool /*goesOn*/) {}

protected:
    int m_tick;
};

class FireMAction : public IMAction {
public:
    FireMAction(int tick, std::shared_ptr<IAction> shot);

protected:
    const std::shared_ptr<IAction> m_action;
    FireMBasic& m_creator;
    HurtMBasic& m_target;
};

// A projectile that follows its target, from the shot to the hit.
class AimedRocketMAction : public FireMAction {
public:
    using FireMAction::FireMAction;
    bool _execute(BattlePicture& picture) override;

private:
    void launch(BattlePicture& picture);

    std::unique_ptr<FlyShot> m_shot;
    IntPoint m_goal;
    int m_passed = 0;
};

// A beam as short as a flash.
class LaserLightMAction : public FireMAction {
public:
    using FireMAction::FireMAction;
    bool _execute(BattlePicture& picture) override;

private:
    std::unique_ptr<FreeShot> m_beam;
};

// A beam that is held for as long as the weapon fires.
class LaserContinualMAction : public FireMAction {
public:
    using FireMAction::FireMAction;
    bool _execute(BattlePicture& picture) override;
    void _setRepeat(const IAction& beam, bool goesOn) override;

private:
    std::unique_ptr<FreeShot> m_beam;
    int m_periodEnd = 0;
    bool m_repeat = true;
};

}  // namespace qor
