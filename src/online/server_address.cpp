#include "online/server_address.h"

#include <regex>

#include "base/files.h"
#include "messages/build_mode.h"
#include "messages/connection.h"
#include "store/cookies.h"

namespace qor {
namespace {

constexpr const char* SERVER = "server";

const std::regex& addresses() {
    static const std::regex all(std::string("https://(") + HOST_NAMES +
                                ")(:([0-9]{1,5}))?/?([?]chat=([0-9]{1,5}))?(#([0-9A-Za-z:]+))?");
    return all;
}

std::string ownServer() {
    try {
        const std::string line = readTextFile(defaultServerFolder() + ADDRESS_FILE);
        if (std::regex_match(line, addresses())) return line;  // a full disk or a power cut leaves anything
    } catch (const DataError&) {                               // it never ran
    }
    return buildMode().server;
}

}  // namespace

ServerAddress::ServerAddress(const std::string& given) {
    const std::string line = given.empty() ? ownServer() : given;
    std::smatch parts;
    if (!std::regex_match(line, parts, addresses()))
        throw ArgumentError("'" + line + "' is no server's address, such as " + buildMode().server);
    host = parts[1];
    if (parts[3].matched) port = parts[3];
    if (parts[5].matched) chatPort = static_cast<unsigned short>(std::stoi(parts[5]));
    fingerprint = parts[7];
}

std::string serversAddress(CookieModel& store) { return store.getText(SERVER); }

void setServersAddress(CookieModel& store, const std::string& line) {
    ServerAddress{line};  // refuses another text
    store.setCookie(SERVER, line);
}

}  // namespace qor
