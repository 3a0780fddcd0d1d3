/*
 * Runs chat clients against a real server in a temporary folder and compares what the players see.
 * Each guest is registered over the network, gets a ticket and enters the room with it; afterwards
 * its connection makes progress when the test polls it, which waitFor does until a condition
 * holds. Since everything arrives with a delay, the tests wait for a state before they rely on it.
 * One test needs no server and hands messages straight to the room, and another adds a foreign
 * client as a separate process.
 */
#include "online/chat.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <thread>

#include "online/messages.h"
#include "server/temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

// A player in the lobby's chat.
struct Guest : Listener {
    Guest(const std::string& address, std::string playerName, std::string playerTicket)
        : name(std::move(playerName)), ticket(std::move(playerTicket)), server(address) {
        room._disconnected.add(*this, &Guest::onDisconnected);
    }
    void enter() { room._join(name, ticket); }
    void onDisconnected() { ++disconnections; }

    std::vector<std::string> messages() const {
        std::vector<std::string> lines;
        for (const GroupMessageVO& message : room._messages())
            lines.push_back(message._nickname + ": " + message._message);
        return lines;
    }
    // A status is added to the name, as in "Robert away". The names are sorted because the tests
    // compare whole lists and the order in which players appear shouldn't matter.
    std::vector<std::string> players() const {
        std::vector<std::string> names;
        for (const RoomOccupantVO& player : room._roomOccupants())
            names.push_back(player._displayName + (player._show.empty() ? "" : " " + player._show));
        std::ranges::sort(names);
        return names;
    }

    const std::string name, ticket;
    JabberServerProxy server;
    // The room keeps using server, so it has to be declared after it: it is then created later and
    // destroyed earlier.
    JabberRoomModel room{server};
    int disconnections = 0;
};

// The order of the members matters: network needs the address of the running server, and guests
// comes last so that the clients are destroyed while the server still exists.
struct ChatTest : testing::Test {
    // The player is needed only to register the name and obtain the ticket. The returned reference
    // stays valid when more guests are added, because the vector holds pointers and not the guests
    // themselves.
    Guest& guest(const char* name) {
        tools::Player player(network, name);
        EXPECT_TRUE(player.registerUser());
        return *guests.emplace_back(std::make_unique<Guest>(server.address(), name, player.ticket));
    }
    // Tries up to 1500 times with pauses of 10 ms, so it gives up after 15 seconds or a little
    // more. Only the players in guests are polled; a condition about another one must poll it
    // itself. The condition is evaluated once more at the end, so it should have no effects that
    // mustn't be repeated.
    template <class Condition>
    bool waitFor(Condition condition) {
        for (int left = 1500; !condition() && left > 0; --left) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            for (const auto& each : guests) each->server.poll();
        }
        return condition();
    }

    Messages messages;
    TemporaryFolder folder;
    tools::RunningServer server{folder.path, tools::RunningServer::withChat()};
    Network network{server.address()};
    std::vector<std::unique_ptr<Guest>> guests;
};

using Lines = std::vector<std::string>;

TEST_F(ChatTest, AllPlayersReceiveTheSameMessagesInTheSameOrder) {
    Guest &alice = guest("Alice"), &robert = guest("Robert");
    alice.enter();
    ASSERT_TRUE(waitFor([&] { return alice.room._connected(); }));
    robert.server._setStatus(HOSTING_GAME);  // before Robert enters the room
    robert.enter();
    ASSERT_TRUE(waitFor([&] { return alice.players() == Lines{"Alice", "Robert away"}; }));

    // Markup that must not be decoded twice, quotes, letters written from right to left, combining
    // marks, and a text of 10000 letters, the length to which ChatRoomTest expects longer ones to
    // be cut.
    const Lines texts{"<b>&amp;</b>", "'\"", "\u05E9\u05DC\u05D5\u05DD \u0645\u0631\u062D\u0628\u0627",
                      "Z\u0351\u036B\u0343a\u0350", std::string(10000, 'x')};
    Lines expected;
    for (const std::string& text : texts) {
        EXPECT_TRUE(alice.room._sendMessage(text));
        expected.push_back("Alice: " + text);
    }
    ASSERT_TRUE(waitFor([&] { return robert.messages() == expected; }));
    // Both send without waiting for each other, so their messages may mix in any way, but both
    // must see the same mixture. The 5 texts and 2 * 30 numbers make 65 messages.
    for (int i = 0; i < 30; ++i)
        for (Guest* each : {&alice, &robert}) EXPECT_TRUE(each->room._sendMessage(std::to_string(i)));
    ASSERT_TRUE(waitFor([&] { return alice.messages().size() == texts.size() + 60; }));
    ASSERT_TRUE(waitFor([&] { return robert.messages().size() == texts.size() + 60; }));
    EXPECT_EQ(alice.messages(), robert.messages());

    EXPECT_FALSE(alice.room._sendMessage(" "));
    // The literal is split because b is a hexadecimal digit and would otherwise belong to \x01.
    // The expected "a b" has a space in place of the first character and nothing in place of the
    // last one.
    EXPECT_TRUE(
        alice.room._sendMessage("a\x01"
                                "b\xEF\xBF\xBF"));  // characters that XML doesn't allow
    EXPECT_TRUE(waitFor([&] { return robert.messages().back() == "Alice: a b"; }));

    robert.server._setStatus(IN_BATTLE);
    EXPECT_TRUE(waitFor([&] { return alice.players() == Lines{"Alice", "Robert dnd"}; }));
    robert.room._leave();
    // Leaving empties the player's own list at once, so no waiting is needed here.
    EXPECT_TRUE(robert.messages().empty());
    EXPECT_TRUE(waitFor([&] { return alice.players() == Lines{"Alice"}; }));
}

