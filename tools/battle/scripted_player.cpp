#include "tools/battle/scripted_player.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "tools/battle/orders.h"
#include "world/config/entity_factory.h"
#include "world/map/map_logic.h"
#include "world/upgrades/effects.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {
namespace {

constexpr const char* LASER = "TowerFactoryNoMetalLevel1Continual";
constexpr const char* ROCKET = "TowerFactoryMetalLevel1";
constexpr const char* ANTI_AIR = "TowerFactoryMetalLevel1Air";
constexpr const char* MINE = "TowerFactoryParez";

constexpr int WATCH_PERIOD = 4;
constexpr double EXPECTED_TIME = 20;     // of one unit on a cell
constexpr double EXPECTED_TICKS = 1000;  // as if one of each kind had come
constexpr int ORDER_TIME = 12;           // until an order shows
constexpr int UPGRADE_PERIOD = 400;
constexpr int HALF_SCREEN = 18;             // cells
constexpr double WORTH_OF_A_NEW_KIND = 50;  // as much as an upgrade of so many towers

constexpr Skill SKILLS[] = {
    {"newcomer", 400, 8, 12, 1, 3000, 5, 3, 8, 0.1, false, true},
    {"attentive", 200, 8, 12, 1, 3000, 5, 3, 8, 0.1, false, true},
    {"steady", 50, 40, 15, 2, 1200, 12, 4, 12, 0.3, true, true},
    {"thrifty", 50, 40, 15, 2, 1200, 12, 4, 12, 0.3, true, false},
    {"builder", 50, 40, 15, 2, 1200, 12, 4, 12, 0, true, false},
    {"byhand", 50, 40, 15, 2, 1200, 12, 4, 12, 0.3, true, true, 30},
    {"master", 50, 40, 15, 2, 1200, 12, 4, 12, 0.3, true, true, 30, true},
    {"rusher", 50, 40, 15, 2, 1200, 12, 4, 12, 0.3, true, true, 30, true, 900, 0.8},
};

const Skill& skillOf(const std::string& name) {
    for (const Skill& skill : SKILLS)
        if (skill.name == name) return skill;
    throw ArgumentError("there is no player '" + name +
                        "'; there are newcomer attentive steady thrifty builder byhand master rusher");
}

double distance(GridPoint a, GridPoint b) { return std::hypot(a._x - b._x, a._y - b._y); }

// Higher levels of a tower bear the name of the first and their number.
bool isOfType(const BaseEntityFactory& factory, const std::string& type) {
    const std::string& name = factory._getFactoryName();
    return name == type || (name.size() == type.size() + 1 && name.starts_with(type) &&
                            std::isdigit(static_cast<unsigned char>(name.back())));
}
bool isOfType(const Entity& tower, const std::string& type) {
    return isOfType(tower._getParentFactory(), type);
}

const ProductionInfo& infoOf(const Entity& tower) { return tower._getParentFactory()._getProductionInfo(); }
int experienceOf(const Entity& tower) { return tower._getEconomicModule()._getExperiences(); }
bool canRise(const Entity& tower) {
    return !infoOf(tower).upgrades.empty() && tower._canBeUpgraded() && !tower._isSold();
}

// Of its first weapon, in a tick, to such a unit.
double damageOf(const BaseEntityFactory& tower, const BaseEntityFactory& unit) {
    const auto& weapons = tower._getSettings().fire;
    if (weapons.empty()) return 0;
    const FireParts& parts = weapons.front()->parts;
    AttackFactoryAbstract& attack = *parts.attackFactory;
    double damage = (attack._getMinDamage() + attack._getMaxDamage()) / 2.0;
    for (const auto& withstood : unit._getSettings().hurt->health->_getAttackCoeficients())
        if (std::ranges::count(attack._getAttackTypes(), withstood->keyword))
            damage *= 1 - withstood->bonuses->_getCurrentPerc() / 100.0;
    const bool lasts = dynamic_cast<FreeShotFactoryContinual*>(&attack);
    return damage / (lasts ? attack._getShotDuration() : parts.fireRate->_getBasicRate());
}

}  // namespace

