/*
 * Runs a real server and lets players connect to it, to test how rooms admit players, pass on
 * messages and drop connections. The fixture starts the server on a temporary folder, registers
 * Alice and Robert and lets Alice create a game. A Player acts for a user by name and ticket, so
 * several objects can stand for the same user. Messages move only while a wait or a poll serves
 * the player's Network; a player with a separate Network can therefore imitate a slow or dead
 * connection.
 */
#include <fmt/format.h>

#include <thread>

#include "online/messages.h"
#include "temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor::tools {
namespace {

// Records the messages that a player receives in a game's room.
struct Log : Listener {
    explicit Log(Player& member) : player(member) { member.room->_receivedCall.add(*this, &Log::note); }
    // Makes one line of a message: byte arrays appear as characters, numbers as integers, the rest
    // as text. The fields "Robert", 1, "chat" and the bytes 'h', 'i' become " Robert 1 chat hi"
    // after the method's name.
    void note(const std::string& method, const std::vector<amf::Value>& fields) {
        std::string line = method;
        for (const amf::Value& field : fields)
            if (const auto bytes = field.object<amf::ByteArray>())
                line += " " + std::string(bytes->bytes.begin(), bytes->bytes.end());
            else
                line += field.isNumber() ? " " + std::to_string(field.toInt()) : " " + field.toText();
        lines.push_back(line);
    }
    bool wait(size_t count) {
        return player.waitFor([&] { return lines.size() >= count; });
    }
    Player& player;
    std::vector<std::string> lines;
};

struct RoomsTest : testing::Test {
    RoomsTest() {
        // GoogleTest's ASSERT macros can't be used in a constructor, so a failed registration is
        // recorded here but the test still runs.
        EXPECT_TRUE(alice.registerUser() && robert.registerUser());
        game = alice.createGame();
    }

    // Members are built from top to bottom and destroyed in reverse: the players go before their
    // network, and the server before its folder is deleted.
    Messages messages;
    TemporaryFolder folder;
    RunningServer server{folder.path};
    Network network{server.address()};
    Player alice{network, "Alice"}, robert{network, "Robert"};
    std::string game;
};

TEST_F(RoomsTest, MembersSeeEachOtherAndExchangeMessages) {
    ASSERT_TRUE(alice.enter(game));
    Log heard(alice);
    ASSERT_TRUE(robert.enter(game));

    std::vector<bool> results;
    const auto result = [&](const amf::Value& value) { results.push_back(value.toBool()); };
    const auto payload = std::make_shared<amf::ByteArray>(amf::Bytes{'h', 'i'});
    // Robert names Alice as the sender, but she must hear "Robert": the server puts in the name of
    // the connected player. The receiver is found although "alice" is in lower case, and that
    // field isn't passed on.
    robert.room->_send("REQUEST_RELAY_CALLBACK", {"Alice", "alice", 1, "chat", payload}, result);
    robert.room->_send("REQUEST_ACK_CALLBACK", {"Robert", "Alice", 7}, result);
    robert.room->_send("REQUEST_ACK_CALLBACK", {"Robert", "nobody", 7}, result);
    std::vector<amf::Value> members;
    robert.room->_send("REQUEST_USERLIST_CALLBACK", {},
                       [&](const amf::Value& list) { members = amf::toList(list); });
    // The list is requested last, and results is compared without a wait of its own, so the
    // replies must come in the order of the requests.
    ASSERT_TRUE(robert.waitFor([&] { return !members.empty(); }));
    EXPECT_EQ(members, (std::vector<amf::Value>{"Alice", "Robert"}));
    EXPECT_EQ(results, (std::vector<bool>{true, true, false}));

    robert.room->_close();
    // A condition that is never true keeps the connection served for the whole time, so that the
    // closing reaches the server.
    robert.waitFor([] { return false; }, 50);
    ASSERT_TRUE(heard.wait(4));
    EXPECT_EQ(heard.lines, (std::vector<std::string>{
                               "CLIENT_ADDED_CALLBACK Robert", "REQUEST_RELAY_CALLBACK Robert 1 chat hi",
                               "REQUEST_ACK_CALLBACK Robert 7", "CLIENT_REMOVED_CALLBACK Robert"}));
}

// A message with many repetitions of a text is small on its way to the server, but large when relayed.
TEST_F(RoomsTest, RelayedMessagesCantGrowBeyondTheLimit) {
    ASSERT_TRUE(alice.enter(game));
    // The first case is one message with 48 * 30000 = 1,440,000 relayed characters. In the second,
    // each message has only 98 * 600 = 58,800, but 15 of them add up to 882,000.
    for (const auto& [length, times, calls] : {std::array{30000, 50, 1}, std::array{600, 100, 15}}) {
        Log heard(alice);
        ASSERT_TRUE(robert.enter(game));
        std::vector<amf::Value> fields{"Robert", "Alice"};
        fields.resize(static_cast<size_t>(times), std::string(static_cast<size_t>(length), 'x'));
        for (int i = 0; i < calls; ++i) robert.room->_send("REQUEST_RELAY_CALLBACK", fields);
        EXPECT_TRUE(alice.waitFor(
            [&] { return !heard.lines.empty() && heard.lines.back().starts_with("CLIENT_REMOVED"); }, 5000));
        // Robert's arrival and removal take two lines, so at most three relayed messages may get
        // through.
        EXPECT_LT(heard.lines.size(), 6);
    }
}

TEST_F(RoomsTest, EnteringNeedsAnExistingGameAndTheTicketOfThatPlayer) {
    ASSERT_TRUE(alice.enter(game));
    EXPECT_FALSE(robert.enter("00000000000000000000000000000000"));
    EXPECT_FALSE(robert.enter("../" + game));

    Player thief(network, "alice");
    thief.ticket = robert.ticket;
    EXPECT_FALSE(thief.enter(game));
    thief.ticket = "";
    EXPECT_FALSE(thief.enter(game));
}

// The server's database stores who has entered which room.
TEST_F(RoomsTest, EnteringManyRoomsIsDelayed) {
    if (std::getenv("QOR_SERVER")) GTEST_SKIP() << "each server counts for itself";
    Network home(server.address(), "127.0.0.2");
    Player hurried(home, "Alice");
    hurried.ticket = alice.ticket;
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 50; ++i) EXPECT_TRUE(hurried.enter(hurried.createGame()));
    // 50 entries in more than 1500 ms are more than 30 ms each on average. They are slowed down,
    // yet each must succeed.
    EXPECT_GT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(1500));
}

