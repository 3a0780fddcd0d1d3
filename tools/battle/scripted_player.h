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

// How quickly and how well somebody plays. Times are ticks.
struct Skill {
    const char* name;
    int pause;         // from a finished building to the next, give or take half
    int choices;       // free cells that are compared for a new tower
    double closeness;  // cells from the finish at which a place is worth a third
    int mines, mineEvery, maxMines;
    double airTowers;
    int maxAirTowers;
    double levelsUp;  // how often a tower is raised in place of a new one
    bool choosesUpgrades;
    bool buysUpgrades;
    int hand = 0;                // for an order; and as much again to look half a screen further
    bool compares = false;       // builds or raises whatever gives more for its price, and saves for it
    int firstAttackTick = 9000;  // first a base that holds
    double forArmy = 0.6;        // part of the gold that comes in from then on
};

// Plays the human side as people do: by what the screen shows, and through orders alone. It stands in for
// them where the balance is measured.
class ScriptedPlayer : public Listener {
public:
    // "newcomer", "attentive" and "steady"; "thrifty" is steady but buys no upgrades, "builder" never raises
    // a tower either, "byhand" is steady but moves a mouse, "master" compares what he could buy,
    // "rusher" is like him but saves for tanks from the start. Throws ArgumentError for any other.
    ScriptedPlayer(const std::string& name, int seed, Player& player, Player& enemy, Dispatcher& dispatcher);

    // Which towers it builds in turn, beside mines and anti-air towers.
    std::vector<std::string> towers;

    static constexpr int NEVER = 1 << 30;
    int firstAttackTick = NEVER;  // the tick; where the screen offers units
    int defaultFirstAttackTick() const { return m_skill.firstAttackTick; }
    void attackWith(const std::string& unit) { m_army.unit = unit; }
    int idleFromTick = NEVER;  // the tick; from then on it orders nothing

    // Who doesn't choose upgrades well also buys such as serve nothing that he has.
    bool buysUselessUpgrades = true;

    void notified(const std::string& owner, const UserNotificationSettings& message);
    // What it orders after the present tick.
    std::vector<std::string> think();

private:
    struct Place {
        GridPoint cell;
        double worth;
    };
    struct Raise {
        const Entity* tower = nullptr;
        int price = 0;
        double gain = 0;  // for each coondie
    };

    void watch();
    void nextBuilding();
    bool raiseTower();
    Raise bestRaise() const;
    bool raise(const Raise& chosen);
    bool buyBest();
    const std::string& nextTower() const;
    bool buildTower(const std::string& factory);
    std::vector<Place> placesFor(const BaseEntityFactory& factory);
    bool buildMine();
    bool buildOnBest(const std::string& factory, std::vector<Place> places);  // where it isn't refused
    void sellLeastUseful();
    void buyUpgrade();
    bool order(const std::string& words, std::optional<GridPoint> at = {});
    bool order(const char* verb, const Entity& tower);

    int count(const std::string& type) const;  // of towers, those being built too
    int reliesOn(const std::string& factory) const;
    bool isFull(const std::string& factory) const;
    void weighThreats();
    double powerOf(const BaseEntityFactory& tower) const;
    double worthOf(GridPoint cell, const BaseEntityFactory& tower) const;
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
    // By cell: for how many ticks enemies have been there.
    std::vector<double> m_groundTraffic, m_airTraffic;
    GridPoint m_finish;  // of the enemies
    // On the ground, by kind: hit points for as long as they were there.
    struct Threat {
        const BaseEntityFactory* kind;
        double seen, weight = 0;
    };
    std::vector<Threat> m_threats;

    int m_nextBuilding, m_nextRaise = 0;
    bool m_building = false;
    int m_handFree = 0, m_seenColumn = 0;
    int m_airWarning = -1;
    int m_towersBuilt = 0;
};

}  // namespace qor
