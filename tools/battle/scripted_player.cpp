/*
 * Plays one side of a battle by issuing text orders. think() expects a call for every tick: it
 * samples enemy positions, starts or waits for buildings, buys upgrades and finally sends the
 * army. The samples fill two traffic maps and a list of threats, which together tell how good a
 * cell or a tower type is. Orders for buildings and upgrades pass through order(), which makes
 * them wait for m_nextOrderTick and collects them in m_orders. Random choices share one seeded
 * generator, so an additional draw changes the later ones.
 */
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

// isLimitReached() is asked about this type to decide whether another tower of any kind in
// `towers` may be built.
constexpr const char* LASER = "TowerFactoryNoMetalLevel1Continual";
constexpr const char* ROCKET = "TowerFactoryMetalLevel1";
constexpr const char* ANTI_AIR = "TowerFactoryMetalLevel1Air";
constexpr const char* MINE = "TowerFactoryParez";

// Also the weight of a sample, so that the sums remain in ticks although only one tick in four is
// looked at.
constexpr int OBSERVATION_PERIOD = 4;
constexpr double EXPECTED_TIME = 20;     // initial guess: ticks that enemy units spend on a cell
constexpr double EXPECTED_TICKS = 1000;  // initial guess: ticks that each type of enemy spends on the map
constexpr int ORDER_DELAY = 12;          // ticks until the world shows the effect of an order
constexpr int UPGRADE_PERIOD = 400;
constexpr int HALF_SCREEN_CELLS = 18;
constexpr double UNLOCK_SCORE = 50;  // an upgrade that improves 50 towers has the same score

// The values follow the order of the fields of Skill, and fields left out keep their defaults. The
// 30 of byhand is orderDuration; rusher's 900 and 0.8 replace the default firstAttackTick of 9000
// and armyShare of 0.6. Players keep a reference to their entry, so the table has to outlive them.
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

// Accepts all levels of a tower: "Tower2" is the second level of the type "Tower".
bool isOfType(const BaseEntityFactory& factory, const std::string& type) {
    const std::string& name = factory._getFactoryName();
    // The length test admits just one extra digit. It also keeps ANTI_AIR from counting as ROCKET,
    // whose name is the beginning of it.
    return name == type || (name.size() == type.size() + 1 && name.starts_with(type) &&
                            std::isdigit(static_cast<unsigned char>(name.back())));
}
bool isOfType(const Entity& tower, const std::string& type) {
    return isOfType(tower._getParentFactory(), type);
}

const ProductionInfo& infoOf(const Entity& tower) { return tower._getParentFactory()._getProductionInfo(); }
int experienceOf(const Entity& tower) { return tower._getEconomicModule()._getExperiences(); }
bool isUpgradable(const Entity& tower) {
    // Callers take upgrades.front() once this holds, so the check for an empty list is needed.
    return !infoOf(tower).upgrades.empty() && tower._canBeUpgraded() && !tower._isSold();
}

// Returns the damage per tick that the tower's first weapon does to the unit.
double damageOf(const BaseEntityFactory& tower, const BaseEntityFactory& unit) {
    const auto& weapons = tower._getSettings().fire;
    if (weapons.empty()) return 0;
    const FireParts& parts = weapons.front()->parts;
    AttackFactoryAbstract& attack = *parts.attackFactory;
    // Takes the mean damage, lowers it by each matching resistance in turn, and divides by time.
    // With damage 10 to 20, a matching resistance of 40 percent and a rate of 30 ticks: 15 * 0.6 /
    // 30 = 0.3.
    double damage = (attack._getMinDamage() + attack._getMaxDamage()) / 2.0;
    for (const auto& withstood : unit._getSettings().hurt->health->_getAttackCoeficients())
        if (std::ranges::count(attack._getAttackTypes(), withstood->keyword))
            damage *= 1 - withstood->bonuses->_getCurrentPerc() / 100.0;
    // A continual attack spreads its damage over the duration of the shot, so that is the divisor
    // instead of the fire rate.
    const bool lasts = dynamic_cast<FreeShotFactoryContinual*>(&attack);
    return damage / (lasts ? attack._getShotDuration() : parts.fireRate->_getBasicRate());
}

}  // namespace

