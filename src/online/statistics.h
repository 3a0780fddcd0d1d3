#pragma once

#include "online/services.h"

namespace qor {

// One of a player's battles, as his match history shows it.
struct MatchHistoryVO {
    double _date = 0;  // of its end, ms since 1970
    std::string _mapName, _winnerProfileName;
    int _timeSpentInSeconds = 0;
    MatchArchivePlayerVO _player, _oponent;  // without a name: there was none
};

// What one player has reached: whoever looks at players looks at one after another.
class ProfileStatisticsModel : public Listener {
public:
    explicit ProfileStatisticsModel(WebServices& services) : m_services(services) {}

    // Asks the server each time. One of the signals answers.
    void _changeRequested(const std::string& profileName);

    // Of the player who was asked for last and exists.
    const ProfileStatisticsVO& _getCurrent() const { return m_current; }
    double _getRatio() const;  // of his victories; battles that he left count half
    const std::vector<MatchHistoryVO>& _getMatches() const { return m_matches; }  // the latest first

    Signal<> _changed;
    Signal<> _userNotExist;
    Signal<> _loadingFault;

private:
    void answered(const Answer<GetProfileStatisticsResponse>& answer);

    WebServices& m_services;
    ProfileStatisticsVO m_current;
    std::vector<MatchHistoryVO> m_matches;
};

}  // namespace qor
