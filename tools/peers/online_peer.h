#pragma once

#include "online/room_proxy.h"
#include "tools/peers/peer.h"
#include "tools/server_load/player.h"

namespace qor {

// Plays random battles over a server against another OnlinePeer. Both compare their worlds after each battle.
class OnlinePeer : public Listener {
public:
    struct Rules {
        int seed = 1, ticks = 5000;
        int speed = 0;  // ticks per second; 0 for as fast as possible
    };
    struct Outcome {
        int ticks = 0;       // run by this peer
        int difference = 0;  // the first tick after which the worlds differ; 0 if they are always equal
        size_t entities = 0;
        std::string error;      // why the battle has ended early, or empty
        bool isDirect = false;  // the players were connected directly at the end of the battle
    };

    // Registers the player if the server doesn't know them. Connects from the IP address `localAddress`, or
    // from any if it is empty.
    OnlinePeer(const std::string& server, const std::string& name, const std::string& localAddress = "");

    Outcome host(const Rules& rules);
    Outcome join(const std::string& host);

    RoomProxyV4* room() { return m_room.get(); }

private:
    template <class Request, class Response>
    std::shared_ptr<Response> call(const Service<Request, Response>& service,
                                   const std::type_identity_t<Request>& request = {});
    std::string findGame(const std::string& host);
    void enter(const std::string& game);
    void waitFor(const std::function<bool()>& isDone, const char* what);
    Outcome fight(int side, const Rules& rules);

    void added(const std::string& client) {
        m_opponent = client;
        m_room->_speakDirectly(client);
    }
    void removed(const std::string& client) { stop(client + " has left"); }
    void disconnected() { stop("the connection to the server is lost"); }
    void stop(const std::string& reason) {
        if (m_error.empty()) m_error = reason;
    }
    void received(const std::string& client, const std::string& method, const amf::Bytes& payload);

    Network m_network;
    tools::Player m_player;
    Own<RoomProxyV4> m_room;
    std::string m_opponent, m_error;
    std::optional<Rules> m_rules;
    std::vector<uint64_t> m_opponentHashes;
};

}  // namespace qor