// Fills the traffic maps and threats with guesses, so that places can be scored before any enemy
// is seen. m_skill must be declared before m_army and m_nextBuildingTick, whose initial values
// depend on it. The first building may start after half a normal pause.
ScriptedPlayer::ScriptedPlayer(const std::string& name, int seed, Player& player, Player& enemy,
                               Dispatcher& dispatcher)
    : towers{LASER, ROCKET},
      m_skill(skillOf(name)),
      m_player(player),
      m_enemy(enemy),
      m_army(player, enemy, m_skill.armyShare),
      m_dispatcher(dispatcher),
      m_world(player._getOwner()._getLogicalWorld()),
      m_random(static_cast<uint64_t>(seed) * 0x9E3779B97F4A7C15 + 1),
      m_nextBuildingTick(m_skill.buildPause / 2) {
    const MapDefinition& map = m_world._getMapLogic()._getMapDefinition();
    m_width = map.dimensions->gridWidth;
    m_height = map.dimensions->gridHeight;
    // The enemy's start position holds both ends of its path: the portals and the finish place.
    const PositionDefinition& start = map.positionOf(enemy._getMapPosition());
    m_finish = start.finishPlaces.front()->gridCoordinate;
    // Before the first enemy appears, expect units that walk from the far side straight to the base, one in
    // each row.
    const int far = start.portals.front()->firstGridTile._x;
    m_groundTraffic.resize(static_cast<size_t>(m_width) * m_height);
    for (int row = 0; row < m_height; ++row)
        for (int i = 0; i < m_width; ++i) {
            // Each row becomes a straight line from column `far` to the finish. With width 40, far
            // 39, finish (0, 20) and row 10, i = 20 gives part 0.5 and 20 steps, and so cell (19,
            // 15). The lines converge, so cells near the finish collect more expected time.
            const double part = static_cast<double>(i) / m_width;
            const int steps = static_cast<int>(std::ceil(std::abs(m_finish._x - far) * part));
            // Round the distance instead of the column, so that the result is the same for both sides.
            const int x = m_finish._x < far ? far - steps : far + steps;
            const int y = static_cast<int>(row + (m_finish._y - row) * part);
            m_groundTraffic[static_cast<size_t>(y) * m_width + x] += EXPECTED_TIME;
        }
    m_airTraffic = m_groundTraffic;
    // Flying units are left out of the threats. Types that can already be ordered start with a
    // guess; the others start at 0 and count only once they are seen.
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
    // Remembers only the first warning, since the wanted number of anti-air towers grows from that
    // tick. A message counts only if it is meant for this side.
    if (m_airWarningTick < 0 && (isOwn ? message.toOwner : message.toOponents) &&
        (text.find("Kamikadze") != std::string::npos || text.find("air ") != std::string::npos))
        m_airWarningTick = m_world._getCurrentTick();
}

std::vector<std::string> ScriptedPlayer::think() {
    m_orders.clear();
    const int tick = m_world._getCurrentTick();
    // The list was cleared above, so an idle player doesn't return the orders of an earlier tick.
    if (tick >= idleFromTick) return m_orders;
    if (tick % OBSERVATION_PERIOD == 0) observeEnemies();
    const bool builds = !m_player._getOwner()._getBuildingTowers().empty();
    // Before m_nextBuildingTick, a new order may not show in the world yet, and the empty list of
    // unfinished towers would look like a finished building.
    if (m_isBuilding && !builds && tick >= m_nextBuildingTick) {
        m_isBuilding = false;
        // The factor lies between 0.5 and 1.5: a buildPause of 400 gives 200 to 600 ticks.
        m_nextBuildingTick = tick + static_cast<int>(m_skill.buildPause * (0.5 + m_random.real()));
    }
    if (!m_isBuilding && tick >= m_nextBuildingTick) startNextBuilding();
    // While a building is under way, a player who compares prices may also upgrade a tower. The
    // purchase is the last condition, so it isn't tried too early, and only a success starts the
    // next pause.
    if (m_isBuilding && m_skill.comparesPrices && tick >= m_nextTowerUpgrade &&
        buyTowerUpgrade(bestTowerUpgrade()))
        m_nextTowerUpgrade = tick + m_skill.buildPause;
    // If an earlier order still takes time on this tick, the purchase has to wait for the next
    // multiple of 400.
    if (m_skill.buysUpgrades && tick % UPGRADE_PERIOD == 0) buyFromUpgradeCentre();
    // firstAttackTick is NEVER by default, so attacks start only if it has been set to a lower
    // tick.
    if (tick > firstAttackTick && tick >= m_nextOrderTick) {
        // The army's orders take as long as one, because one press sends units through all portals.
        for (const std::string& words : m_army.think())
            if (giveOrder(words, m_player, m_dispatcher).empty()) m_orders.push_back(words);
        if (!m_orders.empty()) m_nextOrderTick = tick + m_skill.orderDuration;
    }
    return m_orders;
}

