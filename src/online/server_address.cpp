#include "store/server.h"

#include <regex>

#include "store/cookies.h"

namespace qor {
namespace {

constexpr const char *SERVER = "server", *ON_THIS_MACHINE = "https://localhost:8400/";

}  // namespace

std::string serversAddress(CookieModel& store) {
    const amf::Value kept = store.getCookie(SERVER);
    return std::holds_alternative<std::string>(kept.data()) ? kept.toText() : ON_THIS_MACHINE;
}

void setServersAddress(CookieModel& store, const std::string& line) {
    static const std::regex ADDRESS("https://[A-Za-z0-9.-]+(:[0-9]{1,5})?/?([?]chat=[0-9]{1,5})?(#[0-9A-Za-z:]+)?");
    if (!std::regex_match(line, ADDRESS))
        throw ArgumentError("'" + line + "' is no server's address, such as " + ON_THIS_MACHINE);
    store.setCookie(SERVER, line);
}

}  // namespace qor
