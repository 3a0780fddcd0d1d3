#include <fmt/format.h>
#include <signal.h>

#include <algorithm>
#include <chrono>
#include <deque>
#include <fstream>
#include <thread>

#include "online/messages.h"
#include "server/certificate.h"
#include "temporary_folder.h"
#include "tools/server_load/player.h"
#include "tools/server_load/talker.h"

namespace qor::tools {
namespace {

// Many machines call both of their own addresses "localhost".
bool isHeardAtIpv6(unsigned short port) {
    sockaddr_in6 place{};
    place.sin6_family = AF_INET6;
    place.sin6_port = htons(port);
    place.sin6_addr = in6addr_loopback;
    const int line = socket(AF_INET6, SOCK_STREAM, 0);
    const bool isHeard = connect(line, reinterpret_cast<sockaddr*>(&place), sizeof place) == 0;
    const bool hasAddress = isHeard || errno == ECONNREFUSED;
    close(line);
    return isHeard || !hasAddress;
}

// It answers before it writes down who it is.
int chatOf(const TemporaryFolder& folder) {
    for (int tries = 0; tries < 500; ++tries) {
        int process = 0;
        std::ifstream(folder.path + "/chat/prosody.pid") >> process;
        if (process > 0) return process;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    throw Error("there is no chat");
}

struct ChattersTest : testing::Test {
    ChattersTest() {
        signal(SIGPIPE, SIG_IGN);  // the chat hangs up on some of them
        EXPECT_TRUE(alice.registerUser());
    }

    Messages messages;
    TemporaryFolder folder;
    RunningServer server{folder.path, RunningServer::withChat()};
    const unsigned short port = server.chatPort();
    Network network{server.address()};
    Player alice{network, "Alice"};
};

TEST_F(ChattersTest, SpeakUnderTheirOwnNames) {
    Player robert(network, "Robert");
    ASSERT_TRUE(robert.registerUser());

    Talker first(port), second(port), thief(port);
    EXPECT_FALSE(thief.login("Alice", robert.ticket));
    EXPECT_TRUE(isHeardAtIpv6(port));
    ASSERT_TRUE(first.login("Alice", alice.ticket));
    ASSERT_TRUE(second.login("Robert", robert.ticket));

    // Status 110 is the own entry; nobody is the owner of the room.
    EXPECT_TRUE(first.join("Alice", "code='110'"));
    EXPECT_FALSE(first.heard("affiliation='owner'"));
    EXPECT_TRUE(second.join("Robert", "code='110'"));

    // Nobody reaches another but by what he says in the room, and he can't say when he said it.
    for (const char* attack : {
             "<presence to='lobby-room@conference.localhost/Alice'/>",
             "<presence to='lobby-room@conference.localhost/ROBERT'/>",
             "<presence to='lobby-room@conference.localhost/Robert' type='probe'/>",
             "<presence to='invented@localhost' type='subscribe'/>",
             "<iq to='lobby-room@conference.localhost/Alice' type='get' id='1'><q xmlns='attack'/></iq>",
             "<message to='lobby-room@conference.localhost/Alice'><body>attack</body></message>",
             "<message to='alice@localhost'><body>attack</body></message>",
         })
        EXPECT_TRUE(second.say(attack, "not-allowed")) << attack;
    EXPECT_TRUE(second.say(
        "<message to='lobby-room@conference.localhost' type='groupchat'><body>hello<a><a/></a></body>"
        "<delay xmlns='urn:xmpp:delay' stamp='2020-01-01T00:00:00Z'/></message>",
        "<body>hello</body>"));
    EXPECT_TRUE(first.hears("<body>hello</body>"));
    EXPECT_FALSE(first.heard("attack") || first.heard("2020-01-01"));

    // Who floods the room is heard for a while, and no longer when he comes again.
    std::string flood;
    for (int i = 1; i <= 60; ++i)
        flood += fmt::format(
            "<message to='lobby-room@conference.localhost' type='groupchat'><body>{}</body></message>", i);
    flood += "<iq type='get' id='last' to='localhost'><ping xmlns='urn:xmpp:ping'/></iq>";
    EXPECT_TRUE(second.say(flood, "id='last'"));
    EXPECT_TRUE(second.heard("<body>9</body>"));
    EXPECT_FALSE(second.heard("<body>60</body>"));
    Talker again(port);
    ASSERT_TRUE(again.login("Robert", robert.ticket));
    EXPECT_TRUE(again.say(flood, "id='last'") && again.heard("policy-violation"));
}

// Each try asks the game's server, as theirs do.
TEST_F(ChattersTest, ComeInThoughStrangersKnockInVain) {
    ASSERT_TRUE(Talker(port).login("Alice", alice.ticket));

    std::string tries =
        "<stream:stream to='localhost' version='1.0' xmlns='jabber:client' "
        "xmlns:stream='http://etherx.jabber.org/streams'>";
    for (int i = 0; i < 60; ++i)
        tries += "<auth xmlns='urn:ietf:params:xml:ns:xmpp-sasl' mechanism='PLAIN'>AEFsaWNlAGd1ZXNz</auth>";
    std::deque<Connection> strangers;
    for (int i = 0; i < 150; ++i) strangers.emplace_back(port, "127.0.0.9").send(tries);
    for (int i = 0; i < 5; ++i) EXPECT_TRUE(Talker(port).login("Alice", alice.ticket)) << i;
}

// Nobody needs more than one, and each that stays costs memory.
TEST_F(ChattersTest, HoldFewConnections) {
    std::deque<Talker> silent;
    std::deque<Connection> strange;
    for (int i = 0; i < 20; ++i) {
        Talker& one = silent.emplace_back(port);
        ASSERT_TRUE(one.open() && one.authenticate("Alice", alice.ticket));
    }
    for (int i = 0; i < 500; ++i) strange.emplace_back(port, "127.0.0.9");
    ASSERT_TRUE(Talker(port).login("Alice", alice.ticket));
    EXPECT_LE(std::ranges::count_if(silent, [](const Talker& one) { return !one.isGone(); }), 5);
    EXPECT_LE(std::ranges::count_if(strange, [](const Connection& one) { return !one.isGone(); }), 250);
}

TEST(ChatTest, OthersTalkEncryptedAndAgainAfterItDied) {
    const Messages messages;
    signal(SIGPIPE, SIG_IGN);
    TemporaryFolder folder;
    const std::string host = "127.0.0.1";
    std::vector<std::string> options = RunningServer::withChat();
    options.insert(options.end(), {"--host", host});
    RunningServer server(folder.path, options);
    const unsigned short port = server.chatPort();
    Network network(server.address());
    Player alice(network, "Alice");
    ASSERT_TRUE(alice.registerUser());

    EXPECT_FALSE(Talker(port, host).login("Alice", alice.ticket));
    for (int lives = 0; lives < 2; ++lives) {
        Talker talker(port, host);
        EXPECT_TRUE(talker.encrypt());
        EXPECT_TRUE(talker.login("Alice", alice.ticket));
        const int chat = chatOf(folder);
        while (kill(chat, SIGKILL) == 0) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
}

TEST(ChatTest, ARenewedCertificateCountsAtOnce) {
    if (std::getenv("QOR_SERVER")) GTEST_SKIP() << "each server has its own";
    const Messages messages;
    signal(SIGPIPE, SIG_IGN);
    TemporaryFolder folder;
    RunningServer server(folder.path, RunningServer::withChat());
    const int chat = chatOf(folder);
    std::filesystem::remove(folder.path + "/certificate.pem");
    const std::string mark = fingerprint(server::ownCertificate(folder.path));

    Network network(server.address().substr(0, server.address().find('#') + 1) + mark);
    Player alice(network, "Alice");
    ASSERT_TRUE(alice.registerUser());
    while (kill(chat, 0) == 0) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_TRUE(Talker(server.chatPort()).login("Alice", alice.ticket));
}

TEST(ChatTest, KilledServersAreBackAtOnceAndTellNoTicket) {
    const Messages messages;
    signal(SIGPIPE, SIG_IGN);
    TemporaryFolder folder;
    testing::internal::CaptureStderr();
    RunningServer server(folder.path, RunningServer::withChat());
    Network network(server.address());
    Player alice(network, "Alice");
    ASSERT_TRUE(alice.registerUser());
    for (int lives = 0; lives < 3; ++lives) {
        Talker talker(server.chatPort());
        ASSERT_TRUE(talker.login("Alice", alice.ticket));
        ASSERT_TRUE(talker.join("Alice", "code='110'"));
        talker.authenticate("Alice", alice.ticket);  // nobody does that twice
        kill(chatOf(folder), SIGSTOP);               // it is busy
        server.stop(SIGKILL);
        server.start();  // throws where its port is still taken
    }
    server.stop();
    EXPECT_EQ(testing::internal::GetCapturedStderr().find("<auth"), std::string::npos);
}

}  // namespace
}  // namespace qor::tools
