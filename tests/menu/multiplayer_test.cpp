#include <gtest/gtest.h>

#include "server/temporary_folder.h"
#include "tools/drive/driver.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

// Two people, each with a program of his own, and the server that they share.
struct MultiplayerMenuTest : testing::Test {
    MultiplayerMenuTest() {
        enter(host, hostsStore, "Alice");
        enter(guest, guestsStore, "Bobby");
    }

    void enter(Driver& driver, const TemporaryFolder& store, const std::string& name) {
        driver.play({("store " + store.path).c_str(), ("server " + server.address()).c_str(),
                     "until \"Practice\" 30", "wait 30", "click \"Multiplayer\"", "click \"Registration\"",
                     "click _text1", ("type " + name).c_str(), "click _text2",
                     ("type " + name + "@example.org").c_str(), "click _text3", "type secret", "click _text4",
                     "type secret", "click \"Register\"", "until \"Refresh\" 9000", "wait 20"});
    }

    // Both programs go on until one of them shows it.
    void until(Driver& driver, const std::string& at) {
        for (int frame = 0; !driver.shown(at); ++frame) {
            ASSERT_LT(frame, 9000) << at;
            goOn();
        }
    }

    void fight() {
        host.play({"click \"Host\"", "wait 20", "click \"Create Game\""});
        until(host, "\"Start Game\"");
        guest.run("click \"Refresh\"");
        until(guest, "\"Alice's game\"");
        guest.play({"click \"Alice's game\"", "click \"Join\""});
        until(guest, "\"ready\"");
        until(host, "ready_red");
        guest.run("click \"ready\"");
        for (int frame = 0; frame < 9000 && host.shown("ready_red"); ++frame) goOn();
        host.run("click \"Start Game\"");
        until(guest, "InGameProfile");
        until(host, "InGameProfile");
        for (Driver* const each : {&host, &guest})
            for (int frame = 0; frame < 9000 && each->shown("battle_progress"); ++frame) goOn();
    }
    void goOn() {
        host.frame();
        guest.frame();
    }

    TemporaryFolder data, hostsStore, guestsStore;
    tools::RunningServer server{data.path};
    Driver host, guest;
};

TEST_F(MultiplayerMenuTest, AGameIsOpenedFoundTalkedAboutAndLeft) {
    host.play({"click \"Host\"", "wait 20", "click \"Alice's game\"", "type <b>Duel</b>", "key ENTER"});
    until(host, "\"Start Game\"");
    guest.run("click \"Refresh\"");
    until(guest, "\"<b>Duel</b>\"");
    guest.run("press \"<b>Duel</b>\"");
    guest.game().menu()->online.multiplayer._lobbyGamesChanged();  // as it hears now and then
    guest.run("release");
    // A host who says nothing holds nobody.
    guest.play({"click \"Join\"", "wait 60"});
    EXPECT_TRUE(guest.shown("loading"));
    guest.play({"key ESCAPE", "wait 1"});
    EXPECT_FALSE(guest.shown("loading"));

    guest.play({"wait 1000", "click \"Join\""});  // the server sees him leave in its own time
    until(guest, "\"ready\"");
    until(host, "\"Bobby\"");

    guest.play({"wait 20", "click _chatInput", "type Hello", "key ENTER"});
    until(host, "\"Bobby: Hello\"");
    guest.play({"click \"Position\"", "key ENTER", "type Again", "key ENTER"});
    until(host, "\"Bobby: Again\"");
    host.game().menu()->online.multiplayer._sendChatMessage("<font size='90'>I & you");
    until(guest, "\"Alice: <font size='90'>I & you\"");
    EXPECT_TRUE(guest.shown("\"Bobby: Hello\""));

    host.play({"click \"Hill Arious\"", "wait 2", "click \"Crossfire\""});
    until(guest, "\"Crossfire\"");
    EXPECT_TRUE(guest.shown("ready_red"));
    guest.run("click \"ready\"");
    until(host, "ready_green");
    until(guest, "ready_green");

    guest.run("click \"Back\"");
    until(guest, "\"Refresh\"");
    guest.run("until \"<b>Duel</b>\" 9000");

    // Who logs out takes his game with him.
    host.play({"click \"Log Out\"", "until \"Practice\" 90", "wait 60"});
    guest.play({"wait 20", "click \"Refresh\"", "gone \"<b>Duel</b>\" 9000"});
}

