#pragma once

#include <chrono>
#include <memory>
#include <set>
#include <string>

#include "server/certificate.h"
#include "server/gateway.h"

namespace qor::server {

struct WebOptions {
    bool isPublic = false;  // else only this machine can connect
    unsigned short port = 8400;
    Certificate certificate;
    std::set<std::string> proxies = {};  // addresses whose X-Forwarded-For header is trusted
    std::chrono::milliseconds requestTime = std::chrono::seconds(30);  // also limits idle time
};

// Serves players over TLS on one port: HTTP for the gateway and the avatars, WebSockets for the rooms. The
// UDP port of the same number answers STUN requests.
class Web {
public:
    Web(const WebOptions& options, Gateway& gateway);
    ~Web();

    unsigned short port() const;
    std::string ticketCheckUrl() const;  // for the chat server on this machine
    void run();  // until SIGINT or SIGTERM; everything that was answered by then is stored

private:
    class Server;
    std::unique_ptr<Server> m_server;
};

}  // namespace qor::server
