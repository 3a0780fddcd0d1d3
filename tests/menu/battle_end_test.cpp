#include <fmt/format.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "menu/rival.h"
#include "menu/seat.h"
#include "online/cable.h"

namespace qor {
namespace {

constexpr const char *LEFT = "until \"Your enemy surrendered.\" 90000", *OK = "click \"Ok\"",
                     *VICTORY = "until Gui_VictoryScreen_Background 30",
                     *DEFEAT = "until Gui_DefeatScreen_Background 30",
                     *GUESTS_DEFEAT = "until Gui_DefeatScreen_Red 30",
                     *OPTIONS = "click GUI_Menu_In_Game_Settings", *EXIT = "click \"Exit Game\"",
                     *ACCEPT = "click \"Accept\"";

// A cable that works by itself.
struct WorkingCable {
    explicit WorkingCable(const std::string& server) : cable(server) {}
    ~WorkingCable() {
        ends = true;
        work.join();
    }
    Cable cable;
    std::atomic<bool> tears = false, isCut = false, ends = false;
    std::thread work{[this] {
        while (!ends) {
            if (tears.exchange(false)) cable.tear();
            cable.isCut = isCut;
            cable.poll();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }};
};

// One battle between Alice, who hosts, and somebody else.
struct BattleEndsTest : testing::Test {
    BattleEndsTest() { registerMessages(); }

    void meet(Seat& guest) {
        alice.host("Duel", guest.name);
        guest.join("Duel");
    }
    void play(std::initializer_list<Seat*> seats) {
        for (Seat* const seat : seats) seat->begin();
        for (Seat* const seat : seats) EXPECT_EQ(seat->end(), 0) << seat->name;
    }
    // How many such battles he has won, lost and left, once the server knows of any.
    std::string standing(const std::string& name) {
        Network network(server.address());
        tools::Player reader(network, "Reader");
        if (!reader.login("secret of Reader") && !reader.registerUser()) return reader.fault;
        GetProfileStatisticsRequest request;
        request.ProfileName = name;
        for (int tries = 0; tries < 100; ++tries) {
            const auto known = reader.call(GET_STATISTICS, request)->ProfileStatistics;
            if (!known->MatchArchiveList.empty())
                return fmt::format("won {}, lost {}, left {}", known->WonBattlesCount,
                                   known->LostBattlesCount, known->LeavedBattlesCount);
            reader.waitFor([] { return false; }, 100);
        }
        return "unknown";
    }

    TemporaryFolder data;
    tools::RunningServer server{data.path};
    Seat alice{server.address(), "Alice"};
};
constexpr const char *WON = "won 1, lost 0, left 0", *LOST = "won 0, lost 1, left 0",
                     *ABANDONED = "won 0, lost 0, left 1", *NOBODYS = "won 0, lost 0, left 0";

// And it isn't lost with the window, even where the other closed his at once.
TEST_F(BattleEndsTest, WhoseOpponentLeavesKeepsTheVictoryThatHeWasToldOf) {
    Seat robert(server.address(), "Robert");
    meet(robert);
    robert.beginBattle();
    alice.beginBattle();
    alice.write({LEFT, "close", "wait 600"});
    play({&alice, &robert});
    EXPECT_EQ(standing("Alice"), WON);
    EXPECT_EQ(standing("Robert"), ABANDONED);
}

TEST_F(BattleEndsTest, WhoseLineBreaksLosesToHimWhoClaimsTheVictory) {
    WorkingCable line(server.address());
    Seat robert(line.cable.address, "Robert");
    meet(robert);
    robert.beginBattle();
    robert.write({"wait 400", "tell", "until \"Connection lost\" 9000", OK, GUESTS_DEFEAT});
    alice.beginBattle();
    alice.write({LEFT, OK, VICTORY});
    alice.goBack();
    alice.begin();
    robert.begin();
    robert.hear();
    line.tears = true;
    EXPECT_EQ(robert.end(), 0);
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), WON);
    EXPECT_EQ(standing("Robert"), ABANDONED);
}

// He is about to lose, and hopes that his program takes the other for silent.
TEST_F(BattleEndsTest, WhoPullsThePlugAndClosesTheWindowHasLeft) {
    WorkingCable line(server.address());
    Seat robert(line.cable.address, "Robert");
    Rival rival(server.address(), "Rival");
    robert.host("Duel", "Rival");
    robert.beginBattle();
    robert.write({"wait 600", "close", "battle camp1lev5 easy", "tell", "wait 2000"});  // that it is closed
    robert.begin();
    rival.join("Robert");
    ASSERT_TRUE(rival.until([&] { return rival.ticks() > 100; }));
    line.isCut = true;
    robert.hear();
    line.isCut = false;
    rival.player().reportEnd(rival.game(), "Rival", "Robert", connectionLost);
    EXPECT_EQ(robert.end(), 0);
    EXPECT_EQ(standing("Rival"), WON);
    EXPECT_EQ(standing("Robert"), ABANDONED);
}

// Nor does it help when the line is back, and the server answers before the other does.
TEST_F(BattleEndsTest, WhoseOwnLineIsSlowAndClosesTheWindowHasLeft) {
    WorkingCable line(server.address());
    Seat robert(line.cable.address, "Robert");
    Rival rival(server.address(), "Rival");
    rival.fights = false;
    robert.host("Duel", "Rival");
    robert.beginBattle();
    robert.write({"wait 60", "tell", "wait 80", "tell", "wait 50", "close", "wait 600"});
    robert.begin();
    rival.join("Robert");
    ASSERT_TRUE(rival.until([&] { return rival.isFighting(); }));
    rival.fightUntil(100);
    rival.until([] { return false; }, 20);
    robert.hear();
    line.isCut = true;
    robert.hear();
    line.isCut = false;
    EXPECT_EQ(robert.end(), 0);
    rival.player().reportEnd(rival.game(), "Rival", "Robert", connectionLost);
    EXPECT_EQ(standing("Rival"), WON);
    EXPECT_EQ(standing("Robert"), ABANDONED);
}

TEST_F(BattleEndsTest, NobodyWinsBeforeTheFirstTick) {
    Seat robert(server.address(), "Robert");
    meet(robert);
    robert.write({"until battle_progress 9000", "close", "wait 400"});
    alice.write({"until \"Game closed.\" 90000", OK});
    alice.goBack();
    play({&alice, &robert});
    EXPECT_EQ(standing("Alice"), "unknown");
}

// Who is kept waiting there for long, closes the window.
TEST_F(BattleEndsTest, NobodyTakesABattleThatNeverBegan) {
    Rival rival(server.address(), "Rival");
    alice.host("Duel", "Rival");
    alice.write({"until battle_progress 9000", "close", "wait 400"});
    alice.begin();
    rival.join("Alice");
    ASSERT_TRUE(rival.until([&] { return !rival.isAlone(); }) &&
                rival.until([&] { return rival.isAlone(); }));
    rival.player().reportEnd(rival.game(), "Rival", "Alice", connectionLost);
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), "unknown");
}

