/*
 * Plays battles between two peers in one process, over a simulated link, and checks that both
 * compute the same world. Each call of TestDuel::frame lets the host and then the joiner run,
 * records the world hash of a peer that completed a tick, gives that tick's scripted orders,
 * exchanges messages and compares the hashes that both sides have by now. One peer may be ahead,
 * so the tests measure progress in compared ticks and not in frames.
 */
#include <gtest/gtest.h>

#include "tools/battle/orders.h"
#include "tools/peers/peer.h"

namespace qor {
namespace {

constexpr int MAP = 1;
constexpr LinkQuality GOOD{.delay = 5, .jitter = 2};  // in frames

struct TestDuel {
    explicit TestDuel(LinkQuality toHost = GOOD, LinkQuality toJoiner = GOOD)
        : duel(MAP, toHost, toJoiner, 1) {}

    // Runs a frame of both peers. After each tick, their worlds must have the same hash.
    void frame() {
        Peer* const peers[] = {&duel.host, &duel.joiner};
        for (int side = 0; side < 2; ++side) {
            // A peer that completes no tick adds no hash, so the same index in both lists stands
            // for the same tick.
            if (!peers[side]->frame()) continue;
            hashes[side].push_back(peers[side]->world().hash());
            const int tick = peers[side]->world()._getCurrentTick();
            if (peers[side]->loser()) continue;
            for (auto [order, end] = orders[side].equal_range(tick); order != end; ++order)
                giveOrder(order->second, peers[side]->me(), peers[side]->dispatcher());
        }
        duel.exchangeMessages();
        // With 7 hashes from the host and 5 from the joiner this stops at 5, and the other two
        // wait for a later frame.
        for (; compared < std::min(hashes[0].size(), hashes[1].size()); ++compared)
            ASSERT_EQ(hashes[0][compared], hashes[1][compared]) << "tick " << compared;
    }

    Duel duel;
    // Index 0 is the host. Several orders may share a tick, and equal_range returns them in the
    // order of insertion.
    std::multimap<int, std::string> orders[2];
    std::vector<uint64_t> hashes[2];
    size_t compared = 0;
};

void fightToTheEnd(TestDuel& run) {
    run.orders[0] = readOrders("tests/tools/duel/host.txt");
    run.orders[1] = readOrders("tests/tools/duel/joiner.txt");
    // loser() is empty until its peer knows the result. A loser of 0 counts as known too, which
    // the expectations below rely on.
    while (!(run.duel.host.loser() && run.duel.joiner.loser())) {
        ASSERT_NO_FATAL_FAILURE(run.frame());
        ASSERT_LT(run.compared, 60000u);
    }
    EXPECT_EQ(run.duel.host.loser(), 0);
    EXPECT_EQ(run.duel.joiner.loser(), 0);
}

TEST(PeersTest, BothPeersComputeTheSameBattle) {
    TestDuel run;
    fightToTheEnd(run);
    // This is time in the battle, not running time, so the limit applies to each second of play.
    const double seconds = static_cast<double>(run.compared) / GameConfig::REFERENCE_GAME_SPEED;
    EXPECT_LT(static_cast<double>(run.duel.host.room().bytesSent()) / seconds, 1024);
    EXPECT_LT(static_cast<double>(run.duel.joiner.room().bytesSent()) / seconds, 1024);
}

TEST(PeersTest, BattleContinuesAfterANetworkPause) {
    LinkQuality pausing = GOOD;
    pausing.outageBegin = 2000;
    pausing.outageEnd = 2150;  // an outage of 5 seconds
    TestDuel run(pausing, pausing);
    fightToTheEnd(run);
}

TEST(PeersTest, RandomOrdersHaveTheSameEffectOnBothPeers) {
    TestDuel run;
    Random random(5);
    while (run.compared < 4000) {
        ASSERT_NO_FATAL_FAILURE(run.frame());
        for (Peer* peer : {&run.duel.host, &run.duel.joiner})
            if (random.between(0, 5) == 0) peer->giveRandomOrder();
        // The joined text is empty only if neither peer has an error.
        ASSERT_EQ(run.duel.host.error() + run.duel.joiner.error(), "");
    }
}

// The battle ends earlier at the host than at the joiner.
TEST(PeersTest, OrdersAfterTheEndOfTheBattleAreNoViolation) {
    TestDuel run;
    while (run.compared < 100) ASSERT_NO_FATAL_FAILURE(run.frame());
    // Stands in for a battle that is over at the host, while the joiner still accepts the order
    // below.
    run.duel.host.dispatcher()._disableSending();
    EXPECT_EQ(giveOrder("produce UnitFactoryLightLevel1", run.duel.joiner.me(), run.duel.joiner.dispatcher()),
              "");
    // 50 frames are far more than the link's delay of 5, so the order arrives within them.
    for (int frames = 0; frames < 50; ++frames) ASSERT_NO_FATAL_FAILURE(run.frame());
    EXPECT_EQ(run.duel.host.error(), "");
}

TEST(PeersTest, DifferentWorldsAbortTheBattleOnBothPeers) {
    TestDuel run;
    while (run.compared < 1000) ASSERT_NO_FATAL_FAILURE(run.frame());
    ResourcesContainer& resources = run.duel.joiner.me()._getResources();
    resources._setGold(resources._gold() + 1);
    // TestDuel::frame would fail at the first different hash, so the duel runs without it until
    // the peers notice the difference themselves.
    run.duel.run(300);
    const std::string ofHost = run.duel.host.error(), ofJoiner = run.duel.joiner.error();
    EXPECT_TRUE(ofHost.starts_with("the world of Joiner is another at tick 1200\n")) << ofHost;
    EXPECT_TRUE(ofJoiner.starts_with("the world of Host is another at tick 1200\n")) << ofJoiner;
    // Each message describes the peer's own world. The first difference is in the joiner's resources.
    const auto digest = [](const std::string& error) { return error.substr(error.find('\n')); };
    // Up to this place both descriptions must agree. The 11 characters from here are "Joiner:" and
    // the 4 after it, where the difference must show.
    const size_t place = digest(ofHost).find("Joiner:");
    EXPECT_EQ(digest(ofHost).substr(0, place), digest(ofJoiner).substr(0, place));
    EXPECT_NE(digest(ofHost).substr(place, 11), digest(ofJoiner).substr(place, 11));
}

}  // namespace
}  // namespace qor
