/*
 * Tests how a game finds its server, checks the certificate and shuts down when the other side
 * doesn't cooperate. Some tests use a real server, while the last one scripts the server's answers
 * byte by byte. The replaced name lookup applies to the whole test program, so the other tests
 * resolve "localhost" through it too.
 */
#include "online/network.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <openssl/sha.h>

#include <boost/asio/write.hpp>
#include <fstream>
#include <thread>

#include "messages/connection.h"
#include "messages/encoding.h"
#include "online/fake_server.h"
#include "online/messages.h"
#include "server/temporary_folder.h"
#include "tools/server_load/player.h"

constexpr std::string_view UNRESOLVED = "silent.example";

// Replaces the system's function. The lookup of UNRESOLVED times out, as without a DNS server. "localhost"
// has an IPv6 and an IPv4 address, as on many machines.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found) {
    if (name == UNRESOLVED) {
        std::this_thread::sleep_for(std::chrono::seconds(5));
        return EAI_AGAIN;
    }
    // Finds the next definition after this one, which is the system's. Calling getaddrinfo by name
    // would lead back here.
    static const auto original = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    // Callers that want IPv4 alone, and machines without a usable "::1", get the system's plain
    // answer.
    if (name != std::string_view("localhost") || (hints && hints->ai_family == AF_INET) ||
        original("::1", service, hints, found) != 0)
        return original(name, service, hints, found);
    addrinfo* last = *found;
    while (last->ai_next) last = last->ai_next;
    return original("127.0.0.1", service, hints, &last->ai_next);
}

namespace qor {
namespace {

TEST(NetworkTest, AGameFindsTheServerThatTheSameUserRuns) {
    const Messages messages;
    const TemporaryFolder home;
    setenv("XDG_DATA_HOME", home.path.c_str(), 1);
    std::filesystem::create_directories(defaultServerFolder());
    std::ofstream(defaultServerFolder() + ADDRESS_FILE) << std::string(60, '\0');  // as after a power cut
    Network network("");
    tools::Player alice(network, "Alice");
    EXPECT_FALSE(alice.registerUser());
    EXPECT_NE(alice.fault, "status 0");
    // The same Network object failed before, so it must look for the address again instead of
    // keeping the first result.
    const tools::RunningServer server(defaultServerFolder());  // started after the game
    EXPECT_TRUE(alice.registerUser());
    unsetenv("XDG_DATA_HOME");
}

TEST(NetworkTest, ASelfSignedCertificateNeedsItsFingerprint) {
    const Messages messages;
    const TemporaryFolder folder;
    const tools::RunningServer server(folder.path);
    const std::string full = server.address(), withoutFingerprint = full.substr(0, full.find('#'));
    for (const std::string& address : {withoutFingerprint, full}) {
        Network network(address);
        // Registration succeeds with the full address and fails without the part after "#".
        EXPECT_EQ(tools::Player(network, "Alice").registerUser(), address == full) << address;
    }
}

TEST(NetworkTest, TheGameEndsWithoutWaitingForADnsLookup) {
    const auto start = std::chrono::steady_clock::now();
    {
        Network network("https://" + std::string(UNRESOLVED));
        network.get("/", [](int, const amf::Bytes&) {});
        while (network.wait(100)) continue;
    }
    // The lookup sleeps for 5 seconds, so a limit of 2 shows that the destructor doesn't wait for
    // it.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
}

// The server answers the WebSocket's close frame, but then doesn't close the TCP connection.
TEST(NetworkTest, LeavingARoomWorksEvenIfTheServerFallsSilent) {
    std::atomic<bool> isClosed = false;
    FakeServer server;
    server.respond = [&](FakeServer::TlsStream& stream, const std::string& request) {
        const std::string field = "Sec-WebSocket-Key: ";
        // The key has 24 characters. The WebSocket standard requires the hash of the key and this
        // fixed text as the answer, or the client refuses the connection.
        const std::string key =
            request.substr(request.find(field) + field.size(), 24) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
        uint8_t digest[SHA_DIGEST_LENGTH];
        SHA1(reinterpret_cast<const uint8_t*>(key.data()), key.size(), digest);
        asio::write(stream,
                    asio::buffer("HTTP/1.1 101 Welcome\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
                                 "Sec-WebSocket-Accept: " +
                                 toBase64(digest) + "\r\n\r\n"));
        const std::string closeFrame{'\x88', '\0'};
        char buffer[1000] = "";
        while (buffer[0] != closeFrame[0]) stream.read_some(asio::buffer(buffer));
        asio::write(stream, asio::buffer(closeFrame));
        // Reads below the TLS layer until an error or the end, so it returns when the client
        // closes the TCP connection.
        for (boost::system::error_code end; !end;) stream.next_layer().read_some(asio::buffer(buffer), end);
        isClosed = true;
    };
    Network network(server.address);
    auto room = std::make_unique<NetConnection2>(network);
    room->_connect("/lobby4/room/1/", "Alice", "ticket");
    while (!room->_isConnected()) network.wait(100);
    // Destroys the room while its network lives on. The loop below ends when the client has closed
    // the connection by itself.
    room.reset();
    while (!isClosed) network.wait(100);
}

}  // namespace
}  // namespace qor
