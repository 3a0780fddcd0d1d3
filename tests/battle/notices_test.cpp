/*
 * Checks what the player reads during a battle: counters, chat lines, announcements, alerts and
 * the options menu. The fixture starts a quiet level before each test, and the driver clicks,
 * types and waits like a player. Tests then look for a text, written in quotes, or for the name of
 * a display object. What would come from the opponent or the simulation is fed in by calling the
 * battle's room, notifier or world directly. Several tests stop the engine first, so that nothing
 * else changes what they look at.
 */
#include <fmt/format.h>
#include <gmock/gmock.h>

#include <ctime>

#include "battle/screen.h"
#include "server/temporary_folder.h"
#include "tools/drive/driver.h"
#include "world/upgrades/effects.h"

namespace qor {
namespace {

using testing::ElementsAre;

// A level in which nothing happens at first.
struct NoticesTest : testing::Test {
    void SetUp() override { driver.run("battle camp1lev1 easy"); }

    ResourceLogic& resources() { return driver.battle().player._getResourceLogic(); }

    Driver driver;
};

TEST_F(NoticesTest, CountersReachTheRealAmounts) {
    ResourcesContainer& container = resources()._getResourceContainer();
    // The wait lets the gradual counters arrive. Gold is shown without its fraction, and the
    // income times 24 with three significant digits: 0.5 would read "+12".
    const auto showsAll = [&] {
        driver.run("wait 40");
        EXPECT_TRUE(driver.isShown('"' + std::to_string(int(container._gold())) + '"'));
        EXPECT_TRUE(driver.isShown('"' + std::to_string(container._lifes()) + '"'));
        EXPECT_TRUE(driver.isShown(fmt::format("\"+{:.3g}\"", container._income() * 24)));
    };
    driver.game().battle()->_stopEngine();
    showsAll();
    resources()._addGold(2345);
    resources()._removeLifes(1);
    // The displayed gold changes gradually.
    EXPECT_FALSE(driver.isShown('"' + std::to_string(int(container._gold())) + '"'));
    showsAll();
    // Takes away more than was added above, so that the counter must also run downwards.
    resources()._addGold(-4000);
    showsAll();
}

// The player sees their own messages. HTML in messages isn't interpreted.
TEST_F(NoticesTest, ChatLinesDisappearFromTheBattlefieldAndStayInTheConsole) {
    driver.game().battle()->_stopEngine();  // stops the mission's messages

    // The first ENTER opens the chat and the second sends the line. The "<" is dropped but the
    // spaces on both sides of it stay, which explains the double space in "a  b & c".
    driver.play({"key ENTER", "type a < b & c", "key ENTER", "wait 100"});
    driver.play({"waitFor \"player: a  b & c\" 0", "waitUntilGone \"player: a  b & c\" 25"});

    driver.battle().notifier._guiCoordAskedWriteToConsole("<b>Blocking!!!</b>");
    driver.run("waitFor \"<b>Blocking!!!</b>\" 1");

    // A repeated message is shown only once, but longer.
    for (int i = 0; i < 2; ++i) {
        driver.battle().notifier._guiCoordAskedWriteToConsole("Unit limit reached.");
        driver.run("wait 100");
    }
    // The player's line above was gone after 125 waits at most. This one is still there after 200,
    // because the repetition renewed it.
    EXPECT_TRUE(driver.isShown("\"Unit limit reached.\""));
    driver.play(
        {"waitUntilGone \"Unit limit reached.\" 25", "click Button_Chat_Normal", "click Max_Close_Normal"});
    for (const char* const line : {"Unit limit reached.", "<b>Blocking!!!</b>", "player: a  b & c"})
        EXPECT_TRUE(driver.isShown('"' + std::string(line) + '"')) << line;
}

// The large console stays open after a message is sent. An empty message closes it.
TEST_F(NoticesTest, TheConsoleShowsTheNewestLineFirst) {
    // The pointer is moved onto each line only to learn the line's height on the stage. A smaller
    // y is higher up.
    driver.play({"click Button_Chat_Normal", "click Max_Close_Normal", "click _chatInput", "type one",
                 "key ENTER", "type two", "key ENTER", "wait 130", "move \"player: one\""});
    const double older = driver.stage().pointer().y;
    driver.run("move \"player: two\"");
    EXPECT_LT(driver.stage().pointer().y, older);
    EXPECT_TRUE(driver.battle().panels._isOpened(GuiCoordinator::INSTANT_MESSENGER));
    // The first ENTER sends an empty message and closes the large console. The second opens the
    // small one, which ESCAPE closes.
    driver.play({"key ENTER", "waitUntilGone _chatInput 0", "key ENTER", "waitFor GUI_Chat_Background 0",
                 "key ESCAPE", "waitUntilGone _chatInput 0"});
    EXPECT_FALSE(driver.battle().panels._isOpened(GuiCoordinator::INSTANT_MESSENGER));
}

// An opponent with a modified program could send thousands of long messages.
TEST_F(NoticesTest, AFloodOfLongLinesDoesNotSlowDownTheBattle) {
    driver.play({"click Button_Chat_Normal", "click Max_Close_Normal"});
    // Has to come before toBytes(), since AMF writes typed objects under their registered aliases.
    registerGameAliases();
    // Encoded once and delivered 5000 times, so that the time measured below is spent on receiving
    // and showing lines, not on writing them.
    const amf::Bytes line = amf::toBytes(ChatMessageStructure("System", std::string(1200, 'x')));
    const std::clock_t begin = std::clock();
    const std::string opponent = driver.battle().opponent._getOwner()._getName();
    for (int i = 0; i < 5000; ++i)
        driver.battle().room._messageReceived(opponent, GameMessage::CHAT_MESSAGE, line);
    driver.run("wait 1");
    driver.screenshot();
    EXPECT_LT(std::clock() - begin, 3 * CLOCKS_PER_SEC);  // takes one second with sanitizers
    // The message calls its sender "System", but the line must carry the name of the player it
    // came from. Of the 1200 letters, 300 are expected.
    EXPECT_TRUE(driver.isShown('"' + opponent + ": " + std::string(300, 'x') + '"'))
        << "the line must have the opponent's name";
}

TEST_F(NoticesTest, ChatLinesBeyondTheRateLimitAreIgnoredAndCoverLittle) {
    registerGameAliases();
    const std::string opponent = driver.battle().opponent._getOwner()._getName();
    const auto say = [&](const std::string& text) {
        driver.battle().room._messageReceived(opponent, GameMessage::CHAT_MESSAGE,
                                              amf::toBytes(ChatMessageStructure("", text)));
        driver.run("wait 1");
    };
    // size() counts bytes, and this character takes three in UTF-8, so the loop stops at 900 bytes
    // or 300 characters.
    std::string wide;
    while (wide.size() < 900) wide += "\u4E00";
    // Uses up what the opponent may send, so that the next line is ignored. After the 30 quiet
    // waits below, a line is accepted again.
    for (int i = 0; i < 60; ++i) say(wide);
    say("enough");
    EXPECT_FALSE(driver.isShown('"' + opponent + ": enough\""));
    const auto picture = driver.screenshot();
    int black = 0;
    // Counts the pixels whose three colour channels are all zero. The mask removes the highest
    // byte, which isn't part of the colour.
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x) black += (picture.pixel(x, y) & 0xFFFFFF) == 0;
    EXPECT_LT(black, picture.width() * picture.height() / 8);

