/*
 * Builds a player's part of the battle from the configuration and the map position: factories, a
 * container for each unit type, resources and portals. The other methods look things up by factory
 * name with a linear search, or pass on parts of the configuration. The constructor finishes by
 * linking the configuration's RpgLogic to this player, when the factories and portals exist.
 */
#include "world/core/player.h"

#include "world/config/battle_config.h"
#include "world/config/entity_factory.h"
#include "world/entities/entity.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {

Player::Player(Start start, std::shared_ptr<EmptyBattleConfig> config, const PositionDefinition& position,
               IGuiNotifier& notifier)
    : m_owner(std::move(start.name), std::move(start.color), *this),
      m_mapPosition(start.mapPosition),
      m_config(std::move(config)),
      m_resources(start.gold.value_or(m_config->rules.gold),
                  start.lives.value_or(m_config->economy->initialLifes), m_config->economy->defaultIncome),
      m_resourceLogic(m_resources, notifier, *this),
      m_limiter(m_config->rules.towerSlots, m_config->rules.unitSlots) {
    for (const auto& settings : m_config->settings) {
        // push_back takes the pointer by reference, so the factory is still there when
        // isTowerFactory() chooses the list.
        auto factory = std::make_unique<BaseEntityFactory>(*this, settings);
        (factory->isTowerFactory() ? m_towerFactories : m_unitFactories).push_back(std::move(factory));
    }
    // This order decides the factories' ids, because ReferencesDictionary numbers them as they
    // stand in m_factories.
    for (const auto& factory : m_unitFactories) {
        m_factories.push_back(factory.get());
        m_containers.push_back(std::make_unique<UnitsContainer>(factory->_getFactoryName()));
    }
    for (const auto& factory : m_towerFactories) m_factories.push_back(factory.get());

    // Must come before the loop, which calls front() on the list.
    if (position.finishPlaces.empty()) throw ArgumentError("finishPlaces is empty");
    // A portal's id is its index in m_portals: size() is read before the push, so the first gets
    // 0. All portals share the first finish place.
    for (const auto& portal : position.portals)
        m_portals.push_back(std::make_unique<Portal>(static_cast<int>(m_portals.size()), *portal,
                                                     *position.finishPlaces.front()));
    m_config->rpg->_setPlayer(*this);
}

Player::~Player() = default;

BaseEntityFactory* Player::_getEntityFactoryByFactoryName(const std::string& name) const {
    for (BaseEntityFactory* factory : m_factories)
        if (factory->_getFactoryName() == name) return factory;
    return nullptr;
}

RpgLogic& Player::_getRpgLogic() const { return *m_config->rpg; }
const EconomicConfig& Player::_getEconomy() const { return *m_config->economy; }
const SideRules& Player::_getRules() const { return m_config->rules; }

// The unit's factory name must match one of this player's unit factories, since towers have no
// container.
void Player::_addUnitToEntityContainer(Entity& unit) {
    _getContainer(unit._getParentFactory()._getFactoryName())->_addUnit(unit);
}

UnitsContainer* Player::_getContainer(const std::string& factoryName) const {
    for (const auto& container : m_containers)
        if (container->_getClassType() == factoryName) return container.get();
    return nullptr;
}

}  // namespace qor
