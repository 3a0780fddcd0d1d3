#include "messages/battle_end.h"

#include <algorithm>
#include <set>
#include <utility>

namespace qor {
namespace {

// Seconds
constexpr double LONGEST_PREPARATION = 300;
constexpr double LONGEST_SILENCE = 30;  // of one who is there
constexpr double LONGEST_IN_ALL = 120;  // beyond the time for which the battle went on
constexpr double LINE_HOLDS = 2;        // after the other is gone: else the server is, or one's own line
constexpr double LONGEST_FRAME = 1;     // where one's own machine stood still, the other wasn't silent
constexpr double MISSED = 20;           // by who stood still so long: the other may have taken him for gone
constexpr int SILENCES = 3;             // of a second each

// A second in which the battle goes on makes up for so many of waiting: a machine that manages five ticks a
// second is slow, but its player hasn't left.
constexpr double MAKES_UP = 5, SLOWEST_TICK = 0.2;

}  // namespace

bool isWinner(Ending ending, bool isReporter) {
    return isReporter ? ending == Ending::won || ending == Ending::otherLeft : ending == Ending::lost;
}

FinishType finishOf(Ending ending, bool isReporter) {
    switch (ending) {
        case Ending::won:
        case Ending::lost:
            return finishedCorrectly;
        case Ending::otherLeft:
            return isReporter ? enemyLeft : connectionLost;
        case Ending::lineBroke:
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
    m_waited = m_waitedInAll = m_stoodStill = 0;
}

void BattleEnd::otherIsGone() {
    if (std::exchange(m_hasOther, false)) m_waited = 0;
}

void BattleEnd::frame(bool waits, double seconds) {
    // The other waits then, and short frames make up for it.
    if (!waits || seconds > SLOWEST_TICK) m_stoodStill = std::max(0.0, m_stoodStill + seconds - SLOWEST_TICK);
    seconds = std::min(seconds, LONGEST_FRAME);
    const auto goesOn = [&](double& measure, double makesUp) {
        measure = std::max(0.0, measure - seconds * makesUp);
    };
    if (!waits) {
        goesOn(m_waited, MAKES_UP);
        goesOn(m_waitedInAll, 1);
        return;
    }
    m_waited += seconds;
    m_waitedInAll += seconds;
    const double patience = !m_hasOther ? LINE_HOLDS : m_hasBegun ? LONGEST_SILENCE : LONGEST_PREPARATION;
    const bool isLeft = m_waited > patience || (m_hasBegun && m_waitedInAll > LONGEST_IN_ALL);
    if (!m_hasLine || isLeft)
        end(!m_hasLine || m_stoodStill > MISSED ? Ending::lineBroke : Ending::otherLeft);
}

bool BattleEnd::mayLeave() const { return m_silences >= SILENCES && !m_isKnown && m_stoodStill <= MISSED; }

void BattleEnd::end(Ending ending) {
    if (std::exchange(m_isKnown, true)) return;
    known(m_hasBegun || ending == Ending::failed ? ending : Ending::neverBegan);
}

}  // namespace qor
