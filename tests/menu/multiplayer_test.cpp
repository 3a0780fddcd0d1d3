/*
 * Runs two complete games in one process against a real server and lets them meet in the lobby,
 * the waiting room and battles. A command given to one driver advances that game alone, so
 * whenever an answer depends on the other player, the tests use `until` or `runFrame`, which
 * advance both in turn. Some tests use this on purpose and leave one game standing still to
 * imitate an opponent who doesn't answer. Others stop the server to see how both sides recover.
 */
#include <gtest/gtest.h>

#include "server/temporary_folder.h"
#include "tools/drive/driver.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

// Two players, each with their own game, and a server.
struct MultiplayerMenuTest : testing::Test {
    MultiplayerMenuTest() {
        enter(host, hostStore, "Alice");
        enter(joiner, joinerStore, "Bobby");
    }

    // Registers a new account and ends in the lobby, where "Refresh" is shown. The two games need
    // separate store folders, or they would share their saved data.
    void enter(Driver& driver, const TemporaryFolder& store, const std::string& name) {
        driver.play({("store " + store.path).c_str(), ("server " + server.address()).c_str(),
                     "waitFor \"Practice\" 30", "wait 30", "click \"Multiplayer\"", "click \"Registration\"",
                     "click _text1", ("type " + name).c_str(), "click _text2",
                     ("type " + name + "@example.org").c_str(), "click _text3", "type secret", "click _text4",
                     "type secret", "click \"Register\"", "waitFor \"Refresh\" 9000", "wait 20"});
    }

    // Runs both games until one of them shows the given object or text.
    void until(Driver& driver, const std::string& at) {
        // The limit keeps a missing object from hanging the test. A failed assertion leaves only
        // this function, so the calling test goes on and may report further failures.
        for (int frame = 0; !driver.isShown(at); ++frame) {
            ASSERT_LT(frame, 9000) << at;
            runFrame();
        }
    }

    // Takes both games from the lobby into a battle. The joiner can get ready only after entering
    // the game, and the host starts once the red mark is gone. The last loop waits until neither
    // game is loading any more.
    void startBattle() {
        host.play({"click \"Host\"", "wait 20", "click \"Create Game\""});
        until(host, "\"Start Game\"");
        joiner.run("click \"Refresh\"");
        until(joiner, "\"Alice's game\"");
        joiner.play({"click \"Alice's game\"", "click \"Join\""});
        until(joiner, "\"ready\"");
        until(host, "ready_red");
        joiner.run("click \"ready\"");
        for (int frame = 0; frame < 9000 && host.isShown("ready_red"); ++frame) runFrame();
        host.run("click \"Start Game\"");
        until(joiner, "InGameProfile");
        until(host, "InGameProfile");
        for (Driver* const each : {&host, &joiner})
            for (int frame = 0; frame < 9000 && each->isShown("battle_progress"); ++frame) runFrame();
    }
    void runFrame() {
        host.frame();
        joiner.frame();
    }

    TemporaryFolder data, hostStore, joinerStore;
    tools::RunningServer server{data.path};
    Driver host, joiner;
};

TEST_F(MultiplayerMenuTest, JoinerFindsTheGameChatsAndLeaves) {
    // Replaces the proposed name of the game. The angle brackets must appear as typed in the
    // joiner's list, not be taken for markup.
    host.play({"click \"Host\"", "wait 20", "click \"Alice's game\"", "type <b>Duel</b>", "key ENTER"});
    until(host, "\"Start Game\"");
    joiner.run("click \"Refresh\"");
    until(joiner, "\"<b>Duel</b>\"");
    // The click is split into press and release, so that the list is rebuilt in between. The
    // selection must survive that, or "Join" below would have no game to enter.
    joiner.run("press \"<b>Duel</b>\"");
    joiner.game().menu()->online.multiplayer._lobbyGamesChanged();  // simulates a refresh of the game list
    joiner.run("release");
    // The host doesn't answer, because its game isn't running. Escape ends the wait.
    joiner.play({"click \"Join\"", "wait 60"});
    EXPECT_TRUE(joiner.isShown("loading"));
    joiner.play({"key ESCAPE", "wait 1"});
    EXPECT_FALSE(joiner.isShown("loading"));

    joiner.play({"wait 1000", "click \"Join\""});  // the server needs time to notice that the joiner left
    until(joiner, "\"ready\"");
    until(host, "\"Bobby\"");

    joiner.play({"wait 20", "click _chatInput", "type Hello", "key ENTER"});
    until(host, "\"Bobby: Hello\"");
    // The click on "Position" takes the focus away from the chat input, and ENTER has to bring it
    // back before the next text is typed.
    joiner.play({"click \"Position\"", "key ENTER", "type Again", "key ENTER"});
    until(host, "\"Bobby: Again\"");
    // Sent past the input field, directly through the model. The joiner must see the tag as plain
    // text, and earlier messages must remain.
    host.game().menu()->online.multiplayer._sendChatMessage("<font size='90'>I & you");
    until(joiner, "\"Alice: <font size='90'>I & you\"");
    EXPECT_TRUE(joiner.isShown("\"Bobby: Hello\""));

    host.play({"click \"Hill Arious\"", "wait 2", "click \"Crossfire\""});
    until(joiner, "\"Crossfire\"");
    EXPECT_TRUE(joiner.isShown("ready_red"));
    joiner.run("click \"ready\"");
    until(host, "ready_green");
    until(joiner, "ready_green");

    // Leaving takes the joiner back to the lobby, where the game must be listed again because a
    // place is free.
    joiner.run("click \"Back\"");
    until(joiner, "\"Refresh\"");
    joiner.run("waitFor \"<b>Duel</b>\" 9000");

    // Logging out closes the host's game.
    host.play({"click \"Log Out\"", "waitFor \"Practice\" 90", "wait 60"});
    joiner.play({"wait 20", "click \"Refresh\"", "waitUntilGone \"<b>Duel</b>\" 9000"});
}

