#pragma once

#include <chrono>
#include <memory>
#include <set>
#include <string>

#include "server/certificate.h"
#include "server/gateway.h"

namespace qor::server {

struct WebOptions {
    bool isPublic = false;  // if false, only this machine can connect
    unsigned short port = 8400;
    Certificate certificate;
    std::set<std::string> proxies = {};  // addresses whose X-Forwarded-For header is trusted
    // Closes a connection whose next request hasn't arrived after this time.
    std::chrono::milliseconds requestTime = std::chrono::seconds(30);
};

// Serves HTTP requests and WebSockets over TLS on one port. The UDP port of the same number answers STUN
// requests.
class Web {
public:
    Web(const WebOptions& options, Gateway& gateway);
    ~Web();

    unsigned short port() const;
    std::string ticketCheckUrl() const;  // where the chat server checks the tickets of players
    void run();                          // returns after SIGINT or SIGTERM

private:
    class Server;
    std::unique_ptr<Server> m_server;
};

}  // namespace qor::server