// Otherwise one player could take the free place in every game.
TEST_F(RoomsTest, EnteringARoomLeavesThePreviousOne) {
    ASSERT_TRUE(robert.enter(robert.createGame()));
    Player again(network, "Robert");
    again.ticket = robert.ticket;
    ASSERT_TRUE(again.enter(game));
    EXPECT_TRUE(robert.waitFor([&] { return !robert.room->_isConnected(); }));
    EXPECT_TRUE(again.room->_isConnected());
}

TEST_F(RoomsTest, PlayerCanReconnectOnceTheOldConnectionIsDead) {
    ASSERT_TRUE(alice.enter(game));
    Player second(network, "Alice");
    second.ticket = alice.ticket;
    // This is the same game, so unlike in the test above, the new connection doesn't replace one
    // that is alive.
    EXPECT_FALSE(second.enter(game));  // Alice's first connection still answers pings

    Network other(server.address());  // from now on, Alice's first connection answers no pings
    Player third(other, "Alice");
    third.ticket = alice.ticket;
    EXPECT_TRUE(third.enter(game));
}

// On a slow connection, the server learns late that the player has left.
TEST_F(RoomsTest, PlayerCanEnterAgainRightAfterLeaving) {
    auto slow = std::make_unique<Network>(server.address());
    Player before(*slow, "Robert");
    before.ticket = robert.ticket;
    ASSERT_TRUE(before.enter(game));
    before.room->_send("REQUEST_USERLIST_CALLBACK", {});  // the connection is closed after this message
    before.room.reset();
    std::thread line([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        slow->poll();
        std::this_thread::sleep_for(std::chrono::milliseconds(150));
        slow.reset();
    });
    // Not an ASSERT, which would return before join(): destroying a thread that is still joinable
    // ends the program.
    EXPECT_TRUE(robert.enter(game));
    line.join();
}

TEST_F(RoomsTest, OnlookersAreDisconnectedWhenTheBattleBegins) {
    Player mallory(network, "Mallory");
    ASSERT_TRUE(mallory.registerUser());
    ASSERT_TRUE(alice.enter(game) && robert.enter(game) && mallory.enter(game));
    // A battle begins only when both players of a pair have reported that pair. Alice never
    // confirms Mallory's report, and Robert's takes effect once Alice sends hers.
    EXPECT_TRUE(mallory.reportStart(game, "Alice", "Mallory"));
    EXPECT_TRUE(robert.reportStart(game, "Alice", "Robert"));
    EXPECT_TRUE(mallory.room->_isConnected());
    EXPECT_TRUE(alice.reportStart(game, "Alice", "Robert"));
    EXPECT_TRUE(mallory.waitFor([&] { return !mallory.room->_isConnected(); }));
    EXPECT_FALSE(mallory.enter(game));
    for (Player* player : {&alice, &robert}) {
        EXPECT_TRUE(player->room->_isConnected());
        player->room.reset();
        EXPECT_TRUE(player->enter(game));
    }
}