ScriptedPlayer::ScriptedPlayer(const std::string& name, int seed, Player& player, Player& enemy,
                               Dispatcher& dispatcher)
    : towers{LASER, ROCKET},
      m_skill(skillOf(name)),
      m_player(player),
      m_enemy(enemy),
      m_army(player, enemy, m_skill.forArmy),
      m_dispatcher(dispatcher),
      m_world(player._getOwner()._getLogicalWorld()),
      m_random(static_cast<uint64_t>(seed) * 0x9E3779B97F4A7C15 + 1),
      m_nextBuilding(m_skill.pause / 2) {
    const MapDefinition& map = m_world._getMapLogic()._getMapDefinition();
    m_width = map.dimensions->gridWidth;
    m_height = map.dimensions->gridHeight;
    const PositionDefinition& start = map.positionOf(enemy._getMapPosition());
    m_finish = start.finishPlaces.front()->gridCoordinate;
    // What anybody expects: from the far side straight to the base, one in each row.
    const int far = start.portals.front()->firstGridTile._x;
    m_groundTraffic.resize(static_cast<size_t>(m_width) * m_height);
    for (int row = 0; row < m_height; ++row)
        for (int i = 0; i < m_width; ++i) {
            const double part = static_cast<double>(i) / m_width;
            const int steps = static_cast<int>(std::ceil(std::abs(m_finish._x - far) * part));
            const int x = m_finish._x < far ? far - steps : far + steps;  // the same from either side
            const int y = static_cast<int>(row + (m_finish._y - row) * part);
            m_groundTraffic[static_cast<size_t>(y) * m_width + x] += EXPECTED_TIME;
        }
    m_airTraffic = m_groundTraffic;
    for (const auto& unit : enemy._getUnitFactories())
        if (!unit->_getSettings().moveSettings()->flies)
            m_threats.push_back(
                {unit.get(), unit->_canBeOrdered()
                                 ? EXPECTED_TICKS * unit->_getSettings().hurt->health->_getMaxHitPoints()
                                 : 0.0});
}

void ScriptedPlayer::notified(const std::string& owner, const UserNotificationSettings& message) {
    const bool isOwn = owner == m_player._getOwner()._getName();
    const std::string& text = message.messageText;
    if (m_airWarning < 0 && (isOwn ? message.toOwner : message.toOponents) &&
        (text.find("Kamikadze") != std::string::npos || text.find("air ") != std::string::npos))
        m_airWarning = m_world._getCurrentTick();
}

std::vector<std::string> ScriptedPlayer::think() {
    m_orders.clear();
    const int tick = m_world._getCurrentTick();
    if (tick >= idleFromTick) return m_orders;
    if (tick % WATCH_PERIOD == 0) watch();
    const bool builds = !m_player._getOwner()._getBuildingTowers().empty();
    if (m_building && !builds && tick >= m_nextBuilding) {
        m_building = false;
        m_nextBuilding = tick + static_cast<int>(m_skill.pause * (0.5 + m_random.real()));
    }
    if (!m_building && tick >= m_nextBuilding) nextBuilding();
    if (m_building && m_skill.compares && tick >= m_nextRaise && raise(bestRaise()))
        m_nextRaise = tick + m_skill.pause;
    if (m_skill.buysUpgrades && tick % UPGRADE_PERIOD == 0) buyUpgrade();
    if (tick > firstAttackTick && tick >= m_handFree) {
        // One press sends from all portals.
        for (const std::string& words : m_army.think())
            if (giveOrder(words, m_player, m_dispatcher).empty()) m_orders.push_back(words);
        if (!m_orders.empty()) m_handFree = tick + m_skill.hand;
    }
    return m_orders;
}

