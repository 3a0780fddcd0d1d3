/*
 * Lets members of a game's room exchange messages through a real server or directly, and checks
 * that none get lost, mixed up or delivered to the wrong member. Each member turns what its room
 * reports into a string, and the tests compare these lists, often as a whole. Alice and Robert
 * share one network, so waiting for either of them serves both. A test that needs a slow receiver
 * gives it a network of its own.
 */
#include "online/room_proxy.h"

#include <gtest/gtest.h>
#include <signal.h>

#include "online/messages.h"
#include "server/temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

// A member of a game's room, which records all events there.
struct Member : Listener {
    Member(Network& network, const std::string& name) : player(network, name) {
        EXPECT_TRUE(player.registerUser()) << player.fault;
    }
    void enter(const std::string& game) {
        // The room is created once and used again when the member returns, so the others can
        // recognize it. After `room.reset()`, the next call makes a new one, which counts as a
        // different member.
        if (!room) {
            room = make<RoomProxyV4>(player.network);
            room->_connected.add(*this, &Member::connected);
            room->_disconnected.add(*this, &Member::disconnected);
            room->_clientAdded.add(*this, &Member::added);
            room->_clientRemoved.add(*this, &Member::removed);
            for (const char* const method : {"count", "all", "short", "long", "question", "answer", "before",
                                             "while away", "after", "order"})
                room->_messages(method).add(*this, &Member::received);
        }
        room->_connect(game, player.name, player.ticket);
    }
    void connected() { events.push_back("in"); }
    void disconnected() { events.push_back("out"); }
    void added(const std::string& client) { events.push_back("+" + client); }
    void removed(const std::string& client) { events.push_back("-" + client); }
    void received(const std::string& client, const std::string& method, const amf::Bytes& payload) {
        // The size of the payload becomes part of the event, so "Alice count39" is a message of 39
        // bytes. This lets tests number their messages by length.
        events.push_back(client + " " + method + std::to_string(payload.size()));
    }
    bool waitFor(const std::string& event) {
        return player.waitFor([&] { return std::ranges::count(events, event) > 0; });
    }

    tools::Player player;
    Own<RoomProxyV4> room;
    std::vector<std::string> events;
};
using Events = std::vector<std::string>;

struct RoomProxyTest : testing::Test {
    // Gets rid of the rooms while the network that they use still exists.
    ~RoomProxyTest() override {
        alice.room.reset();
        robert.room.reset();
        deleteReleased();
    }
    void meet() {
        game = alice.player.createGame();
        alice.enter(game);
        ASSERT_TRUE(alice.waitFor("in"));
        robert.enter(game);
        ASSERT_TRUE(alice.waitFor("+Robert") && robert.waitFor("+Alice"));
        // Drops the events of the meeting, so the tests can count from index 0.
        alice.events.clear();
        robert.events.clear();
    }

    Messages messages;
    TemporaryFolder folder;
    tools::RunningServer server{folder.path};
    Network network{server.address()};
    Member alice{network, "Alice"}, robert{network, "Robert"};
    std::string game;
};

TEST_F(RoomProxyTest, MembersExchangeMessagesInOrder) {
    meet();
    for (size_t i = 0; i < 40; ++i) alice.room->_send("Robert", "count", amf::Bytes(i));
    robert.room->_broadcast("all", {});
    ASSERT_TRUE(robert.waitFor("Alice count39") && alice.waitFor("Robert all0"));
    // Exactly the 40 numbered messages, without a duplicate or anything else.
    ASSERT_EQ(robert.events.size(), 40u);
    for (size_t i = 0; i < 40; ++i) EXPECT_EQ(robert.events[i], "Alice count" + std::to_string(i));

    EXPECT_THROW(alice.room->_send("Nobody", "count", {}), ArgumentError);
    robert.room->_disconnect();
    // _disconnect reports its events before it returns: first "out" at index 40, after the 40
    // messages, then the removal of each remaining member.
    EXPECT_EQ(robert.events.back(), "-Alice");
    EXPECT_EQ(robert.events[40], "out");
    ASSERT_TRUE(alice.waitFor("-Robert"));
    EXPECT_THROW(alice.room->_send("Robert", "count", {}), ArgumentError);
}

