/*
 * Runs the battle tick by tick. Actions, aims and shots wait in a ring of stacks, one stack per
 * tick, and actions too far ahead wait in `m_pending` until the ring can take them. A tick runs
 * the modules, then the actions, pathfinding and movement, and finally tells the view; its stack
 * is then emptied for reuse. The functions that place and remove entities keep the owner's lists,
 * the map, the keeper and the modules in step with each other. readState walks the resulting state
 * in a fixed order, so that hash and digest can compare worlds.
 */
#include "world/core/logical_world.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>

#include "base/log.h"
#include "world/config/battle_config.h"
#include "world/config/entity_factory.h"
#include "world/core/gui_notifier.h"
#include "world/core/player.h"
#include "world/entities/auras.h"
#include "world/map/map_logic.h"
#include "world/orders/tower_orders.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {
namespace {

constexpr Logger logger("world.LogicalWorld");

constexpr size_t RESERVED_ENTRIES = 512;

}  // namespace

// `m_references` is built from the member `m_owners`, not from the parameter, which has been moved
// from by then. This relies on `m_owners` being declared first.
LogicalWorld::LogicalWorld(std::vector<Owner*> owners, MapLogic& map, IBattleView& view,
                           IGuiNotifier& notifier,
                           const std::vector<std::shared_ptr<IActionInitializer>>& initializers)
    : m_owners(std::move(owners)),
      m_map(map),
      m_view(view),
      m_notifier(notifier),
      m_references(m_owners),
      m_stacks(RING_SIZE) {
    for (ActionStack& stack : m_stacks) {  // reserve now, so that ticks don't allocate memory
        stack.actions.reserve(RESERVED_ENTRIES);
        stack.aims.reserve(RESERVED_ENTRIES);
        stack.fires.reserve(RESERVED_ENTRIES);
    }
    map._setNotifier(notifier);
    // Entry i holds all sides except the one at position i, and _returnOponents looks it up by the
    // side's id. The ids must therefore equal the positions in `m_owners`: for sides 0, 1 and 2,
    // entry 1 holds 0 and 2.
    for (const Owner* owner : m_owners) {
        m_opponents.emplace_back();
        std::copy_if(m_owners.begin(), m_owners.end(), std::back_inserter(m_opponents.back()),
                     [&](const Owner* other) { return other != owner; });
    }

    const int period = GameConfig::PLACE_PENDING_ACTIONS_FREQUENCY;
    _addAction(actionEvery(period, period, [this] {
        // Runs as an action inside a tick, so an action that is due in this same tick can still be
        // appended to the stack and run.
        schedulePending();
        return true;
    }));
    _addAction(actionEvery(GameConfig::RESOURCE_ADD_FREQUENCY, 1, [this] {
        for (Owner* owner : m_owners) owner->_getPlayer()._getResourceLogic()._increaseResources();
        return true;
    }));
    _addAction(std::make_shared<ActionAutoLeveling>(1, *this));
    _addAction(actionEvery(1, 1, [this] {
        // All sides finish their level check before the first upgrade lock is checked.
        for (Owner* owner : m_owners) owner->_getPlayer()._getRpgLogic()._checkNextLevel();
        for (Owner* owner : m_owners) owner->_getPlayer()._getRpgLogic()._checkUpgradeLocks();
        return true;
    }));

    // The owners must know their world before the scripts get to see them.
    for (Owner* owner : m_owners) owner->_setWorld(*this);
    for (const auto& initializer : initializers) {
        initializer->_offerOwners(m_owners);
        _addAction(initializer);
    }
    for (const auto& position : map._getMapDefinition().positions) {
        if (!position->hasBase()) continue;
        const Point base = _getPointFromIntPoint(position->basePosition);
        // For a base at (100, 200), these are (140, 500) and (140, 230).
        const Point below{base.x + 40, base.y + 300}, above{base.x + 40, base.y + 30};
        view._addRepeatingSounds({"Radar"}, 47, 61, below);
        view._addRepeatingSounds({"Reaktor"}, 5, 102, above);
        view._addRepeatingSounds({"Zakladna_1", "Zakladna_2", "Tazba_surovin"}, 5, 720, above);
    }
}

LogicalWorld::~LogicalWorld() = default;

