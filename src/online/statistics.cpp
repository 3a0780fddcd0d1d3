/*
 * Loads one player's statistics and turns the archived battles into rows for a match history. A
 * request passes through WebServices, and its answer replaces the current statistics and rows
 * together before _changed is emitted; after a failure the previous ones stay.
 */
#include "online/statistics.h"

#include <algorithm>

#include "base/number.h"
#include "campaign/maps.h"
#include "messages/refusals.h"

namespace qor {
namespace {

MatchHistoryVO historyOf(const MatchArchiveVO& match, const std::string& profileName) {
    MatchHistoryVO history;
    history._date = match.TimeEnd ? match.TimeEnd->milliseconds : 0;
    const auto map = _getMapVOById(match.MapID);
    history._mapName = map ? map->_title : "Unknown map";
    // Avoids a division by zero: without a speed, the time stays 0. For example, 6000 ticks at
    // speed 20 give 300 seconds.
    if (match.GameSpeed != 0)
        history._timeSpentInSeconds = toInt32(static_cast<double>(match.TicksCount) / match.GameSpeed);
    for (const auto& player : match.MatchArchivePlayerList) {
        if (player->IsWinner) history._winnerProfileName = player->ProfileName;
        (player->ProfileName == profileName ? history._player : history._oponent) = *player;
    }
    return history;
}

}  // namespace

void ProfileStatisticsModel::_changeRequested(const std::string& profileName) {
    GetProfileStatisticsRequest request;
    request.ProfileName = profileName;
    m_services._invoke(GET_STATISTICS, std::move(request), *this,
                       &ProfileStatisticsModel::statisticsReceived);
}

void ProfileStatisticsModel::statisticsReceived(const ServiceResult<GetProfileStatisticsResponse>& result) {
    // Must precede the general check, which would report an unsuccessful answer as a loading
    // fault.
    if (result.response && result.response->Message == NO_SUCH_PLAYER) return _userNotExist();
    // A successful code implies a response, so it's dereferenced only after the code is checked.
    if (result.code != ResultCode::success || !result.response->ProfileStatistics) return _loadingFault();
    m_current = *result.response->ProfileStatistics;
    m_matches.clear();
    for (const auto& match : m_current.MatchArchiveList)
        m_matches.push_back(historyOf(*match, m_current.ProfileName));
    // Battles without an end time have date 0 and come last.
    std::ranges::stable_sort(m_matches, std::greater(), &MatchHistoryVO::_date);
    _changed();
}

double ProfileStatisticsModel::_getRatio() const {
    // With 6 won, 3 lost and 2 left, this is 6 + 3 + 1 = 10, and the ratio is 0.6.
    const double battles =
        m_current.WonBattlesCount + m_current.LostBattlesCount + m_current.LeavedBattlesCount / 2.0;
    return battles > 0 ? m_current.WonBattlesCount / battles : 0;
}

}  // namespace qor