void ScriptedPlayer::observeEnemies() {
    for (const Entity* unit : m_enemy._getOwner()._getUnits()) {
        const bool flies = unit->_getParentFactory()._getSettings().moveSettings()->flies;
        std::vector<double>& traffic = flies ? m_airTraffic : m_groundTraffic;
        if (flies && m_airWarningTick < 0) m_airWarningTick = m_world._getCurrentTick();
        // A unit with 200 hit points adds 4 * 200 = 800 per sample.
        for (Threat& threat : m_threats)
            if (threat.kind == &unit->_getParentFactory())
                threat.observed +=
                    OBSERVATION_PERIOD * unit->_getHurtModule()._getHealthClass()._getMaxHitPoints();
        const GridPoint cell = _screenToGrid(unit->_getLogicalPositionAsIntPoint(), MapConfig::TILE_WIDTH);
        // Units outside the grid still count as threats but leave no traffic.
        if (cell._x >= 0 && cell._x < m_width && cell._y >= 0 && cell._y < m_height)
            traffic[static_cast<size_t>(cell._y) * m_width + cell._x] += OBSERVATION_PERIOD;
    }
}

// Gives an order unless the last one still takes time. False means busy or refused, and then
// neither the camera nor the waiting time changes. With an orderDuration of 0, several orders fit
// into one tick.
bool ScriptedPlayer::order(const std::string& words, std::optional<GridPoint> at) {
    const int tick = m_world._getCurrentTick();
    if (tick < m_nextOrderTick || !giveOrder(words, m_player, m_dispatcher).empty()) return false;
    m_orders.push_back(words);
    m_nextOrderTick = tick + m_skill.orderDuration;
    // Moving the camera costs time as well. With an orderDuration of 30 and 36 columns to travel,
    // it adds 30 * 36 / 18 = 60 ticks to the 30 of the order. std::exchange yields the old column
    // while storing the new one.
    if (at)
        m_nextOrderTick += m_skill.orderDuration * std::abs(at->_x - std::exchange(m_cameraColumn, at->_x)) /
                           HALF_SCREEN_CELLS;
    return true;
}

bool ScriptedPlayer::order(const char* verb, const Entity& tower) {
    const GridPoint cell = tower._getGridTile()->position;
    return order(fmt::format("{} {} {}", verb, cell._x, cell._y), cell);
}

// Tries the needs in order: an anti-air tower, a mine, then an upgrade or another tower. If
// nothing could be ordered, think() calls this again after ORDER_DELAY ticks.
void ScriptedPlayer::startNextBuilding() {
    const int tick = m_world._getCurrentTick(), mines = count(MINE), airTowers = count(ANTI_AIR);
    const Owner& side = m_player._getOwner();
    const int standing =
        static_cast<int>(side._getTowers().size() + side._getBuildingTowers().size()) - mines;
    // For steady at tick 6000: 2 + 6000 / 1200 = 7 mines, and at most 12 later on.
    const int wantedMines = std::min(m_skill.maxMines, m_skill.initialMines + tick / m_skill.ticksPerMine);
    // Zero until air units are expected. For steady, 2000 ticks after the warning: 4 + 1.5 * 2 =
    // 7, and at most 12 later on.
    const double wantedAirTowers =
        m_airWarningTick < 0 ? 0
                             : std::min<double>(m_skill.maxAirTowers,
                                                m_skill.airTowers + 1.5 * (tick - m_airWarningTick) / 1000);

    bool done = false;
    if (airTowers + 1 <= wantedAirTowers) {
        if (isLimitReached(ANTI_AIR))
            sellLeastUseful();
        else
            done = buildTower(ANTI_AIR);
    } else if (mines < wantedMines && standing >= 2 && mines < standing && !isLimitReached(MINE)) {
        // Mines wait until there are two other towers, finished or not, and this rule lets them
        // equal but not exceed the number of other towers.
        done = buildMine();
    }
    if (!done && m_skill.comparesPrices) {
        updateThreats();
        // False leaves the player free to compare again after ORDER_DELAY, while the gold is
        // saved.
        m_isBuilding = buyBest();
        m_nextBuildingTick = tick + ORDER_DELAY;
        return;
    }
    // At the tower limit an upgrade is tried for certain, without drawing a random number.
    if (!done && m_skill.upgradeProbability > 0 &&
        (isLimitReached(LASER) || m_random.real() < m_skill.upgradeProbability))
        done = upgradeTower();
    if (!done && !isLimitReached(LASER)) {
        done = buildTower(nextTower());
        // Advances the rotation of `towers` only when the order was accepted.
        m_towersBuilt += done;
    }
    m_isBuilding = done;
    m_nextBuildingTick = tick + ORDER_DELAY;
}