// The selected game is closed, and a new one with the same name opened.
TEST_F(MultiplayerMenuTest, NewGameWithTheSameNameIsntSelected) {
    host.play({"click \"Host\"", "wait 20", "click \"Create Game\"", "waitFor \"Start Game\" 9000"});
    joiner.play({"click \"Refresh\"", "waitFor \"Alice's game\" 9000", "click \"Alice's game\""});
    host.play({"click \"Back\"", "waitFor \"Refresh\" 9000", "wait 20", "click \"Host\"", "wait 20",
               "click \"Create Game\"", "waitFor \"Start Game\" 9000"});
    // Once the list is refreshed, the selected game no longer exists. "Join" must do nothing,
    // although a game with the same name is shown.
    joiner.play({"click \"Refresh\"", "waitUntilGone loading 9000", "click \"Join\"", "wait 1"});
    EXPECT_FALSE(joiner.isShown("loading"));
}

TEST_F(MultiplayerMenuTest, HostCantJoinTheirOwnGameFromASecondWindow) {
    host.play({"click \"Host\"", "wait 20", "click \"Create Game\""});
    until(host, "\"Start Game\"");
    // The field still holds the last name, so five BACKSPACEs remove the five letters of "Bobby"
    // before "Alice" is typed.
    joiner.play({"click \"Log Out\"", "waitFor \"Practice\" 90", "wait 60", "click \"Multiplayer\"",
                 "click _text1", "key END", "key BACKSPACE", "key BACKSPACE", "key BACKSPACE",
                 "key BACKSPACE", "key BACKSPACE", "type Alice", "click _text2", "type secret", "key ENTER"});
    until(joiner, "\"Alice's game\"");
    joiner.play({"click \"Alice's game\"", "click \"Join\""});
    until(joiner, "\"You are in this game already, in another window.\"");
    // The refused attempt must not disturb the game that the first window has open.
    EXPECT_TRUE(host.isShown("\"Start Game\""));
}

TEST_F(MultiplayerMenuTest, BattleShowsTheAvatarsOfBothPlayers) {
    constexpr uint32_t RED = 0xFFFF0000;
    // Uploaded before the battle begins, in a single colour, so that one pixel is enough to
    // recognize the picture.
    host.game().menu()->online.avatars._uploadAvatar("Alice", std::make_shared<BitmapData>(200, 200, RED));
    startBattle();
    for (Driver* const each : {&host, &joiner}) {
        // Moving the pointer to the avatar yields its position on the screen, and the pixel is
        // read there. The bound demands full opacity and a red value of at least 0xFE, which
        // leaves room for rounding when the picture is scaled.
        each->run("move Alice");
        const Point at = each->stage().pointer();
        EXPECT_GE(each->screenshot().pixel(int(at.x), int(at.y)), 0xFFFE0000);
    }
}

// Only battles against the computer pause while the options are open.
TEST_F(MultiplayerMenuTest, BattleContinuesWhileAPlayerReportsTheOpponent) {
    startBattle();
    host.run("click GUI_Menu_In_Game_Settings");
    // If the battle paused, the tick would stand still. More than 50 ticks in 100 frames shows
    // that it runs on behind the options.
    const int before = host.battle().world._getCurrentTick();
    for (int frame = 0; frame < 100; ++frame) runFrame();
    EXPECT_GT(host.battle().world._getCurrentTick(), before + 50);
    host.play({"click \"Report\"", "click \"Accept\"", "wait 1"});
    // A report can be made once: its button disappears, while the options stay open.
    EXPECT_FALSE(host.isShown("\"Report\""));
    EXPECT_TRUE(host.isShown("\"Exit Game\""));
}

TEST_F(MultiplayerMenuTest, LostServerIsReportedAndTheLobbyKeepsItsList) {
    host.play({"click \"Host\"", "wait 20", "click \"Create Game\""});
    until(host, "\"Start Game\"");
    joiner.run("click \"Refresh\"");
    until(joiner, "\"Alice's game\"");
    server.stop();
    joiner.play({"waitFor \"Ok\" 9000", "key ENTER", "wait 1"});  // an automatic refresh fails
    // A manual refresh and an attempt to join must each show the error too. Afterwards the old
    // list is still there, and the wait for the host has ended.
    joiner.play({"click \"Alice's game\"", "click \"Refresh\"", "waitFor \"Ok\" 9000", "key ENTER", "wait 1",
                 "click \"Join\"", "waitFor \"Network error.\" 9000", "wait 30", "key ENTER", "wait 1"});
    EXPECT_FALSE(joiner.isShown("\"Ok\""));
    EXPECT_TRUE(joiner.isShown("\"Alice's game\""));
    EXPECT_FALSE(joiner.isShown("loading"));

    // Each attempt to create a game shows the error again.
    joiner.play({"click \"Host\"", "wait 20"});
    for (int i = 0; i < 2; ++i)
        joiner.play({"click \"Create Game\"", "waitFor \"Ok\" 9000", "key ESCAPE", "wait 1"});

    // The host sees the error once, and returns to the lobby.
    until(host, "\"Network error.\"");
    // The long waits before and after the click give a repeated error time to appear. One click
    // must be enough to get rid of it for good.
    host.play({"waitFor \"Refresh\" 30", "wait 900", "click \"Ok\"", "wait 900"});
    EXPECT_FALSE(host.isShown("\"Ok\""));
}

}  // namespace
}  // namespace qor