TEST(ChatRoomTest, ReceivedMessagesAreShortenedToOneLine) {
    JabberServerProxy server("");
    JabberRoomModel room(server);
    server._groupMessageReceived({"Rival", std::string(60000, 'x'), 0});
    EXPECT_EQ(room._messages().back()._message.size(), 10000u);
    // The line feed, U+0085, U+2028 and U+2029 each become one space, while the é after them must
    // stay whole.
    server._groupMessageReceived({"Rival", "a\nb\u0085c\u2028d\u2029e\u00E9", 0});
    EXPECT_EQ(room._messages().back()._message, "a b c d e\u00E9");
}

TEST_F(ChatTest, FailedLoginsAndLostConnectionsAreReported) {
    // The intruder has the right address but a guessed ticket. The other one has Alice's real
    // ticket but an address whose last eight characters are replaced.
    Guest &alice = guest("Alice"), &robert = guest("Robert"), intruder(server.address(), "Alice", "guess"),
          &wrongFingerprint = *guests.emplace_back(std::make_unique<Guest>(
              server.address().substr(0, server.address().size() - 8) + "00000000", "Alice", alice.ticket));
    intruder.enter();
    wrongFingerprint.enter();
    EXPECT_TRUE(waitFor([&] { return wrongFingerprint.disconnections == 1; }));
    // The intruder is a local variable and not in guests, so waitFor doesn't poll it.
    EXPECT_TRUE(waitFor([&] {
        intruder.server.poll();
        return intruder.disconnections == 1;
    }));

    alice.enter();
    robert.enter();
    ASSERT_TRUE(waitFor([&] {
        return alice.players() == Lines{"Alice", "Robert"} && robert.room._connected();
    }));
    alice.room._sendMessage("hello");
    ASSERT_TRUE(waitFor([&] { return !alice.messages().empty(); }));
    server.stop();
    robert.room._leave();  // before the game notices that the server has stopped
    EXPECT_TRUE(waitFor([&] { return alice.disconnections == 1; }));
    // A lost connection empties the list of players but keeps the messages, unlike _leave.
    EXPECT_EQ(alice.players(), Lines());
    EXPECT_EQ(alice.messages(), Lines{"Alice: hello"});
    EXPECT_FALSE(alice.room._sendMessage("anybody there?"));
    // The failed attempt to send is reported as a disconnection again, hence 2.
    EXPECT_EQ(alice.disconnections, 2);
}

// Players may also chat with any other XMPP client.
TEST_F(ChatTest, OtherXmppClientsCanChatWithTheGame) {
    const std::string python = "/usr/bin/python3 ";
    if (std::system((python + "-c 'import slixmpp' 2> /dev/null").c_str()) != 0)
        GTEST_SKIP() << "slixmpp isn't installed";
    Guest &alice = guest("Alice"), &robert = guest("Robert");
    tools::Player carol(network, "Carol");
    ASSERT_TRUE(carol.registerUser());
    const std::string output = folder.path + "/output";
    // With "w" the test writes to the standard input of the client, while the client's output goes
    // to a file that is read at the end.
    std::FILE* const other =
        popen(fmt::format("{} tests/online/other_client.py Carol {} {} {}/certificate.pem > {} 2> /dev/null",
                          python, carol.ticket, server.chatPort(), folder.path, output)
                  .c_str(),
              "w");
    alice.enter();
    robert.enter();
    ASSERT_TRUE(waitFor([&] { return alice.players() == Lines{"Alice", "Carol", "Robert"}; }));

    for (int i = 0; i < 50; ++i) {
        alice.room._sendMessage(std::to_string(i));
        robert.room._sendMessage(std::to_string(i));
        fmt::print(other, "{}\n", i);
    }
    // Without this, Carol's lines could stay in the buffer of this process, and the wait for 3 *
    // 50 messages would fail.
    std::fflush(other);
    EXPECT_TRUE(waitFor([&] { return alice.messages().size() == 150 && robert.messages().size() == 150; }));
    EXPECT_EQ(alice.messages(), robert.messages());
    // The players' messages may be mixed, but those of a single player must keep the order in
    // which they were sent.
    for (const char* name : {"Alice: ", "Robert: ", "Carol: "}) {
        Lines own = alice.messages();
        std::erase_if(own, [&](const std::string& line) { return !line.starts_with(name); });
        ASSERT_EQ(own.size(), 50u);
        for (int i = 0; i < 50; ++i) EXPECT_EQ(own[i], name + std::to_string(i));
    }
    // Closes the client's input and waits until it has ended, so its output file is complete
    // before it is read below.
    pclose(other);
    EXPECT_TRUE(waitFor([&] { return alice.players() == Lines{"Alice", "Robert"}; }));

    std::ifstream file(output);
    Lines lines;
    for (std::string line; std::getline(file, line);) lines.push_back(line);
    EXPECT_EQ(lines, alice.messages());
}

}  // namespace
}  // namespace qor