void LogicalWorld::_tickWorld() {
    if (m_aborted) return;
    // The stop tick starts at 2, so ticks 0, 1 and 2 run without any confirmation. After that, the
    // dispatcher must raise it or the world waits.
    if (m_nextTick > m_stopTick) {
        // The comparison is for equality, so the message appears once per wait and not in every
        // later frame.
        if (++m_framesWaited == FRAMES_BEFORE_NOTICE) m_notifier._writeToConsole("Verifying network...");
        if (m_dispatcher) m_dispatcher->_frameWaited();
        return;
    }
    m_framesWaited = 0;
    // An exception from the tick or from the dispatcher ends the battle, because a tick that ran
    // only in part can't be continued. runTick didn't get to reset `m_running`, so it is done
    // here.
    try {
        runTick();
        if (m_dispatcher) m_dispatcher->_tick(m_currentTick);
    } catch (const std::exception& error) {
        m_running = false;
        _abort(error.what());
    }
}

void LogicalWorld::_abort(const std::string& reason) {
    if (m_aborted) return;
    // Set before the signal is emitted, so that a handler that calls _abort again returns at once
    // and the first reason stands.
    m_aborted = true;
    logger.fatal("tick {0}: {1}", m_currentTick, reason);
    _aborted(reason);
}

void LogicalWorld::_setStopTick(int tick) { m_stopTick = std::max(m_stopTick, tick); }

int LogicalWorld::windowLength() const {
    // During a tick the window starts one tick earlier, at the current tick instead of the next.
    // The extra tick keeps its end in the same place.
    return GameConfig::AMOUNT_OF_ACTIONSTACKS_IN_WORLD + (m_running ? 1 : 0);
}

void LogicalWorld::_addAction(std::shared_ptr<IAction> action) {
    const int offset = action->_getActionTick() - m_currentTick;
    if (offset < 0) throw ArgumentError("an action for a tick that is over");
    // The view must be told first, because `action` is moved away below. Actions that runActions
    // schedules again pass here too and are shown again.
    if (action->_getTranslateIndex() != NO_TRANS) _show(&IBattleView::_drawAction, action);
    // If the constant were 100, an action added during tick 40 would go straight into the ring up
    // to tick 139, and from tick 140 on into `m_pending`.
    if (offset < windowLength() - 1)
        stackOf(firstTickOfWindow() + offset).actions.push_back(std::move(action));
    else
        m_pending.push_back(std::move(action));
}

void LogicalWorld::_addDispatcherAction(std::shared_ptr<IAction> action) {
    m_confirmedActions.push_back(std::move(action));
}

void LogicalWorld::schedulePending() {
    std::erase_if(m_pending, [this](std::shared_ptr<IAction>& action) {
        const int tick = action->_getActionTick();
        if (tick - firstTickOfWindow() >= windowLength() - 1) return false;
        // Leaves an empty pointer in the list, which returning true then erases. Actions for the
        // same tick keep their order.
        stackOf(tick).actions.push_back(std::move(action));
        return true;
    });
}

void LogicalWorld::_unregisterAim(FireMBasic& weapon, int tick) {
    // The slot of a past tick may already belong to a later one: ticks 10 and 266 share slot 10.
    // Without this test, cancelling a past aim could delete a future one.
    if (tick >= m_currentTick) std::erase(stackOf(tick).aims, &weapon);
}

void LogicalWorld::_unregisterFire(FireMBasic& weapon, int tick) {
    if (tick >= m_currentTick) std::erase(stackOf(tick).fires, &weapon);
}

void LogicalWorld::runTick() {
    // From here until `m_running` is reset, the window includes the current tick, so actions can
    // still be added to the stack that is being run.
    m_currentTick = m_nextTick++;
    m_running = true;
    ActionStack& stack = stackOf(m_currentTick);
    // Each order goes to the very front: A, B and C run as C, B, A, then the actions that were
    // already scheduled.
    for (auto& action : m_confirmedActions) stack.actions.insert(stack.actions.begin(), std::move(action));
    m_confirmedActions.clear();

    runModules(stack);
    runActions(stack);
    m_map._getPathfinding()._tickPathfindingControler();
    moveBodies();
    _show(&IBattleView::_tickMe);

    // The slot must be empty before the ring comes round to it again, 256 ticks later. Clearing a
    // vector keeps its capacity, so the reserved memory is used again.
    stack.actions.clear();
    stack.aims.clear();
    stack.fires.clear();
    m_running = false;
}

