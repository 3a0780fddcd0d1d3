#include "messages/battle_end.h"

#include <algorithm>
#include <set>
#include <utility>

namespace qor {
namespace {

// All limits are in seconds.
constexpr double MAX_LOADING = 300;
constexpr double MAX_WAIT = 30;  // for the orders of an opponent who is still connected
// Limit for the sum of all waits for the opponent. Each second without waiting reduces the sum by one.
constexpr double MAX_TOTAL_WAIT = 120;
// Seconds to wait before claiming victory when the opponent has left: a failing server may disconnect the
// opponent a moment before this player.
constexpr double MAX_WAIT_ALONE = 2;
constexpr double MAX_FRAME = 1;
// A player whose machine has delayed the battle for more than MAX_OWN_DELAY can't claim victory when the
// opponent leaves, because the opponent may already have claimed it.
constexpr double MAX_OWN_DELAY = 20;
constexpr int MIN_SILENT_SECONDS = 3;

// Each second without waiting cancels out RECOVERY seconds of earlier waits, so that many short waits don't
// add up to MAX_WAIT.
constexpr double RECOVERY = 5, MAX_TICK = 0.2;

}  // namespace

bool isWinner(Ending ending, bool isReporter) {
    return isReporter ? ending == Ending::won || ending == Ending::opponentLeft : ending == Ending::lost;
}

FinishType finishOf(Ending ending, bool isReporter) {
    switch (ending) {
        case Ending::won:
        case Ending::lost:
            return finishedCorrectly;
        case Ending::opponentLeft:
            return isReporter ? enemyLeft : connectionLost;
        case Ending::disconnected:
            return isReporter ? connectionLost : undefinedFinish;
        default:
            return undefinedFinish;
    }
}

std::string winnerOf(const EndReports& reports) {
    std::set<std::string> winners;
    for (const auto& [reporter, report] : reports) {
        std::string winner;
        bool knows = true;
        for (const auto& record : report->BattleRecordList) {
            if (record->IsWinner) winner = record->ProfileName;
            if (record->ProfileName == reporter && record->FinishType == connectionLost) knows = false;
        }
        if (knows) winners.insert(winner);
    }
    return winners.size() == 1 ? *winners.begin() : "";
}

void BattleEnd::begin() {
    m_hasBegun = true;
    m_waited = m_totalWaited = m_ownDelay = 0;
}

void BattleEnd::opponentLeft() {
    if (std::exchange(m_hasOpponent, false)) m_waited = 0;
}

void BattleEnd::frame(bool isWaiting, double seconds) {
    // A frame longer than MAX_TICK makes the opponent wait.
    if (!isWaiting || seconds > MAX_TICK) m_ownDelay = std::max(0.0, m_ownDelay + seconds - MAX_TICK);
    seconds = std::min(seconds, MAX_FRAME);
    const auto recover = [&](double& waited, double rate) {
        waited = std::max(0.0, waited - seconds * rate);
    };
    if (!isWaiting) {
        recover(m_waited, RECOVERY);
        recover(m_totalWaited, 1);
        return;
    }
    m_waited += seconds;
    m_totalWaited += seconds;
    const double maxWait = !m_hasOpponent ? MAX_WAIT_ALONE : m_hasBegun ? MAX_WAIT : MAX_LOADING;
    const bool isTooLong = m_waited > maxWait || (m_hasBegun && m_totalWaited > MAX_TOTAL_WAIT);
    if (!m_isConnected || isTooLong)
        end(!m_isConnected || m_ownDelay > MAX_OWN_DELAY ? Ending::disconnected : Ending::opponentLeft);
}

bool BattleEnd::canLeaveWithoutLosing() const {
    return m_silentSeconds >= MIN_SILENT_SECONDS && !m_isKnown && m_ownDelay <= MAX_OWN_DELAY;
}

void BattleEnd::end(Ending ending) {
    if (std::exchange(m_isKnown, true)) return;
    known(m_hasBegun || ending == Ending::failed ? ending : Ending::neverBegan);
}

}  // namespace qor
