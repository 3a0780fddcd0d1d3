#pragma once

#include <string>
#include <vector>

#include "world/core/action.h"
#include "world/entities/special_effects.h"

namespace qor {

class ActionContinualLaserFire;
class AttackFactoryAbstract;

// A shot that hasn't hit yet. Special effects, such as slowing the target, are applied when it hits.
struct Shot {
    int damage;
    AttackFactoryAbstract* factory;
};

// The animation and the sounds of a rocket.
struct FlyShotDefinition : OrderedRecord {
    void serialize(Fields& fields) override { fields(id, soundId, explosionSoundId); }

    std::string id;
    std::string soundId;
    std::string explosionSoundId;
};
struct FreeShotDefinition : OrderedRecord {
    void serialize(Fields& fields) override;

    std::string id;
    int startLayer = 0;
    int goalLayer = 0;
    int laserLayer = 0;
    std::string soundId;
    std::string explosionSoundId;
};

// What a weapon does when it fires.
class AttackFactoryAbstract : public OrderedRecord {
public:
    void serialize(Fields& fields) override;

    virtual void _runShot() = 0;
    virtual void _targetOutOfRange() {}
    virtual void _deactivate() {}  // called when the weapon is switched off or leaves the battle

    int _getMinDamage() const { return m_minDamage; }
    int _getMaxDamage() const { return m_maxDamage; }
    void _setMinDamage(int damage) { m_minDamage = damage; }
    void _setMaxDamage(int damage) { m_maxDamage = damage; }
    int _getShotDuration() const { return m_shotDuration; }
    void setShotDuration(int ticks) { m_shotDuration = ticks; }
    std::vector<std::string>& _getAttackTypes() { return m_attackTypes; }

    void _addSpecialEffect(std::shared_ptr<ISpecialEffect> effect) { m_effects.push_back(std::move(effect)); }
    void _removeSpecialEffect(const ISpecialEffect& effect);  // removes only one occurrence
    const std::vector<std::shared_ptr<ISpecialEffect>>& _getSpecialEffects() const { return m_effects; }

    FireMBasic& _getFireModule() const { return *m_weapon; }
    void _setFireModule(FireMBasic& weapon) { m_weapon = &weapon; }

    virtual const FlyShotDefinition* _getFlyShotDefinition() const { return nullptr; }
    virtual const FreeShotDefinition* _getFreeShotDefinition() const { return nullptr; }

protected:
    Shot rollShot();  // draws one random number
    LogicalWorld& world() const;
    HurtMBasic& target() const;

private:
    int m_minDamage = 0;
    int m_maxDamage = 0;
    int m_shotDuration = 1;  // ticks, at least 1
    std::vector<std::string> m_attackTypes;
    std::vector<std::shared_ptr<ISpecialEffect>> m_effects;
    FireMBasic* m_weapon = nullptr;
};

// An attack that hits in the next tick.
class AttackFactoryBasic : public AttackFactoryAbstract {
public:
    void serialize(Fields& fields) override;
    void _runShot() override;
    const FreeShotDefinition* _getFreeShotDefinition() const override { return definition.get(); }

    std::shared_ptr<FreeShotDefinition> definition = std::make_shared<FreeShotDefinition>();
};
class AttackFactoryRandom : public AttackFactoryBasic {};

// A rocket that follows its target. The flight time doesn't depend on the distance.
class FlyShotFactoryBasic : public AttackFactoryAbstract {
public:
    void serialize(Fields& fields) override;
    void _runShot() override;
    const FlyShotDefinition* _getFlyShotDefinition() const override { return definition.get(); }

    std::shared_ptr<FlyShotDefinition> definition = std::make_shared<FlyShotDefinition>();
};

// A rocket that explodes where its target was at the launch.
class FlyShotFactorySplash : public FlyShotFactoryBasic {
public:
    void serialize(Fields& fields) override;
    void _runShot() override;

    int splashRange = 0;
};

// A beam that hits repeatedly while the weapon keeps its target.
class FreeShotFactoryContinual : public AttackFactoryAbstract {
public:
    void serialize(Fields& fields) override;
    void _runShot() override;
    void _targetOutOfRange() override { endBeam(); }
    void _deactivate() override;
    const FreeShotDefinition* _getFreeShotDefinition() const override { return definition.get(); }

    std::shared_ptr<FreeShotDefinition> definition = std::make_shared<FreeShotDefinition>();

protected:
    virtual std::shared_ptr<ActionContinualLaserFire> createBeam(int tick, Shot shot);

private:
    void endBeam();

    std::shared_ptr<ActionContinualLaserFire> m_beam;
    HurtMBasic* m_lastTarget = nullptr;
    int m_nextBeamTick = 0;  // earliest tick for a new beam after the weapon was switched off
};

class FreeShotFactoryContinualSlow : public FreeShotFactoryContinual {
public:
    void serialize(Fields& fields) override;

    int slowAmount = 0;  // percent

protected:
    std::shared_ptr<ActionContinualLaserFire> createBeam(int tick, Shot shot) override;
};

// The explosion of a kamikaze unit, triggered by the unit's move module.
class AttackFactoryKamikaze : public AttackFactoryAbstract {
public:
    void serialize(Fields& fields) override;
    void _runShot() override;

    int splashRange = 0;
    std::string animationId;
    std::string soundId;
};

}  // namespace qor
