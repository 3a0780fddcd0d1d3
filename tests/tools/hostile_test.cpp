/*
 * Feeds malformed, forbidden and excessive messages to the two peers of a lockstep battle. A peer
 * has to end the battle with an error that names the sender and the reason, or both have to ignore
 * the order and keep the same world hash. HostileTest runs a complete duel, while
 * ModifiedJoinerTest and ModifiedHostTest run one peer and write the other side's messages
 * themselves. The tick numbers in the tests depend on how many frames or reports came before, so
 * the two have to change together.
 */
#include <gtest/gtest.h>

#include "campaign/levels.h"
#include "lockstep/orders.h"
#include "tools/peers/peer.h"
#include "world/config/entity_factory.h"

namespace qor {
namespace {

// A joiner's payload starts with the first and last tick that it reports, a host's with the tick
// that it confirms. With orders, the joiner appends one record, and the host a count and that many
// records.
constexpr const char* WITH_ORDERS = "_sendReceiveCallback";
constexpr const char* WITHOUT_ORDERS = "_noopReceiveCallback";

// Builds the bytes of messages that a modified program could send.
class Payload {
public:
    Payload(std::initializer_list<int> numbers) {
        for (const int number : numbers) m_out.writeInt(number);
    }
    template <class T>
    Payload& add(const T& record) {
        for (const uint8_t byte : amf::toBytes(record)) m_out.writeByte(byte);
        return *this;
    }
    operator amf::Bytes() { return m_out.take(); }

private:
    amf::Output m_out;
};

// Returns a copy with the tick set and keeps the concrete type, so that Payload::add() encodes the
// record as that type.
template <class T>
T at(int tick, T operation) {
    operation.tick = tick;
    return operation;
}

class HostileTest : public testing::Test {
protected:
    HostileTest() { duel.run(40); }

    void expectSameWorld() {
        EXPECT_EQ(duel.host.error() + duel.joiner.error(), "");
        // Hashes can be compared only at the same tick, so the peer that is behind catches up
        // first. This relies on it being able to advance by frame() alone; if it had to wait for a
        // message, the loop wouldn't end.
        while (duel.host.world()._getCurrentTick() > duel.joiner.world()._getCurrentTick())
            duel.joiner.frame();
        while (duel.joiner.world()._getCurrentTick() > duel.host.world()._getCurrentTick()) duel.host.frame();
        EXPECT_EQ(duel.host.world().hash(), duel.joiner.world().hash());
    }

