#pragma once

#include <map>
#include <memory>
#include <string>

#include "base/signal.h"
#include "messages/messages.h"

namespace qor {

// How a multiplayer battle ended for one of its players.
enum class Ending {
    won,           // by the rules of the battle
    lost,          // by the rules of the battle
    opponentLeft,  // the opponent left, was silent for too long, or broke the rules; this player has won
    disconnected,  // the player's own connection broke; the opponent may claim the victory
    failed,        // a program error, or the players' simulations differ; nobody has won
    neverBegan,    // the players never became ready; nobody has won
};
bool isWinner(Ending ending, bool isReporter);
FinishType finishOf(Ending ending, bool isReporter);

using EndReports = std::map<std::string /*player*/, std::shared_ptr<SendBattleEndRequest>>;
// Returns the player who has won according to both reports, or an empty string. If one player hasn't reported
// or doesn't know the result, the other player's report decides.
std::string winnerOf(const EndReports& reports);

// Determines how a battle ends for this player. The first result is final.
class BattleEnd {
public:
    void begin();  // call when all players are ready

    void decided(bool won) { end(won ? Ending::won : Ending::lost); }
    void opponentBrokeRules() { end(Ending::opponentLeft); }
    void failed() { end(Ending::failed); }

    // If the opponent leaves or the connection breaks, the battle first carries out the orders that were
    // exchanged, because they may still decide it.
    void opponentLeft();
    void disconnected() { m_isConnected = false; }

    // Call once a frame from the start of loading, with the seconds since the last call. `isWaiting`: whether
    // the opponent isn't ready or their orders are missing.
    void frame(bool isWaiting, double seconds);

    // Call once a second while the server answers. `isResponding`: whether the opponent's game has responded
    // since the last call.
    void opponentChecked(bool isResponding) { m_silentSeconds = isResponding ? 0 : m_silentSeconds + 1; }
    bool canLeaveWithoutLosing() const;

    bool isKnown() const { return m_isKnown; }
    Signal<Ending> known;  // emitted once, when the ending is certain

private:
    void end(Ending ending);

    bool m_hasBegun = false, m_isKnown = false;
    bool m_isConnected = true, m_hasOpponent = true;
    int m_silentSeconds = 0;
    // Seconds of waiting for the opponent, and of delay that this player's machine has caused. They decrease
    // while the battle runs smoothly, m_waited faster than m_totalWaited.
    double m_waited = 0, m_totalWaited = 0, m_ownDelay = 0;
};

}  // namespace qor
