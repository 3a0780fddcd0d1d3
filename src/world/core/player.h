/*
 * Ties together all that belongs to one player: the side's entity lists, the factories, the gold
 * and lives, the slot limits, the waiting units and the portals. The player owns these parts, and
 * callers get references or plain pointers that are valid only as long as the player lives. Some
 * parts refer back to the player, so it must stay at one address.
 */
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "world/core/limiter.h"
#include "world/core/owner.h"
#include "world/core/portals.h"
#include "world/core/resources.h"

namespace qor {

class BaseEntityFactory;
struct EconomicConfig;
class EmptyBattleConfig;
class RpgLogic;
struct SideRules;

// One player of a battle, human or computer.
class Player {
public:
    struct Start {
        std::string name;
        std::string color;
        int mapPosition;                           // index of the player's start position
        std::optional<int> gold = {}, lives = {};  // if empty, the configuration decides
    };

    // `config` must not be shared with other players, because upgrades change it.
    Player(Start start, std::shared_ptr<EmptyBattleConfig> config, const PositionDefinition& position,
           IGuiNotifier& notifier);
    // Defined in the .cpp file, because destroying the unique_ptrs needs the complete
    // BaseEntityFactory, which is only declared here.
    ~Player();

    Owner& _getOwner() { return m_owner; }
    const Owner& _getOwner() const { return m_owner; }
    int _getMapPosition() const { return m_mapPosition; }

    // All unit factories, then all tower factories, in the configuration's order.
    const std::vector<BaseEntityFactory*>& _getEntityFactories() const { return m_factories; }
    const std::vector<std::unique_ptr<BaseEntityFactory>>& _getUnitFactories() const {
        return m_unitFactories;
    }
    const std::vector<std::unique_ptr<BaseEntityFactory>>& _getTowerFactories() const {
        return m_towerFactories;
    }
    // Returns null if no factory has this name.
    BaseEntityFactory* _getEntityFactoryByFactoryName(const std::string& name) const;

    ResourcesContainer& _getResources() { return m_resources; }
    const ResourcesContainer& _getResources() const { return m_resources; }
    // Works on the same gold and lives as _getResources(), and adds the rules for income and
    // defeat.
    ResourceLogic& _getResourceLogic() { return m_resourceLogic; }
    const ResourceLogic& _getResourceLogic() const { return m_resourceLogic; }
    EntityLimiter& _getLimiter() { return m_limiter; }
    RpgLogic& _getRpgLogic() const;
    const EconomicConfig& _getEconomy() const;
    const SideRules& _getRules() const;

    const std::vector<std::unique_ptr<Portal>>& _getPortals() const { return m_portals; }
    void _addUnitToEntityContainer(Entity& unit);
    // Returns null for an unknown name and for tower factories.
    UnitsContainer* _getContainer(const std::string& factoryName) const;

private:
    Owner m_owner;
    int m_mapPosition;
    // Must stay declared before m_resources and m_limiter: members are initialized in this order,
    // and both read their start values from it.
    std::shared_ptr<EmptyBattleConfig> m_config;
    std::vector<std::unique_ptr<BaseEntityFactory>> m_unitFactories, m_towerFactories;
    // Points to the factories owned by the two lists above. The pointers stay valid when those
    // lists grow, because only the unique_ptrs move.
    std::vector<BaseEntityFactory*> m_factories;
    ResourcesContainer m_resources;
    // Keeps a reference to m_resources, so it is declared after it.
    ResourceLogic m_resourceLogic;
    EntityLimiter m_limiter;
    std::vector<std::unique_ptr<UnitsContainer>> m_containers;
    std::vector<std::unique_ptr<Portal>> m_portals;
};

}  // namespace qor
