/*
 * Turns the actions of a mission, named in mission files or bound in code, into calls that act for
 * one side of a battle. A table pairs each action name and argument layout with a typed function.
 * Both template lookups search it, convert the arguments once, and return a template that can make
 * an action for a given context. The functions then change waves and lanes, factory settings,
 * towers, units or resources. Waves, settings and the dictionary of named entities outlive a
 * single call, so earlier actions affect later ones and their order matters.
 */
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

constexpr int CHECK_PERIOD = 24;  // ticks between two checks whether any units are left
// Players' orders never have this id, so the player's panels ignore the orders of missions.
constexpr const char* MISSION_TRANSACTION_ID = "xxx";

LogicalWorld& worldOf(const ActionContext& context) { return context.owner._getLogicalWorld(); }

// Callers must handle null. The error is logged here, so they can stop without logging again.
BaseEntityFactory* findFactory(const ActionContext& context, const std::string& name) {
    BaseEntityFactory* factory = context.owner._getPlayer()._getEntityFactoryByFactoryName(name);
    if (!factory) logger.error("{0} has no factory '{1}'", context.owner._getName(), name);
    return factory;
}

// Returns null if the side has no factory of this name and kind.
BaseEntityFactory* findFactory(const ActionContext& context, const std::string& name, bool towers) {
    BaseEntityFactory* factory = findFactory(context, name);
    // A null factory also leaves here, so a missing factory is logged once and not a second time
    // as the wrong kind.
    if (!factory || factory->isTowerFactory() == towers) return factory;
    logger.error("'{0}' doesn't make {1}", name, towers ? "towers" : "units");
    return nullptr;
}

// Returns null if the factory doesn't exist.
TowerFactorySettings* findSettings(const ActionContext& context, const std::string& factory) {
    // The kind isn't checked, so the functions that change settings accept factories of towers and
    // of units. The pointer leads to the factory's own settings, not to a copy.
    BaseEntityFactory* found = findFactory(context, factory);
    return found ? &found->_getSettings() : nullptr;
}

Entity* findTower(const Owner& owner, GridPoint cell) {
    for (Entity* tower : owner._getTowers())
        if (tower->_getGridTile()->position == cell) return tower;
    return nullptr;
}

// Logs the reason itself, so callers only skip their work. The answer holds just for the moment of
// the call, which is why it is asked when an action runs and not when the action is made.
bool isFree(LogicalWorld& world, GridPoint cell) {
    const GridTileDefinition& tile = world._getMapLogic()._getMapObjectByPosition(cell);
    if (!tile.outOfMap && !tile._isUsedByBuilding()) return true;
    logger.error("cell {0}, {1} is occupied or outside the map", cell._x, cell._y);
    return false;
}

IntPoint centreOf(GridPoint cell) { return _gridToScreenCenter(cell, MapConfig::TILE_WIDTH); }

// Missions can build towers on any free tile, even where players can't.
class MissionTowerBuild : public ActionTowerBuild {
public:
    MissionTowerBuild(int tick, Entity& tower, GridPoint cell, std::string name)
        : ActionTowerBuild(tick, tower, cell, MISSION_TRANSACTION_ID), m_name(std::move(name)) {}

protected:
    bool isAllowed() const override { return isFree(world(), m_cell); }
    // The name is registered only once the build finishes. Until then sellTower() can't find the
    // tower by name. A later entity with the same name replaces this one in the dictionary.
    void finished() override {
        ActionTowerBuild::finished();
        if (!m_name.empty()) world()._getEntityKeeper().named[m_name] = &m_entity;
    }

private:
    std::string m_name;
};

// Only the first opponent counts, and there must be one, because front() needs a list that isn't
// empty. Callers that filter or reorder the towers have to copy the list first.
const std::vector<Entity*>& opponentsTowers(const ActionContext& context) {
    return worldOf(context)._returnOponents(context.owner).front()->_getTowers();
}

// If two waves have the same name, returns the one that hasn't started yet.
Wave* findWave(const ActionContext& context, const std::string& name) {
    const int now = worldOf(context)._getCurrentTick();
    Wave* found = nullptr;
    // At tick 200, with waves of the same name starting at 100, 500 and 900, the first match is
    // 100. It has started, so 500 replaces it. 900 doesn't replace 500, which is still to come. If
    // all have started, the first in the script's list is returned.
    for (Wave& wave : context.script->waves)
        if (wave.name == name && (!found || (found->start <= now && wave.start > now))) found = &wave;
    if (!found) logger.error("there is no wave '{0}'", name);
    return found;
}

