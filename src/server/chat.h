#pragma once

#include <string>

#include "server/certificate.h"

namespace qor::server {

struct ChatOptions {
    std::string host;  // empty: only this machine
    unsigned short port = 5222;
    Certificate certificate;
};

// Chat is prosody's work, a server of XMPP. It runs as long as this lives, with two small modules of ours
// (chat/) that ask the game's server for the players and open the lobby's room.
class Chat {
public:
    Chat(const ChatOptions& options, unsigned short serverPort, const std::string& dataFolder);
    ~Chat();
    Chat(const Chat&) = delete;

private:
    int m_process = 0;
};

}  // namespace qor::server