TEST_F(BattleEndsTest, NobodyWinsWhenTheServerDies) {
    Seat robert(server.address(), "Robert");
    meet(robert);
    for (Seat* const seat : {&alice, &robert}) {
        seat->beginBattle();
        seat->write({"wait 400", "tell", "until \"Connection lost\" 9000", OK,
                     seat == &alice ? DEFEAT : GUESTS_DEFEAT, "wait 2000"});
        seat->begin();
    }
    alice.hear();
    robert.hear();
    server.stop(SIGKILL);
    server.start();
    for (Seat* const seat : {&alice, &robert}) {
        EXPECT_EQ(seat->end(), 0);
        EXPECT_EQ(standing(seat->name), NOBODYS);
    }
}

TEST_F(BattleEndsTest, WhoGivesUpHasLostAndTheLogShowsIt) {
    Seat robert(server.address(), "Robert");
    meet(robert);
    for (Seat* const seat : {&alice, &robert}) {
        seat->write("log");
        seat->beginBattle();
        seat->write("click battle_id");
    }
    robert.write({"wait 400", OPTIONS, EXIT, ACCEPT, GUESTS_DEFEAT});
    alice.write({"until \"Robert gave up.\" 9000", VICTORY});
    for (Seat* const seat : {&alice, &robert}) {
        seat->goBack();
        seat->write({"again", "result 9000"});
    }
    play({&alice, &robert});
    EXPECT_EQ(standing("Alice"), WON);
    EXPECT_EQ(standing("Robert"), LOST);
    EXPECT_NE(alice.said, "");
    EXPECT_EQ(alice.said.substr(0, alice.said.find(':')), robert.said.substr(0, robert.said.find(':')));
}

// Against a changed program, which joins Alice's game.
struct RivalEndsTest : BattleEndsTest {
    RivalEndsTest() {
        alice.write("log");
        alice.host("Duel", "Rival");
        alice.beginBattle();
    }
    void begin() {
        alice.begin();
        rival.join("Alice");
        ASSERT_TRUE(rival.until([&] { return rival.isFighting(); }));
    }
    void end() {
        EXPECT_TRUE(rival.until([&] { return rival.isAlone(); }, 60000));
        EXPECT_EQ(alice.end(), 0);
    }
    Rival rival{server.address(), "Rival"};
};