int ScriptedPlayer::count(const std::string& type) const {
    const Owner& side = m_player._getOwner();
    const auto isOne = [&](const Entity* tower) { return isOfType(*tower, type); };
    return static_cast<int>(
        std::count_if(side._getTowers().begin(), side._getTowers().end(), isOne) +
        std::count_if(side._getBuildingTowers().begin(), side._getBuildingTowers().end(), isOne));
}

bool ScriptedPlayer::isLimitReached(const std::string& factory) const {
    return !m_player._getLimiter()._canBuild(*m_player._getEntityFactoryByFactoryName(factory));
}

// Gives more weight to enemy types that few of the player's towers can damage.
void ScriptedPlayer::updateThreats() {
    for (Threat& threat : m_threats) {
        // Starting at 1 avoids a division by zero when no tower can hurt this type. An observed
        // value of 6000 against towers that together do 2 damage per tick gives 6000 / 3 = 2000.
        double answered = 1;
        for (const Entity* tower : m_player._getOwner()._getTowers())
            answered += damageOf(tower->_getParentFactory(), *threat.kind);
        threat.weight = threat.observed / answered;
    }
}

double ScriptedPlayer::damageScoreOf(const BaseEntityFactory& tower) const {
    double power = 0;
    // The weights are 0 until updateThreats() has run, and until then every tower scores 0 here.
    for (const Threat& threat : m_threats) power += threat.weight * damageOf(tower, *threat.kind);
    return power;
}

// Adds up the enemy time on the cells within the tower's range and lowers it with the distance
// from the finish. A sum of 100 at a distance of 30 cells with a distanceScale of 15 becomes 100 *
// exp(-2), about 13.5.
double ScriptedPlayer::scoreOf(GridPoint cell, const BaseEntityFactory& tower) const {
    const TowerFactorySettings& settings = tower._getSettings();
    // A tower without weapons is judged by the range of its first extra module, so it must have
    // one.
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
    // Going one cell further keeps a range of 4.5 cells inside the searched square, which then
    // reaches 5 cells each way.
    const int maxCells = static_cast<int>(max) + 1;
    for (int y = std::max(0, cell._y - maxCells); y < std::min(m_height, cell._y + maxCells + 1); ++y)
        for (int x = std::max(0, cell._x - maxCells); x < std::min(m_width, cell._x + maxCells + 1); ++x) {
            const double distanceToCell = distance(cell, {x, y});
            if (distanceToCell >= min && distanceToCell <= max)
                time += traffic[static_cast<size_t>(y) * m_width + x];
        }
    return time * std::exp(-distance(cell, m_finish) / m_skill.distanceScale);
}

// Returns the next type of `towers`, or the first one while the next is locked.
const std::string& ScriptedPlayer::nextTower() const {
    // `towers` must not be empty, because the remainder would divide by zero.
    const std::string& next = towers[m_towersBuilt % towers.size()];
    return m_player._getEntityFactoryByFactoryName(next)->_canBeOrdered() ? next : towers.front();
}

bool ScriptedPlayer::buildTower(const std::string& name) {
    return buildOnBestPlace(name, findPlaces(*m_player._getEntityFactoryByFactoryName(name)));
}

