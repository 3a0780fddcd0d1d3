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
#include "world/opponent/tower_logic.h"
#include "world/orders/production.h"
#include "world/orders/sending.h"
#include "world/orders/tower_orders.h"

namespace qor {
namespace {

constexpr Logger logger("world.opponent");

constexpr int CHECK_PERIOD = 24;         // ticks between two looks at the units that are left
constexpr const char* ORDER_ID = "xxx";  // no screen follows what a mission orders

LogicalWorld& worldOf(const Occasion& occasion) { return occasion.owner._getLogicalWorld(); }

BaseEntityFactory* factoryOf(const Occasion& occasion, const std::string& name) {
    BaseEntityFactory* factory = occasion.owner._getPlayer()._getEntityFactoryByFactoryName(name);
    if (!factory) logger.error("{0} has no factory '{1}'", occasion.owner._getName(), name);
    return factory;
}

// Of towers, or of units.
BaseEntityFactory* factoryOf(const Occasion& occasion, const std::string& name, bool towers) {
    BaseEntityFactory* factory = factoryOf(occasion, name);
    if (!factory || factory->isTowerFactory() == towers) return factory;
    logger.error("'{0}' makes no {1}", name, towers ? "towers" : "units");
    return nullptr;
}

// What a factory makes from now on; without one there is nothing to change.
TowerFactorySettings* prototypesOf(const Occasion& occasion, const std::string& factory) {
    BaseEntityFactory* found = factoryOf(occasion, factory);
    return found ? &found->_getSettings() : nullptr;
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

// Of two with one name, that which is still to come.
Wave* waveOf(const Occasion& occasion, const std::string& name) {
    const int now = worldOf(occasion)._getCurrentTick();
    Wave* found = nullptr;
    for (Wave& wave : occasion.script->waves)
        if (wave.name == name && (!found || (found->start <= now && wave.start > now))) found = &wave;
    if (!found) logger.error("there is no wave '{0}'", name);
    return found;
}

Lane* laneOf(Wave* wave, const std::string& name) {
    if (!wave) return nullptr;
    const auto found = std::ranges::find(wave->lanes, name, &Lane::name);
    if (found != wave->lanes.end()) return &*found;
    logger.error("wave {0} has no lane '{1}'", wave->name, name);
    return nullptr;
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

// How a search orders the towers, by its number: by distance, health or type, then the first ones once more.
constexpr const char* SEARCH_ORDERS[] = {"d", "h", "t", "", "td", "hd", "dt", "dh"};

// Smallest first; of equal ones the later comes first.
template <class Rank>
void orderBy(std::vector<Entity*>& towers, Rank rank) {
    std::reverse(towers.begin(), towers.end());
    std::stable_sort(towers.begin(), towers.end(),
                     [&](const Entity* a, const Entity* b) { return rank(*a) < rank(*b); });
}

void orderByType(std::vector<Entity*>& towers, const std::string& wanted, bool wantedOnly) {
    std::vector<Entity*> preferred, others;
    for (Entity* tower : towers)
        (tower->_getParentFactory()._getFactoryName() == wanted ? preferred : others).push_back(tower);
    towers.assign(preferred.rbegin(), preferred.rend());
    if (!wantedOnly) towers.insert(towers.end(), others.begin(), others.end());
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

class Reaction : public IActionKeeper {
public:
    Reaction(MissionAction action, Script* script) : m_action(std::move(action)), m_script(script) {}

    MadeAction _generateAction(Owner& owner, Entity* entity, int tick) const override {
        return m_action.make({owner, tick + m_action.startDelay, m_script, entity});
    }

private:
    MissionAction m_action;
    Script* m_script;
};

// How files know the functions of this folder.
struct Known {
    using Make = std::function<MadeAction(const Occasion&)>;

    std::string name;    // of the world action
    std::string layout;  // of its arguments: a dot is one of the function's own; see placeholder()
    void (*function)();
    std::function<Make(const std::vector<amf::Value>&)> bind;  // to the function's own arguments
    std::vector<amf::Value> defaults;                          // of the last ones
};

// What a file has in the place of a letter: words for what the occasion tells, or a number that tells apart
// actions of one name.
amf::Value placeholder(char letter) {
    switch (letter) {
        case 'T':
            return "|placeForTick|";
        case 'O':
            return "|placeForOwner|";
        case 'E':
            return "|placeForEntity|";
        case 'P':
            return "|placeForPlanner|";
        default:
            return letter - '0';
    }
}

template <class Result, class... Parameters, size_t... index>
Known::Make bound(Result (*function)(const Occasion&, Parameters...), const std::vector<amf::Value>& from,
                  std::index_sequence<index...>) {
    const std::tuple<std::decay_t<Parameters>...> arguments{
        amf::Convert<std::decay_t<Parameters>>::from(from[index])...};
    return [=](const Occasion& occasion) -> MadeAction {
        const auto call = [=] { return function(occasion, std::get<index>(arguments)...); };
        if constexpr (std::is_void_v<Result>)
            return actionOnce(occasion.tick, call);
        else
            return call();
    };
}

template <class Result, class... Parameters>
Known known(const std::string& name, const std::string& layout,
            Result (*function)(const Occasion&, Parameters...), std::vector<amf::Value> defaults = {}) {
    return {name, layout, reinterpret_cast<void (*)()>(function),
            [function](const std::vector<amf::Value>& from) {
                return bound(function, from, std::index_sequence_for<Parameters...>());
            },
            std::move(defaults)};
}

const std::vector<Known>& knownActions() {
    const std::string world = "world.actions.", mission = world + "singleplayer.";
    const std::string change = mission + "upgradeFactory.ActionChangeEntityFactory";
    static const std::vector<Known> all = {
        known(mission + "ActionSearchEnemyTower", "TO....P....", searchEnemyTower, {false}),
        known(mission + "ActionAddUsedEconomicPlacesToRoute", "TO..P", addUsedEconomicPlaces),
        known(mission + "ActionRandomWaySelection", "TOP...", drawLane),
        known(change, "TO.1.", changeHealth),
        known(change, "TO.2.", changeSpeed),
        known(change, "TO.3.", changeDamage),
        known(change, "TO.4.", changeFireRate),
        known(change, "TO.6.", addArmor),
        known(change, "TO.7.", changeStrength),
        known(change, "TO.8.", addReaction),
        known(mission + "ActionUseTowerBuild", "TO....", buildTower, {nullptr, ""}),
        known(mission + "ActionPlaceTowerSingleplayer", ".TO...", placeTower, {-1, 0}),
        known(mission + "ActionUseActionSell", "TO..", sellTower, {nullptr, ""}),
        known("singleplayer.ActionToggleModeSingleplayer", "TO..", toggleMode),
        known(mission + "ActionGiveUnits", "TO..", giveUnits),
        known(mission + "ActionSendSingleplayerUnit", "TO..", sendUnitAlone),
        known(mission + "ActionSendSingleplayerUnitRegisteredInDictionary", "TO...", sendNamedUnit),
        known(mission + "ActionAddResourcesToPlayer", "TO..", addResources),
        known(world + "rpgActions.ActionNotifyAboutChange", ".OT", notifyPlayers),
        known(world + "otherActions.ActionSendMessageAnnouncer", "TO.", announce),
        known(world + "otherActions.ActionDispatchEventAnnounce", "TO..", reportEvent),
        known(mission + "towerLogic.ActionNotifyTowerLogicAboutEvent", "TEPO.", notifyTowerLogic),
        known(mission + "ActionPlayerLostCall", "TO.", playerLost),
        known(world + "otherActions.ActionBonusFromKills", "TO.", payForKills),
        known(mission + "ActionCheckIfWaveFinished", "TO", loseWithoutUnits),
    };
    return all;
}

// The function's own arguments; none when the others are not this action's.
std::optional<std::vector<amf::Value>> ownArguments(const Known& action, std::vector<amf::Value> given) {
    const size_t wanted = action.layout.size(), missing = wanted - given.size();
    if (given.size() > wanted || missing > action.defaults.size()) return {};
    given.insert(given.end(), action.defaults.end() - static_cast<ptrdiff_t>(missing), action.defaults.end());
    std::vector<amf::Value> own;
    for (size_t i = 0; i < wanted; ++i) {
        if (action.layout[i] == '.')
            own.push_back(std::move(given[i]));
        else if (given[i] != placeholder(action.layout[i]))
            return {};
    }
    return own;
}

}  // namespace

MakeAction makeByName(const std::string& name, std::vector<amf::Value> arguments) {
    std::string others;
    for (const Known& action : knownActions()) {
        const auto own = action.name == name ? ownArguments(action, arguments) : std::nullopt;
        if (own) return {name, std::move(arguments), action.bind(*own)};
        if (!others.ends_with(action.name)) others += "\n  " + action.name;
    }
    throw DataError("there is no action '" + name + "' with such arguments, but there are" + others);
}

MakeAction makeByFunction(void (*function)(), const std::vector<amf::Value>& own) {
    const Known& action = *std::ranges::find(knownActions(), function, &Known::function);
    std::vector<amf::Value> all;
    auto next = own.begin();
    for (const char letter : action.layout) all.push_back(letter == '.' ? *next++ : placeholder(letter));
    return {action.name, std::move(all), action.bind(own)};
}

void Reactions::addTo(EntityActionKeepers& keepers, Script* script) const {
    for (size_t moment = 0; moment < std::size(at); ++moment)
        for (const MissionAction& action : at[moment])
            keepers.at(EntityActionKeepers::Moment(moment))
                .push_back(std::make_shared<Reaction>(action, script));
}

void searchEnemyTower(const Occasion& occasion, const std::string& preferred, Bounded<0, 1000> most,
                      int order, bool preferredOnly, const std::string& lane, const std::string& wave,
                      bool walkableOnly, bool defenderOnRight) {
    Lane* changed = laneOf(waveOf(occasion, wave), lane);
    if (!changed) return;
    std::vector<GridPoint> cells = cellsOf(*changed, occasion.owner);
    std::vector<Entity*> towers = opponentsTowers(occasion);
    if (walkableOnly)
        std::erase_if(towers, [](Entity* tower) { return !tower->_getGridTile()->_getDefaultWalkable(); });
    if (order < 0 || order >= std::ssize(SEARCH_ORDERS) || !*SEARCH_ORDERS[order]) towers.clear();
    for (const char* by = towers.empty() ? "" : SEARCH_ORDERS[order]; *by; ++by) {
        if (*by == 'd')
            orderBy(towers, [&](const Entity& tower) {
                return distance(tower._getGridTile()->position, cells.front());
            });
        else if (*by == 'h')
            orderBy(towers, [](const Entity& tower) {
                return tower._getHurtModule()._getHealthClass()._getActualHitPoints();
            });
        else
            orderByType(towers, preferred, preferredOnly);
        if (std::ssize(towers) > most) towers.resize(most);
    }
    const GridPoint finish = cells.back();
    cells.pop_back();
    insertTowers(cells, towers, defenderOnRight);
    cells.push_back(finish);
    rewrite(*changed, cells);
}

void addUsedEconomicPlaces(const Occasion& occasion, const std::string& lane, const std::string& wave) {
    Lane* changed = laneOf(waveOf(occasion, wave), lane);
    if (!changed) return;
    const std::vector<Entity*>& towers = opponentsTowers(occasion);
    std::vector<Entity*> places;
    std::ranges::copy_if(towers, std::back_inserter(places),
                         [](const Entity* tower) { return tower->_getGridTile()->isHarvestPlant(); });
    std::ranges::stable_sort(places, std::greater(),
                             [&](const Entity* tower) { return guardOf(*tower, towers); });
    std::vector<GridPoint> cells = cellsOf(*changed, occasion.owner);
    for (const Entity* tower : places) cells.insert(cells.begin() + 1, tower->_getGridTile()->position);
    rewrite(*changed, cells);
}

void drawLane(const Occasion& occasion, const std::string& lane, const std::string& wave,
              const std::vector<std::string>& candidates) {
    const double drawn = worldOf(occasion)._getRandom().real() * static_cast<double>(candidates.size());
    Wave* changed = waveOf(occasion, wave);
    const Lane* from = laneOf(changed, lane);
    const Lane* to = candidates.empty() ? nullptr : laneOf(changed, candidates[toInt32(drawn)]);
    if (!from || !to) return;
    const auto index = [&](const Lane* one) { return static_cast<int>(one - changed->lanes.data()); };
    for (size_t i = changed->sent; i < changed->items.size(); ++i)
        if (changed->items[i].lane == index(from)) changed->items[i].lane = index(to);
}

void changeStrength(const Occasion& occasion, const std::string& factory, Positive hitPoints) {
    TowerFactorySettings* made = prototypesOf(occasion, factory);
    if (!made) return;
    const double own = made->hurt->health->_getMaxHitPoints();
    const int protection = toInt32((100.0 * hitPoints - 100.0 * own) / hitPoints);
    made->hurt->armor = std::make_shared<ArmorClass>();
    made->hurt->armor->_getBonusKeeper()._addBonus(std::make_shared<Bonus>(-protection, true));
}

void changeHealth(const Occasion& occasion, const std::string& factory, Positive hitPoints) {
    if (TowerFactorySettings* made = prototypesOf(occasion, factory))
        made->hurt->health->_setMaxHitPoints(hitPoints);
}

void changeSpeed(const Occasion& occasion, const std::string& factory, Positive speed) {
    TowerFactorySettings* made = prototypesOf(occasion, factory);
    if (made && made->moveSettings()) made->moveSettings()->speed->_setBasicSpeed(speed);
}

void changeDamage(const Occasion& occasion, const std::string& factory, std::pair<Amount, Amount> range) {
    TowerFactorySettings* made = prototypesOf(occasion, factory);
    if (!made) return;
    for (const auto& weapon : made->fire) {
        weapon->parts.attackFactory->_setMinDamage(range.first);
        weapon->parts.attackFactory->_setMaxDamage(range.second);
    }
}

void changeFireRate(const Occasion& occasion, const std::string& factory,
                    Bounded<1, GameConfig::AMOUNT_OF_ACTIONSTACKS_IN_WORLD> ticks) {
    if (TowerFactorySettings* made = prototypesOf(occasion, factory))
        for (const auto& weapon : made->fire) weapon->parts.fireRate->_setBasicRate(ticks);
}

void addArmor(const Occasion& occasion, const std::string& factory, const std::vector<Bonus>& bonuses) {
    if (TowerFactorySettings* made = prototypesOf(occasion, factory))
        for (const Bonus& bonus : bonuses)
            made->hurt->armor->_getBonusKeeper()._addBonus(std::make_shared<Bonus>(bonus));
}

void addReaction(const Occasion& occasion, const std::string& factory,
                 const std::pair<Moment, MissionAction>& reaction) {
    TowerFactorySettings* made = prototypesOf(occasion, factory);
    if (!made) return;
    Reactions added;
    added.at[reaction.first] = {reaction.second};
    added.addTo(made->keepers, occasion.script);
}

// The tower is made, and numbered, before its tick.
MadeAction buildTower(const Occasion& occasion, const std::string& factoryName, GridPoint cell,
                      const Reactions& reactions, const std::string& name) {
    BaseEntityFactory* factory = factoryOf(occasion, factoryName, true);
    if (!factory) return nullptr;
    Entity& tower = factory->_createEntity();
    reactions.addTo(tower._getEntityActionKeepers(), occasion.script);
    return actionOnce(occasion.tick, [=, &tower] {
        LogicalWorld& world = worldOf(occasion);
        if (isFree(world, cell))
            world._addAction(std::make_shared<MissionTowerBuild>(occasion.tick, tower, cell, name));
    });
}

MadeAction placeTower(const Occasion& occasion, const std::string& factoryName, GridPoint cell,
                      FireMode fireMode, Amount damage) {
    BaseEntityFactory* factory = factoryOf(occasion, factoryName, true);
    if (!factory) return nullptr;
    Entity& tower = factory->_createEntity();
    return actionOnce(occasion.tick, [=, &tower] {
        LogicalWorld& world = worldOf(occasion);
        if (!isFree(world, cell)) return;
        tower.setStartPosition(_getPointFromIntPoint(centreOf(cell)));
        occasion.owner._getPlayer()._getLimiter()._entityAdded(tower._getParentFactory());
        world._placeTower(tower);
        world._runTower(tower);
        world._show(&IBattleView::_addGEntity, tower);
        tower._getHurtModule()._artificalHealthChange(damage);
        if (fireMode != -1)
            world._addAction(std::make_shared<ActionToggleMode>(occasion.tick, tower, fireMode, ORDER_ID));
    });
}

void sellTower(const Occasion& occasion, GridPoint cell, const std::string& name) {
    const auto& named = worldOf(occasion)._getEntityKeeper().named;
    const auto found = named.find(name);
    Entity* tower = name.empty()           ? towerOn(occasion.owner, cell)
                    : found != named.end() ? found->second
                                           : nullptr;
    if (tower)
        worldOf(occasion)._addAction(std::make_shared<ActionSell>(occasion.tick, *tower));
    else if (!name.empty())
        logger.error("pokus o pristup k entite ve slovniku pod klicem, ktery neexistuje:{0}", name);
}

void toggleMode(const Occasion& occasion, GridPoint cell, FireMode fireMode) {
    if (Entity* tower = towerOn(occasion.owner, cell))
        worldOf(occasion)._addAction(
            std::make_shared<ActionToggleMode>(occasion.tick, *tower, fireMode, ORDER_ID));
}

void giveUnits(const Occasion& occasion, const std::string& factoryName, Bounded<0, 1000> count) {
    BaseEntityFactory* factory = factoryOf(occasion, factoryName, false);
    Player& player = occasion.owner._getPlayer();
    for (int i = 0; factory && i < count; ++i) {
        player._getLimiter()._entityAdded(*factory);
        player._addUnitToEntityContainer(factory->_createEntity());
    }
}

void sendUnitAlone(const Occasion& occasion, const std::string& factory, const Lane& lane) {
    sendNamedUnit(occasion, factory, lane, {});
}

void sendNamedUnit(const Occasion& occasion, const std::string& factoryName, const Lane& lane,
                   const std::string& name) {
    BaseEntityFactory* factory = factoryOf(occasion, factoryName, false);
    Entity* unit = factory ? sendUnit(occasion.owner, *factory, lane, occasion.tick) : nullptr;
    if (unit && !name.empty()) worldOf(occasion)._getEntityKeeper().named[name] = unit;
}

void addResources(const Occasion& occasion, Bounded<-1'000'000, 1'000'000> gold, Amount experience) {
    ResourceLogic& resources = occasion.owner._getPlayer()._getResourceLogic();
    resources._addExperiences(experience);
    resources._addGold(std::max<double>(gold, -resources._getResourceContainer()._gold()));
}

void notifyPlayers(const Occasion& occasion, const UserNotificationSettings& message) {
    worldOf(occasion)._getGuiNotifier()._notifyPlayer(occasion.owner._getName(), message);
}

MakeAction showMessage(std::string text) {
    UserNotificationSettings message;
    message.toOwner = message.toOponents = true;
    message.messageText = std::move(text);
    message.messageSender = UserNotificationSettings::SENDER_EMPTY;
    return does(notifyPlayers, message);
}

void announce(const Occasion& occasion, const std::string& message) {
    worldOf(occasion)._getGuiNotifier()._dispatchAnonymeSignalWithMessage(
        {AnonymousAnnouncement::MESSAGE_ANOUNCER, &occasion.owner, 0, message});
}

void reportEvent(const Occasion& occasion, int event, const std::string& factory) {
    worldOf(occasion)._getGuiNotifier()._dispatchAnonymeSignalWithMessage(
        {AnonymousAnnouncement::EVENT_ANOUNCER, &occasion.owner, event, factory});
}

void notifyTowerLogic(const Occasion& occasion, int event) {
    TowerLogic* logic = occasion.script->towers.get();
    if (logic && occasion.entity && occasion.entity->isTower())
        logic->_towerEvent(*occasion.entity, TowerLogic::Event(event));
}

void playerLost(const Occasion& occasion, bool computerWon) {
    LogicalWorld& world = worldOf(occasion);
    Owner& loser = computerWon ? *world._returnOponents(occasion.owner).front() : occasion.owner;
    world._getGuiNotifier()._playerLost(loser._getPlayer());
}

void payForKills(const Occasion&, Amount) {}

MadeAction loseWithoutUnits(const Occasion& occasion) {
    return actionEvery(CHECK_PERIOD, occasion.tick, [occasion] {
        if (!occasion.owner._getUnits().empty()) return true;
        playerLost(occasion, false);
        return false;
    });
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