// Also where the battle is seen again.
TEST_F(RivalEndsTest, WhoBreaksTheRulesHasLeft) {
    alice.write({"click battle_id", LEFT, OK, VICTORY});
    alice.goBack();
    alice.write({"again", "result 9000"});
    begin();
    rival.until([&] { return rival.ticks() > 100; });
    rival.send("_noopReceiveCallback", {1, 2, 3});
    end();
    EXPECT_TRUE(alice.said.ends_with(": won\n")) << alice.said;
    EXPECT_EQ(standing("Alice"), WON);
    EXPECT_EQ(standing("Rival"), ABANDONED);
}

// She would fight for an hour against nobody.
TEST_F(RivalEndsTest, WhoSpeaksForTheFutureAndGoesHasLeft) {
    alice.write({"until \"Your enemy surrendered.\" 3000", OK, VICTORY});
    alice.goBack();
    begin();
    rival.until([&] { return rival.ticks() > 100; });  // else it has only begun for him
    for (int i = 0; i < 100; ++i) rival.fightUntil(rival.ticks() + 900);
    rival.until([] { return false; }, 1000);
    rival.leave();
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), WON);
}

TEST_F(RivalEndsTest, WhoSaysNothingHasLeft) {
    alice.write({LEFT, OK, VICTORY});
    alice.goBack();
    rival.fights = false;
    begin();
    end();
    EXPECT_EQ(standing("Alice"), WON);
}

// She sees a field that stands still, and closes the window.
TEST_F(RivalEndsTest, WhoSaysNothingUntilTheOtherGoesHasntWon) {
    alice.write({"wait 300", "close", "wait 600"});
    rival.fights = false;
    begin();
    EXPECT_TRUE(rival.until([&] { return rival.isAlone(); }));
    rival.player().reportEnd(rival.game(), "Rival", "Alice", connectionLost);
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), NOBODYS);
    EXPECT_EQ(standing("Rival"), NOBODYS);
}

// Of six seconds he lets it run for one. A second takes 30 ms here.
TEST_F(RivalEndsTest, WhoStretchesTheBattleHasLeft) {
    alice.write({"hurry", LEFT, OK, VICTORY});
    alice.goBack();
    rival.fights = false;
    begin();
    while (!rival.isAlone()) {
        rival.fightUntil(rival.ticks() + 30);
        rival.until([&] { return rival.isAlone(); }, 6 * 30);
    }
    EXPECT_GT(rival.ticks(), 300);
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), WON);
    EXPECT_EQ(standing("Rival"), ABANDONED);
}

// Nor does it help him to let it go on by a tick now and then.
TEST_F(RivalEndsTest, WhoLetsItCrawlUntilTheOtherGoesHasntWon) {
    alice.write({"wait 900", "close", "wait 600"});
    rival.fights = false;
    begin();
    while (!rival.isAlone() && rival.ticks() < 300) {
        rival.until([&] { return rival.isAlone(); }, 150);  // 30 frames here
        rival.fightUntil(rival.ticks() + 1);
    }
    rival.player().reportEnd(rival.game(), "Rival", "Alice", connectionLost);
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), NOBODYS);
    EXPECT_EQ(standing("Rival"), NOBODYS);
}

// Nor has who leaves as the game offers it.
TEST_F(RivalEndsTest, WhoSaysNothingUntilTheOtherGivesUpHasntWon) {
    alice.write({"wait 300", OPTIONS, EXIT, ACCEPT});
    alice.goBack();
    rival.fights = false;
    begin();
    EXPECT_TRUE(rival.until([&] { return rival.isAlone(); }, 60000));
    rival.player().reportEnd(rival.game(), "Rival", "Alice");
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(standing("Alice"), NOBODYS);
    EXPECT_EQ(standing("Rival"), NOBODYS);
}

TEST_F(RivalEndsTest, NobodyWinsWhenTheWorldsDiffer) {
    alice.write({"until \"Error\" 9000", OK});
    alice.goBack();
    begin();
    rival.until([&] { return rival.ticks() > 100; });
    amf::Output hash;
    for (const int number : {300, 1, 2}) hash.writeInt(number);
    rival.send("_worldHashCallback", hash.take());
    end();
    EXPECT_EQ(standing("Alice"), NOBODYS);
    std::ifstream crashes(data.path + "/crashes.log");
    const std::string noted{std::istreambuf_iterator(crashes), {}};
    EXPECT_NE(noted.find("the world of Rival is another at tick 300 world:"), std::string::npos) << noted;
}

// He can undo a battle, but takes none from her.
TEST_F(RivalEndsTest, NobodyWinsWhatBothClaim) {
    alice.write({LEFT, OK, VICTORY});
    alice.goBack();
    begin();
    rival.until([&] { return rival.ticks() > 100; });
    rival.player().reportEnd(rival.game(), "Rival", "Alice", connectionLost);
    const std::string early = standing("Alice");
    rival.leave();
    EXPECT_EQ(alice.end(), 0);
    EXPECT_EQ(early, ABANDONED);
    EXPECT_EQ(standing("Alice"), NOBODYS);
}

}  // namespace
}  // namespace qor