    Duel duel{1, {}, {}, 1};
};

// A player who sends invalid data counts as gone, so the host doesn't wait for them.
TEST_F(HostileTest, HostAbortsTheBattleAfterAnInvalidReport) {
    // The first tick that the joiner hasn't reported after 40 frames.
    const int next = 57;
    registerLevelAliases();
    OperationsMultiplePack emptyPack;
    // A valid report starts at 57 and, with orders, adds one record for the tick after its end.
    // The cases break this with no range, an old start, a gap, a reversed or huge range, a surplus
    // int, a missing record, an order for tick 61 instead of 62 after the range 57 to 61, an empty
    // pack, a foreign record and a second record.
    const std::pair<const char*, amf::Bytes> cases[] = {
        {WITHOUT_ORDERS, Payload{}},
        {WITHOUT_ORDERS, Payload{0, 5}},
        {WITHOUT_ORDERS, Payload{next + 1, next + 5}},
        {WITHOUT_ORDERS, Payload{next, next - 1}},
        {WITHOUT_ORDERS, Payload{next, INT_MAX}},
        {WITHOUT_ORDERS, Payload{INT_MIN, INT_MAX}},
        {WITHOUT_ORDERS, Payload{next, next + 4, 0}},
        {WITH_ORDERS, Payload{next, next + 4}},
        {WITH_ORDERS, Payload{next, next + 4}.add(at(next + 4, OperationSellEntity()))},
        {WITH_ORDERS, Payload{next, next + 4}.add(at(next + 500, OperationSellEntity()))},
        {WITH_ORDERS, Payload{next, next + 4}.add(emptyPack)},
        {WITH_ORDERS, Payload{next, next + 4}.add(LevelDescription())},
        {WITH_ORDERS, Payload{next, next + 4}.add(at(next + 5, OperationSellEntity())).add(emptyPack)},
    };
    // Under a name that belongs to neither player, the same messages must not disturb the battle.
    for (const auto& [method, payload] : cases)
        duel.host.room()._messageReceived("Stranger", method, payload);
    duel.run(10);
    expectSameWorld();
    for (const auto& [method, payload] : cases) {
        // An error ends the battle, so each case needs a fresh one. The error has to appear as
        // soon as the message arrives, without another frame.
        Duel other{1, {}, {}, 1};
        other.run(40);
        EXPECT_EQ(other.host.error(), "");
        other.host.room()._messageReceived("Joiner", method, payload);
        EXPECT_TRUE(other.host.error().starts_with("Joiner breaks the rules: ")) << other.host.error();
    }
}

// The joiner must not continue without the orders that couldn't be read.
TEST_F(HostileTest, JoinerAbortsTheBattleAfterAnInvalidConfirmation) {
    // The first int is the confirmed tick, the second the number of records. INT_MAX promises
    // records that the payload doesn't hold, so reading stops at the end of the data. The last two
    // records are complete, but one tick is long past and the other far ahead.
    const struct {
        const char* method;
        amf::Bytes payload;
        std::string reason;
    } cases[] = {
        {WITHOUT_ORDERS, Payload{0}, "tick 0 confirmed"},
        {WITHOUT_ORDERS, Payload{100000}, "tick 100000 confirmed"},
        {WITH_ORDERS, Payload{57}, "unexpected end of data"},
        {WITH_ORDERS, Payload{57, INT_MAX}, "unexpected end of data"},
        {WITH_ORDERS, Payload{57, -1}, "a list has a negative length"},
        {WITH_ORDERS, Payload{57, 1}.add(at(5, OperationSellEntity())), "an operation for tick 5"},
        {WITH_ORDERS, Payload{57, 1}.add(at(2000, OperationSellEntity())), "an operation for tick 2000"},
    };
    for (const auto& [method, payload, reason] : cases) {
        Duel other{1, {}, {}, 1};
        other.run(30);
        // Ignored, because it doesn't come from the host.
        other.joiner.room()._messageReceived("Joiner", method, payload);
        other.run(10);
        for (int i = 0; i < 20; ++i) other.joiner.frame();
        // All confirmed ticks have run. The joiner's reports up to tick 76 haven't reached the host.
        ASSERT_EQ(other.joiner.world()._getCurrentTick(), 56);
        other.joiner.room()._messageReceived("Host", method, payload);
        // The joiner has to stand still at tick 56 for 100 more frames, not skip the refused
        // orders and go on.
        other.run(100);
        EXPECT_EQ(other.joiner.world()._getCurrentTick(), 56);
        EXPECT_EQ(other.joiner.error(), "Host breaks the rules: " + reason);
    }
}

// Both peers ignore orders for objects that don't exist. No entity may be created for them.
TEST_F(HostileTest, InvalidOrdersAreIgnoredByBothPeers) {
    const Owner& owner = duel.joiner.me()._getOwner();
    const BaseEntityFactory& tower = *duel.joiner.me()._getTowerFactories().front();
    const BaseEntityFactory& unit = *duel.joiner.me()._getUnitFactories().front();
    const BaseEntityFactory& others = *duel.joiner.enemy()._getTowerFactories().front();
    const auto offMap = std::make_shared<WaypointBasic>(
        std::make_shared<WaypointTargetPoint>(IntPoint{-500, 40}, GridPoint{-15, 1}), true);

    // Complete except for the factory id, which is replaced afterwards by one that no factory has.
    // Later tests build on the same cell with buildOrder(), so the cell isn't the reason for
    // ignoring the order.
    OperationTowerBuild noFactory(owner, {57, 8}, tower, "x");
    noFactory.factoryTxId = 4711;
    OperationUpgradePurchase noUpgrade;
    noUpgrade.ownerTxId = owner._getTxID();
    noUpgrade.groupId = "nometal";
    noUpgrade.upgradeId = "99";

    // The orders enter through the joiner's own dispatcher and so take the same way as real ones.
    // They include a unit or a factory of the enemy used for a tower, a tower used as a unit,
    // unknown ids and portals, an empty route and a waypoint off the map.
    Dispatcher& orders = duel.joiner.dispatcher();
    orders._acceptOperation(noFactory);
    orders._acceptOperation(noUpgrade);
    orders._acceptOperation(OperationTowerBuild(owner, {57, 8}, unit, "x"));
    orders._acceptOperation(OperationTowerBuild(owner, {57, 8}, others, "x"));
    orders._acceptOperation(OperationTowerBuild(owner, {57, 8}, tower, " "));
    orders._acceptOperation(OperationProduceUnit(owner, tower, "x"));
    orders._acceptOperation(OperationProducePause(17));
    orders._acceptOperation(OperationSellEntity());
    orders._acceptOperation(OperationPortalSend(owner, 9, {{unit._getFactoryName(), 1}}, {offMap}, "x"));
    orders._acceptOperation(OperationPortalSend(owner, 0, {{"Dragon", 1}}, {offMap}, "x"));
    orders._acceptOperation(OperationPortalSend(owner, 0, {{unit._getFactoryName(), 1}}, {}, "x"));
    orders._acceptOperation(OperationPortalSend(owner, 0, {{unit._getFactoryName(), 1}}, {offMap}, "x"));
    duel.run(100);
    EXPECT_TRUE(duel.host.world()._getReferencesDictionary().entities().empty());
    EXPECT_EQ(duel.host.world()._getReferencesDictionary()._getAction(0), nullptr);
    expectSameWorld();
}

OperationTowerBuild buildOrder(Player& player, GridPoint cell) {
    return {player._getOwner(), cell, *player._getTowerFactories().front(), "x"};
}

// The host runs alone. The test sends the messages of a joiner with a modified program.
class ModifiedJoinerTest : public testing::Test {
protected:
    // m_reported starts at -1, so this first report covers ticks 0 to 21, and the tests continue
    // with tick 22.
    ModifiedJoinerTest() { report(21); }