TEST_F(RoomsTest, FastSenderDoesntDisconnectASlowReceiver) {
    Network slow(server.address());
    Player listener(slow, "Alice");
    listener.ticket = alice.ticket;
    ASSERT_TRUE(listener.enter(game) && robert.enter(game));
    const auto say = [&](size_t size) {
        robert.room->_send("REQUEST_RELAY_CALLBACK", {"Robert", "Alice", 1, "chat",
                                                      std::make_shared<amf::ByteArray>(amf::Bytes(size))});
    };
    // Robert sends 200 messages while Alice reads nothing.
    for (int i = 0; i < 100; ++i) {
        for (int k = 0; k < 2; ++k) say(60000);
        robert.waitFor([] { return false; }, 30);
    }
    size_t heard = 0;
    struct Ear : Listener {
        explicit Ear(size_t& bytes) : count(bytes) {}
        void hear(const std::string&, const std::vector<amf::Value>&) { ++count; }
        size_t& count;
    } ear(heard);
    listener.room->_receivedCall.add(ear, &Ear::hear);
    EXPECT_TRUE(listener.waitFor([&] { return heard > 3; }));
    EXPECT_TRUE(listener.room->_isConnected());

    Player again(network, "Alice");
    again.ticket = alice.ticket;
    ASSERT_TRUE(again.enter(again.createGame()));
    // One field of 70,000 characters must be too much for the server, while the relayed 60,000
    // bytes above are accepted.
    again.room->_send("REQUEST_USERLIST_CALLBACK", {std::string(70000, 'x')});
    EXPECT_TRUE(again.waitFor([&] { return !again.room->_isConnected(); }));
}

// The server delays the sender by 16 seconds. The sender's program gives up after 14 seconds of silence.
TEST_F(RoomsTest, DelayedSenderStaysConnected) {
    ASSERT_TRUE(robert.enter(game));
    const auto noise = std::make_shared<amf::ByteArray>(amf::Bytes(60000));
    for (int i = 0; i < 20; ++i) robert.room->_send("REQUEST_RELAY_CALLBACK", {"Robert", "nobody", noise});
    bool isHeard = false;
    robert.room->_send("REQUEST_USERLIST_CALLBACK", {}, [&](const amf::Value&) { isHeard = true; });
    EXPECT_TRUE(robert.waitFor([&] { return isHeard || !robert.room->_isConnected(); }));
    EXPECT_TRUE(robert.room->_isConnected());
}

// Messages from others fill the connection, then the player leaves.
TEST_F(RoomsTest, PlayerWithAFullQueueCanLeaveAndEnterAgain) {
    std::vector<std::unique_ptr<Player>> crowd;
    for (int i = 0; i < 50; ++i) {
        crowd.push_back(std::make_unique<Player>(network, fmt::format("crowd{}", i)));
        ASSERT_TRUE(crowd.back()->registerUser());
    }
    Network slow(server.address());
    auto deaf = std::make_unique<Player>(slow, "Alice");
    deaf->ticket = alice.ticket;
    ASSERT_TRUE(deaf->enter(game));
    const auto noise = std::make_shared<amf::ByteArray>(amf::Bytes(60000));
    // Each of the 50 senders adds 2 * 60,000 bytes, 6 MB in all for Alice. A single sender of so
    // much would be delayed, as in the test above.
    for (const auto& one : crowd) {
        ASSERT_TRUE(one->enter(game));
        for (int k = 0; k < 2; ++k) one->room->_send("REQUEST_RELAY_CALLBACK", {one->name, "Alice", noise});
    }
    deaf->room->_send("REQUEST_USERLIST_CALLBACK", {});
    // The crowd shares this network with Robert, so his wait sends their messages on, while slow
    // isn't served.
    robert.waitFor([] { return false; }, 300);
    deaf.reset();
    EXPECT_TRUE(alice.enter(game));
}

// A record that games know and the server doesn't.
struct Volume : amf::NamedRecord {
    void members(amf::Members& members) override { members("value", value); }
    int value = 0;
};

// A player who is disconnected loses the battle.
TEST_F(RoomsTest, UnreadableMessagesDisconnectOnlyTheirSender) {
    amf::aliases().add<Volume>("Volume", "Volume");
    // Looks like a Volume, but has text where Volume has an int. The players' program knows this
    // alias, so reading the message would fail at Alice's end if the server relayed it.
    const auto unreadable = std::make_shared<amf::GenericObject>();
    unreadable->alias = "Volume";
    unreadable->members = {{"value", "loud"}};
    const amf::Value noise = std::make_shared<amf::ByteArray>(amf::Bytes(30000));

    ASSERT_TRUE(alice.enter(game));
    // The second case repeats one array 400 times, which would be 12 MB if each copy was written
    // out.
    for (const std::vector<amf::Value>& said :
         {std::vector<amf::Value>{unreadable}, std::vector<amf::Value>(400, noise)}) {
        ASSERT_TRUE(robert.enter(game));
        std::vector<amf::Value> fields{"Robert", "Alice"};
        fields.insert(fields.end(), said.begin(), said.end());
        robert.room->_send("REQUEST_RELAY_CALLBACK", fields);
        // Expected to run out: it leaves time for a wrong disconnection of Alice and also brings
        // Robert's, as both share one network.
        alice.waitFor([&] { return !alice.room->_isConnected(); }, 1000);
        EXPECT_TRUE(alice.room->_isConnected()) << said.size();
        EXPECT_FALSE(robert.room->_isConnected()) << said.size();
    }
}

}  // namespace
}  // namespace qor::tools
