#pragma once

#include <map>
#include <memory>
#include <string>

#include "base/signal.h"
#include "messages/messages.h"

namespace qor {

// How a battle between people ends. All that decides about it stands here: each program asks `BattleEnd` what
// it may tell its player, and reports it at once; the server asks `winnerOf` what their reports come to.
enum class Ending {
    // What a program sees, and what it says to the server:
    won,         // by the battle's own rules: it has won
    lost,        // likewise: the other has won
    otherLeft,   // or broke the rules, or was silent too long: it has won
    lineBroke,   // its own: it doesn't know, so that the other can claim to have won
    failed,      // itself, or the two worlds differ: nobody has won
    neverBegan,  // whatever ended it: nobody has won
};
bool isWinner(Ending ending, bool isReporter);
FinishType finishOf(Ending ending, bool isReporter);

// What both say, counts. A victory of which only one knows counts until the other contradicts him. Else
// nobody has won, and the name is empty. Each report stands under the name of him who sent it.
using EndReports = std::map<std::string, std::shared_ptr<SendBattleEndRequest>>;
std::string winnerOf(const EndReports& reports);

// Watches one battle. The first end that is known stays, whatever comes later.
class BattleEnd {
public:
    void begin();  // all are ready

    void decided(bool won) { end(won ? Ending::won : Ending::lost); }
    void otherBrokeRules() { end(Ending::otherLeft); }
    void failed() { end(Ending::failed); }

    // These end it only when the world has run all that was agreed on: it may have been won by then.
    void otherIsGone();
    void lineIsGone() { m_hasLine = false; }

    // Once a frame, from the moment when the battle begins to load, with the time since the last one. It
    // waits while the other isn't ready, or his orders are missing.
    void frame(bool waits, double seconds);

    // Once a second, as far as the own line holds: has the other let the battle go on? Who leaves after some
    // seconds without that hasn't lost it.
    void otherWasHeard(bool wentOn) { m_silences = wentOn ? 0 : m_silences + 1; }
    bool mayLeave() const;

    bool isKnown() const { return m_isKnown; }
    Signal<Ending> known;  // once

private:
    void end(Ending ending);

    bool m_hasBegun = false, m_isKnown = false;
    bool m_hasLine = true, m_hasOther = true;
    int m_silences = 0;
    // Seconds that nothing has made up for.
    double m_waited = 0, m_waitedInAll = 0, m_stoodStill = 0;
};

}  // namespace qor
