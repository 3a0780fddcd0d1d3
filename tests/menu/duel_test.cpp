#include <gmock/gmock.h>

#include <fstream>
#include <regex>

#include "server/temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

using testing::MatchesRegex;

// Ticks and worlds, whoever won.
std::string courses(const std::string& results) {
    return std::regex_replace(results, std::regex(": (won|lost)"), "");
}

// Somebody at a machine of his own, who plays by a script.
struct Seat {
    Seat(const std::string& server, const std::string& player) : name(player) {
        write("store " + folder.path + "/store");
        write("server " + server);
        for (const char* line : {"until \"Practice\" 30", "wait 30", "click \"Multiplayer\"",
                                 "click \"Registration\"", "click _text1"})
            write(line);
        write("type " + name);
        write("click _text2");
        write("type " + name + "@example.org");
        for (const char* line : {"click _text3", "type secret", "click _text4", "type secret",
                                 "click \"Register\"", "until \"Refresh\" 9000", "wait 20"})
            write(line);
    }
    void write(const std::string& line) { script << line << std::endl; }

    void host(const std::string& game, const std::string& guest) {
        write("click \"Host\"");
        write("wait 20");
        write("click \"" + name + "'s game\"");
        write("type " + game);
        write("key ENTER");
        write("until \"Start Game\" 9000");
        write("until \"" + guest + "\" 90000");
        write("gone ready_red 9000");
        write("click \"Start Game\"");
    }
    void join(const std::string& game) {
        write("until \"" + game + "\" 90000");
        write("click \"" + game + "\"");
        for (const char* line : {"click \"Join\"", "until \"ready\" 9000", "wait 20", "click \"ready\""})
            write(line);
    }
    // To its end, and back to the lobby.
    void fight(bool attacks) {
        write("until battle_progress 9000");
        write("gone battle_progress 90000");
        if (logs) write("click battle_id");
        if (attacks) write("orders " + folder.path + "/attack");
        for (const char* line : {"result 90000", "until \"Refresh\" 9000", "wait 400"}) write(line);
    }

    // Until the other is gone.
    void win() {
        for (const char* line :
             {"until battle_progress 9000", "until \"Your enemy surrendered.\" 90000", "click \"Ok\"",
              "until Gui_VictoryScreen_Background 30", "until \"Refresh\" 9000", "wait 20"})
            write(line);
    }

    void begin() {
        // Everything that he can pay goes straight to the enemy's base.
        std::ofstream attack(folder.path + "/attack");
        for (int tick = 20; tick < 9000; tick += 100)
            attack << tick << " produce UnitFactoryLightLevel1\n"
                   << tick << " produce UnitFactoryLightBuggy\n";
        for (int tick = 320; tick < 9000; tick += 200)
            attack << tick << " send 0 UnitFactoryLightLevel1 9 UnitFactoryLightBuggy 9\n";
        attack.flush();
        program = popen(("exec timeout 300 build/bin/drive " + folder.path + "/script").c_str(), "r");
    }
    // How the program ends: 0, unless a line of the script fails.
    int end() {
        for (char part[256]; std::fgets(part, sizeof part, program);) said += part;
        return pclose(program);
    }

    const std::string name;
    TemporaryFolder folder;
    std::ofstream script{folder.path + "/script"};
    bool logs = false;
    FILE* program = nullptr;
    std::string said;
};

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

// The first closes his window while the battle loads, the second in the midst of it.
TEST(DuelTest, WhoeverLeavesHasLost) {
    TemporaryFolder data;
    tools::RunningServer server(data.path);
    Seat alice(server.address(), "Alice"), robert(server.address(), "Robert"),
        carol(server.address(), "Carol");
    for (Seat* const guest : {&robert, &carol}) {
        alice.host("Against " + guest->name, guest->name);
        alice.win();
        guest->join("Against " + guest->name);
        guest->write("until battle_progress 9000");
    }
    carol.write("gone battle_progress 90000");
    carol.write("wait 100");
    for (Seat* const seat : {&alice, &robert, &carol}) seat->begin();
    for (Seat* const seat : {&alice, &robert, &carol}) EXPECT_EQ(seat->end(), 0) << seat->name;
}

TEST(DuelTest, IsSeenAgainAsItWasFought) {
    TemporaryFolder data;
    tools::RunningServer server(data.path);
    Seat alice(server.address(), "Alice"), robert(server.address(), "Robert");
    alice.logs = true;
    alice.write("log");
    alice.host("Duel", robert.name);
    robert.join("Duel");
    alice.fight(true);
    robert.fight(false);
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
