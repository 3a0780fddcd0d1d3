#pragma once

#include "online/game/member.h"
#include "online/requests_queue.h"
#include "store/profile.h"
#include "world/core/counters.h"

namespace qor {

// A game with others: opened or joined in the lobby, set up together, fought, and left again.
class Multiplayer : public Listener {
public:
    struct Program {
        Network& network;
        WebServices& services;
        IAlerts& alerts;
        Timers& timers;
        const ProfileModel& profile;
        RequestsQueueModel& reports;
    };
    explicit Multiplayer(const Program& parts);

    // --- The lobby
    enum Asked { byPlayer, byTimer };
    void _refreshLobby(Asked asked = byPlayer);  // ends with one of them:
    Signal<> _lobbyGamesChanged, _lobbyGamesFault;
    const std::vector<std::shared_ptr<LobbyGameItemVO>>& _lobbyGames() const { return m_lobbyGames; }

    // --- Into a game, and out of it. Who is turned away, or loses his game, has been told why.
    void _createGame(const std::string& matchName);
    void _joinGame(const LobbyGameItemVO& chosen);
    void _leaveGame();                                      // wherever he is in it
    Signal<bool> _processing;                               // he waits to be let in, or waits no more
    Signal<> _setUpEntered;                                 // of his own game or another's: see `_isHost`
    Signal<> _setUpLeft;                                    // he is back in the lobby
    bool _isInGame() const { return m_member != nullptr; }  // from the first step into it
    Signal<> _isInGameChanged;

    // --- The set-up. The host chooses the map and starts; the other says that he is ready.
    const GameModel& _game() const { return *m_game; }  // the latest one, also after it was left
    Signal<> _gameChanged;                              // its players or its map
    bool _isHost() const;
    void _changeMap(const std::shared_ptr<const MapVO>& map);  // one of `multiplayerMaps`
    void _startGame();
    void _makeReady();
    bool _isStarting() const { return m_member && m_member->isStarting(); }  // too late to leave or start

    // To the others: whoever writes shows his own line himself.
    void _sendChatMessage(const std::string& text);
    Signal<const std::string& /*sender*/, const std::string&> _chatMessageRecieved;

    // --- The battle. All prepare theirs, and begin when the last one is ready.
    Signal<> _prepareBattleRequested, _startBattleRequested;
    void _battleReady();
    std::unique_ptr<ISynchronizationModule> _synchronizationModule();
    IRoomProxy& _room() { return m_member->_room(); }
    Signal<> _opponentLeft, _connectionLost;
    void _sendStats(const std::vector<BattleRecordFromCounter>& records);
    void _reportUser(const std::string& name);  // for his picture

    const Program program;  // for those who take part

private:
    template <class Member, class About>
    void enter(const About& about);
    void listed(const Answer<GetLobbyGamesResponse>& answer);

    std::vector<std::shared_ptr<LobbyGameItemVO>> m_lobbyGames;
    bool m_isLobbyAway = false;
    std::shared_ptr<GameModel> m_game = std::make_shared<GameModel>();
    Own<GameMember> m_member;
};

}  // namespace qor
