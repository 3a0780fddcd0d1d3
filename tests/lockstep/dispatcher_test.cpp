#include "lockstep/dispatcher.h"

#include <gtest/gtest.h>

#include "lockstep/orders.h"
#include "world/core/battle_view.h"
#include "world/core/gui_notifier.h"
#include "world/map/map_logic.h"

namespace qor {
namespace {

// A world with nobody in it, and a line that writes down what is said.
class DispatcherTest : public testing::Test {
protected:
    struct Line : ISynchronizationModule {
        bool _send(int tick, const Operations& operations) override {
            if (!reachable) return false;
            std::string words = std::to_string(tick);
            for (const auto& operation : operations) {
                words += "+" + std::to_string(operation->tick);
                waiting.push_back(operation);
            }
            said.push_back(words);
            last = tick;
            return true;
        }
        void confirm() { _incomingOperationsCallback(last, std::exchange(waiting, {})); }

        bool reachable = true;
        int last = 0;
        Operations waiting;
        std::vector<std::string> said;
    };

    DispatcherTest() : map(makeMap()), world({}, map, view, notifier), dispatcher(world, line, {20, 5}) {}

    static std::unique_ptr<MapDefinition> makeMap() {
        auto made = std::make_unique<MapDefinition>();
        made->_generateDefaultMapy(10, 10);
        return made;
    }
    void run(int untilTick) {
        while (world._getCurrentTick() < untilTick) {
            const int before = world._getCurrentTick();
            world._tickWorld();
            if (world._getCurrentTick() == before && before > 0) line.confirm();
        }
    }

    IBattleView view;
    IGuiNotifier notifier;
    MapLogic map;
    LogicalWorld world;
    Line line;
    Dispatcher dispatcher;
};

TEST_F(DispatcherTest, SaysRegularlyThatThereIsNothingToSay) {
    run(17);
    EXPECT_EQ(line.said, (std::vector<std::string>{"21", "26", "31", "36"}));
}

// Ordered after tick 7, reported with tick 28, carried out in tick 29 by everybody.
TEST_F(DispatcherTest, OrdersTakeEffectAtOneTickForAll) {
    run(7);
    dispatcher._acceptOperation(OperationSellEntity());
    dispatcher._acceptOperation(OperationSellEntity());
    run(13);
    EXPECT_EQ(line.said, (std::vector<std::string>{"21", "26", "28+29+29", "33"}));
}

TEST_F(DispatcherTest, TheWorldWaitsForTheOthers) {
    for (int i = 0; i < 10; ++i) world._tickWorld();
    EXPECT_EQ(world._getCurrentTick(), 2);
    line.confirm();
    for (int i = 0; i < 40; ++i) world._tickWorld();
    EXPECT_EQ(world._getCurrentTick(), 21);
    dispatcher._disableSending();
    for (int i = 0; i < 40; ++i) world._tickWorld();
    EXPECT_EQ(world._getCurrentTick(), 61);
}

// What couldn't be sent is sent later, for a later tick.
TEST_F(DispatcherTest, OrdersOutliveABrokenLine) {
    run(3);
    line.reachable = false;
    dispatcher._acceptOperation(OperationSellEntity());
    run(8);
    line.reachable = true;
    run(9);
    EXPECT_EQ(line.said, (std::vector<std::string>{"21", "29+30"}));
}

// While the world waits, the others may be waiting for just that report.
TEST_F(DispatcherTest, ReportsAreTriedAgainWhileTheWorldWaits) {
    run(2);
    line.confirm();
    line.reachable = false;
    for (int frame = 0; frame < 100; ++frame) world._tickWorld();
    ASSERT_EQ(world._getCurrentTick(), 21);
    dispatcher._acceptOperation(OperationSellEntity());
    line.reachable = true;
    for (int frame = 0; frame < 3; ++frame) world._tickWorld();
    EXPECT_EQ(line.said, (std::vector<std::string>{"21", "41+42"}));
}

TEST_F(DispatcherTest, ConfirmationsAheadOfTimeAreASynchronizationError) {
    run(3);
    EXPECT_THROW(line._incomingOperationsCallback(500, {}), IllegalOperationError);
}

TEST(OperationTest, TravelsAsItsFieldsInOrder) {
    OperationSellEntity sale;
    sale.tick = 29;
    sale.entityTxId = 12;
    amf::Output out;
    sale.write(out);
    EXPECT_EQ(out.take(), (amf::Bytes{0, 0, 0, 29, 0, 0, 0, 12}));
}

TEST(LocalSynchronizationModuleTest, ConfirmsEverythingThatWasSaid) {
    Clock clock(Clock::byHand);
    Timers timers(clock);
    LocalSynchronizationModule module(timers);
    std::vector<std::pair<int, size_t>> confirmed;
    const auto frame = [&] {
        clock.advance(50);
        timers.frame();
    };
    module._send(5, {});
    frame();
    module._incomingOperationsCallback = [&](int tick, const Operations& operations) {
        confirmed.emplace_back(tick, operations.size());
    };
    module._send(7, {std::make_shared<OperationSellEntity>()});
    module._send(9, {});
    frame();
    frame();
    EXPECT_EQ(confirmed, (std::vector<std::pair<int, size_t>>{{9, 1}}));
    EXPECT_THROW(module._send(9, {}), ArgumentError);
}

}  // namespace
}  // namespace qor