// Returns random free cells with their scores.
std::vector<ScriptedPlayer::Place> ScriptedPlayer::findPlaces(const BaseEntityFactory& factory) {
    std::vector<Place> places;
    // The limit on tries ends the search on a crowded map, so the list may be short or empty. The
    // same cell can be drawn twice.
    for (int tries = 0; tries < 2000 && static_cast<int>(places.size()) < m_skill.comparedCells; ++tries) {
        const GridPoint cell{pick(m_width), pick(m_height)};
        if (!canBuildOn(m_player, factory, cell)) continue;
        const double score = scoreOf(cell, factory);
        if (score > 0) places.push_back({cell, score});
    }
    return places;
}

bool ScriptedPlayer::buildOnBestPlace(const std::string& name, std::vector<Place> places) {
    std::sort(places.begin(), places.end(), [](const Place& a, const Place& b) { return a.score > b.score; });
    // any_of stops at the first accepted order, so one call builds at most once. An empty list
    // gives false.
    return std::any_of(places.begin(), places.end(), [&](const Place& place) {
        return order(fmt::format("build {} {} {}", name, place.cell._x, place.cell._y), place.cell);
    });
}

// Builds a mine on the free harvest plant that is nearest to the base.
bool ScriptedPlayer::buildMine() {
    const BaseEntityFactory& factory = *m_player._getEntityFactoryByFactoryName(MINE);
    std::vector<Place> places;
    for (int y = 0; y < m_height; ++y)
        for (int x = 0; x < m_width; ++x) {
            const GridTileDefinition& tile = m_world._getMapLogic()._getMapObjectByPosition({x, y});
            // The negative distance gives the nearest plant the highest score.
            if (tile.isHarvestPlant() && canBuildOn(m_player, factory, {x, y}))
                places.push_back({{x, y}, -distance({x, y}, m_finish)});
        }
    return buildOnBestPlace(MINE, std::move(places));
}

// Upgrades the tower that has done the most damage, among those whose upgrade can be paid.
bool ScriptedPlayer::upgradeTower() {
    const Entity* best = nullptr;
    for (const Entity* tower : m_player._getOwner()._getTowers()) {
        if (!isUpgradable(*tower)) continue;
        if (infoOf(*tower).upgrades.front()->gold > m_player._getResources()._gold()) continue;
        // Experience is the measure of the damage done; on a tie the earlier tower stays.
        if (!best || experienceOf(*tower) > experienceOf(*best)) best = tower;
    }
    return best && order("upgrade", *best);
}

// Returns the upgrade that adds the most damage for its price.
ScriptedPlayer::TowerUpgrade ScriptedPlayer::bestTowerUpgrade() const {
    TowerUpgrade best;
    for (const Entity* tower : m_player._getOwner()._getTowers()) {
        if (!isUpgradable(*tower)) continue;
        const Upgrade& upgrade = *infoOf(*tower).upgrades.front();
        const BaseEntityFactory &now = tower->_getParentFactory(),
                                &next = *m_player._getEntityFactoryByFactoryName(upgrade.upgradeFactoryId);
        const GridPoint cell = tower->_getGridTile()->position;
        // With scores of 120 and 100, damage scores of 3 and 2 and a price of 80: (120 * 3 - 100 *
        // 2) / 80 = 2. Both scores are taken at the same cell, so a change of range counts as well
        // as a change of damage.
        const double gain =
            (scoreOf(cell, next) * damageScoreOf(next) - scoreOf(cell, now) * damageScoreOf(now)) /
            upgrade.gold;
        // Starting from a gain of 0 leaves `tower` null if no upgrade improves anything. The price
        // isn't compared with the player's gold here, so an expensive upgrade can win and be saved
        // for.
        if (gain > best.gain) best = {tower, upgrade.gold, gain};
    }
    return best;
}

bool ScriptedPlayer::buyTowerUpgrade(const TowerUpgrade& chosen) {
    // The tower is null when bestTowerUpgrade() found nothing worthwhile.
    return chosen.tower && chosen.price <= m_player._getResources()._gold() &&
           order("upgrade", *chosen.tower);
}

