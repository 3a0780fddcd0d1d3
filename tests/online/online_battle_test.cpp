#include <fmt/format.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "base/files.h"
#include "server/temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

// Runs the program `peers`. `output` waits for its end and returns what it has printed.
struct PeersProcess {
    explicit PeersProcess(const std::string& arguments)
        : pipe(popen(fmt::format("exec timeout 60 '{}' {} 2>&1", programPath("peers"), arguments).c_str(),
                     "r")) {}
    std::string output() {
        std::string text;
        for (char part[256]; std::fgets(part, sizeof part, pipe);) text += part;
        pclose(pipe);
        return text;
    }
    FILE* pipe;
};

TEST(OnlineBattleTest, BothGamesSimulateTheSameBattle) {
    TemporaryFolder folder;
    tools::RunningServer server(folder.path);
    PeersProcess joiner(fmt::format("'{}' join Robert Alice 2", server.address()));
    PeersProcess host(fmt::format("'{}' host Alice 2 3000", server.address()));
    const std::string report = host.output();
    EXPECT_TRUE(report.starts_with("2 battles, 6000 ticks")) << report;
    EXPECT_EQ(joiner.output(), report);
}

// Packets are delayed, reordered or lost, and every 8 seconds the network fails for 3 seconds.
TEST(OnlineBattleTest, ABadNetworkDoesntEndOrChangeBattles) {
    if (geteuid() != 0 || access("/dev/net/tun", W_OK) != 0)
        GTEST_SKIP() << "needs root and network namespaces";
    setenv("PROGRAMS", std::filesystem::path(programPath("peers")).parent_path().c_str(), 1);
    EXPECT_EQ(std::system("tools/peers/rough_battles.sh 3 1 300 50 50 20 20 3 8"), 0);
}

}  // namespace
}  // namespace qor
