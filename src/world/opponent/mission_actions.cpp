#include "world/opponent/mission_actions.h"

#include <algorithm>

#include "base/log.h"
#include "base/number.h"
#include "world/config/entity_factory.h"
#include "world/core/battle_view.h"
#include "world/core/gui_notifier.h"
#include "world/core/logical_world.h"
#include "world/core/player.h"
#include "world/map/map_logic.h"
#include "world/orders/production.h"
#include "world/orders/sending.h"
#include "world/orders/tower_orders.h"
#include "world/upgrades/effects.h"

namespace qor {
namespace {

constexpr Logger logger("world.opponent");

constexpr int CHECK_PERIOD = 24;         // ticks between two looks at the units that are left
constexpr const char* ORDER_ID = "xxx";  // no screen follows what a mission orders

LogicalWorld& worldOf(const Occasion& occasion) { return occasion.owner._getLogicalWorld(); }

// Plain work at the occasion's tick.
MakeAction atItsTick(std::function<void(const Occasion&)> work) {
    return [work = std::move(work)](const Occasion& occasion) {
        return actionOnce(occasion.tick, [work, occasion] { work(occasion); });
    };
}

BaseEntityFactory* factoryOf(const Owner& owner, const std::string& name) {
    BaseEntityFactory* factory = owner._getPlayer()._getEntityFactoryByFactoryName(name);
    if (!factory) logger.error("{0} has no factory '{1}'", owner._getName(), name);
    return factory;
}

MakeAction changeFactory(std::string name, std::function<void(TowerFactorySettings&)> change) {
    return atItsTick([name = std::move(name), change = std::move(change)](const Occasion& occasion) {
        if (BaseEntityFactory* factory = factoryOf(occasion.owner, name)) change(factory->_getSettings());
    });
}

Entity* towerOn(const Owner& owner, GridPoint cell) {
    for (Entity* tower : owner._getTowers())
        if (tower->_getGridTile()->position == cell) return tower;
    return nullptr;
}

bool isFree(LogicalWorld& world, GridPoint cell) {
    const GridTileDefinition& tile = world._getMapLogic()._getMapObjectByPosition(cell);
    if (!tile.outOfMap && !tile._isUsedByBuilding()) return true;
    logger.error("no tower can stand on {0}, {1}", cell._x, cell._y);
    return false;
}

IntPoint centreOf(GridPoint cell) { return _gridToScreenCenter(cell, MapConfig::TILE_WIDTH); }

// Missions build as their tables say, wherever there is room.
class MissionTowerBuild : public ActionTowerBuild {
public:
    MissionTowerBuild(int tick, Entity& tower, GridPoint cell, std::string name)
        : ActionTowerBuild(tick, tower, cell, ORDER_ID), m_name(std::move(name)) {}

protected:
    bool isAllowed() const override { return isFree(world(), m_cell); }
    void finished() override {
        ActionTowerBuild::finished();
        if (!m_name.empty()) world()._getEntityKeeper().named[m_name] = &m_entity;
    }

private:
    std::string m_name;
};

const std::vector<Entity*>& opponentsTowers(const Occasion& occasion) {
    return worldOf(occasion)._returnOponents(occasion.owner).front()->_getTowers();
}

int laneIndex(const Wave& wave, const std::string& name) {
    const auto found = std::find_if(wave.lanes.begin(), wave.lanes.end(),
                                    [&](const Lane& lane) { return lane.name == name; });
    if (found == wave.lanes.end()) throw ArgumentError("wave " + wave.name + " has no lane " + name);
    return static_cast<int>(found - wave.lanes.begin());
}

Lane& laneOf(const Occasion& occasion, const std::string& name) {
    return occasion.wave->lanes[laneIndex(*occasion.wave, name)];
}

std::vector<GridPoint> cellsOf(const Lane& lane, const Owner& owner) {
    std::vector<GridPoint> cells;
    for (const auto& waypoint : lane._generateWaypoints(owner))
        cells.push_back(waypoint->target->_getPathfindingPoint());
    return cells;
}

void rewrite(Lane& lane, const std::vector<GridPoint>& cells) {
    lane.points.clear();
    for (const GridPoint cell : cells) lane.points.push_back({cell, {}, true, false, {}});
    if (!cells.empty()) lane.points.back().finishPlace = true;
}

int distance(GridPoint a, GridPoint b) {
    const double dx = a._x - b._x, dy = a._y - b._y;
    return toInt32(std::sqrt(dx * dx + dy * dy));
}

// Smallest first; of equal ones the later comes first.
template <class Rank>
void orderBy(std::vector<Entity*>& towers, Rank rank) {
    std::reverse(towers.begin(), towers.end());
    std::stable_sort(towers.begin(), towers.end(),
                     [&](const Entity* a, const Entity* b) { return rank(*a) < rank(*b); });
}

void orderByType(std::vector<Entity*>& towers, const TowerSearch& search) {
    std::vector<Entity*> preferred, others;
    for (Entity* tower : towers)
        (tower->_getParentFactory()._getFactoryName() == search.preferred ? preferred : others)
            .push_back(tower);
    towers.assign(preferred.rbegin(), preferred.rend());
    if (!search.preferredOnly) towers.insert(towers.end(), others.begin(), others.end());
}

std::vector<Entity*> selectTowers(std::vector<Entity*> towers, GridPoint start, const TowerSearch& search) {
    if (!search.anyTile)
        std::erase_if(towers, [](Entity* tower) { return !tower->_getGridTile()->_getDefaultWalkable(); });
    for (const TowerSearch::Order order : search.orders) {
        switch (order) {
            case TowerSearch::DISTANCE:
                orderBy(towers,
                        [&](const Entity& tower) { return distance(tower._getGridTile()->position, start); });
                break;
            case TowerSearch::HEALTH:
                orderBy(towers, [](const Entity& tower) {
                    return tower._getHurtModule()._getHealthClass()._getActualHitPoints();
                });
                break;
            case TowerSearch::TYPE:
                orderByType(towers, search);
                break;
        }
        if (towers.size() > static_cast<size_t>(search.towers)) towers.resize(search.towers);
    }
    return towers;
}

// Each tower comes before the first cell, behind the start, that lies farther on than the tower.
void insertTowers(std::vector<GridPoint>& cells, const std::vector<Entity*>& towers, bool defenderOnRight) {
    const auto placeOf = [&](GridPoint tower) {
        const auto farther = std::find_if(cells.begin() + 1, cells.end(), [&](GridPoint cell) {
            return defenderOnRight ? cell._x > tower._x : cell._x < tower._x;
        });
        return farther - cells.begin();
    };
    std::vector<std::pair<ptrdiff_t, GridPoint>> insertions;
    for (const Entity* tower : towers) {
        const GridPoint cell = tower->_getGridTile()->position;
        insertions.emplace_back(cells.size() > 1 ? placeOf(cell) : static_cast<ptrdiff_t>(cells.size()),
                                cell);
    }
    for (auto next = insertions.rbegin(); next != insertions.rend(); ++next)
        cells.insert(cells.begin() + next->first, next->second);
}

// How closely the opponent's towers stand around one of them: near ones weigh more.
int guardOf(const Entity& guarded, const std::vector<Entity*>& towers) {
    constexpr int WEIGHTS[] = {0, 5, 4, 3};
    const GridPoint centre = guarded._getGridTile()->position;
    int sum = 0;
    for (const Entity* tower : towers) {
        const GridPoint cell = tower->_getGridTile()->position;
        const int ring = std::max(std::abs(cell._x - centre._x), std::abs(cell._y - centre._y));
        if (ring < static_cast<int>(std::size(WEIGHTS))) sum += WEIGHTS[ring];
    }
    return sum;
}

// An entity's event, told to the screen.
class EventReport : public IActionKeeper {
public:
    EventReport(std::string factory, int event) : m_factory(std::move(factory)), m_event(event) {}