void ScriptedPlayer::watch() {
    for (const Entity* unit : m_enemy._getOwner()._getUnits()) {
        const bool flies = unit->_getParentFactory()._getSettings().moveSettings()->flies;
        std::vector<double>& traffic = flies ? m_airTraffic : m_groundTraffic;
        if (flies && m_airWarning < 0) m_airWarning = m_world._getCurrentTick();
        for (Threat& threat : m_threats)
            if (threat.kind == &unit->_getParentFactory())
                threat.seen += WATCH_PERIOD * unit->_getHurtModule()._getHealthClass()._getMaxHitPoints();
        const GridPoint cell = _screenToGrid(unit->_getLogicalPositionAsIntPoint(), MapConfig::TILE_WIDTH);
        if (cell._x >= 0 && cell._x < m_width && cell._y >= 0 && cell._y < m_height)
            traffic[static_cast<size_t>(cell._y) * m_width + cell._x] += WATCH_PERIOD;
    }
}

bool ScriptedPlayer::order(const std::string& words, std::optional<GridPoint> at) {
    const int tick = m_world._getCurrentTick();
    if (tick < m_handFree || !giveOrder(words, m_player, m_dispatcher).empty()) return false;
    m_orders.push_back(words);
    m_handFree = tick + m_skill.hand;
    if (at) m_handFree += m_skill.hand * std::abs(at->_x - std::exchange(m_seenColumn, at->_x)) / HALF_SCREEN;
    return true;
}

bool ScriptedPlayer::order(const char* verb, const Entity& tower) {
    const GridPoint cell = tower._getGridTile()->position;
    return order(fmt::format("{} {} {}", verb, cell._x, cell._y), cell);
}

void ScriptedPlayer::nextBuilding() {
    const int tick = m_world._getCurrentTick(), mines = count(MINE), airTowers = count(ANTI_AIR);
    const Owner& side = m_player._getOwner();
    const int standing =
        static_cast<int>(side._getTowers().size() + side._getBuildingTowers().size()) - mines;
    const int wantedMines = std::min(m_skill.maxMines, m_skill.mines + tick / m_skill.mineEvery);
    const double wantedAirTowers =
        m_airWarning < 0
            ? 0
            : std::min<double>(m_skill.maxAirTowers, m_skill.airTowers + 1.5 * (tick - m_airWarning) / 1000);

    bool done = false;
    if (airTowers + 1 <= wantedAirTowers) {
        if (isFull(ANTI_AIR))
            sellLeastUseful();
        else
            done = buildTower(ANTI_AIR);
    } else if (mines < wantedMines && standing >= 2 && mines < standing && !isFull(MINE)) {
        done = buildMine();
    }
    if (!done && m_skill.compares) {
        weighThreats();
        m_building = buyBest();
        m_nextBuilding = tick + ORDER_TIME;
        return;
    }
    if (!done && m_skill.levelsUp > 0 && (isFull(LASER) || m_random.real() < m_skill.levelsUp))
        done = raiseTower();
    if (!done && !isFull(LASER)) {
        done = buildTower(nextTower());
        m_towersBuilt += done;
    }
    m_building = done;
    m_nextBuilding = tick + ORDER_TIME;
}

int ScriptedPlayer::count(const std::string& type) const {
    const Owner& side = m_player._getOwner();
    const auto isOne = [&](const Entity* tower) { return isOfType(*tower, type); };
    return static_cast<int>(
        std::count_if(side._getTowers().begin(), side._getTowers().end(), isOne) +
        std::count_if(side._getBuildingTowers().begin(), side._getBuildingTowers().end(), isOne));
}

bool ScriptedPlayer::isFull(const std::string& factory) const {
    return !m_player._getLimiter()._canBuild(*m_player._getEntityFactoryByFactoryName(factory));
}

// What little has been done against counts most.
void ScriptedPlayer::weighThreats() {
    for (Threat& threat : m_threats) {
        double answered = 1;
        for (const Entity* tower : m_player._getOwner()._getTowers())
            answered += damageOf(tower->_getParentFactory(), *threat.kind);
        threat.weight = threat.seen / answered;
    }
}

double ScriptedPlayer::powerOf(const BaseEntityFactory& tower) const {
    double power = 0;
    for (const Threat& threat : m_threats) power += threat.weight * damageOf(tower, *threat.kind);
    return power;
}

