#pragma once

#include <string>
#include <thread>

#include "server/certificate.h"

namespace qor::server {

struct ChatOptions {
    std::string host;  // empty: only this machine
    unsigned short port = 5222;
    Certificate certificate;
};

// Chat is prosody's work, a server of XMPP. It runs as long as this lives, and is started again when it dies.
// Small modules of ours (chat/) ask the game's server for the players, open the lobby's room and watch over
// it.
class Chat {
public:
    Chat(const ChatOptions& options, const std::string& gate, const std::string& dataFolder);

private:
    std::jthread m_keeper;
};

}  // namespace qor::server
