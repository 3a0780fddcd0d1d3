#include <gmock/gmock.h>

#include <regex>

#include "menu/seat.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

using testing::MatchesRegex;

// Ticks and worlds, whoever won.
std::string courses(const std::string& results) {
    return std::regex_replace(results, std::regex(": (won|lost)"), "");
}

// Twice in a row and with the roles changed, from the main screen on, without a restart.
TEST(DuelTest, TwoProgramsFightTheSameBattlesToTheirEnds) {
    TemporaryFolder data;
    tools::RunningServer server(data.path);
    Seat alice(server.address(), "Alice"), robert(server.address(), "Robert");
    const struct {
        const char* game;
        Seat &host, &guest, &winner;
    } duels[] = {{"Duel 1", alice, robert, alice},
                 {"Duel 2", alice, robert, robert},
                 {"Duel 3", robert, alice, robert}};
    for (const auto& [game, host, guest, winner] : duels) {
        host.host(game, guest.name);
        guest.join(game);
        for (Seat* const seat : {&host, &guest}) seat->fight(seat == &winner);
    }
    alice.begin();
    robert.begin();
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(robert.end(), 0);
    EXPECT_THAT(alice.said, MatchesRegex("tick .*: won\ntick .*: lost\ntick .*: lost\n"));
    EXPECT_EQ(courses(robert.said), courses(alice.said));

    registerMessages();
    Network network(server.address());
    tools::Player reader(network, "Alice");
    ASSERT_TRUE(reader.login("secret"));
    GetProfileStatisticsRequest request;
    request.ProfileName = "Alice";
    const auto statistics = reader.call(GET_STATISTICS, request)->ProfileStatistics;
    EXPECT_EQ(statistics->WonBattlesCount, 1);
    EXPECT_EQ(statistics->LostBattlesCount, 2);
    ASSERT_EQ(statistics->MatchArchiveList.size(), 3u);
    for (const auto& match : statistics->MatchArchiveList) EXPECT_TRUE(match->IsConfirmed);
}

TEST(DuelTest, IsSeenAgainAsItWasFought) {
    TemporaryFolder data;
    tools::RunningServer server(data.path);
    Seat alice(server.address(), "Alice"), robert(server.address(), "Robert");
    alice.logs = true;
    alice.write("log");
    alice.host("Duel", robert.name);
    robert.join("Duel");
    alice.fight(true, {"key ENTER", "type well met", "key ENTER"});
    robert.fight(false, {"until \"Alice: well met\" 9000"});
    alice.write("again");
    alice.write("result 90000");
    alice.begin();
    robert.begin();
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(robert.end(), 0);
    const std::string first = alice.said.substr(0, alice.said.size() / 2);
    EXPECT_THAT(first, MatchesRegex("tick .*: won\n"));
    EXPECT_EQ(alice.said, first + first);
}

}  // namespace
}  // namespace qor
