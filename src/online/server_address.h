#pragma once

#include <string>

namespace qor {

class CookieModel;

// Where the game's server is, as it names itself when it starts: "https://host:8400/#fingerprint". Nothing of
// it is needed for battles against the computer.
std::string serversAddress(CookieModel& store);                       // by itself on this machine
void setServersAddress(CookieModel& store, const std::string& line);  // any other text: ArgumentError

}  // namespace qor
