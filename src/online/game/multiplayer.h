#pragma once

#include "online/game/member.h"
#include "online/requests_queue.h"
#include "store/profile.h"
#include "world/core/counters.h"

namespace qor {

// Multiplayer games: the lobby's list, the set-up of a game, and the connection between its players in the
// battle.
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

    // --- The lobby
    enum RefreshCause { byPlayer, byTimer };
    void _refreshLobby(RefreshCause cause = byPlayer);  // emits one of the following signals
    Signal<> _lobbyGamesChanged, _lobbyGamesFault;
    const std::vector<std::shared_ptr<LobbyGameItemVO>>& _lobbyGames() const { return m_lobbyGames; }

    // --- Entering and leaving games. If a game can't be entered or ends, an alert tells the player why.
    void _createGame(const std::string& matchName);
    void _joinGame(const LobbyGameItemVO& chosen);
    void _leaveGame();         // at any stage
    Signal<bool> _processing;  // true when the player starts to enter a game, false when done
    Signal<> _setUpEntered;    // the player has entered a set-up, as host or joiner
    Signal<> _setUpLeft;       // the player is back in the lobby
    bool _isInGame() const { return m_member != nullptr; }  // true as soon as the player begins to enter
    Signal<> _isInGameChanged;

    // --- The set-up. The host chooses the map and starts the game; the joiner must be ready before.
    const GameModel& _game() const { return *m_game; }  // remains available after the game was left
    Signal<> _gameChanged;                              // the players or the map
    bool _isHost() const;
    void _changeMap(const std::shared_ptr<const MapVO>& map);  // one of `multiplayerMaps`
    void _startGame();
    void _makeReady();
    bool _isStarting() const { return m_member && m_member->isStarting(); }  // during the countdown

    // Sends the message to the other players. `_chatMessageRecieved` isn't emitted for it.
    void _sendChatMessage(const std::string& text);
    Signal<const std::string& /*sender*/, const std::string&> _chatMessageRecieved;

    // --- The battle. Each player's game loads it and calls `_battleReady`; it starts when all are ready.
    Signal<> _prepareBattleRequested, _startBattleRequested;
    void _battleReady();
    std::unique_ptr<ISynchronizationModule> _synchronizationModule();
    IRoomProxy& _room() { return m_member->_room(); }
    Signal<> _opponentLeft, _connectionLost;
    void _sendStats(const std::vector<BattleRecordFromCounter>& records);
    void _reportUser(const std::string& name);  // for an offensive avatar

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