    // Reports all ticks up to `tick`, with these orders for the next tick. Then runs a frame of the host.
    void report(int tick, const Operations& orders = {}) {
        Payload payload{m_reported + 1, tick};
        OperationsMultiplePack pack;
        pack.operations = orders;
        // This stamps the shared objects themselves. run() can pass the same orders again, because
        // they are encoded right after being stamped. After tick 21, report(22) sends the range 22
        // to 22 with orders for tick 23.
        for (const auto& order : orders) order->tick = tick + 1;
        if (!orders.empty()) payload.add(pack);
        host.room()._messageReceived("Joiner", orders.empty() ? WITHOUT_ORDERS : WITH_ORDERS, payload);
        m_reported = tick;
        host.frame();
    }
    void run(int ticks, const Operations& orders = {}) {
        while (ticks-- > 0) report(m_reported + 1, orders);
    }
    template <class Operation>
    static Operations many(int count, const Operation& order) {
        Operations orders;
        while (count-- > 0) orders.push_back(std::make_shared<Operation>(order));
        return orders;
    }

    Peer host{0, 1, {}, 1};
    int m_reported = -1;
};

// The joiner can guess the ids of the host's future towers and productions. Orders for them must have no
// effect.
TEST_F(ModifiedJoinerTest, OrdersForTheHostsSideAreIgnored) {
    host.dispatcher()._acceptOperation(buildOrder(host.me(), {10, 8}));
    OperationSellEntity sale;
    sale.entityTxId = 0;
    // Over 300 ticks, the three orders arrive both before the host's tower exists and after it is
    // finished. Id 0 is the guess for the first object.
    for (int i = 0; i < 100; ++i) {
        run(1, {std::make_shared<OperationTowerBuild>(buildOrder(host.me(), {9, 8}))});
        run(1, {std::make_shared<OperationProduceCancel>(0)});
        run(1, {std::make_shared<OperationSellEntity>(sale)});
    }
    EXPECT_EQ(host.world()._getReferencesDictionary().entities().size(), 1u);
    ASSERT_EQ(host.me()._getOwner()._getTowers().size(), 1u);
    EXPECT_FALSE(host.me()._getOwner()._getTowers().front()->_isSold());
    EXPECT_EQ(host.error(), "");
}

TEST_F(ModifiedJoinerTest, ContinuousFloodOfOrdersAbortsTheBattle) {
    const OperationProduceUnit order(host.enemy()._getOwner(), *host.enemy()._getUnitFactories().front(),
                                     "x");
    // Two orders a tick are tolerated for 50 ticks. The next 50 reports would bring 5000 orders;
    // the limit of 300 entities checks that the battle ended long before these were carried out.
    run(50, many(2, order));
    EXPECT_EQ(host.error(), "");
    run(50, many(100, order));
    EXPECT_EQ(host.error(), "Joiner breaks the rules: too many orders");
    EXPECT_LE(host.world()._getReferencesDictionary().entities().size(), 300u);
}

// The host sends the orders back to all players, and the server disconnects members that send too much.
TEST_F(ModifiedJoinerTest, VeryLargeOrdersAbortTheBattle) {
    // The names alone take 50 * 470 = 23500 characters in a single report, so its size matters
    // here and not a rate over many ticks.
    run(1, many(50, OperationProduceUnit(host.enemy()._getOwner(), *host.enemy()._getUnitFactories().front(),
                                         std::string(470, 'x'))));
    EXPECT_EQ(host.error(), "Joiner breaks the rules: too many orders");
}

TEST_F(ModifiedJoinerTest, VeryLongReportAbortsTheBattle) {
    report(22, many(200000, OperationSellEntity()));
    EXPECT_EQ(host.error(), "Joiner breaks the rules: too long a report");
}

// The host runs the first ticks without waiting for orders, so orders for them come too late.
TEST(ModifiedJoiner, OrdersForTheFirstTicksAbortTheBattle) {
    Peer host(0, 1, {}, 1);
    host.frame();
    // Tick 1 follows the reported range 0 to 0, so the form is right, and only the time is wrong.
    // The fixture can't be used, because its constructor would already have reported up to tick
    // 21.
    host.room()._messageReceived("Joiner", WITH_ORDERS, Payload{0, 0}.add(at(1, OperationSellEntity())));
    EXPECT_EQ(host.error(), "Joiner breaks the rules: an operation for another tick");
}

// The joiner runs alone. The test sends the messages of a host with a modified program.
class ModifiedHostTest : public testing::Test {
protected:
    // Confirms all ticks that the joiner has reported. The orders are for the next tick.
    void confirm(std::initializer_list<std::shared_ptr<amf::Record>> orders) {
        for (int i = 0; i < 5; ++i) joiner.frame();
        int tick = 0;
        // The last report decides. Its first int, the start of the range, is skipped, and the
        // second is the tick to confirm. Without a report, tick would stay 0.
        for (const Message& report : joiner.room().takeSent()) {
            amf::Input in(report.payload);
            in.readInt();
            tick = in.readInt();
        }
        Payload payload{tick, static_cast<int>(orders.size())};
        for (const auto& order : orders) {
            // A record is a single operation or a pack, whose operations carry ticks of their own,
            // so both kinds need the tick after the confirmed one.
            if (auto* one = dynamic_cast<IOperation*>(order.get())) one->tick = tick + 1;
            if (auto* pack = dynamic_cast<OperationsMultiplePack*>(order.get()))
                for (const auto& packed : pack->operations) packed->tick = tick + 1;
            payload.add(*order);
        }
        joiner.room()._messageReceived("Host", WITH_ORDERS, payload);
    }
    std::string violation(const std::string& reason) { return "Host breaks the rules: " + reason; }

