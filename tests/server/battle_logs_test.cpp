/*
 * Checks the server's store of recorded battles: who may write a log, how large it grows, when old
 * ones go and how often they can be read. The fixture's helpers send one request each and reduce
 * the answer to a status code or plain bytes. A log has to be begun by its owner before it takes
 * orders, while an unregistered client can read it.
 */
#include "online/messages.h"
#include "temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor::tools {
namespace {

struct BattleLogsTest : testing::Test {
    BattleLogsTest() { EXPECT_TRUE(alice.registerUser() && robert.registerUser()); }

    static std::shared_ptr<amf::ByteArray> bytes(uint8_t content) {
        return std::make_shared<amf::ByteArray>(amf::Bytes{content});
    }
    int begin(Player& player, const std::string& id, uint8_t content = 1) {
        SendGameModelRequest request;
        request.GameSessionID = id;
        request.GameModel = bytes(content);
        return player.call(SEND_GAME_MODEL, request)->StatusCode;
    }
    int add(Player& player, int number, uint8_t content) {
        SendOperationRequest request;
        request.GameSessionID = "battle";
        request.Number = number;
        request.OperationData = bytes(content);
        return player.call(SEND_OPERATION, request)->StatusCode;
    }
    // Returns the first byte of the stored model, or the status code if there is none. The two
    // can't be confused for failures like 404, since a byte ends at 255.
    int model(const std::string& id) {
        GetGameModelRequest request;
        request.GameSessionID = id;
        const auto answer = anybody.call(GET_GAME_MODEL, request);
        return answer->StatusCode == 200 ? answer->GameModelData->bytes.at(0) : answer->StatusCode;
    }
    amf::Bytes orders() {
        GetGameOperationsRequest request;
        request.GameSessionID = "battle";
        const auto answer = anybody.call(GET_GAME_OPERATIONS, request);
        amf::Bytes all;
        for (const auto& order : answer->OperationsList)
            all.insert(all.end(), order->bytes.begin(), order->bytes.end());
        return all;
    }

    Messages messages;
    // The order matters: the server needs the folder, the network needs the server's address, and
    // the players need the network. They are destroyed in reverse.
    TemporaryFolder folder;
    RunningServer server{folder.path};
    Network network{server.address()};
    Player alice{network, "Alice"}, robert{network, "Robert"}, anybody{network};
};

TEST_F(BattleLogsTest, OnlyTheOwnerAddsOrdersAndEachIsStoredOnce) {
    EXPECT_EQ(begin(anybody, "battle"), 401);
    EXPECT_EQ(add(alice, 0, 7), 400);
    EXPECT_EQ(begin(alice, "battle"), 200);
    EXPECT_EQ(begin(alice, "battle"), 200);  // a repeated request
    EXPECT_EQ(begin(robert, "battle", 2), 400);
    EXPECT_EQ(model("battle"), 1);

    EXPECT_EQ(add(alice, 0, 7), 200);
    EXPECT_EQ(add(alice, 0, 7), 200);
    // Order 1 is still to come, so number 2 would leave a gap.
    EXPECT_EQ(add(alice, 2, 9), 400);
    EXPECT_EQ(add(alice, 1, 8), 200);
    EXPECT_EQ(add(robert, 2, 9), 400);
    EXPECT_EQ(orders(), (amf::Bytes{7, 8}));
}

TEST_F(BattleLogsTest, LogsHaveAMaximumSize) {
    begin(alice, "battle");
    SendOperationRequest order;
    order.GameSessionID = "battle";
    order.OperationData = std::make_shared<amf::ByteArray>(amf::Bytes(4000));
    while (alice.call(SEND_OPERATION, order)->StatusCode == 200 && order.Number < 1000) ++order.Number;
    // With 4000 bytes per order, these bounds put the limit between about 400 kB and 1.2 MB.
    EXPECT_GT(order.Number, 100);
    EXPECT_LT(order.Number, 300);
}

TEST_F(BattleLogsTest, OldLogsAreDeleted) {
    begin(robert, "roberts");
    begin(alice, "battle");
    add(alice, 0, 7);
    // Alice now has begun 21 logs and loses the oldest. Robert's log is older still but stays, so
    // one player's logs don't push out another's.
    for (int i = 0; i < 20; ++i) EXPECT_EQ(begin(alice, "later" + std::to_string(i)), 200);
    EXPECT_EQ(model("battle"), 404);
    EXPECT_EQ(orders(), amf::Bytes());
    EXPECT_EQ(model("later0"), 1);
    EXPECT_EQ(model("roberts"), 1);
}

// While the server reads a recorded battle, other requests wait for the database.
TEST_F(BattleLogsTest, ReplayRequestsAreRateLimited) {
    int answers = 0;
    while (answers < 3000 && anybody.call(GET_GAME_OPERATIONS)) ++answers;
    EXPECT_GT(answers, 50);
    EXPECT_LT(answers, 3000);
}

}  // namespace
}  // namespace qor::tools