// Accepts null so that calls can be nested as findLane(findWave(...)). A missing wave was already
// logged there. The result points into the wave's own list of lanes, so changes through it affect
// the wave.
Lane* findLane(Wave* wave, const std::string& name) {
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

// Replaces all points of the lane, so settings of the old points are lost. Only the last cell
// becomes the finish, hence callers must pass the cells in walking order with the finish at the
// end.
void setCells(Lane& lane, const std::vector<GridPoint>& cells) {
    lane.points.clear();
    for (const GridPoint cell : cells) lane.points.push_back({cell, {}, true, false, {}});
    if (!cells.empty()) lane.points.back().finishPlace = true;
}

// The result is a whole number, so different cells can tie: the offsets (1, 1) and (1, 0) both
// give 1. orderBy() then decides between them by list order.
int distance(GridPoint a, GridPoint b) {
    const double dx = a._x - b._x, dy = a._y - b._y;
    return toInt32(std::sqrt(dx * dx + dy * dy));
}

// How missions sort towers: "d" by distance, "h" by health, "t" by type. "td" sorts by type, keeps only the
// wanted number of towers, and sorts these by distance. Mission files contain the index.
constexpr const char* SEARCH_ORDERS[] = {"d", "h", "t", "", "td", "hd", "dt", "dh"};

// Sorts by ascending rank, and reverses the order of towers with equal rank.
template <class Rank>
void orderBy(std::vector<Entity*>& towers, Rank rank) {
    // Reversing first and then sorting stably gives the reversed order among equals. Towers A, B,
    // C with ranks 2, 1, 2 become C, B, A and then B, C, A. A plain stable sort would give B, A,
    // C, and a different tower could be cut off afterwards.
    std::reverse(towers.begin(), towers.end());
    std::stable_sort(towers.begin(), towers.end(),
                     [&](const Entity* a, const Entity* b) { return rank(*a) < rank(*b); });
}

void orderByType(std::vector<Entity*>& towers, const std::string& preferredType, bool preferredOnly) {
    std::vector<Entity*> preferred, others;
    for (Entity* tower : towers)
        (tower->_getParentFactory()._getFactoryName() == preferredType ? preferred : others).push_back(tower);
    // The preferred towers come first in reverse order, while the others keep theirs. If A and C
    // of the list A, B, C, D are preferred, the result is C, A, B, D, or just C, A with
    // preferredOnly.
    towers.assign(preferred.rbegin(), preferred.rend());
    if (!preferredOnly) towers.insert(towers.end(), others.begin(), others.end());
}

// Inserts each tower's cell into a lane, before the first cell that is closer to the defender's edge of the
// map than the tower. The start of the lane stays first.
void insertTowers(std::vector<GridPoint>& cells, const std::vector<Entity*>& towers, bool defenderOnRight) {
    // With the defender on the right and cells at x = 0, 5, 9, a tower at x = 6 gets index 2,
    // between 5 and 9. A tower at x = 9 finds no cell beyond it and gets index 3, the end.
    const auto placeOf = [&](GridPoint tower) {
        const auto farther = std::find_if(cells.begin() + 1, cells.end(), [&](GridPoint cell) {
            return defenderOnRight ? cell._x > tower._x : cell._x < tower._x;
        });
        return farther - cells.begin();
    };
    std::vector<std::pair<ptrdiff_t, GridPoint>> insertions;
    for (const Entity* tower : towers) {
        const GridPoint cell = tower->_getGridTile()->position;
        // The list can be empty here, because searchEnemyTower() takes the finish off first and a
        // lane may have only one cell. Then begin() + 1 would be invalid, so the tower goes to
        // index 0.
        insertions.emplace_back(cells.size() > 1 ? placeOf(cell) : static_cast<ptrdiff_t>(cells.size()),
                                cell);
    }
    // Going backwards keeps the order of towers that share an index. If A and B both have index 1,
    // B is inserted first and A then goes before it: start, A, B.
    for (auto next = insertions.rbegin(); next != insertions.rend(); ++next)
        cells.insert(cells.begin() + next->first, next->second);
}

// Returns how well the towers around a tower defend it.
int defenceOf(const Entity& protectedTower, const std::vector<Entity*>& towers) {
    // The index is the distance in square rings. The protected tower is in the list too, and the 0
    // for ring 0 keeps it from counting itself. Towers at offsets (1, 1), (-2, 0), (3, 1) and (4,
    // 0) give 5 + 4 + 3 + 0 = 12.
    constexpr int WEIGHTS[] = {0, 5, 4, 3};
    const GridPoint centre = protectedTower._getGridTile()->position;
    int sum = 0;
    for (const Entity* tower : towers) {
        const GridPoint cell = tower->_getGridTile()->position;
        const int ring = std::max(std::abs(cell._x - centre._x), std::abs(cell._y - centre._y));
        if (ring < static_cast<int>(std::size(WEIGHTS))) sum += WEIGHTS[ring];
    }
    return sum;
}

// Makes a mission's action each time an entity's keeper asks for one. It holds its own copy of the
// action but only a pointer to the script, which must therefore live as long as the entities and
// factories that have this keeper.
class Reaction : public IActionKeeper {
public:
    Reaction(MissionAction action, Script* script) : m_action(std::move(action)), m_script(script) {}

    ActionPtr _generateAction(Owner& owner, Entity* entity, int tick) const override {
        // The delay counts from the triggering tick: at tick 500 with a startDelay of 20, the
        // action is made for 520. Passing the entity on lets functions such as notifyTowerLogic()
        // know whom the event concerns.
        return m_action.make({owner, tick + m_action.startDelay, m_script, entity});
    }

private:
    MissionAction m_action;
    Script* m_script;
};

// An action that mission files can contain.
struct ActionType {
    using Make = std::function<ActionPtr(const ActionContext&)>;

    std::string name;
    // One character for each argument in mission files. Arguments marked '.' are passed to the function. All
    // others must equal the placeholder() of their character, and aren't passed.
    std::string argumentLayout;
    // Serves only as a key for actionTemplateByFunction(). It must not be called, since its real
    // type has been cast away. `bind` keeps the typed pointer for calls.
    void (*function)();
    // Takes only the arguments marked '.', in order. The function it returns can be used
    // repeatedly, with a different context each time.
    std::function<Make(const std::vector<amf::Value>&)> bind;
    std::vector<amf::Value> defaults;  // of the last arguments
};

// Returns the argument that mission files contain where ActionType::argumentLayout has this character. A
// digit stands for itself, and distinguishes action types with the same name.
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
            // Gives a number and not a character: '6' becomes 6, which is what the argument is
            // compared with.
            return letter - '0';
    }
}

