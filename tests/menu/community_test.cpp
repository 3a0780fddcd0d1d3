/*
 * Tests news, statistics and chat with a real server and two users, of whom one sits at the game
 * and the other is played by plain server and chat clients. Statistics come from battles that are
 * never fought: the fixture sends the start and end reports that two games would send. Since
 * answers arrive while frames run, the tests wait with `soon` or the driver's own waits before
 * they look at the screen. The `online` pointer leads into the current menu and must be fetched
 * again when the menu is reopened.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <fstream>

#include "base/jpeg.h"
#include "base/texts.h"
#include "menu/community/chat_badge.h"
#include "server/database.h"
#include "server/temporary_folder.h"
#include "tools/drive/driver.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

// `driver` plays the game for Alice. Robert only uses the server.
struct CommunityTest : testing::Test {
    // Both accounts are created by the server clients, not through the menu, so the game itself is
    // still logged out when a test begins.
    CommunityTest() {
        driver.play({("store " + store.path).c_str(), ("server " + server.address()).c_str()});
        online = &driver.game().menu()->online;
        EXPECT_TRUE(alice.registerUser() && robert.registerUser());
    }

    // The password has to be the one that `alice.registerUser()` chose in the constructor.
    void login() {
        driver.play({"waitFor \"Practice\" 30", "wait 20", "click \"Log In\"", "type Alice", "key TAB",
                     "type secret of Alice", "key ENTER", "waitFor \"Log Out\" 9000", "wait 30"});
    }
    // Runs up to 3000 frames until the condition holds. Robert's chat has no game that would poll
    // it, so it is polled here, and his messages make no progress outside this loop. The condition
    // is evaluated again for the return value, so it must not have side effects.
    bool soon(const std::function<bool()>& condition) {
        for (int left = 3000; !condition() && left > 0; --left) {
            driver.frame();
            robertsChat.poll();
        }
        return condition();
    }

    // Both players report the same result of a battle.
    void fight(const std::string& winner, FinishType losersEnd, int ticks) {
        // An empty winner matches neither name, so both players get `losersEnd` and the battle has
        // no winner.
        SendBattleStartRequest begin;
        SendBattleEndRequest end;
        begin.GameID = end.GameID = alice.createGame();
        ASSERT_TRUE(alice.enter(end.GameID) && robert.enter(end.GameID));
        begin.HostID = "Alice";
        begin.MapID = 1;
        begin.GameSpeed = 30;
        for (const std::string name : {"Alice", "Robert"}) {
            begin.Players.push_back(std::make_shared<MatchHistoryPlayer>());
            begin.Players.back()->PlayerName = name;
            const auto record = std::make_shared<BattleRecord>();
            record->ProfileName = name;
            record->IsWinner = name == winner;
            record->FinishType = record->IsWinner ? finishedCorrectly : losersEnd;
            record->TicksCount = ticks;
            // Alice's towers differ from battle to battle, for example 600 + 2 = 602, while Robert
            // always has 1 + 2 = 3. Swapped players would therefore be noticed.
            record->TowersCreated = {{"Laser", name == "Alice" ? ticks : 1}, {"Mine", 2}};
            end.BattleRecordList.push_back(record);
        }
        // Alice's start report is sent twice. The tests later expect one match for each fight, so
        // the repetition must not add another.
        for (tools::Player* player : {&alice, &robert, &alice}) player->call(SEND_BATTLE_START, begin);
        // This has to happen between the start and the end reports. The statement has no
        // condition, so it moves the reports of all battles in the table.
        server::Database("sqlite3://db=" + data.path + "/players.db").transact([](soci::session& sql) {
            sql << "update reports set arrived = arrived - 60000";  // as if the battle had lasted a minute
        });
        for (tools::Player* player : {&alice, &robert}) player->call(SEND_BATTLE_END, end);
    }

    // Members are built from top to bottom: the server needs the folder, the network and the chat
    // need the server's address, and the players need the network. `online` is set in the
    // constructor's body, after the driver exists.
    TemporaryFolder data, store;
    tools::RunningServer server{data.path, tools::RunningServer::withChat()};
    Network network{server.address()};
    tools::Player alice{network, "Alice"}, robert{network, "Robert"};
    JabberServerProxy robertsChat{server.address()};
    JabberRoomModel robertsRoom{robertsChat};
    Driver driver;
    Online* online;
};

TEST_F(CommunityTest, NewsPopupTurnsItsPages) {
    setenv("TZ", "EST5", 1);  // dates don't depend on the time zone
    for (int day = 1; day <= 25; ++day)
        std::ofstream(fmt::format("{}/news/2026-02-{:02}.txt", data.path, day)) << "News of day " << day;
    // The picture is dated before all the texts, which makes it the last of 26 news items. With
    // days 25 to 16 on the first page and 15 to 6 on the second, the third holds days 5 to 1 and
    // the picture.
    const std::vector<uint8_t> wide = writeJpeg({600, 400, std::vector<uint32_t>(600 * 400)});
    std::ofstream(data.path + "/news/2026-01-01.jpg")
        .write(reinterpret_cast<const char*>(wide.data()), wide.size());
    driver.play({"closeWindow", "waitFor \"Practice\" 30", "wait 20"});
    // The window was closed and opened again, so the pointer taken by the constructor belongs to
    // the former menu.
    online = &driver.game().menu()->online;
    ASSERT_TRUE(soon([&] { return online->news._isUnreadNews(); }));

    driver.play({"click \"News\"", "wait 3", "click \"News\"", "waitFor \"1 / 3\" 9000"});  // a double click
    EXPECT_TRUE(driver.isShown("\"News of day 25\""));
    EXPECT_TRUE(driver.isShown("\"25. 2. 2026\""));
    EXPECT_FALSE(online->news._isUnreadNews());
    // A wait of 0 frames demands that the text is there now. "Newer" on the first page and "Older"
    // on the last one must leave the page unchanged.
    driver.play({"click \"Newer\"", "wait 5", "waitFor \"1 / 3\" 0", "click \"Older\"",
                 "waitFor \"2 / 3\" 9000", "click \"Older\"", "waitFor \"3 / 3\" 9000", "click \"Older\"",
                 "wait 5", "waitFor \"3 / 3\" 0"});
    EXPECT_TRUE(driver.isShown("\"News of day 5\""));
    EXPECT_FALSE(driver.isShown("\"News of day 6\""));
    EXPECT_EQ(online->news._getNews(3).back()._image->width(), 300) << "wide pictures are scaled down";
    // A click on "News" while the popup is open closes it, so its buttons must be gone.
    driver.play({"click \"Newer\"", "waitFor \"2 / 3\" 9000", "click \"News\"", "wait 1"});
    EXPECT_FALSE(driver.isShown("\"Older\""));
}

TEST_F(CommunityTest, StatisticsShowTheSameBattlesForBothPlayers) {
    fight("", undefinedFinish, 0);  // both players lost their connection
    fight("Alice", finishedCorrectly, 600);
    fight("Robert", finishedCorrectly, 900);
    fight("Robert", connectionLost, 95);
    login();
    driver.play({"click \"Statistics\"", "waitFor \"Alice\" 9000", "waitUntilGone loading 9000"});
    EXPECT_TRUE(driver.isShown("\"0.40\""));  // one battle won, one lost, one abandoned
    // The playing time of all four battles: 0 + 600 + 900 + 95 = 1595 ticks, which at 30 ticks per
    // second is 53 seconds.
    EXPECT_TRUE(driver.isShown("\"53s\""));
    driver.play({"click \"Match History\"", "wait 10"});
    EXPECT_TRUE(driver.isShown("\"3s\""));  // the latest battle
    // The filters are told apart by duration: the draw lasted 0 ticks, and Alice's victory 600 /
    // 30 = 20 seconds.
    driver.play({"click \"DRAW\"", "waitFor \"0s\" 10", "click \"VICTORY\"", "waitFor \"20s\" 10"});
    // A copy, because the list is filled with Robert's matches once his profile is opened.
    // `roberts` below can be a reference, as it is read before the next search.
    const std::vector<MatchHistoryVO> alices = online->statistics._getMatches();

    // The name is typed in lower case, and Robert's profile must be found all the same.
    driver.play({"click \"Jump to profile...\"", "type robert", "key ENTER", "waitUntilGone loading 9000"});
    EXPECT_TRUE(driver.isShown("\"0.67\""));
    const std::vector<MatchHistoryVO>& roberts = online->statistics._getMatches();
    constexpr const char* WINNERS[] = {"Robert", "Robert", "Alice", ""};  // the latest battle first
    ASSERT_EQ(alices.size(), std::size(WINNERS));
    ASSERT_EQ(roberts.size(), std::size(WINNERS));
    // Both lists must describe the same battles from opposite sides: what is the player in one is
    // the opponent in the other.
    for (size_t i = 0; i < std::size(WINNERS); ++i) {
        EXPECT_EQ(alices[i]._date, roberts[i]._date);
        EXPECT_EQ(alices[i]._winnerProfileName, WINNERS[i]);
        EXPECT_EQ(alices[i]._oponent.ProfileName, "Robert");
        EXPECT_EQ(roberts[i]._player.TowersCreatedCount, 3);
        EXPECT_EQ(alices[i]._player.TowersCreatedCount, roberts[i]._oponent.TowersCreatedCount);
    }

    driver.play({"type nobody", "click \"OK\"", "waitFor \"Player could not be found.\" 9000"});
    // With the server gone, the next search must report the error, and the statistics must close
    // after it.
    server.stop();
    driver.play({"click \"OK\"", "waitFor \"Network error.\" 9000", "click \"Ok\"", "wait 5"});
    EXPECT_FALSE(driver.isShown("\"Match History\""));
}

TEST_F(CommunityTest, ChatShowsMessagesUnchangedAndCountsUnreadOnes) {
    JabberBadgeView badge(online->lobbyRoom, {});
    driver.game().menu()->add(badge);
    EXPECT_TRUE(driver.isShown("\"chat offline\""));
    robertsRoom._join("Robert", robert.ticket);
    ASSERT_TRUE(soon([&] { return robertsRoom._connected(); }));
    robertsRoom._sendMessage("Anybody?");  // older than Alice's login, so it isn't counted as unread
    ASSERT_TRUE(soon([&] { return robertsRoom._messages().size() == 1; }));
    login();
    ASSERT_TRUE(soon([&] { return online->lobbyRoom._roomOccupants().size() == 2; }));
    EXPECT_TRUE(driver.isShown("\"chat online (2)\""));
    // Requests to hide are counted: after hiding twice, the badge must stay hidden at the first
    // request to show it and reappear at the second.
    badge._changeVisible(false);
    badge._changeVisible(false);
    badge._changeVisible(true);
    EXPECT_FALSE(badge.visible);
    badge._changeVisible(true);
    EXPECT_TRUE(badge.visible);

    // Builds the line as the chat shows it, with the local time of the latest message. Call it
    // only once that message has arrived; where it is still awaited, call it inside the condition,
    // so that the time is read anew in each frame.
    const auto line = [this](const std::string& text) {
        const double time = online->lobbyRoom._messages().back()._time;
        return fmt::format("\"({}) {}\"", localTime(time, "%H:%M:%S"), text);
    };
    // Markup, an entity, right-to-left letters and stacked accents must all appear as they were
    // typed, not be interpreted or dropped.
    robertsRoom._sendMessage("<b>&lt;</b> \u05E9\u05DC\u05D5\u05DD Z\u0351\u036B");
    // The count is 1 and not 2, since "Anybody?" was sent before the login. Opening the chat
    // clears it.
    EXPECT_TRUE(soon([&] { return driver.isShown("\"(1)\""); }));
    driver.play({"click \"Chat\"", "wait 2"});
    EXPECT_FALSE(driver.isShown("\"(1)\""));
    EXPECT_TRUE(driver.isShown(line("Robert: <b>&lt;</b> \u05E9\u05DC\u05D5\u05DD Z\u0351\u036B")));
    driver.play({"type Hello & goodbye", "key ENTER"});
    ASSERT_TRUE(soon([&] { return robertsRoom._messages().size() == 3; }));
    EXPECT_TRUE(soon([&] { return driver.isShown(line("Alice: Hello & goodbye")); }));

    // A chat message that is higher than the chat panel doesn't remove earlier messages.
    robertsRoom._sendMessage(std::string(10000, 'x'));
    ASSERT_TRUE(soon([&] { return online->lobbyRoom._messages().size() == 4; }));
    driver.run("wait 2");
    // The oversized message must not cost the connection either. The screenshot then makes the
    // game draw it.
    EXPECT_FALSE(driver.isShown("\"Chat is offline. Log out and reconnect.\""));
    driver.screenshot();

    server.stop();
    EXPECT_TRUE(soon([&] { return driver.isShown("\"Chat is offline. Log out and reconnect.\""); }));
    driver.play({"type anybody?", "key ENTER", "wait 1"});
    EXPECT_TRUE(driver.isShown("\"anybody?\"")) << "the text stays if it can't be sent";
}

}  // namespace
}  // namespace qor
