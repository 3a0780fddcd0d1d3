/*
 * Turns a weapon's shot into actions that the world carries out at a given tick. Most attacks draw
 * their damage and read the weapon's target at the moment of firing, then schedule the hit for the
 * next tick or for the end of the flight. A beam is one action that is kept and told to repeat,
 * and a kamikaze explodes at its own position in the current tick. _setFireModule must be called
 * before a shot, because the world and the target are reached through the weapon.
 */
#include "world/entities/attack.h"

#include <algorithm>

#include "base/amf/fields.h"
#include "base/config.h"
#include "base/maths.h"
#include "world/core/battle_view.h"
#include "world/core/logical_world.h"
#include "world/entities/entity.h"
#include "world/entities/fire.h"
#include "world/entities/fire_actions.h"
#include "world/entities/hurt.h"

namespace qor {

void FreeShotDefinition::serialize(Fields& fields) {
    fields(id, startLayer, goalLayer, laserLayer, soundId, explosionSoundId);
}

void AttackFactoryAbstract::serialize(Fields& fields) {
    fields(m_minDamage, m_maxDamage, m_shotDuration, m_attackTypes, m_effects);
    if (!fields.reading()) return;
    // The conversion comes before the check for 0, so a duration that it turns into 0 is raised to
    // 1 as well.
    if (fields.reading()->convertTicks) m_shotDuration = GameConfig::battleTicks(m_shotDuration);
    if (m_shotDuration == 0) m_shotDuration = 1;
}

// Compares addresses, so an equal effect in another object stays. An effect that isn't held is
// ignored. Erasing may free `effect` if this list was its last owner.
void AttackFactoryAbstract::_removeSpecialEffect(const ISpecialEffect& effect) {
    const auto found = std::find_if(m_effects.begin(), m_effects.end(),
                                    [&](const auto& held) { return held.get() == &effect; });
    if (found != m_effects.end()) m_effects.erase(found);
}

Shot AttackFactoryAbstract::rollShot() {
    return {world()._getRandom().between(m_minDamage, m_maxDamage), this};
}

LogicalWorld& AttackFactoryAbstract::world() const { return m_weapon->_getEntity()._getWorld(); }

// The weapon must have a target when this is called.
HurtMBasic& AttackFactoryAbstract::target() const { return m_weapon->_getTargetedUnit()->_getHurtModule(); }

void AttackFactoryBasic::serialize(Fields& fields) {
    AttackFactoryAbstract::serialize(fields);
    fields.required(definition);
}

void AttackFactoryBasic::_runShot() {
    const Shot shot = rollShot();
    world()._addAction(std::make_shared<ActionBasicFire>(world()._getCurrentTick() + 1, shot, target(),
                                                         BASIC_SHOT_TO_LIGHT_LASER));
}

void FlyShotFactoryBasic::serialize(Fields& fields) {
    AttackFactoryAbstract::serialize(fields);
    fields.required(definition);
}

// The shot duration serves as the flight time: a rocket fired at tick 100 with a duration of 12
// hits at tick 112. The damage is already fixed at the launch.
void FlyShotFactoryBasic::_runShot() {
    const Shot shot = rollShot();
    world()._addAction(std::make_shared<ActionBasicFire>(world()._getCurrentTick() + _getShotDuration(), shot,
                                                         target(), AIM_ROCKET_TRANS));
}

void FlyShotFactorySplash::serialize(Fields& fields) {
    FlyShotFactoryBasic::serialize(fields);
    fields(splashRange);
}

void FlyShotFactorySplash::_runShot() {
    const Shot shot = rollShot();
    world()._addAction(std::make_shared<ActionSplashFire>(world()._getCurrentTick() + _getShotDuration(),
                                                          shot, target(), splashRange));
}

void FreeShotFactoryContinual::serialize(Fields& fields) {
    AttackFactoryAbstract::serialize(fields);
    fields.required(definition);
}

// Called again with the same target, it only keeps the running beam alive and draws no random
// number. For another target, the old beam is ended and a new one hits in the next tick. The
// random draw comes after both early returns, so waiting for m_nextBeamTick doesn't use up a
// number either.
void FreeShotFactoryContinual::_runShot() {
    if (m_beam && &target() == m_lastTarget) {
        m_beam->_setRepeat(true);
        return;
    }
    if (world()._getCurrentTick() < m_nextBeamTick) return;
    endBeam();
    m_lastTarget = &target();
    m_beam = createBeam(world()._getCurrentTick() + 1, rollShot());
    world()._addAction(m_beam);
}

// Delays the weapon's next beam, so that switching the weapon off and on doesn't make it hit more often.
void FreeShotFactoryContinual::_deactivate() {
    // If the beam's next hit is due at tick 50 and the duration is 10, this gives 59. A beam
    // created at 59 hits first at 60, just when the old one would have hit again. The tick must be
    // read before endBeam() drops the beam.
    if (m_beam) m_nextBeamTick = m_beam->_getActionTick() + _getShotDuration() - 1;
    endBeam();
}

// The beam still hits once more, when its next hit is due.
void FreeShotFactoryContinual::endBeam() {
    // Dropping the pointer alone wouldn't end the beam, because the action was also handed to the
    // world.
    if (m_beam) m_beam->_setRepeat(false);
    m_beam.reset();
}

std::shared_ptr<ActionContinualLaserFire> FreeShotFactoryContinual::createBeam(int tick, Shot shot) {
    return std::make_shared<ActionContinualLaserFire>(tick, shot, target());
}

void FreeShotFactoryContinualSlow::serialize(Fields& fields) {
    FreeShotFactoryContinual::serialize(fields);
    fields(slowAmount);
}

// Replaces only the kind of action. The base class still decides when a beam starts, repeats and
// ends.
std::shared_ptr<ActionContinualLaserFire> FreeShotFactoryContinualSlow::createBeam(int tick, Shot shot) {
    return std::make_shared<ActionContinualSlow>(tick, shot, target(), slowAmount);
}

void AttackFactoryKamikaze::serialize(Fields& fields) {
    AttackFactoryAbstract::serialize(fields);
    fields(splashRange, animationId, soundId);
}

// Uses neither target() nor rollShot(), so the weapon needs no target. The explosion gets the
// factory itself instead of a Shot with a damage already drawn.
void AttackFactoryKamikaze::_runShot() {
    const Entity& unit = _getFireModule()._getEntity();
    world()._addAction(std::make_shared<ActionSplashExplosion>(world()._getCurrentTick(), *this,
                                                               unit._getLogicalPositionAsIntPoint()));
    world()._show(&IBattleView::_addAnimation, animationId, unit._getLogicalPositionAsIntPoint());
    world()._show(&IBattleView::_addSound, soundId, unit._getLogicalPosition());
}

}  // namespace qor
