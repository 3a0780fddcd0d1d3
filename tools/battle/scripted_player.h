#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/maths.h"
#include "base/signal.h"
#include "lockstep/dispatcher.h"
#include "tools/battle/army.h"
#include "world/core/player.h"

namespace qor {

struct UserNotificationSettings;

// The skill of a scripted player. Times are ticks.
struct Skill {
    const char* name;
    int buildPause;     // average pause between two buildings, in ticks; varies by up to half
    int comparedCells;  // number of free cells that are compared for a new tower
    // The distance from the base, in cells, at which a place for a tower gets only a third of its score.
    double distanceScale;
    int initialMines, ticksPerMine, maxMines;
    double airTowers;
    int maxAirTowers;
    double upgradeProbability;  // the probability that a tower is upgraded instead of building a new one
    bool comparesUpgrades;
    bool buysUpgrades;
    int orderDuration = 0;  // ticks to give an order; moving the camera by half a screen takes the same time
    // Buys the tower or tower upgrade with the most damage for its price, and saves gold for it.
    bool comparesPrices = false;
    int firstAttackTick = 9000;  // by this tick, the base should be well defended
    double armyShare = 0.6;      // part of the income that is spent on units once the attacks begin
};

// Plays a battle like a person: it knows only what the screen shows, and acts only through orders. It is used
// to measure the balance of the game.
class ScriptedPlayer : public Listener {
public:
    // Throws ArgumentError if `name` is no type of player. The types are:
    //     newcomer, attentive, steady   each builds more quickly than the one before
    //     thrifty                       like steady, but buys nothing in the upgrade centre
    //     builder                       like thrifty, but never upgrades towers
    //     byhand                        like steady, but needs time for each order, as with a mouse
    //     master                        like byhand, but compares what gives the most for its price
    //     rusher                        like master, but attacks from the start
    ScriptedPlayer(const std::string& name, int seed, Player& player, Player& enemy, Dispatcher& dispatcher);

    // The towers that the player builds in turn, besides mines and anti-air towers.
    std::vector<std::string> towers;

    static constexpr int NEVER = 1 << 30;
    // The tick at which the attacks begin, if the player can build units.
    int firstAttackTick = NEVER;
    int defaultFirstAttackTick() const { return m_skill.firstAttackTick; }
    void attackWith(const std::string& unit) { m_army.unit = unit; }
    int idleFromTick = NEVER;  // from this tick on, the player gives no orders

    // If false, the player never buys upgrades that improve none of their towers and units.
    bool buysUselessUpgrades = true;

    void notified(const std::string& owner, const UserNotificationSettings& message);
    // Decides what to do after the current tick. Returns the orders that have been given.
    std::vector<std::string> think();

private:
    struct Place {
        GridPoint cell;
        double score;
    };
    struct TowerUpgrade {
        const Entity* tower = nullptr;
        int price = 0;
        double gain = 0;  // additional damage for each gold coin
    };

    void observeEnemies();
    void startNextBuilding();
    bool upgradeTower();
    TowerUpgrade bestTowerUpgrade() const;
    bool buyTowerUpgrade(const TowerUpgrade& chosen);
    bool buyBest();
    const std::string& nextTower() const;
    bool buildTower(const std::string& factory);
    std::vector<Place> findPlaces(const BaseEntityFactory& factory);
    bool buildMine();
    // Builds on the place with the highest score where the order isn't refused.
    bool buildOnBestPlace(const std::string& factory, std::vector<Place> places);
    void sellLeastUseful();
    void buyFromUpgradeCentre();
    bool order(const std::string& words, std::optional<GridPoint> at = {});
    bool order(const char* verb, const Entity& tower);

    int count(const std::string& type) const;  // number of towers, including unfinished ones
    int usesOf(const std::string& factory) const;
    bool isLimitReached(const std::string& factory) const;
    void updateThreats();
    double damageScoreOf(const BaseEntityFactory& tower) const;
    double scoreOf(GridPoint cell, const BaseEntityFactory& tower) const;
    int pick(int count) { return static_cast<int>(m_random.real() * count); }

    const Skill& m_skill;
    Player& m_player;
    const Player& m_enemy;
    Army m_army;
    Dispatcher& m_dispatcher;
    LogicalWorld& m_world;
    Random m_random;
    std::vector<std::string> m_orders;

    int m_width, m_height;
    // By cell: for how many ticks enemy units have been there.
    std::vector<double> m_groundTraffic, m_airTraffic;
    GridPoint m_finish;  // the finish place of the enemy's units
    // The types of enemy ground units. `observed` is the sum of their hit points, multiplied by the ticks in
    // which they were on the map.
    struct Threat {
        const BaseEntityFactory* kind;
        double observed, weight = 0;
    };
    std::vector<Threat> m_threats;

    int m_nextBuildingTick, m_nextTowerUpgrade = 0;
    bool m_isBuilding = false;
    int m_nextOrderTick = 0, m_cameraColumn = 0;
    int m_airWarningTick = -1;
    int m_towersBuilt = 0;
};

}  // namespace qor