    Peer joiner{1, 1, {}, 1};
};

TEST_F(ModifiedHostTest, OrderThatTheJoinerHasntGivenAbortsTheBattle) {
    confirm({std::make_shared<OperationTowerBuild>(buildOrder(joiner.me(), {57, 8}))});
    EXPECT_EQ(joiner.error(), violation("OperationTowerBuild that its side has not given"));
}

TEST_F(ModifiedHostTest, ConfirmingAnOrderTwiceAbortsTheBattle) {
    const auto order = std::make_shared<OperationTowerBuild>(buildOrder(joiner.me(), {57, 8}));
    joiner.dispatcher()._acceptOperation(*order);
    // The joiner has given this order once. The first copy uses it up, so the second counts as not
    // given.
    confirm({order, order});
    EXPECT_EQ(joiner.error(), violation("OperationTowerBuild that its side has not given"));
}

TEST_F(ModifiedHostTest, MissingConfirmationOfAnOrderAbortsTheBattle) {
    // confirm() runs the joiner's frames first, so the order has been reported by the time a
    // confirmation without it arrives.
    joiner.dispatcher()._acceptOperation(buildOrder(joiner.me(), {57, 8}));
    confirm({});
    EXPECT_EQ(joiner.error(), violation("OperationTowerBuild is missing"));
}

TEST_F(ModifiedHostTest, OrdersOfTheHostMayComeInOnePack) {
    const auto pack = std::make_shared<OperationsMultiplePack>();
    const Player& host = joiner.enemy();
    const BaseEntityFactory& mine = *host._getEntityFactoryByFactoryName("TowerFactoryParez");
    pack->operations = {std::make_shared<OperationTowerBuild>(buildOrder(joiner.enemy(), {9, 8})),
                        std::make_shared<OperationTowerBuild>(host._getOwner(), GridPoint{11, 1}, mine, "x")};
    // The pack counts as one record although it holds two orders. The ten further confirmations
    // take the joiner past their tick, so both towers are then under construction.
    confirm({pack});
    for (int i = 0; i < 10; ++i) confirm({});
    EXPECT_EQ(joiner.error(), "");
    EXPECT_EQ(joiner.enemy()._getOwner()._getBuildingTowers().size(), 2u);
}

}  // namespace
}  // namespace qor
