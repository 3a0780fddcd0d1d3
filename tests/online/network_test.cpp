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
#include "online/crooked_server.h"
#include "online/messages.h"
#include "server/temporary_folder.h"
#include "tools/server_load/player.h"

constexpr std::string_view UNKNOWN = "silent.example";

// Who looks for this name has a server of names that doesn't answer. And localhost has both of its addresses
// for all tests, as on many machines.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* wanted, addrinfo** found) {
    if (name == UNKNOWN) {
        std::this_thread::sleep_for(std::chrono::seconds(5));
        return EAI_AGAIN;
    }
    static const auto ask = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (name != std::string_view("localhost") || (wanted && wanted->ai_family == AF_INET) ||
        ask("::1", service, wanted, found) != 0)
        return ask(name, service, wanted, found);
    addrinfo* last = *found;
    while (last->ai_next) last = last->ai_next;
    return ask("127.0.0.1", service, wanted, &last->ai_next);
}

namespace qor {
namespace {

TEST(NetworkTest, GamesFindTheServerOfTheirOwnUser) {
    const Messages messages;
    const TemporaryFolder home;
    setenv("XDG_DATA_HOME", home.path.c_str(), 1);
    std::filesystem::create_directories(defaultServerFolder());
    std::ofstream(defaultServerFolder() + ADDRESS_FILE) << std::string(60, '\0');  // the power was cut
    Network network("");
    tools::Player alice(network, "Alice");
    EXPECT_FALSE(alice.registerUser());
    EXPECT_NE(alice.fault, "status 0");
    const tools::RunningServer server(defaultServerFolder());  // started after the game
    EXPECT_TRUE(alice.registerUser());
    unsetenv("XDG_DATA_HOME");
}

TEST(NetworkTest, AServerWithoutAFingerprintMustBeVouchedFor) {
    const Messages messages;
    const TemporaryFolder folder;
    const tools::RunningServer server(folder.path);
    const std::string line = server.address(), bare = line.substr(0, line.find('#'));
    for (const std::string& address : {bare, line}) {
        Network network(address);
        EXPECT_EQ(tools::Player(network, "Alice").registerUser(), address == line) << address;
    }
}

TEST(NetworkTest, EndsWithoutWaitingForTheServersName) {
    const auto start = std::chrono::steady_clock::now();
    {
        Network network("https://" + std::string(UNKNOWN));
        network.get("/", [](int, const amf::Bytes&) {});
        while (network.wait(100)) continue;
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
}

// The line may break in the middle of a good-bye: the game leaves nevertheless, and goes on.
TEST(NetworkTest, WhoLeavesARoomOutlivesASilentServer) {
    std::atomic<bool> isAlone = false;
    CrookedServer server;
    server.talk = [&](CrookedServer::Line& line, const std::string& request) {
        const std::string field = "Sec-WebSocket-Key: ";
        const std::string key =
            request.substr(request.find(field) + field.size(), 24) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
        uint8_t digest[SHA_DIGEST_LENGTH];
        SHA1(reinterpret_cast<const uint8_t*>(key.data()), key.size(), digest);
        asio::write(line, asio::buffer("HTTP/1.1 101 Welcome\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
                                       "Sec-WebSocket-Accept: " +
                                       toBase64(digest) + "\r\n\r\n"));
        const std::string goodBye{'\x88', '\0'};
        char heard[1000] = "";
        while (heard[0] != goodBye[0]) line.read_some(asio::buffer(heard));
        asio::write(line, asio::buffer(goodBye));
        for (boost::system::error_code end; !end;) line.next_layer().read_some(asio::buffer(heard), end);
        isAlone = true;
    };
    Network network(server.address);
    auto room = std::make_unique<NetConnection2>(network);
    room->_connect("/lobby4/room/1/", "Alice", "ticket");
    while (!room->_isConnected()) network.wait(100);
    room.reset();
    while (!isAlone) network.wait(100);
}

}  // namespace
}  // namespace qor