double ScriptedPlayer::worthOf(GridPoint cell, const BaseEntityFactory& tower) const {
    const TowerFactorySettings& settings = tower._getSettings();
    const RangeBasic& range = *(settings.fire.empty() ? settings.extraModules.front()->settings->range
                                                      : settings.fire.front()->parts.range);
    const RangeAreaCircle& ring = range._getAimRangeArea();
    const double min =
        static_cast<double>(ring._getMinRangeKeeper()._getActualValue()) / MapConfig::TILE_WIDTH;
    const double max =
        static_cast<double>(ring._getMaxRangeKeeper()._getActualValue()) / MapConfig::TILE_WIDTH;
    const bool onlyAir = isOfType(tower, ANTI_AIR);
    const std::vector<double>& traffic = onlyAir ? m_airTraffic : m_groundTraffic;
    double time = 0;
    const int reach = static_cast<int>(max) + 1;
    for (int y = std::max(0, cell._y - reach); y < std::min(m_height, cell._y + reach + 1); ++y)
        for (int x = std::max(0, cell._x - reach); x < std::min(m_width, cell._x + reach + 1); ++x) {
            const double away = distance(cell, {x, y});
            if (away >= min && away <= max) time += traffic[static_cast<size_t>(y) * m_width + x];
        }
    return time * std::exp(-distance(cell, m_finish) / m_skill.closeness);
}

// In turn; what is still locked waits for its upgrade, but not what is only dear.
const std::string& ScriptedPlayer::nextTower() const {
    const std::string& next = towers[m_towersBuilt % towers.size()];
    return m_player._getEntityFactoryByFactoryName(next)->_canBeOrdered() ? next : towers.front();
}

bool ScriptedPlayer::buildTower(const std::string& name) {
    return buildOnBest(name, placesFor(*m_player._getEntityFactoryByFactoryName(name)));
}

// Some free cells.
std::vector<ScriptedPlayer::Place> ScriptedPlayer::placesFor(const BaseEntityFactory& factory) {
    std::vector<Place> places;
    for (int tries = 0; tries < 2000 && static_cast<int>(places.size()) < m_skill.choices; ++tries) {
        const GridPoint cell{pick(m_width), pick(m_height)};
        if (!canBuildThere(m_player, factory, cell)) continue;
        const double worth = worthOf(cell, factory);
        if (worth > 0) places.push_back({cell, worth});
    }
    return places;
}

bool ScriptedPlayer::buildOnBest(const std::string& name, std::vector<Place> places) {
    std::sort(places.begin(), places.end(), [](const Place& a, const Place& b) { return a.worth > b.worth; });
    return std::any_of(places.begin(), places.end(), [&](const Place& place) {
        return order(fmt::format("build {} {} {}", name, place.cell._x, place.cell._y), place.cell);
    });
}

// On the free income place that is nearest to the base.
bool ScriptedPlayer::buildMine() {
    const BaseEntityFactory& factory = *m_player._getEntityFactoryByFactoryName(MINE);
    std::vector<Place> places;
    for (int y = 0; y < m_height; ++y)
        for (int x = 0; x < m_width; ++x) {
            const GridTileDefinition& tile = m_world._getMapLogic()._getMapObjectByPosition({x, y});
            if (tile.isHarvestPlant() && canBuildThere(m_player, factory, {x, y}))
                places.push_back({{x, y}, -distance({x, y}, m_finish)});
        }
    return buildOnBest(MINE, std::move(places));
}

// The one that has done most damage.
bool ScriptedPlayer::raiseTower() {
    const Entity* best = nullptr;
    for (const Entity* tower : m_player._getOwner()._getTowers()) {
        if (!canRise(*tower)) continue;
        if (infoOf(*tower).upgrades.front()->gold > m_player._getResources()._gold()) continue;
        if (!best || experienceOf(*tower) > experienceOf(*best)) best = tower;
    }
    return best && order("upgrade", *best);
}

// The tower that gains most damage for its price.
ScriptedPlayer::Raise ScriptedPlayer::bestRaise() const {
    Raise best;
    for (const Entity* tower : m_player._getOwner()._getTowers()) {
        if (!canRise(*tower)) continue;
        const Upgrade& rise = *infoOf(*tower).upgrades.front();
        const BaseEntityFactory &now = tower->_getParentFactory(),
                                &next = *m_player._getEntityFactoryByFactoryName(rise.upgradeFactoryId);
        const GridPoint cell = tower->_getGridTile()->position;
        const double gain =
            (worthOf(cell, next) * powerOf(next) - worthOf(cell, now) * powerOf(now)) / rise.gold;
        if (gain > best.gain) best = {tower, rise.gold, gain};
    }
    return best;
}

