/*
 * Turns what the simulation reports about its entities into stage pictures, effects and sounds.
 * Most calls only file something under the entity's address or in a list; _tickMe then runs the
 * effects, updates the pictures and the stage, and plays the repeating sounds that are due. Until
 * _begin has created the stage, calls that draw have no effect, while single sounds go straight to
 * the sound engine. Because entity addresses serve as keys and _tickMe follows them, an entity
 * must be taken out through _removeGEntity or _entityDestroyed before it is freed.
 */
#include "stage/battle_view.h"

#include "base/log.h"
#include "world/config/entity_factory.h"
#include "world/core/logical_world.h"
#include "world/core/player.h"
#include "world/entities/auras.h"
#include "world/map/map_logic.h"

namespace qor {
namespace {

constexpr Logger logger("stage.BattleView");

const GraphicalDescriptionSettings& graphicsOf(const Entity& entity) {
    return *entity._getParentFactory()._getSettings().graphical;
}

}  // namespace

BattleView::~BattleView() = default;

void BattleView::_begin(LogicalWorld& world, RenderManager& pictures, std::string_view quality) {
    // m_world and m_stage must both be set before placeBases, which reads the world's owners and
    // hands the stage to each base.
    m_world = &world;
    const MapDefinition& map = world._getMapLogic()._getMapDefinition();
    const IntPoint size{map.dimensions->physicalWidth, map.dimensions->physicalHeight};
    m_stage = std::make_unique<Gstage>(pictures, size, Quality(quality));
    m_stage->_setMap(map);
    placeBases();
    for (const auto& placement : map.placements)
        m_stage->_addAmimation(placement->graphicId, NO_REGISTER, placement->pixel(), 1);
}

void BattleView::placeBases() {
    const MapDefinition& map = m_world->_getMapLogic()._getMapDefinition();
    for (const Owner* owner : m_world->_getOwners()) {
        Player& player = owner->_getPlayer();
        const PositionDefinition& position = map.positionOf(player._getMapPosition());
        if (!position.hasBase()) continue;
        const BaseGraphics* look = _getBaseGraphics(position.baseGraphicId);
        // A missing look costs only this one base: the loop goes on with the next owner.
        if (!look) {
            logger.error("There are no graphics for the base '{}'", position.baseGraphicId);
            continue;
        }
        ResourcesContainer& resources = player._getResources();
        // Each base is a heap object of its own, so the reference registered with _lifesChanged
        // below stays valid when m_bases grows.
        m_bases.push_back(std::make_unique<BaseOnMap>(*m_stage, *look, position.basePosition,
                                                      owner->_getColor(), resources._lifes()));
        resources._lifesChanged.add(*m_bases.back(), &BaseOnMap::_updateLifes);
    }
}

// Returns null for an entity without a picture, such as a tower whose sale has begun. The pointer
// is valid only until that picture is removed or replaced.
GEntity* BattleView::_getGEntity(const Entity& entity) const {
    const auto found = m_entities.find(&entity);
    return found == m_entities.end() ? nullptr : found->second.get();
}

IntPoint BattleView::_getGunPostion(const Entity& shooter) const {
    const GEntity* picture = _getGEntity(shooter);
    return picture ? picture->_getGunPostion() : shooter._getLogicalPositionAsIntPoint();
}

void BattleView::_drawAction(const std::shared_ptr<IAction>& shot) {
    if (!m_stage) return;
    const int now = m_world->_getCurrentTick();
    // The effect is only queued here and first runs in _tickMe, once its tick is reached. Other
    // indices add nothing. The continual laser starts from the action's own tick instead of the
    // current one.
    switch (shot->_getTranslateIndex()) {
        case BASIC_SHOT_TO_LIGHT_LASER:
            m_effects.push_back(std::make_unique<LaserLightMAction>(now, shot));
            break;
        case AIM_ROCKET_TRANS:
            m_effects.push_back(std::make_unique<AimedRocketMAction>(now, shot));
            break;
        case CONTINUAL_LASER_TRANS:
            m_effects.push_back(std::make_unique<LaserContinualMAction>(shot->_getActionTick(), shot));
            break;
    }
}

void BattleView::_tickMe() {
    if (!m_stage) return;
    const int now = m_world->_getCurrentTick();
    // An effect whose tick lies ahead is kept untouched. One that is due runs once and is erased
    // if the call failed or returned false. _execute must not add to m_effects, because erase_if
    // is walking that vector.
    std::erase_if(m_effects, [&](const std::unique_ptr<IMAction>& effect) {
        bool goesOn = false;
        return effect->_getTick() <= now &&
               (!callSafely([&] { goesOn = effect->_execute(*this); }) || !goesOn);
    });
    // The effects have already run, so the gun positions they used date from the previous update.
    // Each picture gets its own callSafely, so that a failure in one doesn't keep the others from
    // updating.
    for (const auto& shown : m_entities)
        callSafely([&] {
            updatePosition(*shown.first, *shown.second);
            shown.second->_update();
        });
    callSafely([&] { m_stage->_update(); });
    playRepeatingSounds(now);
}

void BattleView::_frame() {
    for (const auto& base : m_bases) base->_update();
}

void BattleView::updatePosition(const Entity& entity, GEntity& picture) const {
    if (const MoveMBasic* move = entity._getMoveModule()) {
        picture._setPosition(entity._getLogicalPositionAsIntPoint());
        picture._setAngle(move->_getGEntityRotation());
    }
    // With several active weapons, the last one decides the gun's angle. If its target has no
    // picture, that weapon leaves the angle as it is.
    for (const auto& weapon : entity._getFireModules()) {
        if (!weapon->_isActive()) continue;
        const Entity* target = weapon->_getTargetedUnit();
        if (!target)
            picture._setGunAngle(weapon->_getCanonAngle());
        else if (_getGEntity(*target))
            picture._setGunAngleByPoint(target->_getLogicalPositionAsIntPoint(),
                                        weapon->_getRotationDuration());
    }
}

void BattleView::_addSound(std::string_view id, Point at) { m_sounds._addSound(id, at); }

void BattleView::_addRepeatingSounds(std::initializer_list<std::string_view> ids, int firstTick, int period,
                                     Point at) {
    m_repeatingSounds.push_back({{ids.begin(), ids.end()}, firstTick, period, at});
}

void BattleView::playRepeatingSounds(int tick) {
    for (RepeatingSounds& sounds : m_repeatingSounds) {
        // The test is for equality, so a nextTick that is skipped would never match again. With a
        // first tick of 10 and a period of 25, sounds play at ticks 10, 35 and 60. The list of ids
        // must not be empty, or the upper bound below would be -1.
        if (sounds.nextTick != tick) continue;
        _addSound(sounds.ids[screenRandom().between(0, static_cast<int>(sounds.ids.size()) - 1)], sounds.at);
        sounds.nextTick += sounds.period;
    }
}

void BattleView::_addAnimation(std::string_view id, IntPoint at) {
    if (m_stage) m_stage->_addAmimation(id, EFFECT_EARTH, at);
}

void BattleView::_buildBegun(Entity& tower, const std::shared_ptr<IGuiAction>& build) {
    if (!m_stage) return;
    const IntPoint at = tower._getLogicalPositionAsIntPoint();
    _addSound("Built_TowerDefault", _getPointFromIntPoint(at));
    // The site is stored before the animation is looked up, so a tower with an unknown animation
    // id still gets its button, and removeSite can still take it away.
    BuildingSite& site = m_sites[&tower];
    site.button = make<GuiButton>(*m_stage, IUserData{&tower, build});
    site.button->moveTo(at);
    m_stage->_addGraphicsContainerToStage(*site.button, GRAPHICS_GUI_CLICK);
    const std::string& id = graphicsOf(tower).buildAnimationId;
    if (const AnimationSettings* animation = _getBuildAnimation(id))
        site.animation = m_stage->_addAmimation(*animation, clampLayer(graphicsOf(tower).layer), at, 0,
                                                tower._getOwner()._getColor());
    else
        logger.error("There is no building site animation '{}'", id);
}

// The building site's animation repeats a segment for each stage of the construction, until that stage is
// completed.
void BattleView::_buildProgress(Entity& tower, int percent) {
    const auto site = m_sites.find(&tower);
    if (site == m_sites.end() || !site->second.animation) return;
    Animation& animation = *site->second.animation;
    // With 5 loops, 45 percent gives 225 / 100 = 2, so 1 is passed on as the last completed loop.
    // At 100 percent the result 5 is capped to 4, which leaves the last loop for _buildFinished to
    // end. Below 20 percent nothing is skipped.
    const int reached = std::min(percent * animation._getTotalLoop() / 100, animation._getTotalLoop() - 1);
    if (reached > 0) animation._skipAllLoopsOnTimeLine(reached - 1);
}

// The last frames of the building site's animation play while the finished tower is already shown.
void BattleView::_buildFinished(Entity& tower) { removeSite(tower, &Animation::_finish); }
void BattleView::_buildCancelled(Entity& tower) { removeSite(tower, &Animation::_remove); }

// Finishing and cancelling share this lookup and differ only in the Animation method they pass.
// The site refers to its animation weakly, so erasing the entry doesn't cut off one that is still
// playing out. A tower without a site is ignored.
void BattleView::removeSite(const Entity& tower, void (Animation::*endAnimation)()) {
    const auto site = m_sites.find(&tower);
    if (site == m_sites.end()) return;
    if (site->second.animation) (*site->second.animation.*endAnimation)();
    m_sites.erase(site);
}

void BattleView::_saleBegun(Entity& tower) {
    if (!m_stage) return;
    // From here on _getGEntity returns null for the tower, and _tickMe no longer updates it while
    // the sale animation plays.
    _removeGEntity(tower);
    m_saleAnimations[&tower] =
        m_stage->_addAmimation("laserStart", UNIT_EARTH, tower._getLogicalPositionAsIntPoint());
}

void BattleView::_saleEnded(Entity& tower) {
    _removeGEntity(tower);
    const auto sale = m_saleAnimations.find(&tower);
    if (sale == m_saleAnimations.end()) return;
    // The weak reference is tested because the animation may be gone before the sale ends.
    if (sale->second) sale->second->_remove();
    m_saleAnimations.erase(sale);
}

void BattleView::_setRepeat(const IAction& beam, bool goesOn) {
    // Every effect is asked, and only a continual laser made for this very action reacts.
    for (const auto& effect : m_effects) effect->_setRepeat(beam, goesOn);
}

void BattleView::_addGEntity(Entity& shown) {
    if (!m_stage) return;
    std::unique_ptr<GEntity>& picture = m_entities[&shown];
    // The new picture is built before the assignment destroys an old one, if the entity was
    // already shown.
    picture = std::make_unique<GEntity>(*m_stage, graphicsOf(shown).lookId, shown._getOwner()._getColor(),
                                        shown._getLogicalPositionAsIntPoint(), IUserData{&shown});
    for (const auto& module : shown._getModules())
        if (dynamic_cast<const EconomicBonusKeeperModule*>(module.get())) picture->_setGraphicsGoldMining();
}

void BattleView::_removeGEntity(Entity& gone) { m_entities.erase(&gone); }

void BattleView::_entityDestroyed(Entity& gone) {
    // The ids below come from the entity's factory and not from its picture, so they can still be
    // read after the removal. The entity itself must live until this method returns.
    _removeGEntity(gone);
    _addAnimation(graphicsOf(gone).destroyAnimationId, gone._getLogicalPositionAsIntPoint());
    _addSound(graphicsOf(gone).destroySoundId, gone._getLogicalPosition());
}

void BattleView::_turretSweeps(Entity& idle) {
    _addSound(screenRandom().between(0, 1) == 0 ? "Otocka_1" : "Otocka_2", idle._getLogicalPosition());
}

}  // namespace qor
