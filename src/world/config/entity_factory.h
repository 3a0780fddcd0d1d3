#pragma once

#include <memory>
#include <string>

#include "world/config/settings.h"

namespace qor {

class Entity;
class Player;

// Creates a player's entities of one type.
class BaseEntityFactory {
public:
    BaseEntityFactory(Player& player, std::shared_ptr<TowerFactorySettings> settings)
        : m_player(player), m_settings(std::move(settings)) {}

    // The new entity has an id, but isn't on the map yet.
    Entity& _createEntity();

    // Whether the player can order this type in the control panel.
    bool _canBeOrdered() const { return m_settings->gui->showInGui && !m_settings->gui->lockedInGui; }
    int _getPanelGroup() const { return m_settings->gui->itemType / 10; }
    bool isTowerFactory() const { return !m_settings->moveSettings(); }
    const std::string& _getFactoryName() const { return m_settings->factoryName; }
    TowerFactorySettings& _getSettings() const { return *m_settings; }
    const ProductionInfo& _getProductionInfo() const { return *m_settings->production; }
    Player& _getPlayer() const { return m_player; }
    int _getTxID() const { return m_txId; }
    void _setTxID(int id) { m_txId = id; }

private:
    Player& m_player;
    std::shared_ptr<TowerFactorySettings> m_settings;
    int m_txId = -1;
};

}  // namespace qor
