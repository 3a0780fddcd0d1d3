#pragma once

#include <openssl/types.h>

#include <string>
#include <utility>

// What the game and the server both need for a connection between them.
namespace qor {

// Retransmits lost TCP data at least once a second, so that a connection recovers soon after an outage.
void retransmitEverySecond(int socket);

// Returns the SHA-256 fingerprint, by which players recognise a self-signed certificate.
std::string fingerprintOf(const X509* certificate);

// The default folder for a server's data. Games of the same user find the server's address in ADDRESS_FILE.
std::string defaultServerFolder();
inline const std::string ADDRESS_FILE = "/address";
constexpr const char* HOST_NAMES = "[A-Za-z0-9._-]+";  // a regular expression

// The HTTP header "Authorization" with name and ticket. For any other value both are empty.
std::string writeCredentials(const std::string& name, const std::string& ticket);
std::pair<std::string, std::string> readCredentials(std::string_view header);

}  // namespace qor