// Modules can be added and removed during these loops. An added module still runs in this tick, and the
// module after a removed one is skipped. All peers do the same, so their battles stay equal.
void LogicalWorld::runModules(ActionStack& stack) {
    const auto& moving = m_keeper._getMoveEntities();
    for (size_t i = 0; i < moving.size(); ++i) moving[i]->_prepareStep();
    for (size_t i = 0; i < stack.aims.size(); ++i)
        if (stack.aims[i]->_getEntity()._getCanBeUsed()) stack.aims[i]->_aim();
    const auto& turning = m_keeper._getCannonMoveEntities();
    for (size_t i = 0; i < turning.size(); ++i) turning[i]->_rotateCanon();
    for (size_t i = 0; i < stack.fires.size(); ++i) stack.fires[i]->_fire();
}

void LogicalWorld::runActions(ActionStack& stack) {
    // The list can grow while it runs, so the loop uses an index and compares with the current
    // size. The pointer is copied because growth can move the elements, and the copy keeps the
    // action alive while it executes.
    for (size_t i = 0; i < stack.actions.size(); ++i) {
        const std::shared_ptr<IAction> action = stack.actions[i];
        if (!action->_execute()) continue;
        // An action that returns true wants to run again and must have set its next tick itself.
        // The current tick is allowed and puts it at the end of this same list, so an action that
        // never advances its tick would keep the loop going forever. An earlier tick throws, which
        // aborts the battle.
        if (action->_getActionTick() < m_currentTick)
            throw ArgumentError("Pokus o zarazeni recyklovane akce s nizsim tickem nez je ten nasledujici");
        _addAction(action);
    }
}

void LogicalWorld::moveBodies() {
    // A unit that was removed during this tick is still in the list and takes its last step before
    // it is dropped below.
    for (Entity* unit : m_bodies) {
        PhysicalBody& body = unit->_getBody();
        body.position.x += body.step.x;
        body.position.y += body.step.y;
    }
    for (Entity* gone : m_removedUnits) std::erase(m_bodies, gone);
    m_removedUnits.clear();
}

// Moves the unit from the waiting list to the owner's entities, so that readState doesn't meet it
// twice. A unit placed by an action is already in `m_bodies` when moveBodies runs in the same
// tick.
void LogicalWorld::_placeUnit(Entity& unit) {
    unit._getOwner()._removeUnitFromPrereleaseUnits(unit);
    unit._getOwner()._addEntity(unit);
    unit.setOnMap();
    m_bodies.push_back(&unit);
    initModules(unit);
}

// The tower only occupies its place for now: its modules are not started until _runTower. The grid
// tile must be set here, because _runTower and _removeBuildingEntity use it without a null test.
void LogicalWorld::_placeTower(Entity& tower, bool fillPath) {
    tower._getOwner()._addBuildingTower(tower);
    tower.setOnMap();
    const IntPoint position = tower._getLogicalPositionAsIntPoint();
    tower._setGridTile(m_map._getMapObjectByPixel(position));
    if (fillPath) setFilled(_screenToGrid(position, MapConfig::TILE_WIDTH), true);
}

void LogicalWorld::_runTower(Entity& tower) {
    Owner& owner = tower._getOwner();
    owner._removeTowerFromBuildingTowers(tower);
    owner._addEntity(tower);
    initModules(tower);
    for (const auto& bonus : tower._getGridTile()->buildBonuses) _placeBonus(*bonus, tower);
    // Lets the listed auras of the same side take in the new tower. Auras of other sides are
    // passed over.
    for (IAuraModule* aura : m_keeper._getAuraModules())
        if (&aura->_getEntity()._getOwner() == &owner && aura->_shouldPlaceAura(tower))
            aura->_placeAura(tower);
    _runActionKeepers(tower, tower._getEntityActionKeepers()._getBuildFinishedActionKeepers());
    m_notifier._continualRangeChanged(tower);
}

