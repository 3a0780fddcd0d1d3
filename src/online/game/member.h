#pragma once

#include "lockstep/synchronization.h"
#include "messages/chat_message.h"
#include "online/game/model.h"
#include "online/room_proxy.h"
#include "online/services.h"

namespace qor {

class Multiplayer;

// The methods of messages between the members of a game.
namespace GameMessage {
constexpr const char* GAME_DATA = "_gameDataCallback";  // from the host: a hash of its game data
constexpr const char* JOIN_GAME = "_joinGameCallback";
constexpr const char* JOIN_REJECT = "_joinGameRejectedCallback";
constexpr const char* UPDATE_GAME = "_updateGameCallback";
constexpr const char* CHANGE_REQUEST = "_changeRequestCallback";
constexpr const char* COUNTDOWN_STARTED = "_countdownStartedCallback";
constexpr const char* CHANGE_GAME_STATE = "_changeGameStateCallback";  // from the host: the next step
constexpr const char* REPORT_GAME_STATE = "_reportGameStateCallback";  // to the host: the player's progress
// Messages of these methods are ignored. Avatars come from the server, where offensive ones can be deleted.
constexpr const char *PING = "_pingCallback", *PONG = "_pongCallback", *AVATAR_ASKED = "_avatarAskCallback",
                     *AVATAR_SEND = "_avatarSendCallback";
constexpr const char* ALL[] = {
    GAME_DATA,    JOIN_GAME,         JOIN_REJECT,       UPDATE_GAME,       CHANGE_REQUEST,
    CHAT_MESSAGE, COUNTDOWN_STARTED, CHANGE_GAME_STATE, REPORT_GAME_STATE, PING,
    PONG,         AVATAR_ASKED,      AVATAR_SEND};
}  // namespace GameMessage

// What host and joiner have in common, from entering the game's room to the end of the battle. Releasing the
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
    // server, so that a loser can't deny later that they took part.
    void reportStart();

    // Called only until the battle is prepared. Later, the battle's screen is told who has left.
    virtual void entered() {}
    virtual void added(const std::string& client) = 0;
    virtual void removed(const std::string& client) = 0;
    virtual void disconnected() = 0;
    // Handles a message, except for chat. Throws DataError if it is invalid.
    virtual void received(const std::string& sender, const std::string& method,
                          const amf::Bytes& payload) = 0;
    // Returns the state in the message, or UNDEFINED if it is about another player.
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
    int m_retryDelay = 100;  // ms, before the start is reported again
};

}  // namespace qor
