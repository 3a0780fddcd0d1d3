/*
 * Tests how two players' battles are kept in step. The dispatcher regularly reports to the
 * opponent up to which tick this player's orders are known, and the world may only run on as far
 * as reports are confirmed. A fake module records the reports as text, such as "28+29+29" for a
 * report up to tick 28 with two orders for tick 29. The tests advance the world tick by tick and
 * decide when the opponent answers or can't be reached.
 */
#include "lockstep/dispatcher.h"

#include <gtest/gtest.h>

#include "lockstep/orders.h"
#include "world/core/battle_view.h"
#include "world/core/gui_notifier.h"
#include "world/map/map_logic.h"

namespace qor {
namespace {

// Runs an empty battlefield. `FakeModule` records the ticks and orders that would be sent to the opponent.
class DispatcherTest : public testing::Test {
protected:
    struct FakeModule : ISynchronizationModule {
        bool _send(int tick, const Operations& operations) override {
            // Nothing is recorded for a failed report, so `last` remains the latest tick that was
            // really sent.
            if (!reachable) return false;
            std::string report = std::to_string(tick);
            for (const auto& operation : operations) {
                report += "+" + std::to_string(operation->tick);
                unconfirmed.push_back(operation);
            }
            reports.push_back(report);
            last = tick;
            return true;
        }
        // Confirms everything up to the latest report. The exchange empties the list, so each
        // order is handed back only once.
        void confirm() { _incomingOperationsCallback(last, std::exchange(unconfirmed, {})); }

        bool reachable = true;
        int last = 0;
        Operations unconfirmed;
        std::vector<std::string> reports;
    };

    DispatcherTest() : map(makeMap()), world({}, map, view, notifier), dispatcher(world, module, {20, 5}) {}

    static std::unique_ptr<MapDefinition> makeMap() {
        auto made = std::make_unique<MapDefinition>();
        made->_generateDefaultMapy(10, 10);
        return made;
    }
    void run(int untilTick) {
        while (world._getCurrentTick() < untilTick) {
            const int before = world._getCurrentTick();
            world._tickWorld();
            // A world that stands still is waiting for the opponent, so the answer is given here;
            // otherwise the loop wouldn't end. Tick 0 is left out because `last` is still 0 before
            // the first report.
            if (world._getCurrentTick() == before && before > 0) module.confirm();
        }
    }

    // The order of these members matters: the world is built from the three above it, and the
    // dispatcher from the world and the module.
    IBattleView view;
    IGuiNotifier notifier;
    MapLogic map;
    LogicalWorld world;
    FakeModule module;
    Dispatcher dispatcher;
};

TEST_F(DispatcherTest, EmptyReportsAreSentRegularlyWithoutOrders) {
    run(17);
    // A report reaches 20 ticks ahead and is sent every 5 ticks: at tick 1 for 21, at 6 for 26, at
    // 11 for 31 and at 16 for 36.
    EXPECT_EQ(module.reports, (std::vector<std::string>{"21", "26", "31", "36"}));
}

// The orders are given after tick 7. The next report ends at tick 28, so they are carried out at tick 29.
TEST_F(DispatcherTest, OrdersTakeEffectOneTickAfterTheEndOfTheirReport) {
    run(7);
    dispatcher._acceptOperation(OperationSellEntity());
    dispatcher._acceptOperation(OperationSellEntity());
    run(13);
    // The orders don't wait for the next regular report at tick 11 but leave at tick 8, for 8 + 20
    // = 28. The interval then starts anew, so the next report is sent at tick 13.
    EXPECT_EQ(module.reports, (std::vector<std::string>{"21", "26", "28+29+29", "33"}));
}

TEST_F(DispatcherTest, TheWorldWaitsForConfirmationsUntilSendingIsDisabled) {
    for (int i = 0; i < 10; ++i) world._tickWorld();
    EXPECT_EQ(world._getCurrentTick(), 2);
    module.confirm();
    for (int i = 0; i < 40; ++i) world._tickWorld();
    EXPECT_EQ(world._getCurrentTick(), 21);
    dispatcher._disableSending();
    for (int i = 0; i < 40; ++i) world._tickWorld();
    // Without sending, no confirmation is needed: each of the 40 calls advances the world by one
    // tick.
    EXPECT_EQ(world._getCurrentTick(), 61);
}

TEST_F(DispatcherTest, OrdersThatCouldNotBeSentAreSentWithALaterTick) {
    run(3);
    module.reachable = false;
    dispatcher._acceptOperation(OperationSellEntity());
    run(8);
    module.reachable = true;
    run(9);
    // The order gets its tick from the report that succeeds, at tick 9 for 29, and not from the
    // earlier attempts.
    EXPECT_EQ(module.reports, (std::vector<std::string>{"21", "29+30"}));
}

// The opponent's battle can't continue without this player's report.
TEST_F(DispatcherTest, FailedReportsAreSentAgainWhileTheWorldWaits) {
    run(2);
    module.confirm();
    module.reachable = false;
    for (int frame = 0; frame < 100; ++frame) world._tickWorld();
    ASSERT_EQ(world._getCurrentTick(), 21);
    dispatcher._acceptOperation(OperationSellEntity());
    module.reachable = true;
    for (int frame = 0; frame < 3; ++frame) world._tickWorld();
    // The world is still at tick 21, so the report reaches 41 and the order is due at 42. It is
    // sent once, although the world waits for three frames.
    EXPECT_EQ(module.reports, (std::vector<std::string>{"21", "41+42"}));
}

TEST_F(DispatcherTest, ConfirmingATickThatWasNotReportedIsAnError) {
    run(3);
    EXPECT_THROW(module._incomingOperationsCallback(500, {}), IllegalOperationError);
}

TEST(OperationTest, IsSerializedAsItsFieldsInOrder) {
    OperationSellEntity sale;
    sale.tick = 29;
    sale.entityTxId = 12;
    amf::Output out;
    sale.write(out);
    // Each number takes four bytes, the highest first.
    EXPECT_EQ(out.take(), (amf::Bytes{0, 0, 0, 29, 0, 0, 0, 12}));
}

TEST(LocalSynchronizationModuleTest, ConfirmsAllReportsAtOnce) {
    Clock clock(Clock::manual);
    Timers timers(clock);
    LocalSynchronizationModule module(timers);
    std::vector<std::pair<int, size_t>> confirmed;
    const auto frame = [&] {
        clock.advance(50);
        timers.runDue();
    };
    // No callback is set yet, so the frame after this report must pass without a call.
    module._send(5, {});
    frame();
    module._incomingOperationsCallback = [&](int tick, const Operations& operations) {
        confirmed.emplace_back(tick, operations.size());
    };
    module._send(7, {std::make_shared<OperationSellEntity>()});
    module._send(9, {});
    frame();
    frame();
    // One call confirms the highest tick together with the orders of both reports, and the second
    // frame doesn't repeat it.
    EXPECT_EQ(confirmed, (std::vector<std::pair<int, size_t>>{{9, 1}}));
    // Ticks must increase from report to report, so the same tick is refused.
    EXPECT_THROW(module._send(9, {}), ArgumentError);
}

}  // namespace
}  // namespace qor
