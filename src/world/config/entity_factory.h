#pragma once

#include <memory>
#include <string>

#include "world/config/settings.h"

namespace qor {

class Entity;
class Player;

// Creates a player's entities of one type, from copies of the prototypes in the type's settings.
class BaseEntityFactory {
public:
    BaseEntityFactory(Player& player, std::shared_ptr<TowerFactorySettings> settings)
        : m_player(player), m_settings(std::move(settings)) {}

    // Returns an entity that belongs to the player. It is registered in the world and has its id.
    Entity& _createEntity();

    // Whether the control panel offers this type now. Higher tower levels are built as upgrades, and locked
    // types must be unlocked first.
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