// Buys a new tower or an upgrade, whatever adds the most damage for its price. Returns false if it is still
// too expensive.
bool ScriptedPlayer::buyBest() {
    const TowerUpgrade towerUpgrade = bestTowerUpgrade();
    if (isLimitReached(LASER)) return buyTowerUpgrade(towerUpgrade);
    // A new tower must beat the best upgrade, so on a tie the upgrade wins.
    double most = towerUpgrade.gain;
    const std::string* chosen = nullptr;
    std::vector<Place> itsPlaces;
    for (const std::string& name : towers) {
        const BaseEntityFactory& factory = *m_player._getEntityFactoryByFactoryName(name);
        if (!factory._canBeOrdered()) continue;
        std::vector<Place> places = findPlaces(factory);
        double best = 0;
        for (const Place& place : places) best = std::max(best, place.score);
        const double gain = best * damageScoreOf(factory) / factory._getProductionInfo().requiredGold;
        if (gain <= most) continue;
        most = gain;
        chosen = &name;
        // Keeps the cells that produced this gain; another search would draw different ones.
        itsPlaces = std::move(places);
    }
    // There is no fallback to the second best choice, since buying it would spend the gold that is
    // being saved.
    return chosen ? buildOnBestPlace(*chosen, std::move(itsPlaces)) : buyTowerUpgrade(towerUpgrade);
}

// Sells only one tower at a time, because a sale takes a while.
void ScriptedPlayer::sellLeastUseful() {
    const Entity* worst = nullptr;
    for (const Entity* tower : m_player._getOwner()._getTowers()) {
        if (tower->_isSold()) return;
        // Anti-air towers and mines are spared; of the rest, the one with the least experience
        // goes.
        if (isOfType(*tower, ANTI_AIR) || isOfType(*tower, MINE)) continue;
        if (!worst || experienceOf(*tower) < experienceOf(*worst)) worst = tower;
    }
    if (worst) order("sell", *worst);
}

// Returns how many towers of this type stand, or how many units of this type have been built.
int ScriptedPlayer::usesOf(const std::string& factory) const {
    const auto& standing = m_player._getOwner()._getTowers();
    const Amounts& built = m_player._getOwner()._getCounter().built;
    const auto made = built.find(factory);
    if (m_player._getContainer(factory)) return made == built.end() ? 0 : made->second;
    // Compares the full name, so unlike isOfType() it counts a single level of a tower.
    return static_cast<int>(std::count_if(standing.begin(), standing.end(), [&](const Entity* tower) {
        return tower->_getParentFactory()._getFactoryName() == factory;
    }));
}

// Buys an upgrade in the upgrade centre. A player who compares upgrades takes the one that helps the most
// towers and units, others a random one.
void ScriptedPlayer::buyFromUpgradeCentre() {
    const RpgLogic& rpg = m_player._getRpgLogic();
    std::vector<std::pair<double, const RpgUpgradeBacis*>> open;
    for (const auto& group : rpg._getUpgradeGroups()) {
        const RpgUpgradeBacis* item = group->_getCurrentUpgrade();
        if (!item || item->locked || !rpg._canBuyUpgrade(*item)) continue;
        double score = 0;
        for (const auto& pair : item->effects) {
            if (const auto placer = std::dynamic_pointer_cast<RpgSettingsForPlacerOnEntity>(pair->settings))
                score += usesOf(placer->factoryName);
            // With 10 standing towers a range boost adds 3, as much as an upgrade for a type that
            // is used three times.
            if (std::dynamic_pointer_cast<RangeBoostSettings>(pair->settings))
                score += 0.3 * static_cast<double>(m_player._getOwner()._getTowers().size());
            // Adds UNLOCK_SCORE for each time the type occurs in `towers`, and once more if the
            // army uses it. Any other type adds nothing.
            if (const auto unlock = std::dynamic_pointer_cast<UnlockControlPanelSettings>(pair->settings))
                score +=
                    (std::ranges::count(towers, unlock->factoryName) + (unlock->factoryName == m_army.unit)) *
                    UNLOCK_SCORE;
        }
        // A score of 0 means that the player has no use for the upgrade. Without comparesUpgrades,
        // a random number replaces the score, so the maximum below becomes a random pick among the
        // open upgrades.
        if (score > 0 || (buysUselessUpgrades && !m_skill.comparesUpgrades))
            open.emplace_back(m_skill.comparesUpgrades ? score : m_random.real(), item);
    }
    if (open.empty()) return;
    const RpgUpgradeBacis& chosen = *std::max_element(open.begin(), open.end())->second;
    // No cell is passed, so the camera stays where it is.
    order("buy " + chosen.groupId + " " + chosen.id);
}

}  // namespace qor