template <class Result, class... Parameters, size_t... index>
ActionType::Make bindArguments(Result (*function)(const ActionContext&, Parameters...),
                               const std::vector<amf::Value>& from, std::index_sequence<index...>) {
    // Conversion happens once, while the template is being made, so values that can't be converted
    // show up then and not in the middle of a battle. The decayed types make the tuple own its
    // values, even where the function takes references.
    const std::tuple<std::decay_t<Parameters>...> arguments{
        amf::Convert<std::decay_t<Parameters>>::from(from[index])...};
    return [=](const ActionContext& context) -> ActionPtr {
        // Captures copies of the context and the arguments, because actionOnce() may run the call
        // long after this function has returned.
        const auto call = [=] { return function(context, std::get<index>(arguments)...); };
        // A void function is put off until the tick. Any other function is entered right now,
        // which lets buildTower() and placeTower() create their entity early. Such a function can
        // return null instead of an action.
        if constexpr (std::is_void_v<Result>)
            return actionOnce(context.tick, call);
        else
            return call();
    };
}

template <class Result, class... Parameters>
ActionType actionType(const std::string& name, const std::string& argumentLayout,
                      Result (*function)(const ActionContext&, Parameters...),
                      std::vector<amf::Value> defaults = {}) {
    // The cast pointer identifies the row, while the lambda captures the typed one, so the call
    // itself never goes through the cast.
    return {name, argumentLayout, reinterpret_cast<void (*)()>(function),
            [function](const std::vector<amf::Value>& from) {
                return bindArguments(function, from, std::index_sequence_for<Parameters...>());
            },
            std::move(defaults)};
}

