#pragma once

#include "online/services.h"

namespace qor {

// One row of a player's match history.
struct MatchHistoryVO {
    double _date = 0;  // when the battle ended, ms since 1970
    std::string _mapName, _winnerProfileName;
    int _timeSpentInSeconds = 0;
    MatchArchivePlayerVO _player, _oponent;
};

// The statistics and match history of one player at a time.
class ProfileStatisticsModel : public Listener {
public:
    explicit ProfileStatisticsModel(WebServices& services) : m_services(services) {}

    // Loads a player's statistics from the server. Emits one of the signals below.
    void _changeRequested(const std::string& profileName);

    const ProfileStatisticsVO& _getCurrent() const { return m_current; }
    // Returns the share of battles that the player has won, from 0 to 1. A battle that the player has left
    // counts as half a defeat.
    double _getRatio() const;
    const std::vector<MatchHistoryVO>& _getMatches() const { return m_matches; }  // the latest battle first

    Signal<> _changed;
    Signal<> _userNotExist;
    Signal<> _loadingFault;

private:
    void statisticsReceived(const ServiceResult<GetProfileStatisticsResponse>& result);

    WebServices& m_services;
    ProfileStatisticsVO m_current;
    std::vector<MatchHistoryVO> m_matches;
};

}  // namespace qor
