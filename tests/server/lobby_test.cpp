/*
 * Tests what players see and change outside of battles: the list of open games, statistics, news
 * and avatars. Each test starts its own server in a temporary folder and sends requests as Alice,
 * Robert and a third player, who register only where a test needs it. A game passes through
 * several stages, from its creation and publication through both players entering its room and
 * reporting the start to their reports of the end. Many tests break this order or send false
 * reports, then read the list or the statistics to see that nothing has changed. Some also edit
 * the server's files or database directly.
 */
#include <fmt/format.h>

#include <climits>
#include <fstream>

#include "base/jpeg.h"
#include "online/game/reports.h"
#include "online/messages.h"
#include "online/server_address.h"
#include "server/database.h"
#include "temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor::tools {
namespace {

struct LobbyTest : testing::Test {
    // Returns the open games as "title host map players".
    std::vector<std::string> games() { return games(robert); }
    // Takes the player as a parameter, because a client on another network has to ask after a
    // restart.
    static std::vector<std::string> games(Player& player) {
        const auto list = player.call(GET_LOBBY_GAMES);
        std::vector<std::string> lines;
        for (const auto& game : list->Items)
            lines.push_back(
                fmt::format("{} {} {} {}", game->MatchName, game->Host, game->MapId, game->PlayersCount));
        return lines;
    }

    // Works for the services whose request names a game by LobbyGameID, and returns just the
    // status code.
    template <class Request, class Response>
    int say(Player& player, const Service<Request, Response>& service, const std::string& game) {
        Request request;
        request.LobbyGameID = game;
        return player.call(service, request)->StatusCode;
    }
    int publish(Player& player, const std::string& game) { return say(player, PUBLISH_GAME, game); }
    int unpublish(Player& player, const std::string& game) { return say(player, UNPUBLISH_GAME, game); }
    // Claims that the game is published, so an update that arrives late would bring the game back
    // into the lobby if the server believed it.
    void update(Player& player, const std::string& game, int map, int players) {
        UpdateLobbyGameRequest request;
        request.GameInfo = std::make_shared<LobbyGameItemVO>();
        request.GameInfo->GameId = game;
        request.GameInfo->MatchName = "new";
        request.GameInfo->MapId = map;
        request.GameInfo->PlayersCount = players;
        request.GameInfo->IsPublished = true;
        player.call(UPDATE_GAME, request);
    }

    // Returns a game whose battle has begun. Alice reports the start again, because Robert hadn't reported it
    // the first time.
    std::string begin() {
        const std::string game = alice.createGame();
        EXPECT_TRUE(alice.enter(game) && robert.enter(game));
        for (Player* player : {&alice, &robert, &alice})
            EXPECT_TRUE(player->reportStart(game, "Alice", "Robert"));
        return game;
    }

    // Robert asks whoever the statistics are about, so they are readable by other players.
    std::shared_ptr<GetProfileStatisticsResponse> statistics(const std::string& name) {
        GetProfileStatisticsRequest request;
        request.ProfileName = name;
        return robert.call(GET_STATISTICS, request);
    }