void LogicalWorld::initModules(Entity& entity) {
    if (MoveMBasic* move = entity._getMoveModule()) {
        m_keeper._addMoveModule(*move);
        move->_init();
    }
    const int mode = entity._getCurrentFireModeIndex();
    // Only the weapons of the current fire mode start. In mode 1, a weapon of mode 0 stays idle.
    for (const auto& weapon : entity._getFireModules())
        if (weapon->_getFireModeIndex() == mode) weapon->_init();
    for (const auto& module : entity._getModules()) {
        const auto* aura = dynamic_cast<IAuraModule*>(module.get());
        // Modules that aren't auras start in any mode. An aura starts if it belongs to the current
        // mode or is marked to work all the time.
        if (!aura || aura->_getFireModeIndex() == mode ||
            aura->_getFireModeIndex() == GameConfig::USE_AURA_ALL_THE_TIME)
            module->_init();
    }
    entity._setFirstTick(m_currentTick);
}

// Takes an entity out of the battle but doesn't delete the object. With `fromLimiter` false, its
// slots stay counted for the side.
void LogicalWorld::_removeEntity(Entity& entity, bool freeTile, bool fromLimiter) {
    // Comes before setFilled, so that a leaving unit is no longer among those told about the
    // changed cell.
    m_keeper._removeEntity(entity);
    // Only noted here; moveBodies drops the unit from `m_bodies` at the end of the tick.
    if (!entity.isTower()) m_removedUnits.push_back(&entity);
    entity._getOwner()._removeEntity(entity);
    entity._getHurtModule()._dismiss();
    for (const auto& weapon : entity._getFireModules()) weapon->_dismiss();
    for (const auto& module : entity._getModules()) module->_dismiss();
    if (freeTile && entity._getGridTile()) setFilled(entity._getGridTile()->position, false);
    if (fromLimiter) entity._getOwner()._getPlayer()._getLimiter()._entityRemoved(entity._getParentFactory());
    // Aims that are still registered for this entity are skipped by runModules because of this
    // flag.
    entity._setCanBeUsed(false);
    if (entity.isTower()) m_notifier._continualRangeChanged(entity);
}

// A tower under construction has no running modules yet, so only the owner's list and the map cell
// need to be undone.
void LogicalWorld::_removeBuildingEntity(Entity& tower) {
    tower._getOwner()._removeTowerFromBuildingTowers(tower);
    setFilled(tower._getGridTile()->position, false);
}

// Costs the opponents lives and rewards the unit's side. It doesn't remove the unit, which takes a
// separate call to _removeEntity.
void LogicalWorld::_entityFinished(Entity& unit) {
    for (Owner* opponent : _returnOponents(unit._getOwner()))
        opponent->_getPlayer()._getResourceLogic()._removeLifes(unit._getLiveDecrease());
    ResourceLogic& resources = unit._getOwner()._getPlayer()._getResourceLogic();
    const EconomicConfig& rules = unit._getOwner()._getPlayer()._getEconomy();
    // For a unit that cost 50 with a `finishReward` of 10, the side is credited 50 and then 10;
    // without the flag, only 10.
    if (rules.finishRewardContainsPrize)
        resources._addGold(unit._getParentFactory()._getProductionInfo().requiredGold);
    resources._addGold(rules.finishReward);
    resources._addExperiences(rules.finishRewardXP);
    _runActionKeepers(unit, unit._getEntityActionKeepers()._getFinishActionKeeper());
}

void LogicalWorld::_runActionKeepers(Entity& entity, const ActionKeepers& keepers) {
    // A keeper may return null, and then there is nothing to schedule.
    for (const auto& keeper : keepers)
        if (auto action = keeper->_generateAction(entity._getOwner(), &entity, m_currentTick))
            _addAction(std::move(action));
}

void LogicalWorld::setFilled(GridPoint cell, bool filled) {
    // The map changes first, so that a unit that looks at it in response to the notice sees the
    // new state.
    filled ? m_map._tileFilled(cell) : m_map._tileFreed(cell);
    for (MoveMBasic* unit : m_keeper._getMoveEntities()) unit->_pathfindingNodeChanged(cell);
}

