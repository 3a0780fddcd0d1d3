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

void FlyShotDefinition::write(amf::Output& out) const {
    out.writeText(id);
    out.writeText(soundId);
    out.writeText(explosionSoundId);
}

void FlyShotDefinition::read(amf::Input& in) {
    id = in.readText();
    soundId = in.readText();
    explosionSoundId = in.readText();
}

void FreeShotDefinition::write(amf::Output& out) const {
    out.writeText(id);
    out.writeInt(startLayer);
    out.writeInt(goalLayer);
    out.writeInt(laserLayer);
    out.writeText(soundId);
    out.writeText(explosionSoundId);
}

void FreeShotDefinition::read(amf::Input& in) {
    id = in.readText();
    startLayer = in.readInt();
    goalLayer = in.readInt();
    laserLayer = in.readInt();
    soundId = in.readText();
    explosionSoundId = in.readText();
}

void AttackFactoryAbstract::write(amf::Output& out) const {
    out.writeInt(m_minDamage);
    out.writeInt(m_maxDamage);
    out.writeInt(m_shotDuration);
    _serializeVectorOfStrings(m_attackTypes, out);
    out.writeObjects(m_effects);
}

void AttackFactoryAbstract::read(amf::Input& in) {
    m_minDamage = in.readInt();
    m_maxDamage = in.readInt();
    m_shotDuration = in.readInt();
    if (in.convertTicks) m_shotDuration = GameConfig::battleTicks(m_shotDuration);
    if (m_shotDuration == 0) m_shotDuration = 1;
    m_attackTypes = _deserializeVectorOfStrings(in);
    m_effects = in.readObjects<ISpecialEffect>();
}

void AttackFactoryAbstract::_removeSpecialEffect(const ISpecialEffect& effect) {
    const auto found = std::find_if(m_effects.begin(), m_effects.end(),
                                    [&](const auto& held) { return held.get() == &effect; });
    if (found != m_effects.end()) m_effects.erase(found);
}

Shot AttackFactoryAbstract::rollShot() {
    return {world()._getRandom().between(m_minDamage, m_maxDamage), this};
}

LogicalWorld& AttackFactoryAbstract::world() const { return m_weapon->_getEntity()._getWorld(); }

HurtMBasic& AttackFactoryAbstract::target() const { return m_weapon->_getTargetedUnit()->_getHurtModule(); }

void AttackFactoryBasic::write(amf::Output& out) const {
    AttackFactoryAbstract::write(out);
    out.writeObject(definition);
}

void AttackFactoryBasic::read(amf::Input& in) {
    AttackFactoryAbstract::read(in);
    definition = in.readObject<FreeShotDefinition>();
}

void AttackFactoryBasic::_runShot() {
    const Shot shot = rollShot();
    world()._addAction(std::make_shared<ActionBasicFire>(world()._getCurrentTick() + 1, shot, target(),
                                                         BASIC_SHOT_TO_LIGHT_LASER));
}

void FlyShotFactoryBasic::write(amf::Output& out) const {
    AttackFactoryAbstract::write(out);
    out.writeObject(definition);
}

void FlyShotFactoryBasic::read(amf::Input& in) {
    AttackFactoryAbstract::read(in);
    definition = in.readObject<FlyShotDefinition>();
}

void FlyShotFactoryBasic::_runShot() {
    const Shot shot = rollShot();
    world()._addAction(std::make_shared<ActionBasicFire>(world()._getCurrentTick() + _getShotDuration(), shot,
                                                         target(), AIM_ROCKET_TRANS));
}

void FlyShotFactorySplash::write(amf::Output& out) const {
    FlyShotFactoryBasic::write(out);
    out.writeInt(splashRange);
}

void FlyShotFactorySplash::read(amf::Input& in) {
    FlyShotFactoryBasic::read(in);
    splashRange = in.readInt();
}

void FlyShotFactorySplash::_runShot() {
    const Shot shot = rollShot();
    world()._addAction(std::make_shared<ActionSplashFire>(world()._getCurrentTick() + _getShotDuration(),
                                                          shot, target(), splashRange));
}

void FreeShotFactoryContinual::write(amf::Output& out) const {
    AttackFactoryAbstract::write(out);
    out.writeObject(definition);
}

void FreeShotFactoryContinual::read(amf::Input& in) {
    AttackFactoryAbstract::read(in);
    definition = in.readObject<FreeShotDefinition>();
}

void FreeShotFactoryContinual::_runShot() {
    if (m_beam && &target() == m_lastTarget) {
        m_beam->_setRepeat(true);
        return;
    }
    release();
    m_lastTarget = &target();
    m_beam = beam(world()._getCurrentTick() + 1, rollShot());
    world()._addAction(m_beam);
}

// The beam still delivers the hit of its next period.
void FreeShotFactoryContinual::release() {
    if (m_beam) m_beam->_setRepeat(false);
    m_beam.reset();
}

std::shared_ptr<ActionContinualLaserFire> FreeShotFactoryContinual::beam(int tick, Shot shot) {
    return std::make_shared<ActionContinualLaserFire>(tick, shot, target());
}

void FreeShotFactoryContinualSlow::write(amf::Output& out) const {
    FreeShotFactoryContinual::write(out);
    out.writeInt(slowAmount);
}

void FreeShotFactoryContinualSlow::read(amf::Input& in) {
    FreeShotFactoryContinual::read(in);
    slowAmount = in.readInt();
}

std::shared_ptr<ActionContinualLaserFire> FreeShotFactoryContinualSlow::beam(int tick, Shot shot) {
    return std::make_shared<ActionContinualSlow>(tick, shot, target(), slowAmount);
}

void AttackFactoryKamikaze::write(amf::Output& out) const {
    AttackFactoryAbstract::write(out);
    out.writeInt(splashRange);
    out.writeText(animationId);
    out.writeText(soundId);
}

void AttackFactoryKamikaze::read(amf::Input& in) {
    AttackFactoryAbstract::read(in);
    splashRange = in.readInt();
    animationId = in.readText();
    soundId = in.readText();
}

void AttackFactoryKamikaze::_runShot() {
    const Entity& unit = _getFireModule()._getEntity();
    world()._addAction(std::make_shared<ActionSplashExplosion>(world()._getCurrentTick(), *this,
                                                               unit._getLogicalPositionAsIntPoint()));
    world()._getView()._addAnimation(animationId, unit._getLogicalPositionAsIntPoint());
    world()._getView()._addSound(soundId, unit._getLogicalPosition());
}

}  // namespace qor
