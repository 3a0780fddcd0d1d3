/*
 * Tests the direct connection between two players at two levels: the cipher that protects its
 * datagrams, and the connector that spreads messages over the direct link and the server. No
 * network is involved: each Member collects what its connector sends in two queues, and the test
 * decides when the other one gets it. Most connector tests first relay the connection messages by
 * hand, since a Member has no link before its connector opens one. The random test draws from
 * seeded generators, so a failing seed can be repeated.
 */
#include "online/direct_link.h"

#include <gtest/gtest.h>

#include <numeric>
#include <thread>

#include "base/amf/output.h"
#include "base/maths.h"
#include "online/client_connector.h"
#include "online/direct_cipher.h"

namespace qor {
namespace {

TEST(DirectCipherTest, DecryptsOnlyNewAndUnchangedDatagramsOfThePeer) {
    DirectCipher alice, robert, stranger;
    // Nothing can be read before the peer's key is set.
    EXPECT_FALSE(robert.decrypt(alice.encrypt({})));
    for (const std::string& key : {alice.publicKey(), std::string(64, '0'), std::string("abc")})
        EXPECT_THROW(alice.setPeerKey(key), DataError) << key;
    alice.setPeerKey(robert.publicKey());
    robert.setPeerKey(alice.publicKey());
    stranger.setPeerKey(robert.publicKey());

    const amf::Bytes text{1, 2, 3};
    // The same text is encrypted three times, yet only the first and third datagrams are accepted.
    // The second was never read, but a newer one was, so whoever uses the cipher must cope with
    // overtaken datagrams being lost.
    const amf::Bytes first = alice.encrypt(text), second = alice.encrypt(text), third = alice.encrypt(text);
    EXPECT_EQ(robert.decrypt(first), text);
    EXPECT_FALSE(robert.decrypt(first)) << "replayed";
    EXPECT_EQ(robert.decrypt(third), text);
    EXPECT_FALSE(robert.decrypt(second)) << "older than the last one";
    EXPECT_FALSE(alice.decrypt(alice.encrypt(text))) << "sent back to its sender";
    EXPECT_FALSE(robert.decrypt(stranger.encrypt(text)));
    const amf::Bytes fourth = alice.encrypt(text);
    // Changes each byte once and tries each shorter beginning, including the empty one. An
    // increment of 255 gives 0, so the byte differs in any case.
    for (size_t i = 0; i < fourth.size(); ++i) {
        amf::Bytes changed = fourth;
        ++changed[i];
        EXPECT_FALSE(robert.decrypt(changed)) << i;
        EXPECT_FALSE(robert.decrypt(std::span(fourth).first(i)));
    }
    EXPECT_EQ(robert.decrypt(fourth), text) << "invalid datagrams must not change the state";
}

// A member of the room. A third of its datagrams get lost, and tests can break its direct link.
struct Member : ClientConnector::IRoom {
    struct Link : IDirectLink {
        Link(Member& owner, ICallbacks& linkCallbacks) : member(owner), callbacks(linkCallbacks) {}
        void acceptInvitation(const std::string&) override {}
        bool isUp() const override { return member.isUp; }
        // Draws 1, 2 or 3. With 1, writePacket isn't even called, so the connector doesn't write
        // anything for that datagram.
        void sendNow() override {
            if (member.random.between(1, 3) > 1) member.packets.push_back(callbacks.writePacket());
        }
        Member& member;
        ICallbacks& callbacks;
    };

    explicit Member(uint64_t seed) : random(seed), connector(*this, "other", std::to_string(seed)) {}

    void relay(const std::string&, const char* method, std::vector<amf::Value> fields) override {
        relayed.emplace_back(method, std::move(fields));
    }
    std::unique_ptr<IDirectLink> openDirectLink(IDirectLink::ICallbacks& callbacks) override {
        auto made = std::make_unique<Link>(*this, callbacks);
        // The connector gets the ownership; this pointer only lets the test reach the callbacks.
        link = made.get();
        return made;
    }
    void connected(const std::string&) override { connector.connectDirectly(); }
    // The tests use the number of a message as its method name, so a name that isn't a number
    // would make stoi throw.
    void received(const std::string&, const std::string& method, const amf::Bytes&) override {
        receivedNumbers.push_back(std::stoi(method));
    }

    // Reports a loss only when the link was up before, so taking it down twice calls linkLost
    // once.
    void setUp(bool up) {
        if (std::exchange(isUp, up) && !up) link->callbacks.linkLost();
    }
    void deliverRelayed(Member& other) {
        if (relayed.empty()) return;
        const auto [method, fields] = relayed.front();
        relayed.pop_front();
        other.connector.receive(method, fields);
    }
    // Reads only the oldest datagram and drops the others. These are lost after writePacket was
    // called, unlike those that sendNow skips.
    void deliverPacket(Member& other) {
        if (!packets.empty()) other.link->callbacks.readPacket(packets.front());
        packets.clear();
    }

