/*
 * Tests a group of server processes that serve the same players, and is skipped unless QOR_SERVER
 * is set. Two threads compete for the same names, of which each may be registered once. Then one
 * process is killed, and the players of its rooms must be able to return to their games while
 * other rooms go on undisturbed.
 */
#include <signal.h>

#include <fstream>
#include <thread>

#include "online/messages.h"
#include "temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor::tools {
namespace {

// Run by tools/server_load/test_several_servers.sh.
struct SeveralServersTest : testing::Test {
    void SetUp() override {
        if (!std::getenv("QOR_SERVER")) GTEST_SKIP() << "there is only one";
        server = std::make_unique<RunningServer>(folder.path);
    }

    Messages messages;
    TemporaryFolder folder;
    std::unique_ptr<RunningServer> server;
};

TEST_F(SeveralServersTest, OnlyOneOfTwoConcurrentRegistrationsSucceeds) {
    bool succeeded[2][10];
    std::vector<std::thread> threads;
    // The names differ only in case, so "twin0" and "Twin0" must count as one user. The row is
    // chosen before the thread is added: 0 for "twin", 1 for "Twin". Each thread writes only to
    // its own row and needs no lock.
    for (const std::string name : {"twin", "Twin"})  // with different passwords
        threads.emplace_back([&, name, side = succeeded[threads.size()]] {
            Network network(server->address());
            for (int i = 0; i < 10; ++i) side[i] = Player(network, name + std::to_string(i)).registerUser();
        });
    for (std::thread& thread : threads) thread.join();
    for (int i = 0; i < 10; ++i) EXPECT_NE(succeeded[0][i], succeeded[1][i]) << i;
}

TEST_F(SeveralServersTest, PlayersCanEnterAgainAfterTheServerOfTheirRoomCrashed) {
    struct Room {
        std::string game;
        std::unique_ptr<Player> host, guest;
    };
    Network network(server->address());
    std::vector<Room> rooms(20);
    for (Room& room : rooms) {
        const std::string number = std::to_string(&room - rooms.data());
        room.host = std::make_unique<Player>(network, "Alice" + number);
        room.guest = std::make_unique<Player>(network, "Robert" + number);
        ASSERT_TRUE(room.host->registerUser() && room.guest->registerUser());
        room.game = room.host->createGame();
        ASSERT_TRUE(room.host->enter(room.game) && room.guest->enter(room.game));
    }

    int process = 0;
    std::ifstream(folder.path + "/rooms1.pid") >> process;
    // Without the file, process stays 0, and kill() would then hit the test's own process group.
    ASSERT_GT(process, 0);
    kill(process, SIGKILL);

    int closed = 0;
    for (Room& room : rooms) {
        // Uses the guest's current room, so after a new entry it tests the new connection. A lost
        // connection gives no reply and counts as false.
        const auto isHeard = [&] {
            bool isThere = false;
            room.guest->room->_send("REQUEST_ACK_CALLBACK", {room.guest->name, room.host->name, 1},
                                    [&](const amf::Value& result) { isThere = result.toBool(); });
            room.guest->waitFor([&] { return isThere || !room.guest->room->_isConnected(); });
            return isThere;
        };
        if (isHeard()) continue;
        ++closed;
        ASSERT_TRUE(room.host->enter(room.game) && room.guest->enter(room.game));
        EXPECT_TRUE(isHeard());
    }
    // Some rooms must have been on the killed process, but not all 20.
    EXPECT_GT(closed, 0);
    EXPECT_LT(closed, 20);
}

}  // namespace
}  // namespace qor::tools
