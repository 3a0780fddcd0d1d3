#pragma once

#include <chrono>
#include <memory>
#include <set>
#include <string>

#include "server/certificate.h"
#include "server/gateway.h"

namespace qor::server {

struct WebOptions {
    bool isPublic = false;  // else only this machine reaches it
    unsigned short port = 8400;
    Certificate certificate;
    std::set<std::string> proxies = {};  // addresses that are trusted to say for whom they ask
    std::chrono::milliseconds requestTime = std::chrono::seconds(30);  // from its first byte to its last
};

// Speaks with the players: HTTP for the gateway and the avatars, a WebSocket for each member of a room, all
// encrypted and on one port. The UDP port of the same number tells a player his outer address.
class Web {
public:
    Web(const WebOptions& options, Gateway& gateway);
    ~Web();

    unsigned short port() const;
    std::string chatGate() const;  // where only the chat asks whether a ticket is good
    void run();                    // until the program is told to end; what was answered by then is stored

private:
    class Server;
    std::unique_ptr<Server> m_server;
};

}  // namespace qor::server
