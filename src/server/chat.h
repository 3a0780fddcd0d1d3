#pragma once

#include <string>
#include <thread>

#include "server/certificate.h"

namespace qor::server {

struct ChatOptions {
    std::string host;  // if empty, only this machine can connect
    unsigned short port = 5222;
    Certificate certificate;
};

// Runs the XMPP server Prosody with our modules in chat/ as a child process, and restarts it if it ends.
class Chat {
public:
    Chat(const ChatOptions& options, const std::string& ticketCheckUrl, const std::string& dataFolder);

private:
    std::jthread m_supervisor;
};

}  // namespace qor::server
