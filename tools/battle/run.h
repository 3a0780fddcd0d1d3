#pragma once

#include <string>

#include "base/clock.h"
#include "battle/engine.h"
#include "tools/battle/scripted_player.h"

namespace qor {

// One battle against the computer without a screen, as fast as the machine can. The human side obeys orders.
class BattleRun : public IGuiNotifier, public Listener {
public:
    enum Result { RUNNING, WON, LOST, STOPPED };

    // Of a level of the campaigns. Throws ArgumentError when there is no such level or difficulty.
    BattleRun(const std::string& level, const std::string& difficulty, int framesPerSecond,
              IBattleView& view);

    void tick();
    Result result() const { return m_result; }
    int ticks() { return world()._getCurrentTick(); }

    // Gives an order of the human side; the answer is why not, or empty.
    std::string order(const std::string& words);

    LogicalWorld& world() { return m_engine->_getWorld(); }
    Player& human() { return *m_engine->_getPlayers().front(); }
    Player& computer() { return *m_engine->_getPlayers().back(); }
    // A scripted player for the human side.
    std::unique_ptr<ScriptedPlayer> seat(const std::string& player, int seed);

    Signal<const std::string&> _said;  // messages to the players

private:
    void _playerLost(Player& loser) override;
    void _notifyPlayer(const std::string& ownerName, const UserNotificationSettings& message) override;
    void stopped(const std::string& reason);

    Clock m_clock{Clock::byHand};
    Timers m_timers{m_clock};
    ChosenLevel m_level;
    std::unique_ptr<BattleEngine> m_engine;
    Result m_result = RUNNING;
};

}  // namespace qor
