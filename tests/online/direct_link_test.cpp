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

TEST(DirectCipherTest, OpensWhatTheOtherSealedAndNothingElse) {
    DirectCipher alice, robert, stranger;
    EXPECT_FALSE(robert.open(alice.seal({})));
    for (const std::string& key : {alice.publicKey(), std::string(64, '0'), std::string("abc")})
        EXPECT_THROW(alice.meet(key), DataError) << key;
    alice.meet(robert.publicKey());
    robert.meet(alice.publicKey());
    stranger.meet(robert.publicKey());

    const amf::Bytes text{1, 2, 3};
    const amf::Bytes first = alice.seal(text), second = alice.seal(text), third = alice.seal(text);
    EXPECT_EQ(robert.open(first), text);
    EXPECT_FALSE(robert.open(first)) << "played again";
    EXPECT_EQ(robert.open(third), text);
    EXPECT_FALSE(robert.open(second)) << "too late";
    EXPECT_FALSE(alice.open(alice.seal(text))) << "sent back";
    EXPECT_FALSE(robert.open(stranger.seal(text)));
    const amf::Bytes fourth = alice.seal(text);
    for (size_t i = 0; i < fourth.size(); ++i) {
        amf::Bytes changed = fourth;
        ++changed[i];
        EXPECT_FALSE(robert.open(changed)) << i;
        EXPECT_FALSE(robert.open(std::span(fourth).first(i)));
    }
    EXPECT_EQ(robert.open(fourth), text) << "what was made up changes nothing";
}

// One of two members. His datagrams get lost, and now and then the direct link takes itself for dead.
struct Member : ClientConnector::IWays {
    struct Link : IDirectLink {
        Link(Member& its, IUser& its_user) : member(its), user(its_user) {}
        void accept(const std::string&) override {}
        bool isUp() const override { return member.isUp; }
        void speak() override {
            if (member.random.between(1, 3) > 1) member.said.push_back(user.say());
        }
        Member& member;
        IUser& user;
    };

    explicit Member(uint64_t seed) : random(seed), connector(*this, "other", std::to_string(seed)) {}

    void relay(const std::string&, const char* method, std::vector<amf::Value> fields) override {
        relayed.emplace_back(method, std::move(fields));
    }
    std::unique_ptr<IDirectLink> openDirectLink(IDirectLink::IUser& user) override {
        auto made = std::make_unique<Link>(*this, user);
        link = made.get();
        return made;
    }
    void connected(const std::string&) override { connector.speakDirectly(); }
    void received(const std::string&, const std::string& method, const amf::Bytes&) override {
        heard.push_back(std::stoi(method));
    }

    void setUp(bool up) {
        if (std::exchange(isUp, up) && !up) link->user.fallSilent();
    }
    void passRelayed(Member& other) {
        if (relayed.empty()) return;
        const auto [method, fields] = relayed.front();
        relayed.pop_front();
        other.connector.receive(method, fields);
    }
    void passSaid(Member& other) {
        if (!said.empty()) other.link->user.hear(said.front());
        said.clear();
    }

    Random random;
    ClientConnector connector;
    Link* link = nullptr;
    bool isUp = false;
    int sent = 0;
    std::deque<std::pair<std::string, std::vector<amf::Value>>> relayed;
    std::deque<amf::Bytes> said;
    std::vector<int> heard;
};

TEST(DirectLinkTest, WhateverHappensToItAllMessagesArriveOnceAndInOrder) {
    for (uint64_t seed = 1; seed <= 50; ++seed) {
        Member alice(seed), robert(seed + 1000);
        const auto withBoth = [&](auto what) {
            what(alice, robert);
            what(robert, alice);
        };
        const auto passAll = [](Member& from, Member& to) {
            while (!from.relayed.empty()) from.passRelayed(to);
        };
        alice.connector._connect();
        for (int i = 0; i < 3; ++i) withBoth(passAll);
        for (int step = 0; step < 2000; ++step)
            withBoth([](Member& from, Member& to) {
                switch (from.random.between(0, 7)) {
                    case 0:
                    case 1: {
                        const int size = from.random.between(0, 9) ? 20 : 1500;
                        from.connector._send(std::to_string(++from.sent),
                                             amf::Bytes(static_cast<size_t>(size)));
                        break;
                    }
                    case 2:
                        from.link->speak();
                        break;
                    case 3:
                        if (from.random.between(0, 9) == 0) from.setUp(!from.isUp);
                        break;
                    case 4:
                        from.passSaid(to);
                        break;
                    default:
                        from.passRelayed(to);
                }
            });
        // Either way brings the rest.
        if (seed % 2) withBoth([](Member& from, Member&) { from.setUp(false); });
        for (int i = 0; i < 100; ++i)
            withBoth([&](Member& from, Member& to) {
                passAll(from, to);
                if (from.isUp) from.link->speak();
                from.passSaid(to);
            });
        withBoth([&](const Member& from, const Member& to) {
            std::vector<int> all(static_cast<size_t>(from.sent));
            std::iota(all.begin(), all.end(), 1);
            EXPECT_EQ(to.heard, all) << "seed " << seed;
        });
    }
}

// Else he could have the other confirm until that one's line to the server is full.
TEST(DirectLinkTest, WhoSaysFarMoreThanHeHearsLosesIt) {
    Member alice(1), robert(2);
    alice.connector._connect();
    alice.passRelayed(robert);
    robert.passRelayed(alice);
    robert.isUp = true;
    for (int sent = 0; robert.connector.isDirect(); sent += 100) {
        ASSERT_LT(sent, 10000);
        amf::Output said;
        for (const int number : {0, sent}) said.writeInt(number);
        for (int i = 0; i < 100; ++i) {
            said.writeText("0");
            said.writeShort(0);
        }
        robert.link->user.hear(said.take());
    }
    EXPECT_LT(robert.relayed.size(), 100u);
}

// Else the battle would wait for it, though the server is quick.
TEST(DirectLinkTest, WhatTakesLongGoesThroughTheServerToo) {
    Member alice(1), robert(2);
    alice.connector._connect();
    alice.passRelayed(robert);
    robert.passRelayed(alice);
    alice.isUp = true;
    for (int i = 0; i < 10; ++i) alice.connector._send(std::to_string(i), {});
    alice.relayed.clear();  // what no datagram took
    alice.link->user.say();
    EXPECT_EQ(alice.relayed.size(), 0u);
    std::this_thread::sleep_for(std::chrono::milliseconds(600));
    alice.link->user.say();
    const size_t passed = alice.relayed.size();
    EXPECT_GT(passed, 3u);
    alice.link->user.say();
    EXPECT_EQ(alice.relayed.size(), passed);
}

// Who sends more than his line takes is cut off, and has lost.
TEST(DirectLinkTest, ALinkThatComesAndGoesMakesNobodyRepeatHimself) {
    Member alice(1), robert(2);
    alice.connector._connect();
    alice.passRelayed(robert);
    robert.passRelayed(alice);
    alice.relayed.clear();
    for (int i = 0; i < 100; ++i) {
        alice.connector._send(std::to_string(i), {});
        alice.setUp(true);
        alice.setUp(false);
    }
    EXPECT_EQ(alice.relayed.size(), 100u);
}

}  // namespace
}  // namespace qor