const std::vector<ActionType>& actionTypes() {
    const std::string world = "world.actions.", mission = world + "singleplayer.";
    const std::string change = mission + "upgradeFactory.ActionChangeEntityFactory";
    // Built at the first call. The number of dots in a layout must equal the number of the
    // function's parameters after the context, because bindArguments() reads one value for each.
    // Each function may have only one row, as actionTemplateByFunction() searches by function.
    static const std::vector<ActionType> all = {
        actionType(mission + "ActionSearchEnemyTower", "TO....P....", searchEnemyTower, {false}),
        actionType(mission + "ActionAddUsedEconomicPlacesToRoute", "TO..P", addEnemyMines),
        actionType(mission + "ActionRandomWaySelection", "TOP...", chooseRandomLane),
        actionType(change, "TO.1.", changeHealth),
        actionType(change, "TO.2.", changeSpeed),
        actionType(change, "TO.3.", changeDamage),
        actionType(change, "TO.4.", changeFireRate),
        actionType(change, "TO.6.", addArmor),
        actionType(change, "TO.7.", changeStrength),
        actionType(change, "TO.8.", addReaction),
        actionType(mission + "ActionUseTowerBuild", "TO....", buildTower, {nullptr, ""}),
        actionType(mission + "ActionPlaceTowerSingleplayer", ".TO...", placeTower, {-1, 0}),
        actionType(mission + "ActionUseActionSell", "TO..", sellTower, {nullptr, ""}),
        actionType("singleplayer.ActionToggleModeSingleplayer", "TO..", toggleMode),
        actionType(mission + "ActionGiveUnits", "TO..", giveUnits),
        actionType(mission + "ActionSendSingleplayerUnit", "TO..", sendUnitAlone),
        actionType(mission + "ActionSendSingleplayerUnitRegisteredInDictionary", "TO...", sendNamedUnit),
        actionType(mission + "ActionAddResourcesToPlayer", "TO..", addResources),
        actionType(world + "rpgActions.ActionNotifyAboutChange", ".OT", notifyPlayers),
        actionType(world + "otherActions.ActionSendMessageAnnouncer", "TO.", notifyTutorial),
        actionType(world + "otherActions.ActionDispatchEventAnnounce", "TO..", notifyTutorialOfEvent),
        actionType(mission + "towerLogic.ActionNotifyTowerLogicAboutEvent", "TEPO.", notifyTowerLogic),
        actionType(mission + "ActionPlayerLostCall", "TO.", playerLost),
        actionType(world + "otherActions.ActionBonusFromKills", "TO.", addBonusFromKills),
        actionType(mission + "ActionCheckIfWaveFinished", "TO", loseWithoutUnits),
    };
    return all;
}

// Converts the arguments in a mission file to those of the action's function. Returns nothing if they don't
// match the action's layout.
std::optional<std::vector<amf::Value>> ownArguments(const ActionType& action, std::vector<amf::Value> given) {
    // If too many arguments are given, this unsigned subtraction wraps around. The next line
    // therefore has to compare the sizes before it uses `missing`.
    const size_t wanted = action.argumentLayout.size(), missing = wanted - given.size();
    if (given.size() > wanted || missing > action.defaults.size()) return {};
    // Adds only as many defaults as are missing, taken from the end. placeTower() has 6 places and
    // the defaults -1, 0: five given arguments get 0, four get -1 and 0, and three are rejected
    // because 3 values are missing.
    given.insert(given.end(), action.defaults.end() - static_cast<ptrdiff_t>(missing), action.defaults.end());
    std::vector<amf::Value> own;
    for (size_t i = 0; i < wanted; ++i) {
        // Among the rows that share a name, the digit decides. With 4 as the fourth argument,
        // "TO.4." matches and changeFireRate() is chosen, while "TO.1." fails at that place and
        // the search goes on.
        if (action.argumentLayout[i] == '.')
            own.push_back(std::move(given[i]));
        else if (given[i] != placeholder(action.argumentLayout[i]))
            return {};
    }
    return own;
}

}  // namespace