// Messages arrive in order although one is too long for a datagram, and even while the server is stopped.
TEST_F(RoomProxyTest, DirectlyConnectedMembersDontNeedTheServer) {
    meet();
    // Both sides have to ask for the direct connection, and it is used once both report it.
    alice.room->_speakDirectly("Robert");
    robert.room->_speakDirectly("Alice");
    ASSERT_TRUE(alice.player.waitFor(
        [&] { return alice.room->isDirect("Robert") && robert.room->isDirect("Alice"); }));
    alice.room->_send("Robert", "short", {});
    alice.room->_send("Robert", "long", amf::Bytes(60000));
    // Sent after the long message and much shorter, so it would arrive first if the two ways
    // weren't kept in order.
    alice.room->_send("Robert", "short", amf::Bytes(1));
    ASSERT_TRUE(robert.waitFor("Alice short1"));
    EXPECT_EQ(robert.events, (Events{"Alice short0", "Alice long60000", "Alice short1"}));

    // The stopped process can't pass anything on, so what arrives now has come directly. It must
    // continue at the end, so that the fixture can work with it again.
    kill(server.process(), SIGSTOP);
    alice.room->_send("Robert", "question", {});
    EXPECT_TRUE(robert.waitFor("Alice question0"));
    robert.room->_send("Alice", "answer", {});
    EXPECT_TRUE(alice.waitFor("Robert answer0"));
    kill(server.process(), SIGCONT);
}

// The winner of a battle may leave at once, and the loser's game needs the winner's last orders to see the
// defeat. Here the receiver reads no datagrams for a while, so that some get lost.
TEST_F(RoomProxyTest, AllMessagesArriveEvenIfTheSenderLeavesAtOnce) {
    // A separate network, so that the receiver can be left without a poll while Alice sends.
    Network slow(server.address());
    Member late(slow, "Latecomer");
    const auto until = [&](const std::function<bool()>& isDone) {
        return alice.player.waitFor([&] { return slow.poll(), isDone(); });
    };
    meet();
    late.enter(game);
    ASSERT_TRUE(until([&] {
        return std::ranges::count(late.events, "+Alice") && std::ranges::count(alice.events, "+Latecomer");
    }));
    alice.room->_speakDirectly("Latecomer");
    late.room->_speakDirectly("Alice");
    ASSERT_TRUE(until([&] { return alice.room->isDirect("Latecomer") && late.room->isDirect("Alice"); }));
    // At least 90000 bytes without a single poll of `slow`, which is more than its socket is
    // expected to hold.
    for (int i = 0; i < 900; ++i) alice.room->_send("Latecomer", "order", amf::Bytes(100));
    // The last message serves as a marker: messages arrive in order, so the orders before it must
    // have arrived or been sent again.
    alice.room->_send("Latecomer", "after", {});
    alice.room->_disconnect();
    EXPECT_TRUE(until([&] { return std::ranges::count(late.events, "Alice after0") > 0; }));
    // Deletes the room before `slow`, with which it was made, goes out of scope.
    late.room.reset();
    deleteReleased();
}

// Broadcast messages confirm orders. Without one of them, the players' simulations would differ.
TEST_F(RoomProxyTest, AReturningMemberGetsTheMessagesThatItHasMissed) {
    meet();
    alice.room->_broadcast("before", {});
    // Nothing is polled between the broadcast and this line, so the message is still on its way
    // when Robert leaves.
    robert.room->_disconnect();  // before the message arrives
    ASSERT_TRUE(alice.waitFor("-Robert"));
    alice.room->_broadcast("while away", {});
    robert.events.clear();
    robert.enter(game);
    ASSERT_TRUE(alice.waitFor("+Robert"));
    alice.room->_broadcast("after", {});
    ASSERT_TRUE(robert.waitFor("Alice after0"));
    // The missed messages come after the members are announced and before newer ones, in the order
    // in which they were sent.
    EXPECT_EQ(robert.events, (Events{"in", "+Alice", "Alice before0", "Alice while away0", "Alice after0"}));
}

TEST_F(RoomProxyTest, TooManyMissedMessagesAreDiscarded) {
    meet();
    robert.room->_disconnect();
    ASSERT_TRUE(alice.waitFor("-Robert"));
    // More than is kept for an absent member. The list is then dropped as a whole, since a part of
    // the orders would be of no use to a simulation.
    for (int i = 0; i < 1500; ++i) alice.room->_broadcast("order", {});
    robert.events.clear();
    robert.enter(game);
    ASSERT_TRUE(alice.waitFor("+Robert") && robert.waitFor("+Alice"));
    // Gives messages that were kept by mistake some time to arrive.
    alice.player.waitFor([] { return false; }, 100);
    EXPECT_EQ(robert.events, (Events{"in", "+Alice"}));
}

TEST_F(RoomProxyTest, ANewMemberDoesntGetTheMessagesOfAnEarlierOneWithTheSameName) {
    meet();
    alice.room->_broadcast("before", {});
    // Destroys the room instead of just disconnecting it, so Robert returns under his old name as
    // a new member, and gets neither "before" nor "while away".
    robert.room.reset();
    ASSERT_TRUE(alice.waitFor("-Robert"));
    alice.room->_broadcast("while away", {});
    robert.events.clear();
    alice.events.clear();
    robert.enter(game);
    ASSERT_TRUE(alice.waitFor("+Robert"));
    alice.room->_broadcast("after", {});
    ASSERT_TRUE(robert.waitFor("Alice after0"));
    EXPECT_EQ(robert.events, (Events{"in", "+Alice", "Alice after0"}));
}

}  // namespace
}  // namespace qor
