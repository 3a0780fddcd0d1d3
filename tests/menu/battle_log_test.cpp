/*
 * Runs the real game by scripted input against a server started in the same process, to check what
 * becomes of recorded battles. One test records a practice battle, starts the game again on the
 * same store folder and compares the text printed for the replay with that of the fight. The other
 * plays a second user who uploads hand-made recordings in the server's own message format, then
 * lets the game open them by id. Damaged ones must end in a message and the menu, a good one in a
 * running battle.
 */
#include "online/battle_log.h"

#include <gtest/gtest.h>

#include "base/amf/compression.h"
#include "lockstep/orders.h"
#include "server/temporary_folder.h"
#include "tools/drive/driver.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

struct BattleLogTest : testing::Test {
    BattleLogTest() { open(); }
    // Also called in the middle of a test: naming the same folder and server again starts over
    // with what was stored, but without the login.
    void open() {
        driver.play({("store " + store.path).c_str(), ("server " + server.address()).c_str(),
                     "waitFor \"Practice\" 30", "wait 30"});
    }
    // The driver prints the outcome to standard output, so the captured text serves as the result.
    // Two battles count as equal when these texts are equal.
    std::string result() {
        testing::internal::CaptureStdout();
        driver.run("waitForResult 20000");
        return testing::internal::GetCapturedStdout();
    }

    // The order matters: the server is built from `data.path`, and the folders are destroyed after
    // the server and the driver that use them.
    TemporaryFolder data, store;
    tools::RunningServer server{data.path};
    Driver driver;
};

TEST_F(BattleLogTest, RecordedPracticeBattleIsReplayedWithTheSameResult) {
    driver.play({"click \"Multiplayer\"", "click \"Registration\"", "click _text1", "type Alice",
                 "click _text2", "type alice@example.org", "click _text3", "type secret", "click _text4",
                 "type secret", "click \"Register\"", "waitFor \"Refresh\" 9000", "wait 20"});
    // The control case: before "logBattles" is given, a battle must not offer an id.
    driver.run("battle camp1lev5 normal");
    EXPECT_FALSE(driver.isShown("battle_id")) << "the battle isn't recorded";

    driver.play({"logBattles", "battle camp1lev5 normal", "click battle_id",
                 "order build TowerFactoryNoMetalLevel1Continual 13 7", "wait 300",
                 "order build TowerFactoryParez 9 1"});
    const std::string fought = result();
    driver.run("waitFor \"Practice missions:\" 600");
    // Counts the stored practice results. It is 1 after the fight and must still be 1 after the
    // replay, so a replay never adds a result of its own.
    const auto results = [this] {
        return driver.game().menu()->profile._singleplayerProgress._getAllResults().size();
    };
    EXPECT_EQ(results(), 1u);

    // After a restart and without a login. Orders given during the replay have no effect.
    open();
    driver.play({"replay", "order produce UnitFactoryLightLevel1"});
    EXPECT_EQ(result(), fought);
    driver.run("waitFor \"Practice\" 600");
    EXPECT_EQ(results(), 1u);

    // A replay can be left at any time.
    driver.play({"replay", "click GUI_Menu_In_Game_Settings", "click \"Exit Game\"", "click \"Accept\"",
                 "waitFor \"Practice\" 30"});
}

TEST_F(BattleLogTest, InvalidRecordingsAreRefusedWithAMessage) {
    Network network(server.address());
    tools::Player stranger(network, "Stranger");
    ASSERT_TRUE(stranger.registerUser());
    // Nothing was uploaded under this id, so even a missing recording has to produce the message.
    driver.game()._showAgain("unknown");
    driver.play({"waitFor \"Ok\" 9000", "click \"Ok\"", "wait 1"});

    // The setup of a battle is compressed, while the orders below are sent as plain serialized
    // bytes.
    const auto packed = [](const amf::Record& record) { return amf::compress(amf::toBytes(record)); };
    const auto level = [](const char* id) {
        return RecordedBattleSetup(std::make_shared<PlayedLevelInfo>(id, "easy"));
    };
    const auto order = [](int tick) {
        OperationProducePause pause(0);
        pause.tick = tick;
        return amf::toBytes(pause);
    };
    OperationPortalSend send;  // its types must be registered even before the first battle
    send.tick = 50;
    send.path = {std::make_shared<WaypointBasic>(std::make_shared<WaypointTargetPoint>())};
    // The first four cases fail at the origin: unreadable bytes, a record of another type, a setup
    // without a level, and a level id that is refused. The next four have a good origin and fail
    // at the orders: unreadable bytes, a record that isn't an order, tick 2, and tick 49 after
    // tick 50. The last case shows that several orders may share a tick, here 50.
    const struct {
        amf::Bytes origin;
        std::vector<amf::Bytes> orders;
        bool isValid;
    } cases[] = {
        {{1, 2, 3}, {}, false},
        {packed(OperationProducePause(0)), {}, false},
        {packed(RecordedBattleSetup()), {}, false},
        {packed(level("camp1lev9")), {}, false},
        {packed(level("camp1lev1")), {{1, 2, 3}}, false},
        {packed(level("camp1lev1")), {packed(level("camp1lev1"))}, false},
        {packed(level("camp1lev1")), {order(2)}, false},
        {packed(level("camp1lev1")), {order(50), order(49)}, false},
        {packed(level("camp1lev1")), {order(50), order(50), amf::toBytes(send)}, true},
    };
    int last = 0;
    for (const auto& [origin, orders, isValid] : cases) {
        // The ids run from battle1 to battle9 in the order of the table, and the trace names the
        // failing case.
        const std::string id = "battle" + std::to_string(++last);
        SCOPED_TRACE(id);
        SendGameModelRequest battle;
        battle.GameSessionID = id;
        battle.GameModel = std::make_shared<amf::ByteArray>(origin);
        ASSERT_TRUE(stranger.call(SEND_GAME_MODEL, battle));
        SendOperationRequest operation;
        operation.GameSessionID = id;
        for (const amf::Bytes& each : orders) {
            operation.OperationData = std::make_shared<amf::ByteArray>(each);
            ASSERT_TRUE(stranger.call(SEND_OPERATION, operation));
            // Consecutive numbers keep the orders in sequence. The first order goes out with the
            // default number, because the increment follows the call.
            ++operation.Number;
        }
        if (isValid) {
            driver.play({("replay " + id).c_str(), "wait 100"});
            // A tick above 50 proves that the replay got past all three orders instead of stopping
            // at them.
            EXPECT_GT(driver.battle().world._getCurrentTick(), 50);
        } else {
            driver.game()._showAgain(id);
            driver.play({"waitFor \"Ok\" 9000", "click \"Ok\"", "wait 1"});
            EXPECT_TRUE(driver.isShown("\"Practice\""));
        }
    }
}

}  // namespace
}  // namespace qor
