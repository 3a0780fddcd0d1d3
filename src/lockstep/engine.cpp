#include "lockstep/engine.h"

#include "base/files.h"
#include "campaign/map_files.h"
#include "world/config/battle_config.h"
#include "world/opponent/action_planner.h"

namespace qor {
namespace {

constexpr const char* TUTORIAL_CONFIG = "config/Tutorial-2011-11-15.dat";
constexpr const char* BATTLE_CONFIG = "config/BattleConfig-2011-12-16.dat";

template <class Read>
auto readData(const std::string& name, const std::vector<uint8_t>& file, Read read) {
    try {
        return read(file);
    } catch (const DataError& error) {
        throw DataError(name + ": " + error.what());
    }
}

}  // namespace

BattleEngine::BattleEngine(Setup setup, std::unique_ptr<ISynchronizationModule> module, Dispatcher::Pace pace,
                           IBattleView& view, IGuiNotifier& notifier)
    : m_map(std::make_unique<MapLogic>(readData(setup.mapFile, readMapFile(setup.mapFile), readMap))),
      m_module(std::move(module)) {
    std::vector<Owner*> owners;
    for (auto& [start, configuration] : setup.players) {
        const std::string values = configuration == "tutorial" ? TUTORIAL_CONFIG : BATTLE_CONFIG;
        const auto config = readData(values, readFile(dataFolder() + "/" + values), readBattleConfig);
        const PositionDefinition& position = m_map->_getMapDefinition().positionOf(start.mapPosition);
        m_players.push_back(std::make_unique<Player>(start, config, position, notifier));
        owners.push_back(&m_players.back()->_getOwner());
    }
    std::vector<std::shared_ptr<IActionInitializer>> initializers;
    if (setup.mission) initializers = initializersOf(std::move(*setup.mission));
    m_world = std::make_unique<LogicalWorld>(owners, *m_map, view, notifier, initializers);
    m_dispatcher = std::make_unique<Dispatcher>(*m_world, *m_module, pace);
}

}  // namespace qor
