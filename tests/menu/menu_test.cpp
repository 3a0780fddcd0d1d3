/*
 * Plays through the menu without a real server, at most with a fake one that gives a fixed answer,
 * and checks what the player sees and what is stored. The store folder outlives a restart of the
 * game, so tests close the window and open it again to tell saved state from state in memory.
 * Input and waiting are driver commands whose numbers count frames. Where a test needs something
 * no button offers, it reaches into the game's objects directly.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "online/fake_server.h"
#include "tools/drive/driver.h"

namespace qor {
namespace {

struct MenuTest : testing::Test {
    MenuTest() { driver.play({("store " + store.path).c_str(), "waitFor \"Practice\" 30", "wait 30"}); }

    // Opens the game again on the same store folder, so only what was saved is still there.
    void restart() { driver.play({"closeWindow", "waitFor \"Practice\" 30", "wait 30"}); }

    const TemporaryFolder store;
    Driver driver;
};

TEST_F(MenuTest, WinningALevelUnlocksTheNextOne) {
    std::vector<std::string> levels;
    for (const auto& level : campaigns().front().levels) levels.push_back(level->id);
    driver.play({"click \"Practice\"", "waitFor \"Practice missions:\" 30", "wait 20"});
    for (size_t i = 0; i < levels.size(); ++i) {
        SCOPED_TRACE(levels[i]);
        // Before level i is won, level i + 1 must not offer "Play". The last level has no
        // successor to check.
        if (i + 1 < levels.size()) {
            driver.play({("click " + levels[i + 1]).c_str(), "wait 20"});
            EXPECT_FALSE(driver.isShown("\"Play\"")) << "the next level is open already";
        }
        driver.play({("click " + levels[i]).c_str(), "waitFor \"Play\" 2", "wait 20", "click \"Play\"",
                     "waitFor battle_progress 5", "waitUntilGone battle_progress 600"});
        // Only the first level begins with something that must be closed before orders can be
        // given.
        if (i == 0) driver.play({"waitFor \"Close\" 200", "click \"Close\""});
        // The file is chosen by the level's id and holds orders that win it on easy. If the level
        // isn't won, the next one stays locked and the test fails there.
        driver.run("orders tests/tools/wins/" + levels[i] + "_easy.txt");
        driver.play({"waitFor \"Practice missions:\" 60000", "wait 20"});
        // One restart halfway shows that progress is also loaded correctly while some levels are
        // still locked.
        if (i == 2) {
            restart();
            driver.play({"click \"Practice\"", "waitFor \"Practice missions:\" 30", "wait 20"});
        }
    }
    restart();
    driver.play({"click \"Practice\"", "waitFor \"Practice missions:\" 30", "wait 20"});
    // Once all levels are won, no tile may be left that is merely open or still locked.
    EXPECT_FALSE(driver.isShown("tile_play"));
    EXPECT_FALSE(driver.isShown("tile_lock"));
}

TEST_F(MenuTest, ApplySavesTheVolumesAndBackRestoresThem) {
    const auto open = [this] { driver.play({"click \"Options\"", "waitFor \"Apply\" 30", "wait 20"}); };
    // Leaves the options by the given button and reads the music volume through a new model from
    // the store folder. It thus reports what was saved, not what the running game remembers.
    const auto leaveBy = [this](const char* button) {
        driver.play({button, "waitFor \"Options\" 40", "wait 30"});
        CookieModel kept(store.path);
        return OptionsPersistenceModel(kept)._kept().sound._musicVolume;
    };
    // The click hits the middle of the music slider, so the volume becomes about 0.5. The tests
    // allow 0.01, because a pixel doesn't hit the value exactly.
    constexpr const char *HALF = "click 639 310", *APPLY = "click \"Apply\"";
    open();
    driver.run(HALF);
    leaveBy("click \"Back\"");
    open();
    // "Apply" saves whatever the screen holds. Had "Back" kept the 0.5 chosen before, it would be
    // saved here instead of the default 0.27.
    EXPECT_DOUBLE_EQ(leaveBy(APPLY), 0.27);
    open();
    driver.run(HALF);
    EXPECT_NEAR(leaveBy(APPLY), 0.5, 0.01);
    restart();
    open();
    EXPECT_NEAR(leaveBy(APPLY), 0.5, 0.01);
    open();
    driver.run("click \"Default\"");
    EXPECT_DOUBLE_EQ(leaveBy(APPLY), 0.27);
}

TEST_F(MenuTest, DoubleClickDoesntPressAButtonOfTheNextScreen) {
    // Clicks twice at the same place, 3 frames apart, so that the second click falls into the
    // change of screens. The long wait afterwards lets a wrongly pressed button show its effect.
    const auto doubleClick = [this](const char* at) { driver.play({at, "wait 3", at, "wait 40"}); };
    driver.run("click \"Multiplayer\"");
    doubleClick("click 180 500");  // "Back"; the main screen has "Options" there
    EXPECT_TRUE(driver.isShown("\"Practice\""));

    driver.play({"click \"Practice\"", "waitFor \"Practice missions:\" 30", "wait 20", "click Tutorial"});
    doubleClick("click 180 625");  // both screens have "Back" there
    EXPECT_TRUE(driver.isShown("\"Practice missions:\""));
    // After the pause the same button must work again with a single click.
    driver.play({"click 180 625", "waitFor \"Practice\" 30"});
}

TEST_F(MenuTest, NewsWithoutAServerShowAnError) {
    driver.play({"server https://localhost:1/", "waitFor \"Practice\" 30", "wait 30", "click \"News\"",
                 "waitFor \"Network error.\" 100"});
    EXPECT_THROW(driver.run("click \"Practice\""), Error);  // the message covers the button
    driver.play({"click \"Ok\"", "wait 1", "click \"Practice\""});
}

TEST_F(MenuTest, OfflineLobbyShowsOneErrorAndReturnsToTheMainScreen) {
    // The answer claims success, but its body is no valid message, so a refresh of the lobby ends
    // in a fault.
    const FakeServer server("HTTP/1.1 200 OK\r\nContent-Length: 3\r\n\r\nHm.");
    driver.play({("server " + server.address).c_str(), "waitFor \"Practice\" 30", "wait 30",
                 "click \"Practice\"", "waitFor \"Practice missions:\" 30"});
    Multiplayer& lobby = driver.game().menu()->online.multiplayer;
    // Counts the faults, so the test can wait until both requests have been answered before it
    // looks at the messages.
    struct : Listener {
        void count() { ++answers; }
        int answers = 0;
    } heard;
    lobby._lobbyGamesFault.add(heard, &decltype(heard)::count);
    for (int times = 0; times < 2; ++times) lobby._refreshLobby();
    while (heard.answers < 2) driver.frame();
    // One click on "Ok" must be enough. A second message would cover "Options" and make the last
    // click fail.
    driver.play({"wait 1", "click \"Ok\"", "wait 30", "click \"Options\""});
}

TEST_F(MenuTest, FirstRequestNamesPlatformAndVersion) {
    // The value is static, so other tests in the same process may have filled it already.
    SettingsMaster::_registrationSource.clear();  // it is empty when the program starts
    FakeServer server("HTTP/1.1 404 Not Found\r\nConnection: close\r\nContent-Length: 0\r\n\r\n");
    driver.play({("server " + server.address).c_str(), "waitFor \"Practice\" 30"});
    while (server.requests().empty()) driver.frame();
    EXPECT_NE(server.requests()[0].find("LNX$v0.2.3"), std::string::npos);
}

// No button opens the help yet.
TEST_F(MenuTest, HelpTurnsItsPagesAndReturnsToTheMainScreen) {
    driver.game().menu()->_gotoScreen(QORMenuScreens::HELP);
    driver.play({"waitFor \"Next\" 30", "wait 15"});
    EXPECT_TRUE(driver.isShown("_defence"));
    driver.play({"click \"Next\"", "wait 15"});
    EXPECT_TRUE(driver.isShown("_attack"));
    driver.play({"click \"Prev\"", "wait 15", "click \"Back\"", "waitFor \"Practice\" 30"});
}

TEST_F(MenuTest, LongErrorMessageFitsAboveTheButton) {
    const AlertPopUpInformation alert(
        "Error",
        "Progress and options can't be saved: no space is left on the device that holds the folder "
        "/home/somebody/with/a/long/name/.local/share/qor, which was full already when the game began");
    // Relies on the order of the children: the box comes last in the alert, and within it the
    // button last and the message just before it.
    const auto& parts = dynamic_cast<const Container&>(*alert.children().back()).children();
    const auto& message = dynamic_cast<const TextField&>(*parts[parts.size() - 2]);
    // The lower edge of the text may touch the upper edge of the button but not pass it.
    EXPECT_LE(message.y + message.textHeight(), parts.back()->y);
}

TEST_F(MenuTest, DamagedSaveFileIsReported) {
    driver.run("closeWindow");
    // Written while the window is closed, so that the game finds the damaged file when it opens
    // again.
    std::ofstream(store.path + "/Qor") << "nonsense";
    driver.run("waitFor \"Ok\" 5");
}

TEST_F(MenuTest, LatestUncaughtErrorsAreShownUntilClicked) {
    for (int frame = 0; frame < 100; ++frame) {
        UncaughtError error{"no. " + std::to_string(frame)};
        uncaughtError(error);
    }
    // Of 100 errors the latest 20 are kept, with the newest on top: the clicks go from "no. 99"
    // (79 + 20) down to "no. 80" (79 + 1). "no. 79" must have been dropped.
    for (int left = 20; left > 0; --left)
        driver.run("click \"Something bad happened.\n\nno. " + std::to_string(79 + left) + "\"");
    EXPECT_FALSE(driver.isShown("\"Something bad happened.\n\nno. 79\""));
}

TEST_F(MenuTest, PageViewCounterReceivesScreensAndBattleResults) {
    FakeServer counter("HTTP/1.1 204 No Content\r\nConnection: close\r\n\r\n");
    // The fake server's address carries its certificate after the '#'. The path and query have to
    // be inserted before it, or they would become part of the certificate.
    const size_t certificate = counter.address.find('#');
    const std::string address =
        counter.address.substr(0, certificate) + "count?p=" + counter.address.substr(certificate);
    driver.play({("analytics " + address).c_str(), "waitFor \"Practice\" 30", "wait 30", "click \"Options\"",
                 "waitFor \"Apply\" 30", "battle camp1lev1 easy", "click GUI_Menu_In_Game_Settings",
                 "click \"Exit Game\"", "click \"Accept\""});
    // Looks for a request that starts with the given path, for up to 500 rounds of 10
    // milliseconds, about 5 seconds. Frames go on meanwhile, so that the game can send what is
    // still waiting.
    const auto hears = [&](const std::string& path) {
        const std::string wanted = "GET /count?p=" + path + " HTTP/1.1\r\nHost: localhost";
        for (int i = 0; i < 500; ++i) {
            for (const std::string& request : counter.requests())
                if (request.starts_with(wanted)) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            driver.frame();
        }
        return false;
    };
    // Slashes are sent as %2F. Leaving the battle through "Exit Game" is reported as a defeat,
    // with campaign, level and difficulty.
    EXPECT_TRUE(
        hears("%2Fmenu%2Fsingleplayer%2Fsingleplayer_prepare_to_battle%2Fdefeat%2Fcamp1%2Fcamp1lev1"
              "%2Feasy"));
    EXPECT_TRUE(hears("%2Fmenu%2Foptions"));
    // The order matters here: the visitor comes first, the version second, and the main menu as
    // the tenth request.
    EXPECT_TRUE(counter.requests()[0].starts_with("GET /count?p=%2Fvisitor%2Fanonymous "));
    EXPECT_NE(counter.requests()[0].find("\r\nUser-Agent: Qor/0.2.3 (Linux)\r\n"), std::string::npos);
    EXPECT_TRUE(counter.requests()[1].starts_with(
        "GET /count?p=%2Fevent%2FSettingsMaster%2FMainMenuVersion%2Fv0.2.3 "));
    EXPECT_TRUE(counter.requests()[9].starts_with("GET /count?p=%2Fmenu "));
}

}  // namespace
}  // namespace qor
