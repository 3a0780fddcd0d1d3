#pragma once

#include "online/room_proxy.h"
#include "tools/peers/peer.h"
#include "tools/server_load/player.h"

namespace qor {

// One of two who meet over a server to fight random battles.
class OnlinePeer : public Listener {
public:
    struct Rules {
        int seed = 1, ticks = 5000;
        int speed = 0;  // ticks a second; 0: as many as there can be
    };
    struct Outcome {
        int ticks = 0;       // that this one has run
        int difference = 0;  // the first tick after which the worlds weren't the same
        size_t entities = 0;
        std::string trouble;    // that ended the battle
        bool isDirect = false;  // they spoke past the server at its end
    };

    // Registers the player where the server doesn't know him.
    OnlinePeer(const std::string& server, const std::string& name, const std::string& from = "");

    Outcome host(const Rules& rules);
    Outcome join(const std::string& host);

    RoomProxyV4* room() { return m_room.get(); }

private:
    template <class Request, class Response>
    std::shared_ptr<Response> ask(const Service<Request, Response>& service,
                                  const std::type_identity_t<Request>& request = {});
    std::string findGame(const std::string& host);
    void enter(const std::string& game);
    void waitFor(const std::function<bool()>& isDone, const char* what);
    Outcome fight(int side, const Rules& rules);

    void added(const std::string& client) {
        m_opponent = client;
        m_room->_speakDirectly(client);
    }
    void removed(const std::string& client) { stop(client + " is gone"); }
    void disconnected() { stop("the connection to the server is lost"); }
    void stop(const std::string& reason) {
        if (m_trouble.empty()) m_trouble = reason;
    }
    void received(const std::string& client, const std::string& method, const amf::Bytes& payload);

    Network m_network;
    tools::Player m_player;
    Own<RoomProxyV4> m_room;
    std::string m_opponent, m_trouble;
    std::optional<Rules> m_rules;
    std::vector<uint64_t> m_theirHashes;
};

}  // namespace qor
