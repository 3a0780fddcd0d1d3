/*
 * Provides what a connection to a server needs around the messages themselves: socket options, the
 * server's default folder, certificate fingerprints, and the Authorization header, which one
 * function writes and another splits again.
 */
#include "messages/connection.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <openssl/x509.h>
#include <sys/socket.h>

#include <algorithm>

#include "base/files.h"
#include "messages/encoding.h"

namespace qor {
namespace {

constexpr std::string_view BASIC = "Basic ";

}  // namespace

void retransmitEverySecond(int socket) {
    // TCP_RTO_MAX_MS limits the retransmission timeout, but only since Linux 6.15. Before,
    // TCP_THIN_LINEAR_TIMEOUTS at least keeps this timeout from doubling while little data is in flight.
    constexpr int RTO_MAX_MS = 44;
    const int milliseconds = 1000, on = 1;
    // The results are ignored, so a kernel that refuses the first option still gets the second.
    setsockopt(socket, IPPROTO_TCP, RTO_MAX_MS, &milliseconds, sizeof milliseconds);
    setsockopt(socket, IPPROTO_TCP, TCP_THIN_LINEAR_TIMEOUTS, &on, sizeof on);
}

std::string defaultServerFolder() { return userDataFolder("qor-server"); }

std::string fingerprintOf(const X509* certificate) {
    // SHA-256 yields 32 bytes, hence 64 hexadecimal digits.
    uint8_t digest[32];
    X509_digest(certificate, EVP_sha256(), digest, nullptr);
    return toHex(digest);
}

// The name must not contain a colon, because readCredentials() splits at the first one: "a:b" with
// ticket "t" would come back as "a" and "b:t".
std::string writeCredentials(const std::string& name, const std::string& ticket) {
    const std::string text = name + ":" + ticket;
    return std::string(BASIC) + toBase64(amf::Bytes(text.begin(), text.end()));
}

std::pair<std::string, std::string> readCredentials(std::string_view header) {
    if (!header.starts_with(BASIC)) return {};
    // Invalid Base64 gives no bytes, so no colon is found and both results are empty.
    const amf::Bytes text = fromBase64(header.substr(BASIC.size()));
    const auto colon = std::ranges::find(text, ':');
    if (colon == text.end()) return {};
    return {{text.begin(), colon}, {colon + 1, text.end()}};
}

}  // namespace qor