// Returns the first obstacle found, so a taken cell is reported as TAKEN even if the side couldn't
// build there anyway. The path test comes last and concerns the first opponent's units, so there
// must be at least one opponent.
BuildPlace LogicalWorld::_checkBuildPlace(const BaseEntityFactory& tower, GridPoint cell) {
    const Player& builder = tower._getPlayer();
    const GridTileDefinition& tile = m_map._getMapObjectByPosition(cell);
    if (tile._isUsedByBuilding()) return BuildPlace::TAKEN;
    if (!tile._canBuild(builder._getMapPosition(), tower._getProductionInfo().buildBit))
        return BuildPlace::FORBIDDEN;
    const Player& opponent = _returnOponents(builder._getOwner()).front()->_getPlayer();
    return m_map._isItBlocking(tile.position, opponent._getMapPosition()) ? BuildPlace::BLOCKING
                                                                          : BuildPlace::FREE;
}

const std::vector<Owner*>& LogicalWorld::_returnOponents(const Owner& owner) const {
    return m_opponents[owner._getTxID()];
}

void LogicalWorld::readState(IStateReader& reader) const {
    const auto add = [&](const char* name, auto value) { reader.value(name, static_cast<uint64_t>(value)); };
    const auto addReal = [&](const char* name, double value) {
        // Passes the exact bits, so even a difference in the last digit shows: 0.1 + 0.2 and 0.3
        // give different values.
        reader.value(name, std::bit_cast<uint64_t>(value));
    };
    add("tick", m_currentTick);
    add("random", m_random.state());
    for (const Owner* owner : m_owners) {
        reader.subject(*owner, nullptr);
        const Player& player = owner->_getPlayer();
        const ResourcesContainer& resources = player._getResources();
        addReal("gold", resources._gold());
        addReal("income", resources._income());
        add("lives", resources._lifes());
        add("experience", resources._experiences());
        add("skill points", resources._skillPoints());
        for (const auto& factory : player._getUnitFactories())
            add("waiting units", player._getContainer(factory->_getFactoryName())->_count());
        // The order of the lists and of the entities in them affects the hash, so peers must hold
        // them in the same order and not just with the same content.
        for (const auto* list : {&owner->_getTowers(), &owner->_getBuildingTowers(), &owner->_getUnits(),
                                 &owner->_getPrereleaseUnits()}) {
            add("entities", list->size());
            for (const Entity* entity : *list) {
                reader.subject(*owner, entity);
                add("number", entity->_getTxID());
                addReal("x", entity->_getLogicalPosition().x);
                addReal("y", entity->_getLogicalPosition().y);
                add("hit points", entity->_getHurtModule()._getHealthClass()._getActualHitPoints());
                add("experience", entity->_getEconomicModule()._getExperiences());
                for (const auto& weapon : entity->_getFireModules()) {
                    // A weapon without a target gives -1, which becomes the largest 64-bit value
                    // and so differs from target 0.
                    add("target", weapon->_getTargetedUnit() ? weapon->_getTargetedUnit()->_getTxID() : -1);
                    add("cannon angle", weapon->_getCanonAngle());
                }
            }
        }
    }
}

uint64_t LogicalWorld::hash() const {
    struct Hash : IStateReader {
        void subject(const Owner&, const Entity*) override {}
        // The multiplication after each XOR makes the result depend on the order of the values and
        // not only on which ones occur.
        void value(const char*, uint64_t bits) override { sum = (sum ^ bits) * 0x100000001b3ULL; }
        uint64_t sum = 0xcbf29ce484222325ULL;
    } reader;
    readState(reader);
    return reader.sum;
}

std::string LogicalWorld::digest() const {
    struct Digest : IStateReader {
        void subject(const Owner& side, const Entity* entity) override {
            // Closes the previous subject with its sum and then writes the new label, so a sum
            // stands behind the label it belongs to, as in "world:0000 17:ab12". The last sum is
            // added after readState. The top 16 bits are printed because multiplication carries
            // changes upwards, so they depend on more of the input than the low bits.
            text += fmt::format("{:04x} {}:", sum >> 48,
                                entity ? std::to_string(entity->_getTxID()) : side._getName());
            // Starting again from 0 keeps a difference in one subject from changing the sums of
            // those after it.
            sum = 0;
        }
        void value(const char*, uint64_t bits) override { sum = (sum ^ bits) * 0x9E3779B97F4A7C15ULL; }
        std::string text = "world:";
        uint64_t sum = 0;
    } reader;
    readState(reader);
    return reader.text + fmt::format("{:04x}", reader.sum >> 48);
}

}  // namespace qor
