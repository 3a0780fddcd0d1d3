/*
 * Plays out the simulation's shots as projectiles and beams. BattleView calls _execute when an
 * effect's tick is due; the call moves m_tick on before it returns true, and false ends the
 * effect. A rocket runs at every tick of its flight, a light laser only at its start and end, and
 * a continual laser at every tick until its shot isn't renewed or its target is lost. Where the
 * graphics settings are missing, the shot is still heard but not drawn.
 */
#include "stage/fire_effects.h"

#include "stage/battle_view.h"
#include "world/config/entity_factory.h"
#include "world/entities/fire_actions.h"

namespace qor {
namespace {

StageLayer layerOf(const Entity& entity) {
    return clampLayer(entity._getParentFactory()._getSettings().graphical->layer);
}

}  // namespace

// m_action is declared before the two references and therefore set first. They must read it and
// not shot, which has been moved from by then. The cast throws std::bad_cast for an action that
// isn't an ActionBasicFire.
FireMAction::FireMAction(int tick, std::shared_ptr<IAction> shot)
    : IMAction(tick),
      m_action(std::move(shot)),
      m_creator(dynamic_cast<const ActionBasicFire&>(*m_action)._getCreator()),
      m_target(dynamic_cast<const ActionBasicFire&>(*m_action)._getTarget()) {}

bool AimedRocketMAction::_execute(BattleView& view) {
    const Entity& target = m_target._getEntity();
    // Once the target can't be used, the rocket flies on to its last known position. The first
    // call sets the goal in any case, because launch needs one.
    if (target._getCanBeUsed() || m_elapsedTicks == 0) m_goal = target._getLogicalPositionAsIntPoint();
    ++m_tick;
    const AttackFactoryAbstract& weapon = m_creator._getAttackFactory();
    const FlyShotDefinition& shot = *weapon._getFlyShotDefinition();
    if (m_elapsedTicks++ == 0) {
        launch(view);
        view._addSound(shot.soundId, m_creator._getEntity()._getLogicalPosition());
        return m_shot != nullptr;
    }
    // Play the explosion's sound 1 to 3 ticks before the projectile hits. Flights of less than 4 ticks have
    // no explosion sound.
    const int soundTick = (weapon._getShotDuration() - 1) / 3 * 3;
    // m_elapsedTicks was already incremented above, hence the - 1. A duration of 10 gives sound
    // tick 9, a duration of 9 gives 6, and a duration of 3 gives 0, which means no sound.
    if (soundTick > 0 && m_elapsedTicks - 1 == soundTick)
        view._addSound(shot.explosionSoundId, _getPointFromIntPoint(m_goal));
    // m_shot can't be null here: if the launch failed, the first call returned false and the
    // effect was dropped.
    return m_shot->_update(m_goal);
}

void AimedRocketMAction::launch(BattleView& view) {
    const AttackFactoryAbstract& weapon = m_creator._getAttackFactory();
    const FlyShotSettings* settings = _getFlycShotSettings(weapon._getFlyShotDefinition()->id);
    if (!settings) return;
    const Entity& shooter = m_creator._getEntity();
    const StageLayer from = layerOf(shooter), to = layerOf(m_target._getEntity());
    // The third layer lies one above the middle of the other two, rounded down: layers 2 and 5
    // give 9 / 2 = 4.
    m_shot = std::make_unique<FlyShot>(view._getStage(), *settings, view._getGunPostion(shooter), m_goal,
                                       ShotLayers{from, to, clampLayer((from + to + 2) / 2)},
                                       weapon._getShotDuration());
}

bool LaserLightMAction::_execute(BattleView& view) {
    // This is the second and last run. Created at tick 100 with a duration of 8, the beam is
    // removed at tick 108, and BattleView leaves the effect alone in between.
    if (m_beam) {
        m_beam->_remove();
        return false;
    }
    const Entity &shooter = m_creator._getEntity(), &target = m_target._getEntity();
    if (!shooter._getCanBeUsed() || !target._getCanBeUsed()) return false;
    const AttackFactoryAbstract& weapon = m_creator._getAttackFactory();
    const FreeShotDefinition& shot = *weapon._getFreeShotDefinition();
    view._addSound(shot.soundId, target._getLogicalPosition());
    const FreeShotSettings* settings = _getFreeShotSettings(shot.id);
    if (!settings) return false;
    m_beam = std::make_unique<FreeShot>(view._getStage(), *settings, view._getGunPostion(shooter),
                                        target._getLogicalPositionAsIntPoint(),
                                        ShotLayers{EFFECT_EARTH, EFFECT_EARTH, EFFECT_EARTH});
    m_tick += weapon._getShotDuration();
    return !m_beam->endsByItself();
}

void LaserContinualMAction::_setRepeat(const IAction& beam, bool goesOn) {
    if (&beam == m_action.get()) m_repeat = goesOn;
}

// Keeps the beam on its moving target. The simulation decides after each shot whether to keep firing.
bool LaserContinualMAction::_execute(BattleView& view) {
    const Entity &shooter = m_creator._getEntity(), &target = m_target._getEntity();
    const AttackFactoryAbstract& weapon = m_creator._getAttackFactory();
    const IntPoint goal = target._getLogicalPositionAsIntPoint();
    if (!m_beam) {
        const FreeShotDefinition& shot = *weapon._getFreeShotDefinition();
        view._addSound(shot.soundId, target._getLogicalPosition());
        const FreeShotSettings* settings = _getFreeShotSettings(shot.id);
        if (!settings) return false;
        m_beam = std::make_unique<FreeShot>(
            view._getStage(), *settings, view._getGunPostion(shooter), goal,
            ShotLayers{clampLayer(shot.startLayer), clampLayer(shot.goalLayer), clampLayer(shot.laserLayer)});
        m_shotEnd = m_tick + weapon._getShotDuration();
        ++m_tick;
        return true;
    }
    // With a start at tick 100 and a duration of 10, this is reached at tick 110. If m_repeat is
    // set, the end moves to 120 and the flag is cleared, so each further shot needs a new
    // _setRepeat. Otherwise the end goes back to 110, and the test after the increment, 110 < 111,
    // removes the beam.
    if (m_tick == m_shotEnd) {
        m_shotEnd += weapon._getShotDuration();
        if (!std::exchange(m_repeat, false)) m_shotEnd = m_tick;
    }
    ++m_tick;
    if (m_shotEnd < m_tick || !target._getCanBeUsed()) {
        m_beam->_remove();
        return false;
    }
    // If the shooter is out of use or its weapon inactive, the beam stays where it was last drawn
    // until the shot ends.
    if (shooter._getCanBeUsed() && m_creator._isActive())
        m_beam->_updatePosition(view._getGunPostion(shooter), goal);
    return true;
}

}  // namespace qor