ActionTemplate actionTemplateByName(const std::string& name, std::vector<amf::Value> arguments) {
    std::string others;
    for (const ActionType& action : actionTypes()) {
        // ownArguments() gets a copy on each try, since it extends and empties its list. The
        // original must stay intact for the next row and for the template, which keeps the
        // arguments as they were given.
        const auto own = action.name == name ? ownArguments(action, arguments) : std::nullopt;
        if (own) return {name, std::move(arguments), action.bind(*own)};
        // Compares only with the name added last, so rows with the same name must stay together in
        // the table for the message to list the name once.
        if (!others.ends_with(action.name)) others += "\n  " + action.name;
    }
    throw DataError("there is no action '" + name + "' with these arguments. Known actions:" + others);
}

ActionTemplate actionTemplateByFunction(void (*function)(), const std::vector<amf::Value>& own) {
    // The result is used without a check, so the function must have a row in the table.
    const ActionType& action = *std::ranges::find(actionTypes(), function, &ActionType::function);
    std::vector<amf::Value> all;
    auto next = own.begin();
    // The reverse of ownArguments(): rebuilds the list as a mission file would contain it. For
    // giveUnits with "Tank" and 10, the layout "TO.." gives the tick placeholder, the owner
    // placeholder, "Tank" and 10. `own` needs one value for each dot, which bindAction() ensures
    // through the function's parameters.
    for (const char letter : action.argumentLayout)
        all.push_back(letter == '.' ? *next++ : placeholder(letter));
    return {action.name, std::move(all), action.bind(own)};
}

// The index in `at` is the number of the moment. Keepers are appended, so reactions that are
// already there remain and calling this twice adds them twice.
void Reactions::addTo(EntityActionKeepers& keepers, Script* script) const {
    for (size_t moment = 0; moment < std::size(at); ++moment)
        for (const MissionAction& action : at[moment])
            keepers.at(EntityActionKeepers::Moment(moment))
                .push_back(std::make_shared<Reaction>(action, script));
}

void searchEnemyTower(const ActionContext& context, const std::string& preferredType,
                      Bounded<0, 1000> maxTowers, int order, bool preferredOnly, const std::string& lane,
                      const std::string& wave, bool walkableOnly, bool defenderOnRight) {
    Lane* changed = findLane(findWave(context, wave), lane);
    if (!changed) return;
    // Works on the cells of the generated waypoints. The lane needs at least one, because front(),
    // back() and pop_back() are used below.
    std::vector<GridPoint> cells = cellsOf(*changed, context.owner);
    // A copy, because the steps below remove and reorder towers, which must not affect the
    // opponent's own list.
    std::vector<Entity*> towers = opponentsTowers(context);
    if (walkableOnly)
        std::erase_if(towers, [](Entity* tower) { return !tower->_getGridTile()->_getDefaultWalkable(); });
    // An index outside the table, or one whose entry is empty, selects no towers. The lane is
    // still written back, with just its own cells.
    if (order < 0 || order >= std::ssize(SEARCH_ORDERS) || !*SEARCH_ORDERS[order]) towers.clear();
    // Each letter is one pass. With "td" and maxTowers 3, the towers are ordered by type, cut to
    // three, and these three are then ordered by distance from the lane's start. The cut after the
    // first pass decides which towers remain, and later passes only rearrange them.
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
            orderByType(towers, preferredType, preferredOnly);
        if (std::ssize(towers) > maxTowers) towers.resize(maxTowers);
    }
    // The finish is set aside so that no tower can be inserted behind it. It has to be last again
    // before setCells(), which marks the last cell as the finish.
    const GridPoint finish = cells.back();
    cells.pop_back();
    insertTowers(cells, towers, defenderOnRight);
    cells.push_back(finish);
    setCells(*changed, cells);
}

void addEnemyMines(const ActionContext& context, const std::string& lane, const std::string& wave) {
    Lane* changed = findLane(findWave(context, wave), lane);
    if (!changed) return;
    const std::vector<Entity*>& towers = opponentsTowers(context);
    std::vector<Entity*> places;
    std::ranges::copy_if(towers, std::back_inserter(places),
                         [](const Entity* tower) { return tower->_getGridTile()->isHarvestPlant(); });
    // Sorts the best defended first, because the loop below inserts every mine right after the
    // start and so reverses the order. Defences of 12, 4 and 9 are sorted to 12, 9, 4 and end up
    // in the lane as 4, 9, 12.
    std::ranges::stable_sort(places, std::greater(),
                             [&](const Entity* tower) { return defenceOf(*tower, towers); });
    std::vector<GridPoint> cells = cellsOf(*changed, context.owner);
    for (const Entity* tower : places) cells.insert(cells.begin() + 1, tower->_getGridTile()->position);
    setCells(*changed, cells);
}