bool ScriptedPlayer::raise(const Raise& chosen) {
    return chosen.tower && chosen.price <= m_player._getResources()._gold() &&
           order("upgrade", *chosen.tower);
}

// A new tower, or a standing one raised: what adds most damage for its price. It may have to save.
bool ScriptedPlayer::buyBest() {
    const Raise raised = bestRaise();
    if (isFull(LASER)) return raise(raised);
    double most = raised.gain;
    const std::string* chosen = nullptr;
    std::vector<Place> itsPlaces;
    for (const std::string& name : towers) {
        const BaseEntityFactory& factory = *m_player._getEntityFactoryByFactoryName(name);
        if (!factory._canBeOrdered()) continue;
        std::vector<Place> places = placesFor(factory);
        double best = 0;
        for (const Place& place : places) best = std::max(best, place.worth);
        const double gain = best * powerOf(factory) / factory._getProductionInfo().requiredGold;
        if (gain <= most) continue;
        most = gain;
        chosen = &name;
        itsPlaces = std::move(places);
    }
    return chosen ? buildOnBest(*chosen, std::move(itsPlaces)) : raise(raised);
}

// One at a time: a sale takes a while.
void ScriptedPlayer::sellLeastUseful() {
    const Entity* worst = nullptr;
    for (const Entity* tower : m_player._getOwner()._getTowers()) {
        if (tower->_isSold()) return;
        if (isOfType(*tower, ANTI_AIR) || isOfType(*tower, MINE)) continue;
        if (!worst || experienceOf(*tower) < experienceOf(*worst)) worst = tower;
    }
    if (worst) order("sell", *worst);
}

// How much the player relies on it: towers that stand, units that were ever made.
int ScriptedPlayer::reliesOn(const std::string& factory) const {
    const auto& standing = m_player._getOwner()._getTowers();
    const Amounts& built = m_player._getOwner()._getCounter().built;
    const auto made = built.find(factory);
    if (m_player._getContainer(factory)) return made == built.end() ? 0 : made->second;
    return static_cast<int>(std::count_if(standing.begin(), standing.end(), [&](const Entity* tower) {
        return tower->_getParentFactory()._getFactoryName() == factory;
    }));
}

// Any that is open, or the one that serves the most towers and units.
void ScriptedPlayer::buyUpgrade() {
    const RpgLogic& rpg = m_player._getRpgLogic();
    std::vector<std::pair<double, const RpgUpgradeBacis*>> open;
    for (const auto& group : rpg._getUpgradeGroups()) {
        const RpgUpgradeBacis* item = group->_getCurrentUpgrade();
        if (!item || item->locked || !rpg._canBuyUpgrade(*item)) continue;
        double served = 0;
        for (const auto& pair : item->effects) {
            if (const auto placer = std::dynamic_pointer_cast<RpgSettingsForPlacerOnEntity>(pair->settings))
                served += reliesOn(placer->factoryName);
            if (std::dynamic_pointer_cast<RangeBoostSettings>(pair->settings))
                served += 0.3 * static_cast<double>(m_player._getOwner()._getTowers().size());
            if (const auto unlock = std::dynamic_pointer_cast<UnlockControlPanelSettings>(pair->settings))
                served +=
                    (std::ranges::count(towers, unlock->factoryName) + (unlock->factoryName == m_army.unit)) *
                    WORTH_OF_A_NEW_KIND;
        }
        if (served > 0 || (buysUselessUpgrades && !m_skill.choosesUpgrades))
            open.emplace_back(m_skill.choosesUpgrades ? served : m_random.real(), item);
    }
    if (open.empty()) return;
    const RpgUpgradeBacis& chosen = *std::max_element(open.begin(), open.end())->second;
    order("buy " + chosen.groupId + " " + chosen.id);
}

}  // namespace qor
