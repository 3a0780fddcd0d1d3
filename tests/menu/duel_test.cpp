/*
 * Lets two complete games, driven by command scripts, fight each other through a real server and
 * compares what they print. The scripts are put together first, then both games are begun, and
 * only then is the end of either awaited, because neither could finish a battle alone. The first
 * test also asks the server for its statistics, the second adds a replay to one player's script.
 */
#include <gmock/gmock.h>

#include <regex>

#include "menu/scripted_player.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

using testing::MatchesRegex;

// Removes "won" and "lost", so that the results of both players can be compared.
std::string courses(const std::string& results) {
    // For example, "tick 500: won" and "tick 500: lost" both become "tick 500", so only the moment
    // of the end is compared.
    return std::regex_replace(results, std::regex(": (won|lost)"), "");
}

// Three battles without a restart, the last one with host and joiner exchanged.
TEST(DuelTest, BothPlayersSeeTheSameBattlesAndResults) {
    TemporaryFolder data;
    tools::RunningServer server(data.path);
    ScriptedPlayer alice(server.address(), "Alice"), robert(server.address(), "Robert");
    // The players are held by reference, so a row can name the same object as host and as winner.
    // That allows the comparison of addresses in the loop below.
    const struct {
        const char* game;
        ScriptedPlayer &host, &joiner, &winner;
    } duels[] = {{"Duel 1", alice, robert, alice},
                 {"Duel 2", alice, robert, robert},
                 {"Duel 3", robert, alice, robert}};
    for (const auto& [game, host, joiner, winner] : duels) {
        host.host(game, joiner.name);
        joiner.join(game);
        for (ScriptedPlayer* const player : {&host, &joiner}) player->playBattle(player == &winner);
    }
    // Both must be running before the first `end()`, or one game would wait for an opponent that
    // hasn't started.
    alice.begin();
    robert.begin();
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(robert.end(), 0);
    // Alice's view of the table above: she wins the first duel and loses the other two.
    EXPECT_THAT(alice.output, MatchesRegex("tick .*: won\ntick .*: lost\ntick .*: lost\n"));
    EXPECT_EQ(courses(robert.output), courses(alice.output));

    registerMessages();
    Network network(server.address());
    // Logs in to the account that Alice's game used, to read what the server stored about the
    // three duels.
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

TEST(DuelTest, RecordedMultiplayerBattleIsReplayedWithTheSameResult) {
    TemporaryFolder data;
    tools::RunningServer server(data.path);
    ScriptedPlayer alice(server.address(), "Alice"), robert(server.address(), "Robert");
    alice.logs = true;
    alice.write("logBattles");
    alice.host("Duel", robert.name);
    robert.join("Duel");
    // The first ENTER opens the chat and the second sends the text. Robert waits for it, so the
    // recorded battle contains a chat message too.
    alice.playBattle(true, {"key ENTER", "type well met", "key ENTER"});
    robert.playBattle(false, {"waitFor \"Alice: well met\" 9000"});
    alice.write("replay");
    alice.write("waitForResult 90000");
    alice.begin();
    robert.begin();
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(robert.end(), 0);
    // Alice prints one line for the battle and one for the replay. If the lines are equal, the
    // first half repeated gives the whole output, with the same tick and the same outcome.
    const std::string first = alice.output.substr(0, alice.output.size() / 2);
    EXPECT_THAT(first, MatchesRegex("tick .*: won\n"));
    EXPECT_EQ(alice.output, first + first);
}

}  // namespace
}  // namespace qor
