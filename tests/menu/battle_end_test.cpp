/*
 * Plays whole battles over a running server and checks which result the server's statistics then
 * show for each player. Scripted players get their commands in advance, run them from begin() on
 * and return an exit code from end(). A rival is instead steered step by step by the test and can
 * send what the normal game wouldn't. Where a connection has to break or stall, one player is
 * connected through a proxy. Tests synchronize with a script through its `status` command, whose
 * output waitForOutput() waits for.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "menu/rival.h"
#include "menu/scripted_player.h"
#include "online/tcp_proxy.h"

namespace qor {
namespace {

// LEFT waits for the message that the opponent has gone. The joiner has a defeat screen of its
// own, so the right constant depends on who hosts the battle.
constexpr const char *LEFT = "waitFor \"Your enemy surrendered.\" 90000", *OK = "click \"Ok\"",
                     *VICTORY = "waitFor Gui_VictoryScreen_Background 30",
                     *DEFEAT = "waitFor Gui_DefeatScreen_Background 30",
                     *JOINERS_DEFEAT = "waitFor Gui_DefeatScreen_Red 30",
                     *OPTIONS = "click GUI_Menu_In_Game_Settings", *EXIT = "click \"Exit Game\"",
                     *ACCEPT = "click \"Accept\"";

// A network connection to the server that can be interrupted. It works in a thread of its own.
struct WorkingCable {
    explicit WorkingCable(const std::string& server) : cable(server) {}
    ~WorkingCable() {
        // Must be set before join(), which otherwise would wait forever for the loop to end.
        ends = true;
        work.join();
    }
    TcpProxy cable;
    // `tears` is a single event: the thread resets it and closes the connections once, so new ones
    // can be made. `isCut` is a state: the cable stays stalled until it is set to false again.
    std::atomic<bool> tears = false, isCut = false, ends = false;
    // Declared last, because the thread starts at once and uses the cable and the flags, which
    // must exist by then.
    std::thread work{[this] {
        while (!ends) {
            if (tears.exchange(false)) cable.closeAll();
            cable.isStalled = isCut;
            cable.poll();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }};
};

// Alice hosts one battle, and the server's statistics show how it has ended.
struct BattleEndsTest : testing::Test {
    BattleEndsTest() { registerMessages(); }

    void meet(ScriptedPlayer& joiner) {
        alice.host("Duel", joiner.name);
        joiner.join("Duel");
    }
    // All players must have begun before the first end() is awaited, since their scripts wait for
    // each other.
    void play(std::initializer_list<ScriptedPlayer*> players) {
        for (ScriptedPlayer* const player : players) player->begin();
        for (ScriptedPlayer* const player : players) EXPECT_EQ(player->end(), 0) << player->name;
    }
    // Returns the player's numbers of won, lost and abandoned battles, or "unknown" if the server has no
    // report.
    std::string standing(const std::string& name) {
        Network network(server.address());
        tools::Player reader(network, "Reader");
        // The first call in a test registers the reader, and later ones log in. If both fail, the
        // returned fault shows up in the failed comparison.
        if (!reader.login("secret of Reader") && !reader.registerUser()) return reader.fault;
        GetProfileStatisticsRequest request;
        request.ProfileName = name;
        // A report can arrive after the players have ended, so the server is asked up to 100
        // times. The archive shows whether there is a battle at all; the three numbers couldn't,
        // as they may all be 0.
        for (int tries = 0; tries < 100; ++tries) {
            const auto known = reader.call(GET_STATISTICS, request)->ProfileStatistics;
            if (!known->MatchArchiveList.empty())
                return fmt::format("won {}, lost {}, left {}", known->WonBattlesCount,
                                   known->LostBattlesCount, known->LeavedBattlesCount);
            // The condition never holds, so this is simply a pause.
            reader.waitFor([] { return false; }, 100);
        }
        return "unknown";
    }

    // The order matters: the server needs the folder's path, and Alice needs the server's address.
    TemporaryFolder data;
    tools::RunningServer server{data.path};
    ScriptedPlayer alice{server.address(), "Alice"};
};
// NO_WINNER means that a battle was recorded but counts for nobody. That differs from "unknown",
// where no battle was recorded.
constexpr const char *WON = "won 1, lost 0, left 0", *LOST = "won 0, lost 1, left 0",
                     *ABANDONED = "won 0, lost 0, left 1", *NO_WINNER = "won 0, lost 0, left 0";

// Alice closes the window as soon as she reads that she has won.
TEST_F(BattleEndsTest, VictoryCountsWhenBothPlayersCloseTheWindow) {
    ScriptedPlayer robert(server.address(), "Robert");
    meet(robert);
    robert.beginBattle();
    alice.beginBattle();
    // Robert's script has nothing after the beginning of the battle, so he leaves then. The wait
    // after closeWindow leaves time for Alice's result to reach the server.
    alice.write({LEFT, "closeWindow", "wait 600"});
    play({&alice, &robert});
    EXPECT_EQ(standing("Alice"), WON);
    EXPECT_EQ(standing("Robert"), ABANDONED);
}

TEST_F(BattleEndsTest, PlayerWhoseConnectionBreaksHasLeftTheBattle) {
    WorkingCable line(server.address());
    ScriptedPlayer robert(line.cable.address, "Robert");
    meet(robert);
    robert.beginBattle();
    robert.write({"wait 400", "status", "waitFor \"Connection lost\" 9000", OK, JOINERS_DEFEAT});
    alice.beginBattle();
    alice.write({LEFT, OK, VICTORY});
    alice.goBack();
    alice.begin();
    robert.begin();
    // Robert's `status` comes after a wait of 400, so the cable tears in a running battle and not
    // while it loads.
    robert.waitForOutput();
    line.tears = true;
    EXPECT_EQ(robert.end(), 0);
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), WON);
    EXPECT_EQ(standing("Robert"), ABANDONED);
}

// Leaving a silent opponent is no defeat. But here the player's own connection is broken.
TEST_F(BattleEndsTest, ClosingTheWindowWhileDisconnectedCountsAsLeaving) {
    WorkingCable line(server.address());
    ScriptedPlayer robert(line.cable.address, "Robert");
    Rival rival(server.address(), "Rival");
    robert.host("Duel", "Rival");
    robert.beginBattle();
    robert.write({"wait 600", "closeWindow", "battle camp1lev5 easy", "status",
                  "wait 2000"});  // `status` tells this test that the window has closed
    robert.begin();
    rival.join("Robert");
    ASSERT_TRUE(rival.until([&] { return rival.ticks() > 100; }));
    // The battle has passed tick 100, and Robert's script is still in its wait of 600. The cable
    // must be cut before that wait ends, so that he closes the window without a connection.
    line.isCut = true;
    robert.waitForOutput();
    line.isCut = false;
    // The winner's name comes before the loser's. Robert's cable works again by now, so his own
    // account of the battle can reach the server as well.
    rival.player().reportEnd(rival.game(), "Rival", "Robert", connectionLost);
    EXPECT_EQ(robert.end(), 0);
    EXPECT_EQ(standing("Rival"), WON);
    EXPECT_EQ(standing("Robert"), ABANDONED);
}

// After reconnecting, the server answers before the opponent's orders arrive.
TEST_F(BattleEndsTest, ClosingTheWindowRightAfterReconnectingCountsAsLeaving) {
    WorkingCable line(server.address());
    ScriptedPlayer robert(line.cable.address, "Robert");
    Rival rival(server.address(), "Rival");
    // The rival doesn't advance the battle by itself, so it stops at the tick given to
    // fightUntil().
    rival.fights = false;
    robert.host("Duel", "Rival");
    robert.beginBattle();
    // The first `status` tells the test to cut the cable and the second to restore it. The window
    // closes 50 later, when the connection is back but the rival still gives no new orders.
    robert.write({"wait 60", "status", "wait 80", "status", "wait 50", "closeWindow", "wait 600"});
    robert.begin();
    rival.join("Robert");
    ASSERT_TRUE(rival.until([&] { return rival.isFighting(); }));
    rival.fightUntil(100);
    rival.until([] { return false; }, 20);
    robert.waitForOutput();
    line.isCut = true;
    robert.waitForOutput();
    line.isCut = false;
    EXPECT_EQ(robert.end(), 0);
    rival.player().reportEnd(rival.game(), "Rival", "Robert", connectionLost);
    EXPECT_EQ(standing("Rival"), WON);
    EXPECT_EQ(standing("Robert"), ABANDONED);
}

TEST_F(BattleEndsTest, BattleLeftDuringLoadingHasNoWinner) {
    ScriptedPlayer robert(server.address(), "Robert");
    meet(robert);
    robert.write({"waitFor battle_progress 9000", "closeWindow", "wait 400"});
    alice.write({"waitFor \"Game closed.\" 90000", OK});
    alice.goBack();
    play({&alice, &robert});
    // No report ever comes, so standing() uses up all its tries before it returns "unknown".
    EXPECT_EQ(standing("Alice"), "unknown");
}

// A modified program keeps Alice waiting until she closes the window, and reports a victory.
TEST_F(BattleEndsTest, VictoryCantBeClaimedIfTheBattleNeverBegan) {
    Rival rival(server.address(), "Rival");
    alice.host("Duel", "Rival");
    alice.write({"waitFor battle_progress 9000", "closeWindow", "wait 400"});
    alice.begin();
    rival.join("Alice");
    // The rival can be alone just after joining. Without waiting for Alice first, the second
    // condition could hold before she has come and gone.
    ASSERT_TRUE(rival.until([&] { return !rival.isAlone(); }) &&
                rival.until([&] { return rival.isAlone(); }));
    rival.player().reportEnd(rival.game(), "Rival", "Alice", connectionLost);
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), "unknown");
}

TEST_F(BattleEndsTest, BattleHasNoWinnerIfTheServerCrashes) {
    ScriptedPlayer robert(server.address(), "Robert");
    meet(robert);
    for (ScriptedPlayer* const player : {&alice, &robert}) {
        player->beginBattle();
        // Both players see a defeat when the server vanishes. The final wait keeps their programs
        // running while the server starts again, so that their results can still be recorded.
        player->write({"wait 400", "status", "waitFor \"Connection lost\" 9000", OK,
                       player == &alice ? DEFEAT : JOINERS_DEFEAT, "wait 2000"});
        player->begin();
    }
    alice.waitForOutput();
    robert.waitForOutput();
    // SIGKILL can't be handled, so the server has no chance to finish the battle or to inform the
    // players.
    server.stop(SIGKILL);
    server.start();
    for (ScriptedPlayer* const player : {&alice, &robert}) {
        EXPECT_EQ(player->end(), 0);
        EXPECT_EQ(standing(player->name), NO_WINNER);
    }
}

TEST_F(BattleEndsTest, GivingUpIsADefeatAlsoInTheRecordedBattle) {
    ScriptedPlayer robert(server.address(), "Robert");
    meet(robert);
    for (ScriptedPlayer* const player : {&alice, &robert}) {
        // Has to come before the battle begins, because the later `replay` needs its log.
        player->write("logBattles");
        player->beginBattle();
        player->write("click battle_id");
    }
    robert.write({"wait 400", OPTIONS, EXIT, ACCEPT, JOINERS_DEFEAT});
    alice.write({"waitFor \"Robert gave up.\" 9000", VICTORY});
    for (ScriptedPlayer* const player : {&alice, &robert}) {
        player->goBack();
        player->write({"replay", "waitForResult 9000"});
    }
    play({&alice, &robert});
    EXPECT_EQ(standing("Alice"), WON);
    EXPECT_EQ(standing("Robert"), LOST);
    // Two empty outputs would be equal, so that is ruled out first. Only the part before the first
    // colon must agree, because the result after it depends on the player.
    EXPECT_NE(alice.output, "");
    EXPECT_EQ(alice.output.substr(0, alice.output.find(':')),
              robert.output.substr(0, robert.output.find(':')));
}

// The opponent uses a modified program and joins Alice's game.
struct ModifiedOpponentTest : BattleEndsTest {
    // These commands come first in Alice's script, so whatever a test writes to her takes place
    // after the battle has begun.
    ModifiedOpponentTest() {
        alice.write("logBattles");
        alice.host("Duel", "Rival");
        alice.beginBattle();
    }
    // Tests complete Alice's script and set rival.fights before calling this, since both players
    // act from here on.
    void begin() {
        alice.begin();
        rival.join("Alice");
        ASSERT_TRUE(rival.until([&] { return rival.isFighting(); }));
    }
    // Alice may take long to give up on the rival, hence the limit of 60000. Her exit code is
    // collected after she has left the room.
    void end() {
        EXPECT_TRUE(rival.until([&] { return rival.isAlone(); }, 60000));
        EXPECT_EQ(alice.end(), 0);
    }
    Rival rival{server.address(), "Rival"};
};

// The recorded battle ends with the same victory.
TEST_F(ModifiedOpponentTest, InvalidMessageIsADefeat) {
    alice.write({"click battle_id", LEFT, OK, VICTORY});
    alice.goBack();
    alice.write({"replay", "waitForResult 9000"});
    begin();
    rival.until([&] { return rival.ticks() > 100; });
    rival.send("_noopReceiveCallback", {1, 2, 3});
    end();
    EXPECT_TRUE(alice.output.ends_with(": won\n")) << alice.output;
    EXPECT_EQ(standing("Alice"), WON);
    EXPECT_EQ(standing("Rival"), ABANDONED);
}

// Otherwise Alice would have to fight for an hour against an opponent who has gone.
TEST_F(ModifiedOpponentTest, ReportingTicksFarAheadAndLeavingIsADefeat) {
    // The limit is 3000 here instead of the 90000 in LEFT: the victory must come soon after the
    // rival has left, not after the ticks it has reported.
    alice.write({"waitFor \"Your enemy surrendered.\" 3000", OK, VICTORY});
    alice.goBack();
    begin();
    rival.until([&] { return rival.ticks() > 100; });  // by then, the battle has begun in Alice's game too
    // Each round reports 900 more ticks, 90000 in total. At 30 ticks a second, that is 3000
    // seconds or 50 minutes of battle.
    for (int i = 0; i < 100; ++i) rival.fightUntil(rival.ticks() + 900);
    rival.until([] { return false; }, 1000);
    rival.leave();
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), WON);
}

TEST_F(ModifiedOpponentTest, SilentOpponentHasLeft) {
    alice.write({LEFT, OK, VICTORY});
    alice.goBack();
    rival.fights = false;
    begin();
    end();
    EXPECT_EQ(standing("Alice"), WON);
}

TEST_F(ModifiedOpponentTest, ClosingTheWindowDuringAStallIsNoDefeat) {
    alice.write({"wait 300", "closeWindow", "wait 600"});
    rival.fights = false;
    begin();
    EXPECT_TRUE(rival.until([&] { return rival.isAlone(); }));
    // The rival claims the victory, as after a lost connection. It was the rival who stalled the
    // battle, so neither player may gain or lose by it.
    rival.player().reportEnd(rival.game(), "Rival", "Alice", connectionLost);
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), NO_WINNER);
    EXPECT_EQ(standing("Rival"), NO_WINNER);
}

// The opponent lets the battle run for one second in six. In this test, a second takes 30 ms.
TEST_F(ModifiedOpponentTest, RepeatedlyStallingTheBattleIsADefeat) {
    alice.write({"fastTimeouts", LEFT, OK, VICTORY});
    alice.goBack();
    rival.fights = false;
    begin();
    while (!rival.isAlone()) {
        // A round lets 30 ticks pass, one second of battle, and is then silent for 6 * 30 = 180
        // ms, which counts as six seconds with `fastTimeouts`.
        rival.fightUntil(rival.ticks() + 30);
        rival.until([&] { return rival.isAlone(); }, 6 * 30);
    }
    // More than 300 ticks take about ten rounds. So it is the repetition that ends the battle and
    // not the first pause.
    EXPECT_GT(rival.ticks(), 300);
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), WON);
    EXPECT_EQ(standing("Rival"), ABANDONED);
}

// The opponent lets the battle advance by a single tick now and then.
TEST_F(ModifiedOpponentTest, ClosingTheWindowOfAVerySlowBattleIsNoDefeat) {
    alice.write({"wait 900", "closeWindow", "wait 600"});
    rival.fights = false;
    begin();
    // The limit of 300 ticks ends the loop even if Alice never leaves.
    while (!rival.isAlone() && rival.ticks() < 300) {
        rival.until([&] { return rival.isAlone(); }, 150);  // milliseconds; 30 frames of Alice's game
        rival.fightUntil(rival.ticks() + 1);
    }
    rival.player().reportEnd(rival.game(), "Rival", "Alice", connectionLost);
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), NO_WINNER);
    EXPECT_EQ(standing("Rival"), NO_WINNER);
}

TEST_F(ModifiedOpponentTest, GivingUpDuringAStallIsNoDefeat) {
    alice.write({"wait 300", OPTIONS, EXIT, ACCEPT});
    alice.goBack();
    rival.fights = false;
    begin();
    EXPECT_TRUE(rival.until([&] { return rival.isAlone(); }, 60000));
    // Alice has given up, so the rival reports a plain defeat without connectionLost. Because of
    // the stall, even that must not count.
    rival.player().reportEnd(rival.game(), "Rival", "Alice");
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), NO_WINNER);
    EXPECT_EQ(standing("Rival"), NO_WINNER);
}

TEST_F(ModifiedOpponentTest, BattleHasNoWinnerIfTheWorldsDiffer) {
    alice.write({"waitFor \"Error\" 9000", OK});
    alice.goBack();
    begin();
    rival.until([&] { return rival.ticks() > 100; });
    amf::Output hash;
    // The first number is the tick to which the hash belongs. The battle is only a little past
    // tick 100, so Alice's game has yet to reach 300 and can compare its own world there.
    for (const int number : {300, 1, 2}) hash.writeInt(number);
    rival.send("_worldHashCallback", hash.take());
    end();
    EXPECT_EQ(standing("Alice"), NO_WINNER);
    std::ifstream crashes(data.path + "/crashes.log");
    const std::string noted{std::istreambuf_iterator(crashes), {}};
    EXPECT_NE(noted.find("the world of Rival is another at tick 300 world:"), std::string::npos) << noted;
}

// A modified program can prevent Alice's victory, but not win itself.
TEST_F(ModifiedOpponentTest, BattleHasNoWinnerIfBothPlayersClaimVictory) {
    alice.write({LEFT, OK, VICTORY});
    alice.goBack();
    begin();
    rival.until([&] { return rival.ticks() > 100; });
    rival.player().reportEnd(rival.game(), "Rival", "Alice", connectionLost);
    // Must be read before the rival leaves. Until then there is only the rival's claim, which
    // makes Alice the one who abandoned the battle; her own claim of victory follows and cancels
    // it, leaving no winner.
    const std::string early = standing("Alice");
    rival.leave();
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(early, ABANDONED);
    EXPECT_EQ(standing("Alice"), NO_WINNER);
}

}  // namespace
}  // namespace qor
