#pragma once

#include <map>
#include <string>
#include <vector>

#include "world/core/counters.h"

namespace qor {

class BaseEntityFactory;
class Entity;
class LogicalWorld;
class Player;

// One side of a battle, with its entities. The order of the lists influences the battle, so it must be the
// same on all peers.
class Owner {
public:
    Owner(std::string name, std::string color, Player& player)
        : m_name(std::move(name)), m_color(std::move(color)), m_player(player) {}

    const std::string& _getName() const { return m_name; }
    const std::string& _getColor() const { return m_color; }  // "1" to "5"
    Player& _getPlayer() const { return m_player; }
    LogicalWorld& _getLogicalWorld() const { return *m_world; }
    void _setWorld(LogicalWorld& world) { m_world = &world; }
    int _getTxID() const { return m_txId; }
    void _setTxID(int id) { m_txId = id; }

    // Complete towers, towers being built, units on the map, and units that were sent but aren't on it yet.
    const std::vector<Entity*>& _getTowers() const { return m_towers; }
    const std::vector<Entity*>& _getBuildingTowers() const { return m_buildingTowers; }
    const std::vector<Entity*>& _getUnits() const { return m_units; }
    const std::vector<Entity*>& _getPrereleaseUnits() const { return m_prereleaseUnits; }
    // Whether the side is producing this type or another of its panel group, of which only one is allowed.
    bool isMakingLike(const BaseEntityFactory& type) const;

    void _addEntity(Entity& entity);
    void _removeEntity(Entity& entity);
    void _addBuildingTower(Entity& tower) { m_buildingTowers.push_back(&tower); }
    void _removeTowerFromBuildingTowers(Entity& tower) { std::erase(m_buildingTowers, &tower); }
    void addUnitInProduction(Entity& unit) { m_unitsInProduction.push_back(&unit); }
    void removeUnitInProduction(Entity& unit) { std::erase(m_unitsInProduction, &unit); }
    void _addPrereleaseUnit(Entity& unit) { m_prereleaseUnits.push_back(&unit); }
    void _removeUnitFromPrereleaseUnits(Entity& unit) { std::erase(m_prereleaseUnits, &unit); }

    // A portal sends one group of units at a time. Returns the tick at which the next group may begin.
    int _getFirstTickForPortalSending(int portalId) const;
    void _registerActionPortalSend(int portalId, int finalTick);
    void _unregisterPortalSend(int portalId) { --m_portalSends[portalId].unfinishedGroups; }

    PlayerCounter& _getCounter() { return m_counter; }
    const PlayerCounter& _getCounter() const { return m_counter; }

private:
    struct PortalSends {
        int unfinishedGroups = 0;
        int finalTick = 0;  // of the last group
    };

    std::string m_name;
    std::string m_color;
    Player& m_player;
    LogicalWorld* m_world = nullptr;
    PlayerCounter m_counter;
    int m_txId = 0;
    std::vector<Entity*> m_towers, m_buildingTowers, m_units, m_unitsInProduction, m_prereleaseUnits;
    std::map<int, PortalSends> m_portalSends;
};

}  // namespace qor
