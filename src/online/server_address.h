#pragma once

#include <string>

namespace qor {

class CookieModel;

// The address of the game's server, such as "https://host:8400/?chat=5223#fingerprint".
struct ServerAddress {
    // If `url` is empty, uses the server that runs on this machine, or else the default server. Throws
    // ArgumentError if it is invalid.
    explicit ServerAddress(const std::string& url);

    std::string host, port = "443";
    unsigned short chatPort = 5222;  // 0 if there is no chat
    std::string fingerprint;         // of a self-signed certificate; empty if an authority has signed it
};

// Returns the server's address that the player has entered, or an empty string.
std::string storedServerAddress(CookieModel& store);
void storeServerAddress(CookieModel& store, const std::string& url);  // throws ArgumentError

}  // namespace qor
