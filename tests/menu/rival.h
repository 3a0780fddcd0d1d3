#pragma once

#include <deque>

#include "online/game/model.h"
#include "tools/server_load/player.h"

namespace qor {

// An opponent whose program is a changed one. By himself he does what the game expects of him, one thing for
// each that he hears; whatever else he says, and whatever he reports of a battle, is up to the test.
class Rival : public Listener {
public:
    Rival(const std::string& server, const std::string& name);

    void host(const std::string& title);
    void join(const std::string& host);  // once his game can be found
    void leave();

    // Answers all that has come.
    void poll();
    bool until(const std::function<bool()>& isDone, int milliseconds = 20000);

    // To the other. Messages are numbered; `index` makes it another one than the next.
    virtual void send(const std::string& method, const amf::Bytes& payload) {
        pass(++m_sent, method, payload);
    }
    void pass(int index, const std::string& method, const amf::Bytes& payload);

    // He has reported, or confirmed, all ticks up to this one. As a host he can't get ahead of the other.
    void fightUntil(int tick);

    struct Message {
        std::string method;
        amf::Bytes payload;
    };
    tools::Player& player() { return m_player; }
    const std::string& game() const { return m_game._gameId; }
    const std::string& other() const { return m_other; }
    bool isFighting() const { return m_isFighting; }  // both are ready, and the battle has begun
    bool isAlone() const { return m_other.empty(); }
    int ticks() const { return m_ticks; }

    bool fights = true;  // by himself, without orders

protected:
    virtual void heard(const Message&) {}
    virtual void invited(const std::string&) {}  // to speak past the server

private:
    void called(const std::string& method, const std::vector<amf::Value>& fields);
    void met(const std::string& client, const std::string& session);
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
    std::deque<Message> m_heard;
};

}  // namespace qor