    std::shared_ptr<IAction> _generateAction(Owner& owner, Entity*, int tick) const override {
        return actionOnce(tick, [this, &owner] {
            owner._getLogicalWorld()._getGuiNotifier()._dispatchAnonymeSignalWithMessage(
                {AnonymousAnnouncement::EVENT_ANOUNCER, &owner, m_event, m_factory});
        });
    }

private:
    std::string m_factory;
    int m_event;
};

}  // namespace

MakeAction searchEnemyTower(std::string lane, TowerSearch search) {
    return atItsTick([lane = std::move(lane), search = std::move(search)](const Occasion& occasion) {
        Lane& changed = laneOf(occasion, lane);
        std::vector<GridPoint> cells = cellsOf(changed, occasion.owner);
        const auto towers = selectTowers(opponentsTowers(occasion), cells.front(), search);
        const GridPoint finish = cells.back();
        cells.pop_back();
        insertTowers(cells, towers, search.defenderOnRight);
        cells.push_back(finish);
        rewrite(changed, cells);
    });
}

MakeAction addUsedEconomicPlaces(std::string lane) {
    return atItsTick([lane = std::move(lane)](const Occasion& occasion) {
        Lane& changed = laneOf(occasion, lane);
        const std::vector<Entity*>& towers = opponentsTowers(occasion);
        std::vector<Entity*> places;
        std::copy_if(towers.begin(), towers.end(), std::back_inserter(places),
                     [](const Entity* tower) { return tower->_getGridTile()->bringsIncome(); });
        std::stable_sort(places.begin(), places.end(), [&](const Entity* a, const Entity* b) {
            return guardOf(*a, towers) > guardOf(*b, towers);
        });
        std::vector<GridPoint> cells = cellsOf(changed, occasion.owner);
        for (const Entity* tower : places) cells.insert(cells.begin() + 1, tower->_getGridTile()->position);
        rewrite(changed, cells);
    });
}

MakeAction drawLane(std::string lane, std::vector<std::string> candidates) {
    return atItsTick([lane = std::move(lane), candidates = std::move(candidates)](const Occasion& occasion) {
        Wave& wave = *occasion.wave;
        const int from = laneIndex(wave, lane);
        const double drawn = worldOf(occasion)._getRandom().real() * static_cast<double>(candidates.size());
        const int to = laneIndex(wave, candidates[toInt32(drawn)]);
        for (size_t i = wave.sent; i < wave.items.size(); ++i)
            if (wave.items[i].lane == from) wave.items[i].lane = to;
    });
}

MakeAction changeStrength(std::string factory, int hitPoints) {
    return changeFactory(std::move(factory), [hitPoints](TowerFactorySettings& settings) {
        const double own = settings.hurt->health->_getMaxHitPoints();
        const int protection = toInt32((100.0 * hitPoints - 100.0 * own) / hitPoints);
        settings.hurt->armor = std::make_shared<ArmorClass>();
        settings.hurt->armor->_getBonusKeeper()._addBonus(std::make_shared<Bonus>(-protection, true));
    });
}

MakeAction changeHealth(std::string factory, int hitPoints) {
    return changeFactory(std::move(factory), [hitPoints](TowerFactorySettings& settings) {
        settings.hurt->health->_setMaxHitPoints(hitPoints);
    });
}

MakeAction changeSpeed(std::string factory, int speed) {
    return changeFactory(std::move(factory), [speed](TowerFactorySettings& settings) {
        if (settings.moveSettings()) settings.moveSettings()->speed->_setBasicSpeed(speed);
    });
}

MakeAction changeDamage(std::string factory, int min, int max) {
    return changeFactory(std::move(factory), [min, max](TowerFactorySettings& settings) {
        for (const auto& weapon : settings.fire) {
            weapon->parts.attackFactory->_setMinDamage(min);
            weapon->parts.attackFactory->_setMaxDamage(max);
        }
    });
}

MakeAction changeFireRate(std::string factory, int ticks) {
    return changeFactory(std::move(factory), [ticks](TowerFactorySettings& settings) {
        for (const auto& weapon : settings.fire) weapon->parts.fireRate->_setBasicRate(ticks);
    });
}

MakeAction addArmor(std::string factory, int percent) {
    return changeFactory(std::move(factory), [percent](TowerFactorySettings& settings) {
        settings.hurt->armor->_getBonusKeeper()._addBonus(std::make_shared<Bonus>(-percent, true));
    });
}

MakeAction reportEvents(std::string factory) {
    return changeFactory(factory, [factory](TowerFactorySettings& settings) {
        using Keepers = EntityActionKeepers;
        for (const auto moment : {Keepers::BUILD_START_ACTIONS, Keepers::BUILD_FINISH_ACTIONS,
                                  Keepers::DESTROY_ACTIONS, Keepers::FINISH_ACTIONS})
            settings.keepers.at(moment).push_back(std::make_shared<EventReport>(factory, moment));
    });
}

// The tower is made, and numbered, before its tick.
MakeAction buildTower(std::string factoryName, GridPoint cell, std::string name) {
    return [=](const Occasion& occasion) -> std::shared_ptr<IAction> {
        BaseEntityFactory* factory = factoryOf(occasion.owner, factoryName);
        if (!factory) return nullptr;
        Entity& tower = factory->_createEntity();
        return actionOnce(occasion.tick, [=, &tower] {
            LogicalWorld& world = worldOf(occasion);
            if (isFree(world, cell))
                world._addAction(std::make_shared<MissionTowerBuild>(occasion.tick, tower, cell, name));
        });
    };
}

MakeAction placeTower(std::string factoryName, GridPoint cell, int fireMode, int damage) {
    return [=](const Occasion& occasion) -> std::shared_ptr<IAction> {
        BaseEntityFactory* factory = factoryOf(occasion.owner, factoryName);
        if (!factory) return nullptr;
        Entity& tower = factory->_createEntity();
        return actionOnce(occasion.tick, [=, &tower] {
            LogicalWorld& world = worldOf(occasion);
            if (!isFree(world, cell)) return;
            tower.setStartPosition(_getPointFromIntPoint(centreOf(cell)));
            world._placeTower(tower);
            world._runTower(tower);
            world._show(&IBattleView::_addGEntity, tower);
            tower._getHurtModule()._artificalHealthChange(damage);
            world._addAction(std::make_shared<ActionToggleMode>(occasion.tick, tower, fireMode, ORDER_ID));
        });
    };
}

MakeAction sellTower(GridPoint cell) {
    return atItsTick([cell](const Occasion& occasion) {
        if (Entity* tower = towerOn(occasion.owner, cell))
            worldOf(occasion)._addAction(std::make_shared<ActionSell>(occasion.tick, *tower));
    });
}

MakeAction sellTower(std::string name) {
    return atItsTick([name = std::move(name)](const Occasion& occasion) {
        const auto& named = worldOf(occasion)._getEntityKeeper().named;
        const auto found = named.find(name);
        if (found == named.end())
            logger.error("pokus o pristup k entite ve slovniku pod klicem, ktery neexistuje:{0}", name);
        else
            worldOf(occasion)._addAction(std::make_shared<ActionSell>(occasion.tick, *found->second));
    });
}

MakeAction toggleMode(GridPoint cell, int fireMode) {
    return atItsTick([=](const Occasion& occasion) {
        if (Entity* tower = towerOn(occasion.owner, cell))
            worldOf(occasion)._addAction(
                std::make_shared<ActionToggleMode>(occasion.tick, *tower, fireMode, ORDER_ID));
    });
}

MakeAction giveUnits(std::string factoryName, int count) {
    return atItsTick([=](const Occasion& occasion) {
        BaseEntityFactory* factory = factoryOf(occasion.owner, factoryName);
        for (int i = 0; factory && i < count; ++i)
            occasion.owner._getPlayer()._addUnitToEntityContainer(factory->_createEntity());
    });
}

MakeAction sendUnitAlone(std::string factoryName, Lane lane, std::string name) {
    return atItsTick([=, lane = std::move(lane)](const Occasion& occasion) {
        BaseEntityFactory* factory = factoryOf(occasion.owner, factoryName);
        if (!factory) return;
        Entity* unit = sendUnit(occasion.owner, *factory, lane, occasion.tick);
        if (unit && !name.empty()) worldOf(occasion)._getEntityKeeper().named[name] = unit;
    });
}

MakeAction addResources(int gold, int experience) {
    return atItsTick([=](const Occasion& occasion) {
        ResourceLogic& resources = occasion.owner._getPlayer()._getResourceLogic();
        resources._addExperiences(experience);
        resources._addGold(gold);
    });
}

MakeAction showMessage(std::string text) {
    UserNotificationSettings message;
    message.toOwner = message.toOponents = true;
    message.messageText = std::move(text);
    message.messageSender = UserNotificationSettings::SENDER_EMPTY;
    return [message](const Occasion& occasion) {
        return actionNotifyAboutChange(message, occasion.owner, occasion.tick);
    };
}

MakeAction announce(std::string message) {
    return atItsTick([message = std::move(message)](const Occasion& occasion) {
        worldOf(occasion)._getGuiNotifier()._dispatchAnonymeSignalWithMessage(
            {AnonymousAnnouncement::MESSAGE_ANOUNCER, &occasion.owner, 0, message});
    });
}

MakeAction playerLost(bool computerWon) {
    return atItsTick([computerWon](const Occasion& occasion) {
        LogicalWorld& world = worldOf(occasion);
        Owner& loser = computerWon ? *world._returnOponents(occasion.owner).front() : occasion.owner;
        world._getGuiNotifier()._playerLost(loser._getPlayer());
    });
}

MakeAction loseWithoutUnits() {
    return [](const Occasion& occasion) {
        return actionEvery(CHECK_PERIOD, occasion.tick, [&owner = occasion.owner] {
            if (!owner._getUnits().empty()) return true;
            LogicalWorld& world = owner._getLogicalWorld();
            world._addAction(playerLost(false)({owner, world._getCurrentTick(), nullptr}));
            return false;
        });
    };
}

Entity* sendUnit(Owner& owner, BaseEntityFactory& factory, const Lane& lane, int tick) {
    Waypoints waypoints = lane._generateWaypoints(owner);
    if (waypoints.empty()) {
        logger.error("the lane {0} leads nowhere", lane.name);
        return nullptr;
    }
    Entity& unit = factory._createEntity();
    const IntPoint start = waypoints.front()->target->_getPoint();
    unit._getMoveModule()->_getRouteClass()._setWaypoints(std::move(waypoints));
    unit.setStartPosition(_getPointFromIntPoint(start));
    owner._getPlayer()._getLimiter()._entityAdded(factory);
    owner._getLogicalWorld()._addAction(std::make_shared<ActionPlaceEntity>(tick, unit));
    return &unit;
}

}  // namespace qor
