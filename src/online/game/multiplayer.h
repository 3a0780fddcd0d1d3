#pragma once

#include "online/game/member.h"
#include "online/requests_queue.h"
#include "store/profile.h"
#include "world/core/counters.h"

namespace qor {

class Multiplayer : public Listener {
public:
    struct Context {
        Network& network;
        WebServices& services;
        IAlerts& alerts;
        Timers& timers;
        const ProfileModel& profile;
        RequestsQueueModel& reports;
    };
    explicit Multiplayer(const Context& parts);

    // --- The list of games in the lobby
    enum RefreshCause { byPlayer, byTimer };
    void _refreshLobby(RefreshCause cause = byPlayer);  // emits one of the following signals
    Signal<> _lobbyGamesChanged, _lobbyGamesFault;
    const std::vector<std::shared_ptr<LobbyGameItemVO>>& _lobbyGames() const { return m_lobbyGames; }

    // --- Entering and leaving games. If a game can't be entered or ends, an alert tells the player why.
    void _createGame(const std::string& matchName);
    void _joinGame(const LobbyGameItemVO& chosen);
    void _leaveGame();         // does nothing if the player isn't in a game
    Signal<bool> _processing;  // true: the player is entering a game; false: this has succeeded or failed
    Signal<> _setUpEntered;    // the player has created or joined a game
    Signal<> _setUpLeft;       // the player is back in the lobby
    bool _isInGame() const { return m_member != nullptr; }  // also true while entering a game
    Signal<> _isInGameChanged;

    // --- Setting up a game. The host chooses the map, and starts the battle when the joiner is ready.
    const GameModel& _game() const { return *m_game; }  // the current or last game
    Signal<> _gameChanged;                              // the players or the map have changed
    bool _isHost() const;
    void _changeMap(const std::shared_ptr<const MapVO>& map);  // one of `multiplayerMaps`
    void _startGame();
    void _makeReady();
    bool _isStarting() const { return m_member && m_member->isStarting(); }  // during the countdown

    // Doesn't emit `_chatMessageRecieved`.
    void _sendChatMessage(const std::string& text);
    Signal<const std::string& /*sender*/, const std::string&> _chatMessageRecieved;

    // --- The battle. It starts when both players' games have loaded it and called `_battleReady`.
    Signal<> _prepareBattleRequested, _startBattleRequested;
    void _battleReady();
    std::unique_ptr<ISynchronizationModule> _synchronizationModule();
    IRoomProxy& _room() { return m_member->_room(); }
    Signal<> _opponentLeft, _connectionLost;
    void _sendStats(const std::vector<BattleRecordFromCounter>& records);
    void _reportUser(const std::string& name);  // reports a player's avatar as offensive

    const Context context;

private:
    template <class Member, class Argument>
    void enter(const Argument& argument);
    void lobbyReceived(const ServiceResult<GetLobbyGamesResponse>& result);

    std::vector<std::shared_ptr<LobbyGameItemVO>> m_lobbyGames;
    bool m_isLobbyUnavailable = false;
    std::shared_ptr<GameModel> m_game = std::make_shared<GameModel>();
    Own<GameMember> m_member;
};

}  // namespace qor
