#pragma once

#include <memory>
#include <vector>

#include "lockstep/dispatcher.h"
#include "world/core/battle_view.h"
#include "world/core/gui_notifier.h"
#include "world/core/player.h"
#include "world/map/map_logic.h"
#include "world/opponent/mission.h"

namespace qor {

// Creates and owns the simulation of a battle. The caller must run each tick with `_getWorld()._tickWorld()`.
class BattleEngine {
public:
    struct Setup {
        struct Participant {
            Player::Start start;
            std::string configuration;  // "tutorial", or any other text for the normal balance values
        };

        std::string mapFile;  // relative to the data folder
        std::vector<Participant> players;
        std::optional<Mission> mission;  // empty in a multiplayer battle
    };

    BattleEngine(Setup setup, std::unique_ptr<ISynchronizationModule> module, Dispatcher::Pace pace,
                 IBattleView& view, IGuiNotifier& notifier);

    LogicalWorld& _getWorld() { return *m_world; }
    Dispatcher& _getDispatcher() { return *m_dispatcher; }
    const std::vector<std::unique_ptr<Player>>& _getPlayers() const { return m_players; }

private:
    std::unique_ptr<MapLogic> m_map;
    std::vector<std::unique_ptr<Player>> m_players;
    std::unique_ptr<LogicalWorld> m_world;
    std::unique_ptr<ISynchronizationModule> m_module;
    std::unique_ptr<Dispatcher> m_dispatcher;
};

}  // namespace qor
