#pragma once

#include <openssl/types.h>

#include <string>
#include <utility>

// What both ends of a player's connection have in common.
namespace qor {

// What got lost is sent again every second, so that a line that was cut goes on soon after.
void keepTrying(int socket);

// By which players know a server that has made its certificate itself: SHA-256 in hexadecimal digits.
std::string fingerprintOf(const X509* certificate);

// Where a server keeps everything if nobody says otherwise, and in there the line by which players find it:
// so the games of its own user need none.
std::string serversFolder();
inline const std::string ADDRESS_FILE = "/address";
constexpr const char* HOST_NAMES = "[A-Za-z0-9._-]+";  // a regular expression

// Name and ticket, as the header "Authorization" carries them. Both are empty where it holds something else.
std::string writeCredentials(const std::string& name, const std::string& ticket);
std::pair<std::string, std::string> readCredentials(std::string_view header);

}  // namespace qor
