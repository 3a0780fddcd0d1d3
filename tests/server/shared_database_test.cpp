/*
 * Starts two servers with separate folders on one shared database and checks that players can use
 * either. A name registered at both at once must succeed at exactly one, and a game created at the
 * first must stay open to players at the second after the first has stopped.
 */
#include <thread>

#include "temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor::tools {
namespace {

// Needs an empty database that several servers can reach:
//     QOR_TEST_DATABASE="postgresql://host=... dbname=..." build/bin/test_server
//     --gtest_filter='SharedDatabase*'
TEST(SharedDatabaseTest, ServersAreOneForTheirPlayers) {
    if (!std::getenv("QOR_TEST_DATABASE")) GTEST_SKIP() << "no shared database is given";
    registerMessages();
    TemporaryFolder left, right;
    RunningServer first(left.path), second(right.path);
    const RunningServer* servers[] = {&first, &second};

    // Both register the same names at the same time.
    bool succeeded[2][10];
    std::vector<std::thread> threads;
    for (int side = 0; side < 2; ++side)
        threads.emplace_back([&, side] {
            Network network(servers[side]->address());
            for (int i = 0; i < 10; ++i)
                succeeded[side][i] = Player(network, "twin" + std::to_string(i)).registerUser();
        });
    for (std::thread& thread : threads) thread.join();
    for (int i = 0; i < 10; ++i) EXPECT_NE(succeeded[0][i], succeeded[1][i]) << i;

    Network one(first.address()), other(second.address());
    Player alice(one, "Alice"), robert(other, "Robert");
    ASSERT_TRUE(alice.registerUser() && robert.registerUser());
    const std::string game = alice.createGame();
    // Alice's ticket and game come from the first server, so the second can know them only through
    // the database.
    first.stop(9);
    EXPECT_TRUE(robert.enter(game));
    // The object alice is tied to the first server's network, so she needs a new one to return.
    Player again(other, "Alice");
    again.ticket = alice.ticket;
    EXPECT_TRUE(again.enter(game));
    amf::aliases().reset();
}

}  // namespace
}  // namespace qor::tools