// The list looks the same, but the game that was chosen is gone.
TEST_F(MultiplayerMenuTest, AnotherGameOfTheSameNameIsNotChosen) {
    host.play({"click \"Host\"", "wait 20", "click \"Create Game\"", "until \"Start Game\" 9000"});
    guest.play({"click \"Refresh\"", "until \"Alice's game\" 9000", "click \"Alice's game\""});
    host.play({"click \"Back\"", "until \"Refresh\" 9000", "wait 20", "click \"Host\"", "wait 20",
               "click \"Create Game\"", "until \"Start Game\" 9000"});
    guest.play({"click \"Refresh\"", "gone loading 9000", "click \"Join\"", "wait 1"});
    EXPECT_FALSE(guest.shown("loading"));
}

TEST_F(MultiplayerMenuTest, HisOwnGameTurnsTheHostAwayInASecondWindow) {
    host.play({"click \"Host\"", "wait 20", "click \"Create Game\""});
    until(host, "\"Start Game\"");
    guest.play({"click \"Log Out\"", "until \"Practice\" 90", "wait 60", "click \"Multiplayer\"",
                "click _text1", "key END", "key BACKSPACE", "key BACKSPACE", "key BACKSPACE", "key BACKSPACE",
                "key BACKSPACE", "type Alice", "click _text2", "type secret", "key ENTER"});
    until(guest, "\"Alice's game\"");
    guest.play({"click \"Alice's game\"", "click \"Join\""});
    until(guest, "\"You are in this game already, in another window.\"");
    EXPECT_TRUE(host.shown("\"Start Game\""));
}

TEST_F(MultiplayerMenuTest, WhoFightSeeEachOthersPictures) {
    constexpr uint32_t RED = 0xFFFF0000;
    host.game().menu()->online.avatars._uploadAvatar("Alice", std::make_shared<BitmapData>(200, 200, RED));
    fight();
    for (Driver* const each : {&host, &guest}) {
        each->run("move Alice");
        const Point at = each->stage().pointer();
        EXPECT_GE(each->picture().pixel(int(at.x), int(at.y)), 0xFFFE0000);
    }
}

// The options halt only battles against the computer.
TEST_F(MultiplayerMenuTest, NobodyWaitsWhileTheOtherComplains) {
    fight();
    host.run("click GUI_Menu_In_Game_Settings");
    const int before = host.battle().world._getCurrentTick();
    for (int frame = 0; frame < 100; ++frame) goOn();
    EXPECT_GT(host.battle().world._getCurrentTick(), before + 50);
    host.play({"click \"Report\"", "click \"Accept\"", "wait 1"});
    EXPECT_FALSE(host.shown("\"Report\""));
    EXPECT_TRUE(host.shown("\"Exit Game\""));
}

TEST_F(MultiplayerMenuTest, TheLobbyKeepsItsGamesWhenTheServerIsAway) {
    host.play({"click \"Host\"", "wait 20", "click \"Create Game\""});
    until(host, "\"Start Game\"");
    guest.run("click \"Refresh\"");
    until(guest, "\"Alice's game\"");
    server.stop();
    guest.play({"until \"Ok\" 9000", "key ENTER", "wait 1"});  // the lobby asks now and then
    guest.play({"click \"Alice's game\"", "click \"Refresh\"", "until \"Ok\" 9000", "key ENTER", "wait 1",
                "click \"Join\"", "until \"Network error.\" 9000", "wait 30", "key ENTER", "wait 1"});
    EXPECT_FALSE(guest.shown("\"Ok\""));
    EXPECT_TRUE(guest.shown("\"Alice's game\""));
    EXPECT_FALSE(guest.shown("loading"));

    // He may try again and again.
    guest.play({"click \"Host\"", "wait 20"});
    for (int i = 0; i < 2; ++i)
        guest.play({"click \"Create Game\"", "until \"Ok\" 9000", "key ESCAPE", "wait 1"});

    // The host hears of it too, once, and finds himself in the lobby.
    until(host, "\"Network error.\"");
    host.play({"until \"Refresh\" 30", "wait 900", "click \"Ok\"", "wait 900"});
    EXPECT_FALSE(host.shown("\"Ok\""));
}

}  // namespace
}  // namespace qor
