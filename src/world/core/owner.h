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

// One side of a battle. The order of its entities in the lists must be the same on all peers.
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

    const std::vector<Entity*>& _getTowers() const { return m_towers; }
    const std::vector<Entity*>& _getBuildingTowers() const { return m_buildingTowers; }
    const std::vector<Entity*>& _getUnits() const { return m_units; }
    // Units that were sent but aren't on the map yet.
    const std::vector<Entity*>& _getPrereleaseUnits() const { return m_prereleaseUnits; }
    // Whether the side is producing an entity that the control panel shows in the same group as `type`.
    bool isMakingLike(const BaseEntityFactory& type) const;

    void _addEntity(Entity& entity);
    void _removeEntity(Entity& entity);
    void _addBuildingTower(Entity& tower) { m_buildingTowers.push_back(&tower); }
    void _removeTowerFromBuildingTowers(Entity& tower) { std::erase(m_buildingTowers, &tower); }
    void addUnitInProduction(Entity& unit) { m_unitsInProduction.push_back(&unit); }
    void removeUnitInProduction(Entity& unit) { std::erase(m_unitsInProduction, &unit); }
    void _addPrereleaseUnit(Entity& unit) { m_prereleaseUnits.push_back(&unit); }
    void _removeUnitFromPrereleaseUnits(Entity& unit) { std::erase(m_prereleaseUnits, &unit); }

    // Returns the tick at which the portal can send its next group of units.
    int _getFirstTickForPortalSending(int portalId) const;
    void _registerActionPortalSend(int portalId, int finalTick);
    void _unregisterPortalSend(int portalId) { --m_portalSends[portalId].unfinishedGroups; }

    PlayerCounter& _getCounter() { return m_counter; }
    const PlayerCounter& _getCounter() const { return m_counter; }

private:
    struct PortalSends {
        int unfinishedGroups = 0;
        int finalTick = 0;  // tick at which the portal is free again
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
