/*
 * Splits the text of a server's address into host, ports and fingerprint, and keeps the address
 * that the player has entered in the cookie store. One pattern judges both the given text and the
 * file in the local server's folder.
 */
#include "online/server_address.h"

#include <regex>

#include "base/files.h"
#include "messages/build_mode.h"
#include "messages/connection.h"
#include "store/cookies.h"

namespace qor {
namespace {

constexpr const char* SERVER_KEY = "server";

const std::regex& pattern() {
    // The constructor reads groups 1 (host), 3 (port), 5 (chat port) and 7 (fingerprint), so
    // HOST_NAME_PATTERN must not contain a capturing group, which would shift these numbers.
    static const std::regex url(std::string("https://(") + HOST_NAME_PATTERN +
                                ")(:([0-9]{1,5}))?/?([?]chat=([0-9]{1,5}))?(#([0-9A-Za-z:]+))?");
    return url;
}

std::string defaultServer() {
    try {
        // The file may be damaged.
        const std::string url = readTextFile(defaultServerFolder() + ADDRESS_FILE);
        if (std::regex_match(url, pattern())) return url;
    } catch (const DataError&) {  // no server has run on this machine
    }
    return buildMode().server;
}

}  // namespace

ServerAddress::ServerAddress(const std::string& url) {
    // `parts` refers to the characters of this string, so it must outlive the matches.
    const std::string address = url.empty() ? defaultServer() : url;
    std::smatch parts;
    if (!std::regex_match(address, parts, pattern()))
        throw ArgumentError("'" + address + "' isn't a server's address, such as " + buildMode().server);
    host = parts[1];
    if (parts[3].matched) port = parts[3];
    if (parts[5].matched) chatPort = static_cast<unsigned short>(std::stoi(parts[5]));
    fingerprint = parts[7];
}

std::string storedServerAddress(CookieModel& store) { return store.getText(SERVER_KEY); }

void storeServerAddress(CookieModel& store, const std::string& url) {
    ServerAddress{url};  // throws ArgumentError if the address is invalid
    store.setCookie(SERVER_KEY, url);
}

}  // namespace qor
