#pragma once

#include <string>

namespace qor {

class CookieModel;

// Where the game's server is, as it names itself when it starts: "https://host:8400/?chat=5223#fingerprint".
// Nothing of it is needed for battles against the computer.
struct ServerAddress {
    // Nothing: the server that the player himself runs on this machine. Any other text: ArgumentError.
    explicit ServerAddress(const std::string& line);

    std::string host, port = "443";
    unsigned short chatPort = 5222;  // 0: there is no chat
    std::string fingerprint;         // of a certificate that the server has made itself; else empty
};

// The line that the player has given, if any.
std::string serversAddress(CookieModel& store);
void setServersAddress(CookieModel& store, const std::string& line);  // throws ArgumentError too

}  // namespace qor
