#pragma once

#include <map>
#include <memory>
#include <string>

#include "base/signal.h"
#include "messages/messages.h"

namespace qor {

// Decides how a battle between two players ended. Each game asks `BattleEnd` and reports the result to the
// server, which compares both reports with `winnerOf`.
enum class Ending {
    won,           // by the rules of the battle
    lost,          // likewise
    opponentLeft,  // left, was silent for too long, or broke the rules; this player has won
    disconnected,  // this player's connection broke; the opponent may claim the victory
    failed,        // this program has failed, or the worlds of both players differ; nobody has won
    neverBegan,    // nobody has won
};
bool isWinner(Ending ending, bool isReporter);
FinishType finishOf(Ending ending, bool isReporter);

// Returns the winner on whom both reports agree, or an empty string. If only one player has reported or knows
// the result, their claim counts until the other contradicts it. Reports are stored by player name.
using EndReports = std::map<std::string, std::shared_ptr<SendBattleEndRequest>>;
std::string winnerOf(const EndReports& reports);

// Watches one battle and keeps the first ending that is certain.
class BattleEnd {
public:
    void begin();  // call when all players are ready

    void decided(bool won) { end(won ? Ending::won : Ending::lost); }
    void opponentBrokeRules() { end(Ending::opponentLeft); }
    void failed() { end(Ending::failed); }

    // These end the battle only when the world has run out of agreed orders: until then it may still be won
    // or lost.
    void opponentLeft();
    void disconnected() { m_isConnected = false; }

    // Call once a frame from the start of loading, with the seconds since the last call. `isWaiting` is true
    // while the opponent isn't ready or their orders are missing.
    void frame(bool isWaiting, double seconds);

    // Call once a second while the server answers. `isResponding`: the opponent's orders have let the battle
    // continue since the last call. A player may leave without defeat after some seconds without that.
    void opponentChecked(bool isResponding) { m_silentSeconds = isResponding ? 0 : m_silentSeconds + 1; }
    bool canLeaveWithoutLosing() const;

    bool isKnown() const { return m_isKnown; }
    Signal<Ending> known;  // emitted once

private:
    void end(Ending ending);

    bool m_hasBegun = false, m_isKnown = false;
    bool m_isConnected = true, m_hasOpponent = true;
    int m_silentSeconds = 0;
    // Seconds, reduced again while the battle runs without delay.
    double m_waited = 0, m_totalWaited = 0, m_ownDelay = 0;
};

}  // namespace qor