void chooseRandomLane(const ActionContext& context, const std::string& lane, const std::string& wave,
                      const std::vector<std::string>& candidates) {
    // Drawn before anything is checked, so the world's random sequence advances by one number even
    // if the wave or a lane is missing. Moving this below the checks would change later random
    // results in those cases. With three candidates, 0.7 gives 2.1 and thus index 2.
    const double randomIndex = worldOf(context)._getRandom().real() * static_cast<double>(candidates.size());
    Wave* changed = findWave(context, wave);
    const Lane* from = findLane(changed, lane);
    const Lane* to = candidates.empty() ? nullptr : findLane(changed, candidates[toInt32(randomIndex)]);
    if (!from || !to) return;
    // Items refer to lanes by index, so the pointers are turned into positions. This works because
    // both lanes come from this wave's list.
    const auto index = [&](const Lane* one) { return static_cast<int>(one - changed->lanes.data()); };
    // Items before `sent` are already under way and keep their lane.
    for (size_t i = changed->sent; i < changed->items.size(); ++i)
        if (changed->items[i].lane == index(from)) changed->items[i].lane = index(to);
}

void changeStrength(const ActionContext& context, const std::string& factory, Positive hitPoints) {
    TowerFactorySettings* settings = findSettings(context, factory);
    if (!settings) return;
    const double own = settings->hurt->health->_getMaxHitPoints();
    // With 100 health and 200 wanted hit points this is (20000 - 10000) / 200 = 50, so the bonus
    // is -50: half the damage is like double health. For 50 wanted hit points it is -100 and the
    // bonus is +100. Positive starts at 1, which rules out division by zero.
    const int protection = toInt32((100.0 * hitPoints - 100.0 * own) / hitPoints);
    // The new armour replaces the old one, so bonuses from earlier addArmor() calls are gone,
    // while later ones are added to this bonus.
    settings->hurt->armor = std::make_shared<ArmorClass>();
    settings->hurt->armor->_getBonusKeeper()._addBonus(std::make_shared<Bonus>(-protection, true));
}

void changeHealth(const ActionContext& context, const std::string& factory, Positive hitPoints) {
    // Leaves the armour alone. changeStrength() calculates from the health set at that time, so it
    // has to come after this call if both are used.
    if (TowerFactorySettings* settings = findSettings(context, factory))
        settings->hurt->health->_setMaxHitPoints(hitPoints);
}

void changeSpeed(const ActionContext& context, const std::string& factory, Positive speed) {
    TowerFactorySettings* settings = findSettings(context, factory);
    // Settings without movement are skipped silently.
    if (settings && settings->moveSettings()) settings->moveSettings()->speed->_setBasicSpeed(speed);
}

void changeDamage(const ActionContext& context, const std::string& factory, std::pair<Amount, Amount> range) {
    TowerFactorySettings* settings = findSettings(context, factory);
    if (!settings) return;
    // All weapons of the factory get the same range, whatever they had before.
    for (const auto& weapon : settings->fire) {
        weapon->parts.attackFactory->_setMinDamage(range.first);
        weapon->parts.attackFactory->_setMaxDamage(range.second);
    }
}

void changeFireRate(const ActionContext& context, const std::string& factory,
                    Bounded<1, GameConfig::AMOUNT_OF_ACTIONSTACKS_IN_WORLD> ticks) {
    if (TowerFactorySettings* settings = findSettings(context, factory))
        for (const auto& weapon : settings->fire) weapon->parts.fireRate->_setBasicRate(ticks);
}

void addArmor(const ActionContext& context, const std::string& factory, const std::vector<Bonus>& bonuses) {
    if (TowerFactorySettings* settings = findSettings(context, factory))
        for (const Bonus& bonus : bonuses)
            settings->hurt->armor->_getBonusKeeper()._addBonus(std::make_shared<Bonus>(bonus));
}

