#pragma once

#include "lockstep/synchronization.h"
#include "messages/chat_message.h"
#include "online/game/model.h"
#include "online/room_proxy.h"
#include "online/services.h"

namespace qor {

class Multiplayer;

// What the members of a game call on each other.
namespace GameMessage {
constexpr const char* GAME_DATA = "_gameDataCallback";  // the host to each who comes in
constexpr const char* JOIN_GAME = "_joinGameCallback";
constexpr const char* JOIN_REJECT = "_joinGameRejectedCallback";
constexpr const char* UPDATE_GAME = "_updateGameCallback";
constexpr const char* CHANGE_REQUEST = "_changeRequestCallback";
constexpr const char* COUNTDOWN_STARTED = "_countdownStartedCallback";
constexpr const char* CHANGE_GAME_STATE = "_changeGameStateCallback";  // the host says what to do now
constexpr const char* REPORT_GAME_STATE = "_reportGameStateCallback";  // the others tell how far they are
// Other programs may say these; nobody answers. Pictures come from the server, which can take one away.
constexpr const char *PING = "_pingCallback", *PONG = "_pongCallback", *AVATAR_ASKED = "_avatarAskCallback",
                     *AVATAR_SEND = "_avatarSendCallback";
constexpr const char* ALL[] = {
    GAME_DATA,    JOIN_GAME,         JOIN_REJECT,       UPDATE_GAME,       CHANGE_REQUEST,
    CHAT_MESSAGE, COUNTDOWN_STARTED, CHANGE_GAME_STATE, REPORT_GAME_STATE, PING,
    PONG,         AVATAR_ASKED,      AVATAR_SEND};
}  // namespace GameMessage

// One who takes part in a game, from his way into its room to the end of the battle. To let him go is to
// leave: that takes back whatever he has done.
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
    GameMember(Multiplayer& all, std::shared_ptr<GameModel> game);

    void enterRoom();
    void enterSetUp();
    void prepareBattle();
    // All are ready. The battle begins once the server knows that from both: else the other could say later
    // that it was somebody else, or nobody.
    void reportStart();

    // Until the battle is prepared. Then its screen hears who is gone.
    virtual void entered() {}
    virtual void added(const std::string& client) = 0;
    virtual void removed(const std::string& client) = 0;
    virtual void disconnected() = 0;
    // Throws DataError for what can't be meant.
    virtual void hear(const std::string& sender, const std::string& method, const amf::Bytes& payload) = 0;
    // What such a message says of that player: nothing, where it is about another one.
    static int stateOf(const std::string& player, const amf::Bytes& payload);

    void send(const std::string& client, const char* method, const amf::Bytes& payload);
    void sendToOthers(const char* method, const amf::Bytes& payload);  // who take part
    void report(StateItemVO::State state);

    // What is awaited next must come in time, or the player leaves with this message.
    void await(int milliseconds, const std::string& title, const std::string& text);
    void awaitNothing();
    void leave(const std::string& title, const std::string& text);

    Multiplayer& m_all;
    const std::shared_ptr<GameModel> m_game;
    Own<RoomProxyV4> m_room;
    bool m_isStarting = false;

private:
    void startReported(const Answer<SendBattleStartResponse>& answer);
    void onRemoved(const std::string& client);
    void onDisconnected();
    void onMessage(const std::string& sender, const std::string& method, const amf::Bytes& payload);

    const std::string m_name;
    Stage m_stage = ENTERING;
    int m_patience = -1;
    int m_pause = 100;  // ms, before he reports the start again
};

}  // namespace qor
