#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/clock.h"
#include "lockstep/engine.h"
#include "tools/battle/scripted_player.h"

namespace qor {

// The setup of a battle between two people. Throws ArgumentError if there is no such map.
BattleEngine::Setup duelSetup(int map, const std::array<std::string, 2>& names);

// A battle without a screen, which runs as fast as possible. The human player's side is controlled by orders.
class HeadlessBattle : public IGuiNotifier, public Listener {
public:
    enum Result { RUNNING, WON, LOST, STOPPED };  // from the human player's point of view

    static constexpr const char* DUEL = "duel";

    // Starts a level against the computer. If `difficulty` is DUEL, starts a battle between two people
    // instead, and `level` is the id of a map. Throws ArgumentError for unknown values.
    HeadlessBattle(const std::string& level, const std::string& difficulty, int framesPerSecond,
                   IBattleView& view);
    // Starts any other battle, at the current game speed.
    HeadlessBattle(BattleEngine::Setup setup, IBattleView& view);

    void tick();
    Result result() const { return m_result; }
    int ticks() { return world()._getCurrentTick(); }

    // Gives an order for the human player. Returns why it was refused, or an empty text.
    std::string order(const std::string& words);

    LogicalWorld& world() { return m_engine->_getWorld(); }
    Player& human() { return *m_engine->_getPlayers().front(); }
    Player& opponent() { return *m_engine->_getPlayers().back(); }
    bool isDuel() const { return m_isDuel; }
    // Creates the scripted players for all sides that aren't played by the computer: one, or two in a duel.
    // `against` is the type of the second one. The seeds 2n and 2n + 1 give the same two players on swapped
    // sides, if both are of the same type.
    std::vector<std::unique_ptr<ScriptedPlayer>> createScriptedPlayers(const std::string& player, int seed,
                                                                       const std::string& against = {});

    Signal<const std::string&> _said;  // messages to the human player

private:
    void _playerLost(Player& loser) override;
    void _notifyPlayer(const std::string& ownerName, const UserNotificationSettings& message) override;
    void stopped(const std::string& reason);

    Clock m_clock{Clock::manual};
    Timers m_timers{m_clock};
    Signal<const std::string&, const UserNotificationSettings&> m_notified;
    bool m_isDuel = false;
    bool m_canBuildUnits = true;  // whether the human player can build units
    std::unique_ptr<BattleEngine> m_engine;
    Result m_result = RUNNING;
};

}  // namespace qor
