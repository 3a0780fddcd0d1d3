#pragma once

#include <openssl/types.h>

#include <string>
#include <utility>

namespace qor {

// Retransmits lost TCP data at least once a second, so that a connection recovers soon after an outage.
void retransmitEverySecond(int socket);

// Returns the SHA-256 fingerprint, by which players recognise a self-signed certificate.
std::string fingerprintOf(const X509* certificate);

// Returns the default folder for a server's data. The server writes its address to ADDRESS_FILE there, for
// clients on the same machine.
std::string defaultServerFolder();
inline const std::string ADDRESS_FILE = "/address";
constexpr const char* HOST_NAME_PATTERN = "[A-Za-z0-9._-]+";

// Write and read the HTTP header "Authorization". Name and ticket are empty if the header is invalid.
std::string writeCredentials(const std::string& name, const std::string& ticket);
std::pair<std::string, std::string> readCredentials(std::string_view header);

}  // namespace qor
