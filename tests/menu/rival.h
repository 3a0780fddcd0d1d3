#pragma once

#include <deque>

#include "online/game/model.h"
#include "tools/server_load/player.h"

namespace qor {

// An opponent with a modified program. It answers each message as the real game does; a test can send other
// messages as well, and reports the battle's result to the server.
class Rival : public Listener {
public:
    Rival(const std::string& server, const std::string& name);

    void host(const std::string& title);
    void join(const std::string& host);  // waits until this host has a game
    void leave();

    // Answers all received messages.
    void poll();
    bool until(const std::function<bool()>& isDone, int milliseconds = 20000);

    // Sends a message to the opponent. `index` is the message's number, normally one more than that of the
    // last.
    virtual void send(const std::string& method, const amf::Bytes& payload) {
        sendNumbered(++m_sent, method, payload);
    }
    void sendNumbered(int index, const std::string& method, const amf::Bytes& payload);

    // Reports all ticks up to this one, without orders. Does nothing for a host, who only confirms ticks.
    void fightUntil(int tick);

    struct Message {
        std::string method;
        amf::Bytes payload;
    };
    tools::Player& player() { return m_player; }
    const std::string& game() const { return m_game._gameId; }
    const std::string& other() const { return m_other; }
    bool isFighting() const { return m_isFighting; }  // the battle has begun
    bool isAlone() const { return m_other.empty(); }
    int ticks() const { return m_ticks; }

    bool fights = true;  // reports or confirms ticks automatically, without orders

protected:
    virtual void received(const Message&) {}
    virtual void invitationReceived(const std::string&) {}  // the opponent offers a direct connection

private:
    void callReceived(const std::string& method, const std::vector<amf::Value>& fields);
    void sessionReceived(const std::string& client, const std::string& session);
    void answer(const Message& message);
    void answerAsHost(const Message& message);
    void answerAsJoiner(const Message& message);
    void begin(const std::string& host, const std::string& guest);
    void tellState(const char* method, const std::string& player, StateItemVO::State state) {
        send(method, amf::toBytes(StateItemVO(player, state)));
    }

    Network m_network;
    tools::Player m_player;
    GameModel m_game;
    bool m_isHost = false, m_isFighting = false;
    std::string m_session, m_other, m_otherSession;
    int m_sent = 0, m_received = 0, m_ticks = -1;
    std::deque<Message> m_receivedMessages;
};

}  // namespace qor
