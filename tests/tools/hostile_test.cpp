#include <gtest/gtest.h>

#include "lockstep/orders.h"
#include "tools/peers/peer.h"
#include "world/config/entity_factory.h"

namespace qor {
namespace {

constexpr const char* WITH = "_sendReceiveCallback";
constexpr const char* WITHOUT = "_noopReceiveCallback";

// Messages as a stranger might write them.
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

template <class T>
T at(int tick, T operation) {
    operation.tick = tick;
    return operation;
}

class HostileTest : public testing::Test {
protected:
    HostileTest() { run(40); }

    void run(int frames) {
        while (frames-- > 0) {
            duel.host.frame();
            duel.joiner.frame();
            duel.carry();
        }
    }
    int lead() { return duel.host.world()._getCurrentTick(); }
    void expectSameWorld() {
        EXPECT_EQ(duel.host.error() + duel.joiner.error(), "");
        while (duel.host.world()._getCurrentTick() > duel.joiner.world()._getCurrentTick())
            duel.joiner.frame();
        while (duel.joiner.world()._getCurrentTick() > duel.host.world()._getCurrentTick()) duel.host.frame();
        EXPECT_EQ(duel.host.world().hash(), duel.joiner.world().hash());
    }

    Duel duel{1, {}, {}, 1};
};

// Whatever the host can't understand he drops, and the battle goes on.
TEST_F(HostileTest, HostDropsImpossibleReports) {
    // After 40 frames the joiner has reported up to here.
    const int next = 57;
    registerLevelAliases();
    OperationsMultiplePack emptyPack;
    const std::pair<const char*, amf::Bytes> cases[] = {
        {WITHOUT, Payload{}},
        {WITHOUT, Payload{0, 5}},
        {WITHOUT, Payload{next + 1, next + 5}},
        {WITHOUT, Payload{next, next - 1}},
        {WITHOUT, Payload{next, INT_MAX}},
        {WITHOUT, Payload{INT_MIN, INT_MAX}},
        {WITHOUT, Payload{next, next + 4, 0}},
        {WITH, Payload{next, next + 4}},
        {WITH, Payload{next, next + 4}.add(at(next + 4, OperationSellEntity()))},
        {WITH, Payload{next, next + 4}.add(at(next + 500, OperationSellEntity()))},
        {WITH, Payload{next, next + 4}.add(emptyPack)},
        {WITH, Payload{next, next + 4}.add(LevelDescription())},
        {WITH, Payload{next, next + 4}.add(at(next + 5, OperationSellEntity())).add(emptyPack)},
    };
    for (const auto& [method, payload] : cases) {
        duel.host.room()._messageReceived("Joiner", method, payload);
        duel.host.room()._messageReceived("Stranger", method, payload);
    }
    const int before = lead();
    run(100);
    EXPECT_GE(lead(), before + 95);
    expectSameWorld();
}

// The joiner must not run on without orders that he couldn't read.
TEST_F(HostileTest, JoinerEndsTheBattleAfterAnImpossibleConfirmation) {
    const struct {
        const char* method;
        amf::Bytes payload;
        std::string reason;
    } cases[] = {
        {WITHOUT, Payload{0}, "tick 0 confirmed"},
        {WITHOUT, Payload{100000}, "tick 100000 confirmed"},
        {WITH, Payload{57}, "the data end too early"},
        {WITH, Payload{57, INT_MAX}, "the data end too early"},
        {WITH, Payload{57, -1}, "less than no operations"},
        {WITH, Payload{57, 1}.add(at(5, OperationSellEntity())), "an operation for tick 5"},
        {WITH, Payload{57, 1}.add(at(2000, OperationSellEntity())), "an operation for tick 2000"},
    };
    for (const auto& [method, payload, reason] : cases) {
        Duel other{1, {}, {}, 1};
        const auto frames = [&other](int count) {
            while (count-- > 0) {
                other.host.frame();
                other.joiner.frame();
                other.carry();
            }
        };
        frames(30);
        other.joiner.room()._messageReceived("Joiner", method, payload);  // not from the host: no matter
        frames(10);
        for (int i = 0; i < 20; ++i) other.joiner.frame();
        // All that was confirmed has run; the reports up to 76 are on their way.
        ASSERT_EQ(other.joiner.world()._getCurrentTick(), 56);
        other.joiner.room()._messageReceived("Host", method, payload);
        frames(100);
        EXPECT_EQ(other.joiner.world()._getCurrentTick(), 56);
        EXPECT_EQ(other.joiner.error(), "confirmation of Host refused: " + reason);
    }
}

TEST_F(HostileTest, NobodyCommandsTheOthersSide) {
    Player& victim = duel.joiner.enemy();
    const BaseEntityFactory& tower = *victim._getTowerFactories().front();
    duel.joiner.dispatcher()._acceptOperation(
        OperationTowerBuild(victim._getOwner(), {300, 300}, tower, "x"));
    duel.host.dispatcher()._acceptOperation(OperationTowerBuild(
        duel.host.me()._getOwner(), {370, 300}, *duel.host.me()._getTowerFactories().front(), "x"));
    run(250);
    const auto& towers = duel.joiner.enemy()._getOwner()._getTowers();
    ASSERT_EQ(towers.size(), 1u) << "only the one that its own player ordered";
    duel.joiner.dispatcher()._acceptOperation(OperationSellEntity(*towers.front()));
    duel.joiner.dispatcher()._acceptOperation(OperationProduceCancel(0));
    run(250);
    EXPECT_EQ(towers.size(), 1u);
    expectSameWorld();
}

// Numbers can be guessed: an order must not take hold of what comes into being until it is carried out.
TEST_F(HostileTest, NobodyCommandsWhatTheOtherIsAboutToMake) {
    duel.host.dispatcher()._acceptOperation(OperationTowerBuild(
        duel.host.me()._getOwner(), {370, 300}, *duel.host.me()._getTowerFactories().front(), "x"));
    OperationSellEntity sale;
    sale.entityTxId = 0;
    for (int frame = 0; frame < 250; ++frame) {
        duel.joiner.dispatcher()._acceptOperation(OperationProduceCancel(0));
        duel.joiner.dispatcher()._acceptOperation(sale);
        run(1);
    }
    ASSERT_EQ(duel.host.me()._getOwner()._getTowers().size(), 1u);
    EXPECT_FALSE(duel.host.me()._getOwner()._getTowers().front()->_isSold());
    expectSameWorld();
}

// Orders that name what there isn't are refused by both, before anything is made or numbered.
TEST_F(HostileTest, BothRefuseOrdersAboutNothing) {
    const Owner& owner = duel.joiner.me()._getOwner();
    const BaseEntityFactory& tower = *duel.joiner.me()._getTowerFactories().front();
    const BaseEntityFactory& unit = *duel.joiner.me()._getUnitFactories().front();
    const BaseEntityFactory& others = *duel.joiner.enemy()._getTowerFactories().front();
    const auto offMap = std::make_shared<WaypointBasic>(
        std::make_shared<WaypointTargetPoint>(IntPoint{-500, 40}, GridPoint{-15, 1}), true);

    OperationTowerBuild noFactory(owner, {2000, 300}, tower, "x");
    noFactory.factoryTxId = 4711;
    OperationUpgradePurchase noUpgrade;
    noUpgrade.ownerTxId = owner._getTxID();
    noUpgrade.groupId = "nometal";
    noUpgrade.upgradeId = "99";

    Dispatcher& orders = duel.joiner.dispatcher();
    orders._acceptOperation(noFactory);
    orders._acceptOperation(noUpgrade);
    orders._acceptOperation(OperationTowerBuild(owner, {2000, 300}, unit, "x"));
    orders._acceptOperation(OperationTowerBuild(owner, {2000, 300}, others, "x"));
    orders._acceptOperation(OperationTowerBuild(owner, {2000, 300}, tower, " "));
    orders._acceptOperation(OperationProduceUnit(owner, tower, "x"));
    orders._acceptOperation(OperationProducePause(17));
    orders._acceptOperation(OperationSellEntity());
    orders._acceptOperation(OperationPortalSend(owner, 9, {{unit._getFactoryName(), 1}}, {offMap}, "x"));
    orders._acceptOperation(OperationPortalSend(owner, 0, {{"Dragon", 1}}, {offMap}, "x"));
    orders._acceptOperation(OperationPortalSend(owner, 0, {{unit._getFactoryName(), 1}}, {}, "x"));
    orders._acceptOperation(OperationPortalSend(owner, 0, {{unit._getFactoryName(), 1}}, {offMap}, "x"));
    run(100);
    EXPECT_TRUE(duel.host.world()._getReferencesDictionary().entities().empty());
    EXPECT_EQ(duel.host.world()._getReferencesDictionary()._getAction(0), nullptr);
    expectSameWorld();
}

}  // namespace
}  // namespace qor