    driver.run("wait 30");
    say("sorry");
    EXPECT_TRUE(driver.isShown('"' + opponent + ": sorry\""));
}

TEST_F(NoticesTest, TheOptionsMenuPausesTheBattleAndSetsVolumesImmediately) {
    BattleGui& gui = driver.battle();
    driver.play({"wait 5", "click GUI_Menu_In_Game_Settings"});
    const int pausedAt = gui.world._getCurrentTick();
    // A click on a name hits the middle of the object, which sets the sound volume to 0.5. For the
    // music, 68 to the right of the middle adds a quarter, giving 0.75.
    driver.play({"wait 20", "click _soundControlLine", "click _musicControlLine + 68 0"});
    EXPECT_EQ(gui.world._getCurrentTick(), pausedAt);
    EXPECT_NEAR(gui.options._getSoundEffectsVolume(), 0.5, 0.01);
    EXPECT_NEAR(gui.options._getMusicVolume(), 0.75, 0.01);
    driver.run("click Tower_Button_Normal");
    EXPECT_FALSE(gui.panels._isOpened(GuiCoordinator::TOWERS));  // the options menu keeps panels closed

    // ENTER must not open the chat while the game asks whether to leave.
    driver.play({"click \"Exit Game\"", "key ENTER"});
    EXPECT_FALSE(gui.panels._isOpened(GuiCoordinator::INSTANT_MESSENGER));

    driver.play({"click \"Cancel\"", "click \"Close\"", "wait 20", "click Tower_Button_Normal"});
    EXPECT_TRUE(gui.panels._isOpened(GuiCoordinator::TOWERS));
    EXPECT_GT(gui.world._getCurrentTick(), pausedAt + 15);
}

TEST_F(NoticesTest, VolumesAreSavedWhenTheOptionsMenuCloses) {
    // Local to the test, so it is deleted before the fixture's driver is destroyed.
    const TemporaryFolder store;
    // Starts a new battle with the settings in the folder and returns the volume that was loaded,
    // so each call shows what the previous battle saved.
    const auto begin = [&] {
        driver.play({("store " + store.path).c_str(), "battle camp1lev1 easy"});
        return driver.battle().options._getMusicVolume();
    };
    const double before = begin();
    driver.play({"click GUI_Menu_In_Game_Settings", "click _musicControlLine + 68 0"});
    // The menu was left open, so the new volume must not have been saved.
    EXPECT_EQ(begin(), before);
    driver.play({"click GUI_Menu_In_Game_Settings", "click _musicControlLine + 68 0", "click \"Close\""});
    EXPECT_NEAR(begin(), 0.75, 0.01);
    // The middle of the line means 0.5, which differs from the 0.75 saved before. Ending the
    // battle must close the menu and save, just like the button.
    driver.play({"click GUI_Menu_In_Game_Settings", "click _musicControlLine"});
    driver.battle()._battleDecided(true);  // a multiplayer battle may end while the options menu is open
    EXPECT_FALSE(driver.isShown("\"Exit Game\""));
    EXPECT_NEAR(begin(), 0.5, 0.01);
    driver.run("closeWindow");  // before the folder with the game's settings is deleted
}

// The first argument of _notifyPlayer() is the player who caused the announcement.
TEST_F(NoticesTest, AnnouncementsAreShownOnlyToThePlayersTheyAreMeantFor) {
    driver.game().battle()->_stopEngine();  // stops the mission's own announcements
    UserNotificationSettings message;
    // The expected text shows three rules: only the first placeholder is replaced, the tags of the
    // message vanish, and the "<" in the player's name is kept.
    message.messageText = "$tarunde$ has <b>bought</b> $tarunde$";
    message.messageSender = UserNotificationSettings::SENDER_EMPTY;
    message.toOponents = true;
    IGuiNotifier& notifier = driver.battle().world._getGuiNotifier();
    notifier._notifyPlayer("player", message);
    // The announcement is for opponents, and "player" caused it, so it isn't shown here.
    EXPECT_FALSE(driver.isShown("_text"));
    notifier._notifyPlayer("a<b", message);
    message.messageSender = UserNotificationSettings::OWNER_NAME;
    notifier._notifyPlayer("a<b", message);  // replaces the previous announcement
    driver.play({"wait 8", "waitFor \"a<b has bought $tarunde$\" 0"});
    const std::string line = "\"a<b: a<b has bought $tarunde$\"";
    EXPECT_TRUE(driver.isShown("_text"));
    EXPECT_TRUE(driver.isShown(line));
    driver.run("waitUntilGone _text 130");
    EXPECT_FALSE(driver.isShown(line));
}

// Appends the names depth first, each container before its contents. As children are drawn in
// order, a later name lies above an earlier one.
void addNames(const Container& container, std::string& names) {
    for (const DisplayObject* const child : container.children()) {
        names += child->name + ' ';
        if (const auto* const inner = dynamic_cast<const Container*>(child)) addNames(*inner, names);
    }
}

// In multiplayer battles, the announcement says why the battle ended. In levels, it is about the last wave.
TEST_F(NoticesTest, AnAnnouncementCoversTheResultOnlyInMultiplayerBattles) {
    const BattleGui& parts = driver.battle();
    for (const bool isMultiplayer : {false, true}) {
        // A second interface on the parts of the running battle. Only the multiplayer flag differs
        // between the rounds.
        BattleGui gui({parts, parts.engine, parts.notifier, parts.view, parts.stage, parts.room, parts.level,
                       isMultiplayer},
                      0);
        BattleScreen screen(gui, false);
        driver.stage().add(screen);
        UserNotificationSettings message;
        message.messageText = "She gave up.";
        message.toOponents = true;
        gui.notifier._guiNotifActionNotifUser("She", message);
        gui._battleDecided(true);
        std::string names;
        addNames(screen, names);
        const size_t board = names.find("GUI_BigMassageTextLayOut"),
                     result = names.find("Gui_VictoryScreen_Background");
        EXPECT_EQ(board > result, isMultiplayer) << names;
    }
}

TEST_F(NoticesTest, AnAlertDarkensTheBattleBehindIt) {
    driver.game().battle()->_stopEngine();
    driver.run("wait 5");
    // Takes the second lowest byte, one colour channel, of a pixel on the battlefield.
    const auto brightness = [&] { return driver.screenshot().pixel(500, 100) >> 8 & 255; };
    const uint32_t before = brightness();
    driver.battle().alerts._showPopUpMessage("Session Timed Out", "Your session timed out. Please Log In");
    // The alert leaves about a fifth of the brightness. With 200 before, the integer division
    // gives 40, and 38 to 42 pass.
    EXPECT_NEAR(brightness(), before / 5, 2);
}

TEST_F(NoticesTest, LeavingABattleLosesItAndReturnsToTheMenu) {
    // Once the defeat is shown and the lives have reached 0, neither the tower button nor ESCAPE
    // may open anything.
    driver.play({"click GUI_Menu_In_Game_Settings", "click \"Exit Game\"", "click \"Accept\"",
                 "waitFor Gui_DefeatScreen_Background 10", "waitFor \"0\" 10", "click Tower_Button_Normal",
                 "key ESCAPE", "waitUntilGone \"Options\" 0"});
    EXPECT_FALSE(driver.battle().panels._isOpened(GuiCoordinator::TOWERS)) << "the battle is decided";
    // Runs single frames until the battle is gone. The limit turns a battle that never closes into
    // a failure instead of an endless loop.
    for (int frames = 0; driver.game().battle(); ++frames) {
        ASSERT_LT(frames, 160);
        driver.frame();
    }
}

}  // namespace
}  // namespace qor