    // The server uses the folder, the network the server's address and the players the network, so
    // this order must stay.
    Messages messages;
    TemporaryFolder folder;
    RunningServer server{folder.path};
    Network network{server.address()};
    Player alice{network, "Alice"}, robert{network, "Robert"}, stranger{network, "Mallory"};
};

TEST_F(LobbyTest, OnlyTheHostCanChangeAGame) {
    ASSERT_TRUE(alice.registerUser() && robert.registerUser());
    const std::string game = alice.createGame();
    EXPECT_EQ(games(), std::vector<std::string>());
    publish(robert, game);
    EXPECT_EQ(games(), std::vector<std::string>());
    publish(alice, game);
    // The title is "Alice's game", followed by the host Alice, map 1 and one player.
    EXPECT_EQ(games(), std::vector<std::string>{"Alice's game Alice 1 1"});

    update(robert, game, 7, 2);
    unpublish(robert, game);
    EXPECT_EQ(games(), std::vector<std::string>{"Alice's game Alice 1 1"});
    update(alice, game, 5, 2);
    EXPECT_EQ(games(), std::vector<std::string>{"new Alice 5 2"});

    EXPECT_EQ(unpublish(alice, game), 200);
    update(alice, game, 5, 1);  // sent before the game left the lobby, but received later
    publish(alice, game);       // ignored, because strangers could join the running battle
    EXPECT_EQ(games(), std::vector<std::string>());
    // Without a ticket and without a game there is nothing to take out of the lobby, and the
    // answer is still a success.
    robert.ticket = "";
    EXPECT_EQ(unpublish(robert, ""), 200);
}

TEST_F(LobbyTest, GameClosesWithItsRoom) {
    ASSERT_TRUE(alice.registerUser() && robert.registerUser());
    const std::string game = alice.createGame();
    publish(alice, game);
    ASSERT_TRUE(alice.enter(game));
    // Drops Alice's connection to the room. The server notices this on its own time, so the next
    // line asks repeatedly until the list is empty.
    alice.room.reset();
    ASSERT_TRUE(robert.waitFor([&] { return games().empty(); }));
    EXPECT_FALSE(robert.enter(game));

    if (std::getenv("QOR_SERVER")) return;  // rooms of the other servers still exist
    publish(alice, alice.createGame());
    const std::string port = ServerAddress(server.address()).port;
    // A second server with the same folder must fail because the port is taken. It must do so
    // before it clears the list of games in the shared database, so the game published above has
    // to be there still.
    EXPECT_THROW(RunningServer(folder.path, {"--port", port}), Error);
    EXPECT_EQ(games().size(), 1u);
    server.stop();
    server.start();
    // The restarted server has no rooms, so a game left in the list could not be entered. A new
    // network and player ask it, since the old connections ended with the server.
    Network again(server.address());
    Player carol(again, "Carol");
    ASSERT_TRUE(carol.registerUser());
    EXPECT_EQ(games(carol), std::vector<std::string>());
}

TEST_F(LobbyTest, StatisticsFollowTheReportsOfBothPlayers) {
    ASSERT_TRUE(alice.registerUser() && robert.registerUser() && stranger.registerUser());
    // Five battles begin alike and differ only in how their end is reported. The stranger also
    // reports each start, without having entered the room.
    std::string games[5];
    for (std::string& game : games) {
        game = begin();
        EXPECT_TRUE(stranger.reportStart(game, "Alice", "Robert"));
    }
    const auto& [agreed, disputed, left, cut, givenUp] = games;

    // The arguments are the game, the winner and the loser. A report from somebody outside the
    // battle or about an unknown game gets no effect.
    stranger.reportEnd(agreed, "Robert", "Alice");
    stranger.reportEnd("unknown", "Robert", "Alice");
    EXPECT_EQ(statistics("alice")->ProfileStatistics->LostBattlesCount, 0);

    robert.reportEnd(agreed, "Alice", "Robert");
    // One report is enough for an entry in the archive, but it remains unconfirmed until the
    // opponent agrees.
    EXPECT_FALSE(statistics("alice")->ProfileStatistics->MatchArchiveList.at(0)->IsConfirmed);
    // The second, identical report must not count again. Each of Alice's reports adds 5 towers, so
    // five battles make 25, and a repetition counted twice would give 30.
    for (int i = 0; i < 2; ++i) alice.reportEnd(agreed, "Alice", "Robert");
    robert.reportEnd(disputed, "Robert", "Alice");
    alice.reportEnd(disputed, "Alice", "Robert");
    alice.reportEnd(left, "Alice", "Robert", connectionLost);
    alice.reportEnd(cut, "Robert", "Alice", connectionLost);  // both have lost the connection to the server
    robert.reportEnd(cut, "Alice", "Robert", connectionLost);
    alice.reportEnd(givenUp, "Alice", "Robert", connectionLost);  // Alice doesn't know that Robert gave up
    robert.reportEnd(givenUp, "Alice", "Robert");

    const auto winner = statistics("aLICE")->ProfileStatistics,
               loser = statistics("Robert")->ProfileStatistics;
    EXPECT_EQ(winner->ProfileName, "Alice");
    // Alice wins the agreed battle, the one Robert left and the one he gave up. Robert loses the
    // first and the last of these and is marked as having left the other. The disputed battle and
    // the one cut for both count for nobody.
    EXPECT_EQ(winner->WonBattlesCount, 3);
    EXPECT_EQ(winner->TowersBuilt, 25);
    EXPECT_EQ(loser->WonBattlesCount, 0);
    EXPECT_EQ(loser->LostBattlesCount, 2);
    EXPECT_EQ(loser->LeavedBattlesCount, 1);
    std::map<std::string, bool> isConfirmed;
    for (const auto& match : loser->MatchArchiveList) isConfirmed[match->GameID] = match->IsConfirmed;
    EXPECT_EQ(isConfirmed,
              (std::map<std::string, bool>{
                  {agreed, true}, {disputed, false}, {left, false}, {cut, false}, {givenUp, true}}));

    // Reports are deleted once both players have reported the end.
    if (!std::getenv("QOR_SERVER")) {
        // Opens the database of the running server, as no request shows the stored reports. The
        // battle that Robert left is excluded, because only Alice has reported its end so far.
        server::Database database("sqlite3://db=" + folder.path + "/players.db");
        int reports = 0;
        database.transact([&, left = left](soci::session& sql) {
            sql << "select count(*) from reports where game <> :left", soci::into(reports), soci::use(left);
        });
        EXPECT_EQ(reports, 0);

        // Records in the format of an earlier version are skipped.
        database.transact([&, agreed = agreed](soci::session& sql) {
            sql << "update reports set body = 'eA=='";
            sql << "update matches set archive = 'eA==' where game = :agreed", soci::use(agreed);
        });
        // Robert's late report meets a stored report that can't be read, and must still be
        // answered. The archive then shows 4 of the 5 battles, because the record of the agreed
        // one is unreadable.
        EXPECT_TRUE(robert.reportEnd(left, "Robert", "Alice"));
        EXPECT_EQ(statistics("Robert")->ProfileStatistics->MatchArchiveList.size(), 4u);
    }

    const auto nobody = statistics("nobody");
    EXPECT_EQ(nobody->StatusCode, 404);
    EXPECT_EQ(nobody->Message, "User not exist");
}

// Otherwise players could claim a victory over anybody who has entered the same room for a moment.
TEST_F(LobbyTest, ReportedVictoryDoesntCountIfTheOpponentNeverBegan) {
    ASSERT_TRUE(alice.registerUser() && robert.registerUser());
    // Tries both players as the liar, each with an opponent who has reported nothing and with one
    // who reported the start but left before the liar did.
    for (Player* liar : {&robert, &alice}) {
        for (const bool waits : {false, true}) {
            Player& other = liar == &alice ? robert : alice;
            const std::string game = alice.createGame();
            ASSERT_TRUE(alice.enter(game) && robert.enter(game));
            if (waits) other.reportStart(game, "Alice", "Robert");
            other.room.reset();
            // Repeating the start is what completes it in begin(), where both players are present.
            // Here the opponent is gone, so the second report must not help.
            for (int i = 0; i < 2; ++i) EXPECT_TRUE(liar->reportStart(game, "Alice", "Robert"));
            EXPECT_TRUE(liar->reportEnd(game, liar->name, other.name, connectionLost));
            EXPECT_EQ(statistics(liar->name)->ProfileStatistics->WonBattlesCount, 0) << liar->name << waits;
        }
    }
}

TEST_F(LobbyTest, ReportsDontChangeTheOpponentsNumbers) {
    ASSERT_TRUE(alice.registerUser() && robert.registerUser());
    const std::string game = begin();
    // The condition is never true, so this just lets a second of battle pass for the check of
    // TimeSpent below.
    robert.waitFor([] { return false; }, 1000);
    // Robert describes both players with the largest possible numbers. His record of Alice must
    // not reach her statistics, where her towers stay at 0 until her own report brings 5.
    SendBattleEndRequest lies;
    lies.GameID = game;
    for (const char* player : {"Alice", "Robert"}) {
        const auto record = std::make_shared<BattleRecord>();
        record->ProfileName = player;
        record->IsWinner = player == alice.name;
        record->TicksCount = INT_MAX;
        record->TowersCreated = {{"Laser", INT_MAX}};
        lies.BattleRecordList.push_back(record);
    }
    robert.call(SEND_BATTLE_END, lies);
    EXPECT_EQ(statistics("Alice")->ProfileStatistics->TowersBuilt, 0);
    alice.reportEnd(game, "Alice", "Robert");
    const auto known = statistics("Alice")->ProfileStatistics;
    EXPECT_EQ(known->TowersBuilt, 5);
    // The time follows the second that really passed, not the reported ticks, which would give far
    // more than 30.
    EXPECT_GE(known->TimeSpent, 0.9);
    EXPECT_LT(known->TimeSpent, 30) << "the server has a clock";
}

// Each number is different, so that the test fails if two are mixed up.
TEST_F(LobbyTest, StatisticsShowAllNumbersOfABattle) {
    ASSERT_TRUE(alice.registerUser() && robert.registerUser());
    GameModel model;
    // The report is built by the game's own function from its counters, so the numbers pass
    // through the whole way from the game to the statistics.
    model._gameId = begin();
    BattleRecordFromCounter hers, his;
    hers._profileName = "Alice";
    his._profileName = "Robert";
    hers._isWinner = true;
    hers._resourcesAcquired = 1;
    hers._livesLost = 2;
    hers._unitsCreated = {{"Tank", 3}};
    hers._towersCreated = {{"Laser", 4}};
    hers._enemyUnitsDestroyed = {{"Tank", 5}};
    hers._enemyTowersDestroyed = {{"Laser", 6}};
    hers._myUnitsDestroyed = {{"Tank", 7}};
    hers._myTowersDestroyed = {{"Laser", 8}};
    hers._maxUnitsCount = 9;
    hers._maxTowersCount = 10;
    alice.call(SEND_BATTLE_END, reportOfEnd(model, {hers, his}));

    // Copies the statistics, since the response that owns them is gone after this line. The
    // reference to the match below stays valid because the copy shares its lists.
    const ProfileStatisticsVO known = *statistics("Alice")->ProfileStatistics;
    EXPECT_EQ(known.ResourcesAquired, 1);
    EXPECT_EQ(known.UnitsBuilt, 3);
    EXPECT_EQ(known.TowersBuilt, 4);
    EXPECT_EQ(known.UnitsDestroyed, 5);
    EXPECT_EQ(known.TowersDestroyed, 6);
    EXPECT_EQ(known.UnitsLost, 7);
    EXPECT_EQ(known.TowersLost, 8);
    // Alice comes first, as she does in the report. Lost lives and the two maximum counts, 2, 9
    // and 10, are checked only here, in the entry of the single match.
    const MatchArchivePlayerVO& shown = *known.MatchArchiveList.at(0)->MatchArchivePlayerList.at(0);
    EXPECT_EQ(shown.ResourcesAquired, 1);
    EXPECT_EQ(shown.LivesLost, 2);
    EXPECT_EQ(shown.UnitsCreatedCount, 3);
    EXPECT_EQ(shown.TowersCreatedCount, 4);
    EXPECT_EQ(shown.UnitsDestroyedCount, 5);
    EXPECT_EQ(shown.TowersDestroyedCount, 6);
    EXPECT_EQ(shown.UnitsLostCount, 7);
    EXPECT_EQ(shown.TowersLostCount, 8);
    EXPECT_EQ(shown.MaxUnitsCount, 9);
    EXPECT_EQ(shown.MaxTowersCount, 10);
}

// Otherwise a player could win by making the opponent's game send too much.
TEST_F(LobbyTest, DisconnectionByTheServerIsNoDefeat) {
    ASSERT_TRUE(alice.registerUser() && robert.registerUser());
    const std::string game = begin();
    // Sends 70000 characters in one message, which is more than the server accepts, so it closes
    // the connection.
    alice.room->_send("REQUEST_USERLIST_CALLBACK", {std::string(70000, 'x')});
    ASSERT_TRUE(alice.waitFor([&] { return !alice.room->_isConnected(); }));
    // Nobody has reported an end yet, so an entry in the archive shows that the server itself has
    // recorded how the battle ended.
    const auto isKnown = [&] { return !statistics("Alice")->ProfileStatistics->MatchArchiveList.empty(); };
    ASSERT_TRUE(alice.waitFor(isKnown));
    // The same claim wins the battle that Robert left in the test above. Here it must not, because
    // the server caused the loss of the connection.
    robert.reportEnd(game, "Robert", "Alice", connectionLost);
    EXPECT_EQ(statistics("Robert")->ProfileStatistics->WonBattlesCount, 0);
    EXPECT_EQ(statistics("Alice")->ProfileStatistics->LeavedBattlesCount, 0);
}

// Alice, Robert and a client without an account share an address. Alice and this client send many requests.
TEST_F(LobbyTest, OnePlayerCantUseUpTheRateLimitsOfTheirAddress) {
    ASSERT_TRUE(alice.registerUser());
    const std::string game = alice.createGame();
    ASSERT_TRUE(alice.enter(game));
    // 300 reports from each client must be answered, even though they share an address.
    for (int i = 0; i < 300; ++i)
        ASSERT_TRUE(alice.reportStart(game, "Alice", "Robert") && stranger.reportStart("", "", "")) << i;
    while (!alice.createGame().empty()) {
    }  // uses up this player's own limit
    EXPECT_TRUE(robert.registerUser());
    EXPECT_FALSE(robert.createGame().empty());
}

// Without limits, a client could fill the server's disk.
TEST_F(LobbyTest, GamesReportsAndAvatarsAreRateLimited) {
    ASSERT_TRUE(alice.registerUser());
    // Counts how often an action succeeds before it first fails. The cap of 3000 ends the loop if
    // there is no limit, and a result below it proves that there is one.
    const auto count = [](const auto& act) {
        int done = 0;
        while (done < 3000 && act()) ++done;
        return done;
    };
    SendBattleStartRequest report;
    report.HostID = std::string(15000, 'x');
    // Uses a new game each time, because a repeated report for the same game stores nothing new
    // and doesn't use up the limit, as the 50 repetitions below show.
    const auto fillsDisk = [&] {
        report.GameID = alice.createGame();
        return alice.enter(report.GameID) && alice.call(SEND_BATTLE_START, report);
    };
    EXPECT_TRUE(fillsDisk());
    for (int i = 0; i < 50; ++i) EXPECT_TRUE(alice.call(SEND_BATTLE_START, report)) << "nothing new";
    EXPECT_LT(count(fillsDisk), 50);
    EXPECT_LT(count([&] { return !alice.createGame().empty(); }), 3000);
    SaveAvatarRequest large;
    large.Avatar = std::make_shared<amf::ByteArray>(writeJpeg({1, 1, {0}}));
    // Fills a valid picture up to 256 KiB, or 262144 bytes, the largest size that is accepted.
    large.Avatar->bytes.resize(256 << 10);
    EXPECT_LT(count([&] { return alice.call(SAVE_AVATAR, large) != nullptr; }), 3000);
    // Alice continues from a second address with her old ticket, since her name is already
    // registered.
    Network elsewhere(server.address(), "127.0.0.2");
    Player again(elsewhere, "Alice");
    again.ticket = alice.ticket;
    // Refused pictures also count towards the rate limit.
    EXPECT_LT(count([&] { return again.call(SAVE_AVATAR) != nullptr; }), 3000);
}

TEST_F(LobbyTest, NewsAreReadFromFiles) {
    // Removes the article that a new folder contains, so that only the files written here are
    // counted.
    std::filesystem::remove(folder.path + "/news/2026-01-01.txt");
    const auto write = [&](const char* name, const std::string& text) {
        std::ofstream(folder.path + "/news/" + name) << text;
    };
    // The date in the name decides the order and a picture belongs to the text with the same date.
    // The draft has no date and the last text isn't valid UTF-8, so 2 of the 4 texts remain.
    write("2026-02-28.txt", "Older\n" + std::string(5000, 'x'));
    write("2026-03-01.txt", "Newer\n<b>Text</b>\n");
    write("2026-03-01.jpg", "\xFF\xD8\xFF picture");
    write("draft.txt", "Not yet\n");
    write("2026-03-02.txt", "No text \xFF\n");

    GetNewsRequest request;
    request.Limit = 15;
    auto news = alice.call(GET_NEWS, request);
    ASSERT_EQ(news->NewsList.size(), 2u);
    EXPECT_EQ(news->NewsList[0]->Title, "Newer");
    EXPECT_EQ(news->NewsList[0]->Text, "<b>Text</b>\n");
    // This is midnight UTC on 2026-03-01, in milliseconds since 1970.
    EXPECT_EQ(news->NewsList[0]->DateCreated->milliseconds, 1772323200000.0);
    EXPECT_TRUE(news->NewsList[0]->Image);
    EXPECT_FALSE(news->NewsList[1]->Image);
    // Both articles fit on one page of 15, so this number counts articles rather than pages.
    EXPECT_EQ(news->PageCount, 2);

    // Skips the newest article and asks for one more, which leaves the older one.
    request.Offset = 1;
    request.Limit = 1;
    news = alice.call(GET_NEWS, request);
    ASSERT_EQ(news->NewsList.size(), 1u);
    EXPECT_EQ(news->NewsList[0]->Title, "Older");
}

TEST_F(LobbyTest, NewsMayHaveByteOrderMarksAndCarriageReturns) {
    // Without removing the three bytes of the mark, the title would begin with them. The carriage
    // returns have to go from the title as well as from the text.
    std::ofstream(folder.path + "/news/2026-03-01.txt") << "\xEF\xBB\xBFTitle\r\nOne\r\nTwo\r\n";
    GetNewsRequest request;
    request.Limit = 1;
    const auto news = alice.call(GET_NEWS, request);
    ASSERT_EQ(news->NewsList.size(), 1u);
    EXPECT_EQ(news->NewsList[0]->Title, "Title");
    EXPECT_EQ(news->NewsList[0]->Text, "One\nTwo\n");
}

// Games refuse such a large picture.
TEST_F(LobbyTest, NewsWithAnOversizedPictureAreShownWithoutIt) {
    // The name matches the article that a new folder contains. The picture has 3 MiB, and the
    // article must still appear.
    std::ofstream(folder.path + "/news/2026-01-01.jpg") << std::string(3 << 20, 'x');
    GetNewsRequest request;
    request.Limit = 1;
    const auto news = alice.call(GET_NEWS, request);
    ASSERT_EQ(news->NewsList.size(), 1u);
    EXPECT_FALSE(news->NewsList[0]->Image);
}

TEST_F(LobbyTest, ValidAvatarsCanBeLoaded) {
    ASSERT_TRUE(alice.registerUser());
    const auto save = [&](const amf::Bytes& picture) {
        SaveAvatarRequest request;
        request.Avatar = std::make_shared<amf::ByteArray>(picture);
        return alice.call(SAVE_AVATAR, request)->StatusCode;
    };
    // Returns the body of a successful answer, otherwise the status as text, or "none" if no
    // answer came. The request runs in the background, so the function waits for its callback.
    const auto load = [&](const std::string& path) {
        std::string found = "none";
        bool isDone = false;
        network.get(path, [&](int status, const amf::Bytes& body) {
            isDone = true;
            found = status == 200 ? std::string(body.begin(), body.end()) : std::to_string(status);
        });
        alice.waitFor([&] { return isDone; });
        return found;
    };
    EXPECT_EQ(load("/avatars/Alice.jpg"), "404");
    // The pictures differ in width and so in their bytes, which shows below which one is stored.
    const amf::Bytes first = writeJpeg({1, 1, {0}}), second = writeJpeg({2, 1, {0, 0}});
    EXPECT_EQ(save(first), 200);
    EXPECT_EQ(save(second), 200);
    // Starts like a JPEG file but contains no picture, so checking the first bytes alone would not
    // be enough.
    EXPECT_EQ(save({0xFF, 0xD8, 0xFF, 'x'}), 400);
    amf::Bytes large = first;
    // One byte more than the limit of 262144. After both refusals the second picture must still be
    // the stored one.
    large.resize((256 << 10) + 1);
    EXPECT_EQ(save(large), 400);
    EXPECT_EQ(load("/avatars/Alice.jpg"), std::string(second.begin(), second.end()));
    // These paths try to leave the avatars with dots, plain or encoded, to change a database query
    // with quotes, or to read the key directly. Each must look like a picture that doesn't exist.
    for (const char* path : {"/avatars/../players.db", "/avatars/%2e%2e/key.pem", "/avatars/..%2Fkey.pem.jpg",
                             "/avatars/x'%20or%20'1'='1.jpg", "/key.pem", "/avatars/"})
        EXPECT_EQ(load(path), "404") << path;
}

}  // namespace
}  // namespace qor::tools