void addReaction(const ActionContext& context, const std::string& factory,
                 const std::pair<Moment, MissionAction>& reaction) {
    TowerFactorySettings* settings = findSettings(context, factory);
    if (!settings) return;
    // Wraps the single action in a Reactions object so that addTo() attaches it in the same way as
    // the reactions of buildTower().
    Reactions added;
    added.at[reaction.first] = {reaction.second};
    added.addTo(settings->keepers, context.script);
}

// Creates the tower now, not when the action runs, so its id doesn't depend on entities created in between.
ActionPtr buildTower(const ActionContext& context, const std::string& factoryName, GridPoint cell,
                     const Reactions& reactions, const std::string& name) {
    BaseEntityFactory* factory = findFactory(context, factoryName, true);
    if (!factory) return nullptr;
    Entity& tower = factory->_createEntity();
    reactions.addTo(tower._getEntityActionKeepers(), context.script);
    // The tower is captured by reference because this very entity has to be built. The cell is
    // checked at the tick and again by MissionTowerBuild::isAllowed(). If it is occupied, the
    // tower stays unbuilt although its id is used up.
    return actionOnce(context.tick, [=, &tower] {
        LogicalWorld& world = worldOf(context);
        if (isFree(world, cell))
            world._addAction(std::make_shared<MissionTowerBuild>(context.tick, tower, cell, name));
    });
}

ActionPtr placeTower(const ActionContext& context, const std::string& factoryName, GridPoint cell,
                     FireMode fireMode, Amount damage) {
    BaseEntityFactory* factory = findFactory(context, factoryName, true);
    if (!factory) return nullptr;
    // Created early for the same reason as in buildTower(), but then placed at once, without a
    // build action.
    Entity& tower = factory->_createEntity();
    return actionOnce(context.tick, [=, &tower] {
        LogicalWorld& world = worldOf(context);
        if (!isFree(world, cell)) return;
        tower.setStartPosition(_getPointFromIntPoint(centreOf(cell)));
        // _placeTower() is called directly here, so the tower is counted by hand, and only after
        // the check of the cell. A rejected tower must not use up the player's limit.
        context.owner._getPlayer()._getLimiter()._entityAdded(tower._getParentFactory());
        world._placeTower(tower);
        world._runTower(tower);
        world._show(&IBattleView::_addGEntity, tower);
        tower._getHurtModule()._artificalHealthChange(damage);
        // -1 means that the tower keeps the mode it was created with.
        if (fireMode != -1)
            world._addAction(
                std::make_shared<ActionToggleMode>(context.tick, tower, fireMode, MISSION_TRANSACTION_ID));
    });
}

void sellTower(const ActionContext& context, GridPoint cell, const std::string& name) {
    const auto& named = worldOf(context)._getEntityKeeper().named;
    const auto found = named.find(name);
    // A name takes precedence, and the cell is then ignored. An empty cell is passed over
    // silently, while an unknown name is logged. Units from sendNamedUnit() share this dictionary,
    // so names must differ between towers and units.
    Entity* tower = name.empty()           ? findTower(context.owner, cell)
                    : found != named.end() ? found->second
                                           : nullptr;
    if (tower)
        worldOf(context)._addAction(std::make_shared<ActionSell>(context.tick, *tower));
    else if (!name.empty())
        logger.error("pokus o pristup k entite ve slovniku pod klicem, ktery neexistuje:{0}", name);
}

void toggleMode(const ActionContext& context, GridPoint cell, FireMode fireMode) {
    if (Entity* tower = findTower(context.owner, cell))
        worldOf(context)._addAction(
            std::make_shared<ActionToggleMode>(context.tick, *tower, fireMode, MISSION_TRANSACTION_ID));
}

void giveUnits(const ActionContext& context, const std::string& factoryName, Bounded<0, 1000> count) {
    BaseEntityFactory* factory = findFactory(context, factoryName, false);
    Player& player = context.owner._getPlayer();
    // The null check is part of the loop condition, so a missing factory gives no units. The units
    // go into the player's container and not onto the map, but they already count towards the
    // limit.
    for (int i = 0; factory && i < count; ++i) {
        player._getLimiter()._entityAdded(*factory);
        player._addUnitToEntityContainer(factory->_createEntity());
    }
}

void sendUnitAlone(const ActionContext& context, const std::string& factory, const Lane& lane) {
    sendNamedUnit(context, factory, lane, {});
}

