#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/clock.h"
#include "lockstep/engine.h"
#include "tools/battle/scripted_player.h"

namespace qor {

// What two people begin with on a map.
BattleEngine::Setup duelSetup(int map, const std::array<std::string, 2>& names);

// One battle without a screen, as fast as the machine can. The human side obeys orders.
class HeadlessBattle : public IGuiNotifier, public Listener {
public:
    enum Result { RUNNING, WON, LOST, STOPPED };  // as the human side sees it

    static constexpr const char* DUEL = "duel";

    // Against the computer on a level of the campaigns, or with the difficulty "duel" between two people: the
    // level is the id of the map then. Throws ArgumentError when there is no such level, difficulty or map.
    HeadlessBattle(const std::string& level, const std::string& difficulty, int framesPerSecond,
                   IBattleView& view);
    HeadlessBattle(BattleEngine::Setup setup, IBattleView& view);  // any other, at the present speed

    void tick();
    Result result() const { return m_result; }
    int ticks() { return world()._getCurrentTick(); }

    // Gives an order of the human side; the answer is why not, or empty.
    std::string order(const std::string& words);

    LogicalWorld& world() { return m_engine->_getWorld(); }
    Player& human() { return *m_engine->_getPlayers().front(); }
    Player& opponent() { return *m_engine->_getPlayers().back(); }
    bool isDuel() const { return m_isDuel; }
    // Scripted players for the people in it: one or, in a duel, two. The seeds 2n and 2n + 1 give the same
    // two, with the sides changed, where both are of one kind.
    std::vector<std::unique_ptr<ScriptedPlayer>> createScriptedPlayers(const std::string& player, int seed,
                                                                       const std::string& against = {});

    Signal<const std::string&> _said;  // messages to the human side

private:
    void _playerLost(Player& loser) override;
    void _notifyPlayer(const std::string& ownerName, const UserNotificationSettings& message) override;
    void stopped(const std::string& reason);

    Clock m_clock{Clock::byHand};
    Timers m_timers{m_clock};
    Signal<const std::string&, const UserNotificationSettings&> m_notified;
    bool m_isDuel = false;
    bool m_sendsUnits = true;  // the human side's screen offers some
    std::unique_ptr<BattleEngine> m_engine;
    Result m_result = RUNNING;
};

}  // namespace qor