    Random random;
    ClientConnector connector;
    Link* link = nullptr;
    bool isUp = false;
    int sent = 0;
    std::deque<std::pair<std::string, std::vector<amf::Value>>> relayed;  // on the way through the server
    std::deque<amf::Bytes> packets;                                       // datagrams on the direct link
    std::vector<int> receivedNumbers;
};

TEST(DirectLinkTest, AllMessagesArriveOnceAndInOrderOverAnUnreliableLink) {
    for (uint64_t seed = 1; seed <= 50; ++seed) {
        Member alice(seed), robert(seed + 1000);
        const auto withBoth = [&](auto act) {
            act(alice, robert);
            act(robert, alice);
        };
        const auto deliverAllRelayed = [](Member& from, Member& to) {
            while (!from.relayed.empty()) from.deliverRelayed(to);
        };
        alice.connector._connect();
        // Lets the connection messages go back and forth, because the steps below use link on both
        // sides.
        for (int i = 0; i < 3; ++i) withBoth(deliverAllRelayed);
        for (int step = 0; step < 2000; ++step)
            withBoth([](Member& from, Member& to) {
                // Of eight equally likely cases, two send a message and three deliver a relayed
                // one, so the queues through the server tend to empty. The link changes its state
                // in only one of 80 steps, which leaves time for datagrams between the changes.
                switch (from.random.between(0, 7)) {
                    case 0:
                    case 1: {
                        // One message in ten is large, so packets with very different contents
                        // occur.
                        const int size = from.random.between(0, 9) ? 20 : 1500;
                        from.connector._send(std::to_string(++from.sent),
                                             amf::Bytes(static_cast<size_t>(size)));
                        break;
                    }
                    case 2:
                        from.link->sendNow();
                        break;
                    case 3:
                        if (from.random.between(0, 9) == 0) from.setUp(!from.isUp);
                        break;
                    case 4:
                        from.deliverPacket(to);
                        break;
                    default:
                        from.deliverRelayed(to);
                }
            });
        // Deliver the remaining messages, in every second round only through the server.
        if (seed % 2) withBoth([](Member& from, Member&) { from.setUp(false); });
        // Datagrams still get lost in these rounds, so many are needed until the missing messages
        // have been repeated.
        for (int i = 0; i < 100; ++i)
            withBoth([&](Member& from, Member& to) {
                deliverAllRelayed(from, to);
                if (from.isUp) from.link->sendNow();
                from.deliverPacket(to);
            });
        // The numbers must be exactly 1, 2, 3 and so on up to sent: a lost, repeated or swapped
        // message makes the lists differ.
        withBoth([&](const Member& from, const Member& to) {
            std::vector<int> all(static_cast<size_t>(from.sent));
            std::iota(all.begin(), all.end(), 1);
            EXPECT_EQ(to.receivedNumbers, all) << "seed " << seed;
        });
    }
}

// The confirmations of a flood could make the player exceed the server's rate limit.
TEST(DirectLinkTest, AFloodOfMessagesClosesTheDirectLink) {
    Member alice(1), robert(2);
    alice.connector._connect();
    alice.deliverRelayed(robert);
    robert.deliverRelayed(alice);
    robert.isUp = true;
    for (int sent = 0; robert.connector.isDirect(); sent += 100) {
        // Ends the test with a failure if the link survives 10000 messages, where the loop would
        // otherwise go on.
        ASSERT_LT(sent, 10000);
        amf::Output packet;
        // Builds a packet by hand: two numbers, here 0 and the count of messages in the packets
        // before it, then 100 messages with the name "0" and no content. The second packet starts
        // with 0 and 100.
        for (const int number : {0, sent}) packet.writeInt(number);
        for (int i = 0; i < 100; ++i) {
            packet.writeText("0");
            packet.writeShort(0);
        }
        robert.link->callbacks.readPacket(packet.take());
    }
    EXPECT_LT(robert.relayed.size(), 100u);
}

// A slow direct link must not delay the battle.
TEST(DirectLinkTest, MessagesUnconfirmedForLongAreSentThroughTheServerToo) {
    Member alice(1), robert(2);
    alice.connector._connect();
    alice.deliverRelayed(robert);
    robert.deliverRelayed(alice);
    alice.isUp = true;
    for (int i = 0; i < 10; ++i) alice.connector._send(std::to_string(i), {});
    alice.relayed.clear();  // the server got the messages whose datagrams were lost
    // Called directly, so the random loss of sendNow plays no part, and the result is dropped so
    // that Robert can't confirm anything. The messages are still new, so none goes through the
    // server yet.
    alice.link->callbacks.writePacket();
    EXPECT_EQ(alice.relayed.size(), 0u);
    // Must be longer than the connector waits for a confirmation. The next packet then relays
    // several of the ten messages, and the one after it must not relay them again.
    std::this_thread::sleep_for(std::chrono::milliseconds(600));
    alice.link->callbacks.writePacket();
    const size_t passed = alice.relayed.size();
    EXPECT_GT(passed, 3u);
    alice.link->callbacks.writePacket();
    EXPECT_EQ(alice.relayed.size(), passed);
}

// Repeated messages could exceed the server's rate limit, and the player would lose the battle.
TEST(DirectLinkTest, AnUnstableLinkDoesntMakeAPlayerRepeatMessages) {
    Member alice(1), robert(2);
    alice.connector._connect();
    alice.deliverRelayed(robert);
    robert.deliverRelayed(alice);
    // Removes what is left from connecting, so that the count at the end covers only the 100
    // messages.
    alice.relayed.clear();
    for (int i = 0; i < 100; ++i) {
        alice.connector._send(std::to_string(i), {});
        // Each round brings the link up and loses it again. If every loss repeated older messages,
        // far more than 100 would be relayed.
        alice.setUp(true);
        alice.setUp(false);
    }
    EXPECT_EQ(alice.relayed.size(), 100u);
}

}  // namespace
}  // namespace qor