void sendNamedUnit(const ActionContext& context, const std::string& factoryName, const Lane& lane,
                   const std::string& name) {
    BaseEntityFactory* factory = findFactory(context, factoryName, false);
    Entity* unit = factory ? sendUnit(context.owner, *factory, lane, context.tick) : nullptr;
    // Registered right away, although the unit is only placed by the action that sendUnit() has
    // added. A unit with a name used before replaces the earlier entity.
    if (unit && !name.empty()) worldOf(context)._getEntityKeeper().named[name] = unit;
}

void addResources(const ActionContext& context, Bounded<-1'000'000, 1'000'000> gold, Amount experience) {
    ResourceLogic& resources = context.owner._getPlayer()._getResourceLogic();
    resources._addExperiences(experience);
    // With 300 gold, a change of -500 becomes max(-500, -300) = -300, which leaves 0. Positive
    // amounts pass unchanged.
    resources._addGold(std::max<double>(gold, -resources._getResourceContainer()._gold()));
}

void notifyPlayers(const ActionContext& context, const UserNotificationSettings& message) {
    worldOf(context)._getGuiNotifier()._notifyPlayer(context.owner._getName(), message);
}

ActionTemplate showMessage(std::string text) {
    UserNotificationSettings message;
    message.toOwner = message.toOponents = true;
    message.messageText = std::move(text);
    message.messageSender = UserNotificationSettings::SENDER_EMPTY;
    return bindAction(notifyPlayers, message);
}

void notifyTutorial(const ActionContext& context, const std::string& message) {
    worldOf(context)._getGuiNotifier()._dispatchAnonymeSignalWithMessage(
        {AnonymousAnnouncement::MESSAGE_ANOUNCER, &context.owner, 0, message});
}

void notifyTutorialOfEvent(const ActionContext& context, int event, const std::string& factory) {
    // Uses the same announcement as notifyTutorial(), but with the event's number in place of 0
    // and the factory's name in place of the text.
    worldOf(context)._getGuiNotifier()._dispatchAnonymeSignalWithMessage(
        {AnonymousAnnouncement::EVENT_ANOUNCER, &context.owner, event, factory});
}

void notifyTowerLogic(const ActionContext& context, int event) {
    TowerLogic* logic = context.script->towers.get();
    // Needs an entity in the context, as a Reaction supplies it. Without one, for a unit, or in a
    // script without tower logic, nothing happens.
    if (logic && context.entity && context.entity->isTower())
        logic->_towerEvent(*context.entity, TowerLogic::Event(event));
}

void playerLost(const ActionContext& context, bool computerWon) {
    LogicalWorld& world = worldOf(context);
    // Relative to the side that runs the script: true makes its first opponent lose, false makes
    // the side itself lose.
    Owner& loser = computerWon ? *world._returnOponents(context.owner).front() : context.owner;
    world._getGuiNotifier()._playerLost(loser._getPlayer());
}

void addBonusFromKills(const ActionContext&, Amount) {}

ActionPtr loseWithoutUnits(const ActionContext& context) {
    return actionEvery(CHECK_PERIOD, context.tick, [context] {
        // True keeps the check going, and false ends it, so the defeat is reported once. The side
        // needs units by the first check, or it loses immediately.
        if (!context.owner._getUnits().empty()) return true;
        playerLost(context, false);
        return false;
    });
}

Entity* sendUnit(Owner& owner, BaseEntityFactory& factory, const Lane& lane, int tick) {
    Waypoints waypoints = lane._generateWaypoints(owner);
    // Checked before the unit is created, so a failure leaves behind neither an entity nor a count
    // in the limiter.
    if (waypoints.empty()) {
        logger.error("lane {0} has no waypoints", lane.name);
        return nullptr;
    }
    Entity& unit = factory._createEntity();
    // Read before the waypoints are moved into the unit, since the list can't be used afterwards.
    const IntPoint start = waypoints.front()->target->_getPoint();
    unit._getMoveModule()->_getRouteClass()._setWaypoints(std::move(waypoints));
    unit.setStartPosition(_getPointFromIntPoint(start));
    owner._getPlayer()._getLimiter()._entityAdded(factory);
    // The unit enters the map only when this action runs, so callers get a pointer to a unit that
    // may not be placed yet.
    owner._getLogicalWorld()._addAction(std::make_shared<ActionPlaceEntity>(tick, unit));
    return &unit;
}

}  // namespace qor
