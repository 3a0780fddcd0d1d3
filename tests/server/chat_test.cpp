/*
 * Starts a game server together with its Prosody chat and talks to both, as a game would. Players
 * register with the game server and receive a ticket, which then serves as their password in the
 * chat. Most checks search the raw XML that a client has received, so the order of requests
 * decides what a missing text proves. The later tests kill, freeze or restart the processes, or
 * replace the certificate, and then expect a new login to work.
 */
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
#include "tools/server_load/xmpp_client.h"

namespace qor::tools {
namespace {

// Returns false if the port refuses IPv6 connections. Some clients try only the IPv6 address of "localhost".
bool acceptsIpv6(unsigned short port) {
    sockaddr_in6 place{};
    place.sin6_family = AF_INET6;
    place.sin6_port = htons(port);
    place.sin6_addr = in6addr_loopback;
    const int line = socket(AF_INET6, SOCK_STREAM, 0);
    const bool isAccepted = connect(line, reinterpret_cast<sockaddr*>(&place), sizeof place) == 0;
    // Only a refused connection shows that the machine has the IPv6 address but nobody listens
    // there. Other errors, such as a socket that couldn't be created, mean that the machine lacks
    // IPv6, and the check passes. The error is read before close, which could overwrite it.
    const bool hasAddress = isAccepted || errno == ECONNREFUSED;
    close(line);
    return isAccepted || !hasAddress;
}

// Returns the process id of Prosody, which accepts connections before it writes the id to its file.
int prosodyProcess(const TemporaryFolder& folder) {
    // Waits up to 500 times 10 ms, about five seconds. A missing or empty file leaves the id at 0,
    // so the loop tries again.
    for (int tries = 0; tries < 500; ++tries) {
        int process = 0;
        std::ifstream(folder.path + "/chat/prosody.pid") >> process;
        if (process > 0) return process;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    throw Error("there is no chat");
}

struct ChatClientsTest : testing::Test {
    ChatClientsTest() {
        signal(SIGPIPE, SIG_IGN);  // the chat server closes some connections
        EXPECT_TRUE(alice.registerUser());
    }

    Messages messages;
    TemporaryFolder folder;
    RunningServer server{folder.path, RunningServer::withChat()};
    const unsigned short port = server.chatPort();
    Network network{server.address()};
    Player alice{network, "Alice"};
};

TEST_F(ChatClientsTest, SpeakOnlyInTheRoomAndUnderTheirOwnNames) {
    Player robert(network, "Robert");
    ASSERT_TRUE(robert.registerUser());

    XmppClient first(port), second(port), thief(port);
    // A valid ticket opens only the account it was issued for.
    EXPECT_FALSE(thief.login("Alice", robert.ticket));
    EXPECT_TRUE(acceptsIpv6(port));
    ASSERT_TRUE(first.login("Alice", alice.ticket));
    ASSERT_TRUE(second.login("Robert", robert.ticket));

    // Status 110 confirms that the player has joined the chat room. No player becomes the room's owner.
    EXPECT_TRUE(first.join("Alice", "code='110'"));
    EXPECT_FALSE(first.hasReceived("affiliation='owner'"));
    EXPECT_TRUE(second.join("Robert", "code='110'"));

    // Players can't send each other messages outside the chat room, and can't invent timestamps.
    for (const char* attack : {
             "<presence to='lobby-room@conference.localhost/Alice'/>",
             "<presence to='lobby-room@conference.localhost/ROBERT'/>",
             "<presence to='lobby-room@conference.localhost/Robert' type='probe'/>",
             "<presence to='invented@localhost' type='subscribe'/>",
             "<iq to='lobby-room@conference.localhost/Alice' type='get' id='1'><q xmlns='attack'/></iq>",
             "<message to='lobby-room@conference.localhost/Alice'><body>attack</body></message>",
             "<message to='alice@localhost'><body>attack</body></message>",
         })
        EXPECT_TRUE(second.request(attack, "not-allowed")) << attack;
    // The nested elements and the invented delay must be gone when the message comes back, leaving
    // just the plain text in its body.
    EXPECT_TRUE(second.request(
        "<message to='lobby-room@conference.localhost' type='groupchat'><body>hello<a><a/></a></body>"
        "<delay xmlns='urn:xmpp:delay' stamp='2020-01-01T00:00:00Z'/></message>",
        "<body>hello</body>"));
    EXPECT_TRUE(first.waitFor("<body>hello</body>"));
    // The greeting was sent after the forbidden requests on the same connection. As it has
    // arrived, anything let through earlier should be here too.
    EXPECT_FALSE(first.hasReceived("attack") || first.hasReceived("2020-01-01"));

    // The rate limit for chat messages still applies after the player has connected again.
    std::string flood;
    // The ping comes last in the same burst, so its answer shows that the server has dealt with
    // the 60 messages before it. Message 9 must have passed and message 60 must not.
    for (int i = 1; i <= 60; ++i)
        flood += fmt::format(
            "<message to='lobby-room@conference.localhost' type='groupchat'><body>{}</body></message>", i);
    flood += "<iq type='get' id='last' to='localhost'><ping xmlns='urn:xmpp:ping'/></iq>";
    EXPECT_TRUE(second.request(flood, "id='last'"));
    EXPECT_TRUE(second.hasReceived("<body>9</body>"));
    EXPECT_FALSE(second.hasReceived("<body>60</body>"));
    // Sends the same burst over a new connection, which would succeed if the count of messages
    // began again with each login.
    XmppClient again(port);
    ASSERT_TRUE(again.login("Robert", robert.ticket));
    EXPECT_TRUE(again.request(flood, "id='last'") && again.hasReceived("policy-violation"));
}

// Failed logins cause requests to the game's server, just like successful ones.
TEST_F(ChatClientsTest, LogInDuringAFloodOfFailedLogins) {
    ASSERT_TRUE(XmppClient(port).login("Alice", alice.ticket));

    // The opening of the stream and 60 login attempts are sent as one block, without waiting for
    // answers. With 150 connections, that makes 9000 attempts.
    std::string tries =
        "<stream:stream to='localhost' version='1.0' xmlns='jabber:client' "
        "xmlns:stream='http://etherx.jabber.org/streams'>";
    for (int i = 0; i < 60; ++i)
        tries += "<auth xmlns='urn:ietf:params:xml:ns:xmpp-sasl' mechanism='PLAIN'>AEFsaWNlAGd1ZXNz</auth>";
    // The connections stay open in this container while Alice logs in, so her five logins compete
    // with the attempts still waiting. They come from another address than hers.
    std::deque<Connection> strangers;
    for (int i = 0; i < 150; ++i) strangers.emplace_back(port, "127.0.0.9").send(tries);
    for (int i = 0; i < 5; ++i) EXPECT_TRUE(XmppClient(port).login("Alice", alice.ticket)) << i;
}

// Each open connection costs memory.
TEST_F(ChatClientsTest, HaveALimitedNumberOfConnections) {
    // A deque doesn't move its elements when it grows, so the connections stay where they are and
    // remain open until the test has counted them.
    std::deque<XmppClient> silent;
    std::deque<Connection> strange;
    // These 20 connections have logged in to one account, of which at most 5 may survive. The 500
    // below never log in and come from one address, of which at most 250 may survive.
    for (int i = 0; i < 20; ++i) {
        XmppClient& one = silent.emplace_back(port);
        ASSERT_TRUE(one.open() && one.authenticate("Alice", alice.ticket));
    }
    for (int i = 0; i < 500; ++i) strange.emplace_back(port, "127.0.0.9");
    ASSERT_TRUE(XmppClient(port).login("Alice", alice.ticket));
    EXPECT_LE(std::ranges::count_if(silent, [](const XmppClient& one) { return !one.isClosedByPeer(); }), 5);
    EXPECT_LE(std::ranges::count_if(strange, [](const Connection& one) { return !one.isClosedByPeer(); }),
              250);
}

TEST(ChatTest, PublicServerRequiresTlsAndRestartsTheChatAfterACrash) {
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

    // The password is right, so it is the missing encryption that makes this login fail.
    EXPECT_FALSE(XmppClient(port, host).login("Alice", alice.ticket));
    // The first round uses the chat that came with the server, the second the one started after
    // the kill. The signal is repeated until the process id no longer exists, which also means
    // that the server has collected the dead process.
    for (int lives = 0; lives < 2; ++lives) {
        XmppClient client(port, host);
        EXPECT_TRUE(client.encrypt());
        EXPECT_TRUE(client.login("Alice", alice.ticket));
        const int chat = prosodyProcess(folder);
        while (kill(chat, SIGKILL) == 0) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
}

TEST(ChatTest, RenewedCertificateIsUsedAtOnce) {
    if (std::getenv("QOR_SERVER")) GTEST_SKIP() << "each server has its own";
    const Messages messages;
    signal(SIGPIPE, SIG_IGN);
    TemporaryFolder folder;
    RunningServer server(folder.path, RunningServer::withChat());
    // The id is read before the certificate changes. Read later, it could belong to the new chat,
    // and the wait for the old process to end would never finish.
    const int chat = prosodyProcess(folder);
    std::filesystem::remove(folder.path + "/certificate.pem");
    // With the file gone, this call creates a new certificate in the folder of the running server.
    const std::string mark = fingerprint(server::ownCertificate(folder.path));

    // Keeps the address up to and including the '#' and replaces the fingerprint behind it,
    // because the network would otherwise expect the old certificate.
    Network network(server.address().substr(0, server.address().find('#') + 1) + mark);
    Player alice(network, "Alice");
    ASSERT_TRUE(alice.registerUser());
    while (kill(chat, 0) == 0) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_TRUE(XmppClient(server.chatPort()).login("Alice", alice.ticket));
}

TEST(ChatTest, ServerRestartsAtOnceAfterACrashAndLogsNoTickets) {
    const Messages messages;
    signal(SIGPIPE, SIG_IGN);
    TemporaryFolder folder;
    // The capture begins before the server starts, so that the server and its chat inherit the
    // redirected error output.
    testing::internal::CaptureStderr();
    RunningServer server(folder.path, RunningServer::withChat());
    Network network(server.address());
    Player alice(network, "Alice");
    ASSERT_TRUE(alice.registerUser());
    for (int lives = 0; lives < 3; ++lives) {
        XmppClient client(server.chatPort());
        ASSERT_TRUE(client.login("Alice", alice.ticket));
        ASSERT_TRUE(client.join("Alice", "code='110'"));
        client.authenticate("Alice", alice.ticket);  // a second login is an error, which Prosody logs
        kill(prosodyProcess(folder), SIGSTOP);       // a stopped process ignores SIGTERM
        // SIGKILL gives the server no chance to end its chat, so the frozen Prosody is left behind
        // and the next start has to cope with it.
        server.stop(SIGKILL);
        server.start();  // throws if its port is still in use
    }
    // The output is read after the server has stopped, so that its last lines are included. The
    // searched element is the one that carries a ticket.
    server.stop();
    EXPECT_EQ(testing::internal::GetCapturedStderr().find("<auth"), std::string::npos);
}

}  // namespace
}  // namespace qor::tools
