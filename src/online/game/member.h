#pragma once

#include "lockstep/synchronization.h"
#include "messages/chat_message.h"
#include "online/game/model.h"
#include "online/room_proxy.h"
#include "online/services.h"

namespace qor {

class Multiplayer;

// Method names of the messages between the members of a game.
namespace GameMessage {
constexpr const char* GAME_DATA = "_gameDataCallback";  // from the host: a hash of its game data
constexpr const char* JOIN_GAME = "_joinGameCallback";
constexpr const char* JOIN_REJECT = "_joinGameRejectedCallback";
constexpr const char* UPDATE_GAME = "_updateGameCallback";
constexpr const char* CHANGE_REQUEST = "_changeRequestCallback";
constexpr const char* COUNTDOWN_STARTED = "_countdownStartedCallback";
constexpr const char* CHANGE_GAME_STATE = "_changeGameStateCallback";  // asks to load or start the battle
constexpr const char* REPORT_GAME_STATE = "_reportGameStateCallback";  // says that the battle is loaded
// The game ignores these messages. It gets avatars from the server, where offensive ones can be deleted.
constexpr const char *PING = "_pingCallback", *PONG = "_pongCallback", *AVATAR_ASKED = "_avatarAskCallback",
                     *AVATAR_SEND = "_avatarSendCallback";
constexpr const char* ALL[] = {
    GAME_DATA,    JOIN_GAME,         JOIN_REJECT,       UPDATE_GAME,       CHANGE_REQUEST,
    CHAT_MESSAGE, COUNTDOWN_STARTED, CHANGE_GAME_STATE, REPORT_GAME_STATE, PING,
    PONG,         AVATAR_ASKED,      AVATAR_SEND};
}  // namespace GameMessage

// The player's membership in a game, from entering the game's room to the end of the battle. Releasing the
// object leaves the game.
class GameMember : public Releasable {
public:
    enum Stage { ENTERING, SET_UP, BATTLE };
    Stage stage() const { return m_stage; }
    void detach() override;
    bool isStarting() const { return m_isStarting; }
    const std::string& name() const { return m_name; }

    virtual void _changeMap(const std::shared_ptr<const MapVO>&) {}
    virtual void _startGame() {}
    virtual void _makeReady() {}
    void _sendChatMessage(const std::string& text);
    IRoomProxy& _room() { return *m_room; }

    virtual void _battleReady() = 0;
    virtual std::unique_ptr<ISynchronizationModule> _synchronizationModule() = 0;

protected:
    GameMember(Multiplayer& multiplayer, std::shared_ptr<GameModel> game);

    void enterRoom();
    void enterSetUp();
    void prepareBattle();
    // Call when all players are ready. The battle begins once both players have reported its start to the
    // server, so that a loser can't deny having taken part.
    void reportStart();

    virtual void entered() {}
    virtual void added(const std::string& client) = 0;
    // `removed` and `disconnected` are called only before the battle. During the battle, Multiplayer emits
    // `_opponentLeft` or `_connectionLost` instead.
    virtual void removed(const std::string& client) = 0;
    virtual void disconnected() = 0;
    // Handles all messages except chat messages. Throws DataError if the message is invalid.
    virtual void received(const std::string& sender, const std::string& method,
                          const amf::Bytes& payload) = 0;
    // Returns the player's state, or UNDEFINED if the message is about another player.
    static int readState(const std::string& player, const amf::Bytes& payload);

    void send(const std::string& client, const char* method, const amf::Bytes& payload);
    void sendToOthers(const char* method, const amf::Bytes& payload);
    void report(StateItemVO::State state);

    // Leaves the game with this message unless `stopTimeout` is called in time. Replaces an earlier timeout.
    void startTimeout(int milliseconds, const std::string& title, const std::string& text);
    void stopTimeout();
    void leave(const std::string& title, const std::string& text);

    Multiplayer& m_multiplayer;
    const std::shared_ptr<GameModel> m_game;
    Own<RoomProxyV4> m_room;
    bool m_isStarting = false;

private:
    void startReported(const ServiceResult<SendBattleStartResponse>& result);
    void onRemoved(const std::string& client);
    void onDisconnected();
    void onMessage(const std::string& sender, const std::string& method, const amf::Bytes& payload);

    const std::string m_name;
    Stage m_stage = ENTERING;
    int m_timeout = -1;      // timer id
    int m_retryDelay = 100;  // ms until the next attempt to report the battle's start
};

}  // namespace qor
