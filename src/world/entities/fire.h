#pragma once

#include <vector>

#include "world/entities/aiming.h"
#include "world/entities/attack.h"
#include "world/entities/module.h"
#include "world/entities/range.h"

namespace qor {

struct TargetSettings : OrderedRecord {
    void serialize(Fields& fields) override { fields(towerAsTarget, unitAsTarget); }

    bool towerAsTarget = false;
    bool unitAsTarget = true;
};

struct FireParts {
    std::shared_ptr<RangeBasic> range;
    std::shared_ptr<BasicAim> aiming;
    std::shared_ptr<BasicFireRate> fireRate;
    std::shared_ptr<AttackFactoryAbstract> attackFactory;
    std::shared_ptr<TargetSettings> targets;
    int fireMode = 0;
    int rotationSpeed = 1;  // degrees per reference tick (1/30 s)
    bool finishTargetFirst = false;
};

// A weapon. The world calls `_rotateCanon` in every tick, but `_aim` and `_fire` only at the ticks for which
// the weapon has registered itself.
class FireMBasic : public IModule {
public:
    explicit FireMBasic(FireParts parts);

    void _setEntity(Entity& entity) override;
    void _init() override;
    void _dismiss() override;
    bool _isActive() const { return m_active; }

    void _aim();
    void _fire();
    void _rotateCanon();

    Entity* _getTargetedUnit() const { return m_target; }
    // Fills `targets` with all enemy entities of the kinds (units, towers) that this weapon attacks.
    void _getPossibleTargets(std::vector<Entity*>& targets) const;

    const RangeBasic& _getRange() const { return *m_parts.range; }
    BasicFireRate& _getFireRate() const { return *m_parts.fireRate; }
    AttackFactoryAbstract& _getAttackFactory() const { return *m_parts.attackFactory; }
    int _getFireModeIndex() const { return m_parts.fireMode; }

    int _getCanonAngle() const { return m_angle; }
    int _getRotationDuration() const { return m_ticksToTurn; }
    // Lets a tower's new weapon point where the old one did.
    void takeOverAngle(int angle) { m_angle = m_targetAngle = angle; }

private:
    Entity* selectNextTarget() const;
    bool canHit(const Entity& target) const;
    void registerAim();
    void registerFire();
    void turn();
    void sweep();

    FireParts m_parts;
    Entity* m_target = nullptr;
    bool m_active = false;
    int m_aimTick = -1;  // last tick for which aiming was scheduled
    int m_fireTick = -1;
    bool m_waitsForTarget = false;
    bool m_waitsForRotation = false;

    int m_defaultSpeed;
    int m_speed;  // degrees per tick
    int m_angle = 0;
    int m_targetAngle = 0;
    int m_ticksToTurn = 0;
    bool m_rotatedWell = false;  // whether the last turn reached the target angle

    // For towers without a target, which turn their cannon now and then:
    int m_idleTicks = 0;
    int m_nextSweep;
    int m_lastAimedAngle = 0;
    bool m_firstSweep = true;
};

}  // namespace qor
