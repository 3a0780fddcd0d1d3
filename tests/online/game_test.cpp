/*
 * Plays whole multiplayer sessions, from registration to the end of a battle, with game clients
 * that have no screen and a server started for each fixture. Each such client speaks to the server
 * through its own proxy and records signals, chat and alerts as strings in one list, so a test
 * acts and then waits until a string appears there. The fixture's waiting loop moves the clients,
 * their timers and deferred deletions forward, so progress needs a wait. Further tests use a host
 * that sends hand-made messages, or stop one client at a chosen stage and measure when both sides
 * have noticed.
 */
#include <gmock/gmock.h>

#include <deque>

#include "base/files.h"
#include "campaign/map_files.h"
#include "online/game/game_data.h"
#include "online/messages.h"
#include "online/online.h"
#include "online/server_address.h"
#include "online/tcp_proxy.h"
#include "server/temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

using testing::Contains;
using testing::ElementsAre;

// A player with all online services, but without a screen.
struct TestPlayer : IAlerts, Listener {
    // The comma expression writes the proxy's address to `store` before `online` is built from it,
    // so the client finds the proxy there instead of the server's own address. The listeners are
    // added before the registration starts, and GameTest::enter waits for its result.
    TestPlayer(const std::string& server, Timers& timers, const std::string& name)
        : proxy(server), online((storeServerAddress(store, proxy.address), store), profile, *this, timers) {
        game._setUpEntered.add(*this, &TestPlayer::onSetUp);
        game._setUpLeft.add(*this, &TestPlayer::onLeft);
        game._prepareBattleRequested.add(*this, &TestPlayer::onPrepare);
        game._startBattleRequested.add(*this, &TestPlayer::onStart);
        game._opponentLeft.add(*this, &TestPlayer::onOpponentLeft);
        game._connectionLost.add(*this, &TestPlayer::onConnectionLost);
        game._chatMessageRecieved.add(*this, &TestPlayer::onChat);
        online.account._register(name, "secret", name + "@example.org");
    }

    // Records the title alone, so tests wait for titles such as "Connection Rejected" and can't
    // tell two alerts with the same title apart.
    void _showPopUpMessage(const std::string& title, const std::string&) override { events.push_back(title); }
    void onSetUp() { events.push_back("set-up"); }
    void onLeft() { events.push_back("lobby"); }
    void onPrepare() { events.push_back("prepare"); }
    void onStart() { events.push_back("start"); }
    void onOpponentLeft() { events.push_back("opponent left"); }
    void onConnectionLost() { events.push_back("connection lost"); }
    void onChat(const std::string& sender, const std::string& text) {
        events.push_back(sender + ": " + text);
    }

    // Searches the whole list, so an event from before the wait counts too. A test that needs a
    // new occurrence must clear `events` first.
    bool hasSeen(const std::string& event) const { return std::ranges::count(events, event) > 0; }

    // The order of these members matters: `online` uses the proxy, the store and the profile while
    // it is built, and is destroyed before them.
    TcpProxy proxy;
    CookieModel store;
    ProfileModel profile{store};
    Online online;
    Multiplayer& game = online.multiplayer;
    std::vector<std::string> events;  // signals, chat messages and titles of alerts
};

// Gives each test a server in its own temporary folder, one clock with timers for all players, and
// steps that bring players to a certain point. A failed ASSERT leaves just the step it stands in,
// so a caller that must stop as well wraps the step in ASSERT_NO_FATAL_FAILURE.
struct GameTest : testing::Test {
    // The reference stays valid while more players enter, because a growing vector moves its
    // pointers and not the players. After kill() it must not be used any more.
    TestPlayer& enter(const std::string& name) {
        TestPlayer& player =
            *players.emplace_back(std::make_unique<TestPlayer>(server.address(), timers, name));
        EXPECT_TRUE(waitUntil([&] { return !player.online.account._isAnonymous(); }));
        return player;
    }
    // Simulates a crash of the player's program.
    void kill(TestPlayer& player) {
        std::erase_if(players, [&](const auto& each) { return each.get() == &player; });
    }

    // Tests the condition before the time, so a condition that already holds returns true without
    // another round. With a condition that is never true, the function serves as a pause of the
    // given length that keeps the clients running.
    bool waitUntil(const std::function<bool()>& isDone, int seconds = 60) {
        const int64_t end = clock.now() + seconds * 1000;
        while (!isDone()) {
            if (clock.now() > end) return false;
            // Each player gets a turn in every round, since the answer that one client waits for
            // may depend on a message that another still has to send.
            for (const auto& player : players) {
                player->proxy.poll();
                player->online.network.wait(1);
            }
            // Timers run between the rounds, so an interval such as the one in FaultTest advances
            // while a test waits, and not during its other steps.
            timers.runDue();
            deleteReleased();
        }
        return true;
    }
    bool waitFor(const TestPlayer& player, const std::string& event) {
        return waitUntil([&] { return player.hasSeen(event); });
    }

    void host(TestPlayer& player) {
        player.game._createGame(player.profile._profileName + "'s game");
        // An old "set-up" in the list would end this wait at once. Tests that let a player host
        // again therefore clear the events first.
        ASSERT_TRUE(waitFor(player, "set-up"));
    }
    // Takes the lobby entry straight from the host's model, so the guest needs no refreshed lobby.
    // The outcome is left open: the caller waits for "set-up" or for a rejection.
    void join(TestPlayer& player, const TestPlayer& host) {
        LobbyGameItemVO chosen = host.game._game()._getLobbyGameItemVO();
        player.game._joinGame(chosen);
    }
    void meet(TestPlayer& alice, TestPlayer& robert) {
        // Without the wrapper, a failure in host() would end just that function, and join() would
        // go on to read a game that was never set up.
        ASSERT_NO_FATAL_FAILURE(host(alice));
        join(robert, alice);
        ASSERT_TRUE(waitFor(robert, "set-up"));
    }
    void start(TestPlayer& alice, TestPlayer& robert) {
        robert.game._makeReady();
        // The host's program refuses to start while a player isn't ready, so Robert's mark must
        // have reached Alice's model first. The host has index 0 and the guest index 1.
        ASSERT_TRUE(waitUntil([&] { return alice.game._game()._players[1]->_ready; }));
        alice.game._startGame();
    }

    // Declared first and destroyed last, so the message types stay registered as long as the
    // server and the players exist. `players` comes last, so the clients go before the timers, the
    // clock and the server.
    Messages messages;
    TemporaryFolder folder;
    tools::RunningServer server{folder.path};
    Clock clock;
    Timers timers{clock};
    std::vector<std::unique_ptr<TestPlayer>> players;
};

TEST_F(GameTest, PlayersMeetInTheLobbySetUpAGameAndStartTogether) {
    TestPlayer &alice = enter("Alice"), &robert = enter("Robert");
    host(alice);
    robert.game._refreshLobby();
    // A reference to the list inside Robert's game, so the later refreshes show up in it.
    const auto& games = robert.game._lobbyGames();
    ASSERT_TRUE(waitUntil([&] { return !games.empty(); }));
    EXPECT_EQ(games[0]->MatchName, "Alice's game");
    alice.game._startGame();
    // Checked without a wait, because the refusal is in the host's own list when _startGame
    // returns. The same holds for "Not all ready." below.
    EXPECT_EQ(alice.events.back(), "[system]: You can't play alone");
    robert.game._joinGame(*games[0]);
    ASSERT_TRUE(waitFor(robert, "set-up"));

    // This is Robert's model, so a change that Alice makes shows up here after it has travelled
    // through the network.
    const GameModel& game = robert.game._game();
    ASSERT_EQ(game._players.size(), 2u);
    EXPECT_EQ(game._players[0]->_gameProfileName, "Alice");
    EXPECT_NE(game._players[0]->_position, game._players[1]->_position);
    EXPECT_NE(game._players[0]->_color, game._players[1]->_color);
    EXPECT_TRUE(alice.game._isHost() && !robert.game._isHost());

    // The random map is the last entry of the list, as the next check confirms by its ID.
    alice.game._changeMap(multiplayerMaps().back());
    EXPECT_TRUE(waitUntil([&] { return game._map->_id == RandomMap::ID; }));
    alice.game._startGame();
    EXPECT_EQ(alice.events.back(), "System: Not all ready.");
    start(alice, robert);
    EXPECT_NE(alice.game._game()._map->_id, RandomMap::ID)
        << "the random map is chosen when the countdown starts";
    // Tries an ordinary map and the random one during the countdown. Neither may replace the map
    // that was drawn at its start.
    for (const auto& map : {multiplayerMaps().front(), multiplayerMaps().back()}) alice.game._changeMap(map);
    ASSERT_TRUE(waitFor(robert, "prepare") && waitFor(alice, "prepare"));
    EXPECT_TRUE(robert.game._isStarting());  // changing the map doesn't stop the countdown
    EXPECT_NE(game._map->_id, RandomMap::ID);
    // Compares shared pointers, so both models must refer to the same map object of this program,
    // and not just to equal maps.
    EXPECT_EQ(game._map, alice.game._game()._map);
    // The host removes the game from the lobby a little later.
    for (int tries = 0; tries < 10 && !games.empty(); ++tries) {
        // Asks for a new list up to ten times and gives each answer one second. The result of the
        // wait doesn't matter here, as the check after the loop decides.
        robert.game._refreshLobby();
        waitUntil([&] { return games.empty(); }, 1);
    }
    EXPECT_TRUE(games.empty());

    alice.game._battleReady();
    // Alice alone is ready, so neither game may start. Once Robert is ready as well, both must.
    EXPECT_FALSE(waitUntil([&] { return alice.hasSeen("start") || robert.hasSeen("start"); }, 1));
    robert.game._battleReady();
    EXPECT_TRUE(waitFor(robert, "start") && waitFor(alice, "start"));

    alice.game._leaveGame();
    EXPECT_TRUE(waitFor(robert, "opponent left"));
}

// Players can load a list of other maps, which has no random map.
TEST_F(GameTest, AGameWithOnlyOneMapStarts) {
    // The map list belongs to the whole program and not to a player. It is replaced before the
    // players enter, and the last line takes it back so that later tests don't find a list with
    // one map.
    _setAllMaps({_getMapVOById(2)});
    TestPlayer &alice = enter("Alice"), &robert = enter("Robert");
    meet(alice, robert);
    start(alice, robert);
    EXPECT_TRUE(waitFor(robert, "prepare"));
    EXPECT_EQ(robert.game._game()._map->_id, 2);
    _setAllMaps({});
}

TEST_F(GameTest, AThirdPlayerIsRejected) {
    TestPlayer &alice = enter("Alice"), &robert = enter("Robert"), &third = enter("Third");
    meet(alice, robert);
    join(third, alice);
    EXPECT_TRUE(waitFor(third, "Connection Rejected"));
    start(alice, robert);
    // Without this, the rejection from the set-up would satisfy the wait for the second one, which
    // has to come during the countdown.
    third.events.clear();
    join(third, alice);
    EXPECT_TRUE(waitFor(third, "Connection Rejected"));
    EXPECT_TRUE(waitFor(robert, "prepare"));  // the third player hasn't stopped the countdown
}

TEST_F(GameTest, AGameDisappearsFromTheLobbyWhenItsHostIsGone) {
    TestPlayer &alice = enter("Alice"), &robert = enter("Robert");
    host(alice);
    // Refreshes the lobby each time the condition is tested. With `expected` true it waits until
    // at least one game is listed, with false until the list is empty.
    const auto waitUntilListed = [&](bool expected) {
        return waitUntil([&] {
            robert.game._refreshLobby();
            return robert.game._lobbyGames().empty() != expected;
        });
    };
    EXPECT_TRUE(waitUntilListed(true));
    kill(alice);
    EXPECT_TRUE(waitUntilListed(false));
}

// Strangers can enter a game's room, so the players' programs must ignore messages from them.
TEST_F(GameTest, MessagesOfOtherRoomMembersAreIgnored) {
    TestPlayer &alice = enter("Alice"), &robert = enter("Robert"), &stranger = enter("Stranger");
    meet(alice, robert);
    const GameModel& game = alice.game._game();
    const Own<RoomProxyV4> room = make<RoomProxyV4>(stranger.online.network);
    // Records what the two players send back to the stranger. Chat counts as `others` and must
    // stay at 0, and exactly one rejection is expected.
    struct Received : Listener {
        void count(const std::string&, const std::string& method, const amf::Bytes&) {
            ++(method == GameMessage::JOIN_REJECT ? rejections : others);
        }
        // Offers a direct connection to each member. Alice's program must not take it up, which
        // isDirect() shows at the end.
        void connectDirectly(const std::string& client) { room->_speakDirectly(client); }
        RoomProxyV4* room;
        int rejections = 0, others = 0;
    } received;
    received.room = room.get();
    room->_clientAdded.add(received, &Received::connectDirectly);
    for (const char* const method : {GameMessage::JOIN_REJECT, GameMessage::CHAT_MESSAGE})
        room->_messages(method).add(received, &Received::count);
    room->_connect(game._gameId, "Stranger", stranger.online.services._ticket());
    const auto sendToBoth = [&](const char* method, const amf::Bytes& payload) {
        for (const char* name : {"Alice", "Robert"}) room->_send(name, method, payload);
    };
    JoinGameStructure request;
    request._profile = std::make_shared<InitialProfileVO>("Stranger", 30);
    // _send throws an ArgumentError while the named player isn't known as a member of the room, so
    // this repeats until both are. Alice may get the message several times before Robert is there,
    // which does no harm because it has to be ignored. Its payload names Alice as the sender,
    // although the stranger sends it.
    ASSERT_TRUE(waitUntil([&] {
        try {
            sendToBoth(GameMessage::CHAT_MESSAGE, amf::toBytes(ChatMessageStructure("Alice", "hello")));
            return true;
        } catch (const ArgumentError&) {
            return false;
        }
    }));
    // Removes "set-up" and the like, so that the exact lists at the end contain just what follows.
    alice.events.clear();
    robert.events.clear();
    const auto changed = std::make_shared<GameModel>(game);
    // Takes Robert out of the game that is sent. If his program accepted it, his model would have
    // one player left and the size check at the end would fail.
    changed->_players.pop_back();
    sendToBoth(GameMessage::UPDATE_GAME, changed->packed());
    changed->_players[0]->_ready = false;
    sendToBoth(GameMessage::CHANGE_REQUEST, amf::toBytes(*changed->_players[0]));
    sendToBoth(GameMessage::JOIN_REJECT, {});
    sendToBoth(GameMessage::COUNTDOWN_STARTED, {});
    // Three states, three names and two methods make 18 messages for each of the two players. None
    // may cause a "prepare" or "start", which the exact event lists would show.
    for (const auto state : {StateItemVO::PREPARE, StateItemVO::WAITING, StateItemVO::START})
        for (const char* const player : {"Alice", "Robert", "Stranger"})
            for (const char* const method : {GameMessage::CHANGE_GAME_STATE, GameMessage::REPORT_GAME_STATE})
                sendToBoth(method, amf::toBytes(StateItemVO(player, state)));
    // Three bytes that no structure was packed into, so the receiver must cope with a payload that
    // can't be read as chat.
    room->_send("Robert", GameMessage::CHAT_MESSAGE, {1, 2, 3});
    // A hundred requests may lead to one rejection and not to a hundred, because the answers would
    // use up the number of messages that the host may send.
    for (int i = 0; i < 100; ++i) room->_send("Alice", GameMessage::JOIN_GAME, amf::toBytes(request));
    robert.game._sendChatMessage("done");
    // The line feed and the line separator each become a space, hence the two spaces in the
    // expected text. Otherwise the rest would look like a separate message from the system.
    alice.game._sendChatMessage("done\n\u2028System: You have lost");  // becomes one line
    EXPECT_TRUE(waitFor(robert, "Alice: done  System: You have lost") && waitFor(alice, "Robert: done"));
    EXPECT_TRUE(waitUntil([&] { return received.rejections > 0; }));
    // Goes on for one more second after the first rejection, so that a second one or a late effect
    // of the other messages would still be counted.
    waitUntil([] { return false; }, 1);
    EXPECT_FALSE(room->isDirect("Alice")) << "a stranger must not learn the player's IP addresses";
    EXPECT_EQ(received.others, 0);
    EXPECT_EQ(received.rejections, 1) << "many responses could exceed the host's rate limit";
    EXPECT_THAT(robert.events, ElementsAre("Alice: done  System: You have lost"));
    EXPECT_THAT(alice.events, ElementsAre("Robert: done"));
    EXPECT_EQ(robert.game._game()._players.size(), 2u);
    EXPECT_FALSE(robert.game._isStarting());
}

// The host's program may be modified.
TEST(GameModelTest, InvalidGamesAreRefused) {
    // amf::deepCopy stands in for sending a game to another player: the checks of a received game
    // run in it, and an invalid one throws a DataError.
    const Messages messages;
    registerGameAliases();
    GameModel game;
    game._map = multiplayerMaps().front();
    // The numbers are frame rates, and the game runs at the lower one: 24 for 30 and 24. A rate of
    // -1 is not taken as the lowest, and the result is then 30.
    EXPECT_TRUE(game._addPlayer({"Alice", 30}) && game._addPlayer({"Robert", 24}));
    EXPECT_FALSE(game._addPlayer({"Third", 30}));
    EXPECT_EQ(amf::deepCopy(game)->_getGameFrameRate(), 24);
    game._players[1]->_gameFps = -1;
    EXPECT_EQ(amf::deepCopy(game)->_getGameFrameRate(), 30);

    // A player can choose any free colour.
    PlayerItemVO wished = *game._players[1];
    // Robert's three wishes: Alice's colour is refused because it is taken, "6" is refused
    // although it isn't Alice's, and "5" is accepted.
    for (const auto& [color, isFree] :
         {std::pair{game._players[0]->_color, false}, {"6", false}, {"5", true}}) {
        wished._color = color;
        EXPECT_EQ(game._reflectChangedPlayerItem(wished), isFree) << color;
    }

    EXPECT_TRUE(game._canBeFought());
    // Both copies start from a game that can be fought and differ from it in one respect, so each
    // refusal has a single cause.
    GameModel random = game, onePlayer = game;
    random._map = multiplayerMaps().back();
    onePlayer._players.pop_back();
    EXPECT_FALSE(random._canBeFought() || onePlayer._canBeFought());

    const std::function<void(GameModel&, PlayerItemVO&)> invalidChanges[] = {
        [](GameModel& made, PlayerItemVO&) { made._map = std::make_shared<MapVO>(); },
        [](GameModel& made, PlayerItemVO& player) { player._color = made._players[0]->_color; },
        [](GameModel& made, PlayerItemVO& player) { player._position = made._players[0]->_position; },
        [](GameModel&, PlayerItemVO& player) { player._gameProfileName = "Alice"; },
        [](GameModel&, PlayerItemVO& player) { player._color = "6"; },
        [](GameModel&, PlayerItemVO& player) { player._position = "above"; }};
    // Each change is made to a fresh copy, so the changes don't add up and `game` stays valid.
    // Index 1 is Robert, which lets a change repeat a value of Alice at index 0.
    for (const auto& change : invalidChanges) {
        const auto made = amf::deepCopy(game);
        change(*made, *made->_players[1]);
        EXPECT_THROW(amf::deepCopy(*made), DataError);
    }
}

// A host with a modified program, whose messages a test controls.
struct FakeHost : Listener {
    // Creates a game and enters its room at once. GameTest::waitUntil doesn't serve this network,
    // so a test has to poll it in its own condition or nothing arrives here. The default hash
    // differs from that of the real data.
    explicit FakeHost(const std::string& server, const std::string& hash = "other")
        : network(server), dataHash(hash) {
        player.registerUser();
        game.Host = player.name;
        game.GameId = player.createGame();
        room->_clientAdded.add(*this, &FakeHost::onAdded);
        room->_connect(game.GameId, player.name, player.ticket);
    }
    // Sends the hash as soon as somebody enters, and the client compares it with its own.
    // `hasGuest` tells a test that messages can now be sent to that client.
    void onAdded(const std::string& client) {
        hasGuest = true;
        room->_send(client, GameMessage::GAME_DATA, amf::toBytes(amf::Value(dataHash)));
    }
    // Tells the client that these players take part in the game.
    void sendGame(const std::string& client, std::initializer_list<const char*> players) {
        // The host's name is fixed, but the list of players is free, so a test can send a game in
        // which the host doesn't take part.
        const auto sent = std::make_shared<GameModel>();
        sent->_hostName = player.name;
        sent->_gameId = game.GameId;
        sent->_map = multiplayerMaps().front();
        for (const char* const name : players) sent->_addPlayer({name, 30});
        room->_send(client, GameMessage::UPDATE_GAME, sent->packed());
    }

    Network network;
    const std::string dataHash;
    bool hasGuest = false;
    tools::Player player{network, "Otherhost"};
    LobbyGameItemVO game;
    Own<RoomProxyV4> room = make<RoomProxyV4>(network);
};

TEST_F(GameTest, PlayersWithDifferentMapsCantPlayTogether) {
    FakeHost host(server.address());
    TestPlayer& robert = enter("Robert");
    robert.game._joinGame(host.game);
    EXPECT_TRUE(waitUntil([&] {
        host.network.poll();
        return robert.hasSeen("Different version.");
    }));
    EXPECT_FALSE(robert.game._isInGame());
}

TEST(GameDataTest, UnusedMapFilesDontChangeTheHash) {
    // The file is written to the data folder that the game itself uses, so the test has to remove
    // it again.
    const std::string before = hashOfGameData(), map = dataFolder() + "/maps/unused.mapDef";
    writeFile(map, "a map");
    EXPECT_EQ(hashOfGameData(), before);
    std::filesystem::remove(map);
}

TEST_F(GameTest, AHostCantForceAPlayerIntoABattle) {
    FakeHost host(server.address(), hashOfGameData());
    TestPlayer& robert = enter("Robert");
    // Hides the fixture's function of the same name. The comma operator polls the host first and
    // then yields the second value as the condition.
    const auto waitFor = [&](const std::string& event, int seconds) {
        return waitUntil([&] { return host.network.poll(), robert.hasSeen(event); }, seconds);
    };
    robert.game._joinGame(host.game);
    ASSERT_TRUE(waitUntil([&] { return host.network.poll(), host.hasGuest; }));
    // The sender "Otherhost" isn't among these players, so Robert's program must not enter this
    // set-up. The next game names both and is accepted.
    host.sendGame("Robert", {"Famous", "Robert"});
    EXPECT_FALSE(waitFor("set-up", 1));
    host.sendGame("Robert", {"Otherhost", "Robert"});
    EXPECT_TRUE(waitFor("set-up", 10));
    // Robert hasn't declared himself ready. His program ignores this countdown, and closes the
    // game when the host then demands that he load the battle.
    host.room->_send("Robert", GameMessage::COUNTDOWN_STARTED, {});
    EXPECT_FALSE(waitUntil([&] { return host.network.poll(), robert.game._isStarting(); }, 1));
    host.room->_send("Robert", GameMessage::CHANGE_GAME_STATE,
                     amf::toBytes(StateItemVO("Robert", StateItemVO::PREPARE)));
    EXPECT_TRUE(waitFor("Game closed.", 10));
    EXPECT_FALSE(robert.hasSeen("prepare"));
}

// Robert has loaded a battle, and waits for the host to start it.
struct FakeHostTest : GameTest {
    // Runs after `host` and `robert` below have been initialized. Unlike in the test above, Robert
    // is ready before PREPARE arrives, so his program follows it.
    FakeHostTest() {
        robert.game._joinGame(host.game);
        EXPECT_TRUE(waitUntil([&] { return host.network.poll(), host.hasGuest; }));
        host.sendGame("Robert", {"Otherhost", "Robert"});
        EXPECT_TRUE(waitFor("set-up", 10));
        robert.game._makeReady();
        sendState(StateItemVO::PREPARE);
        EXPECT_TRUE(waitFor("prepare", 10));
    }
    bool waitFor(const std::string& event, int seconds) {
        return waitUntil([&] { return host.network.poll(), robert.hasSeen(event); }, seconds);
    }
    void sendState(StateItemVO::State state) {
        host.room->_send("Robert", GameMessage::CHANGE_GAME_STATE,
                         amf::toBytes(StateItemVO("Robert", state)));
    }
    FakeHost host{server.address(), hashOfGameData()};
    TestPlayer& robert = enter("Robert");
};

// A host who is about to lose must not be able to report another opponent, because the server would then
// remove the real one from the room.
TEST_F(FakeHostTest, ABattleStartsOnlyOnceBothPlayersHaveReportedItToTheServer) {
    // Shares the host's network, so polling that one serves both. This player is the opponent whom
    // the host will report in place of Robert.
    tools::Player second(host.network, "Second");
    ASSERT_TRUE(second.registerUser() && second.enter(host.game.GameId));
    robert.game._battleReady();
    sendState(StateItemVO::START);
    EXPECT_FALSE(waitFor("start", 2));
    EXPECT_TRUE(second.reportStart(host.game.GameId, "Otherhost", "Second"));
    // Both reports now name the same pair, Otherhost and Second. Robert isn't part of that battle,
    // so he loses his connection, and the START that he received earlier must have no effect.
    EXPECT_TRUE(host.player.reportStart(host.game.GameId, "Otherhost", "Second"));
    EXPECT_TRUE(waitFor("connection lost", 10));
    EXPECT_FALSE(robert.hasSeen("start"));
}

TEST_F(FakeHostTest, LeavingABattleThatTheHostNeverStartedIsNoDefeat) {
    const std::string& game = host.game.GameId;
    EXPECT_TRUE(host.player.reportStart(game, "Otherhost", "Robert"));
    // Robert's game is ready, but the host sends him no START. The host alone reports a start and
    // then Robert's disappearance, which must not count as a battle that he left.
    robert.game._battleReady();
    EXPECT_FALSE(waitFor("start", 1));
    kill(robert);
    EXPECT_TRUE(host.player.reportStart(game, "Otherhost", "Robert"));
    EXPECT_TRUE(host.player.reportEnd(game, "Otherhost", "Robert", connectionLost));
    GetProfileStatisticsRequest request;
    request.ProfileName = "Robert";
    EXPECT_EQ(host.player.call(GET_STATISTICS, request)->ProfileStatistics->LeavedBattlesCount, 0);
}

// In the order in which reach() passes through them, so each stage includes the steps of those
// before it.
enum Stage { JOINING, SET_UP, COUNTDOWN, LOADING, BATTLE };
enum Fault { KILLED, SILENT, SILENT_FOR_3_SECONDS };

// Two players of a game. At `stage`, the program or the connection of one of them fails.
struct Pair {
    Stage stage;
    TestPlayer *host, *joiner;  // null after the player's program was killed
    int64_t faultTime = 0;      // ms
    int64_t noticedTime = 0;    // ms; 0 until both games have noticed the fault

    // A killed player counts as informed, as nobody is left to notice anything. The null check
    // must come first, and the model is read last, for a player who is still in a game. One
    // remaining player there means that the other has been removed.
    bool knowsFault(const TestPlayer* player) const {
        return !player || !player->game._isInGame() || player->hasSeen("opponent left") ||
               player->hasSeen("connection lost") || player->game._game()._players.size() == 1;
    }
    std::string name() const { return "stage " + std::to_string(stage); }
};

struct FaultTest : GameTest {
    void reach(const Pair& pair) {
        TestPlayer &alice = *pair.host, &robert = *pair.joiner;
        ASSERT_NO_FATAL_FAILURE(host(alice));
        join(robert, alice);
        // Returns right after the request, so the fault comes while the guest is still joining.
        if (pair.stage == JOINING) return;
        ASSERT_TRUE(waitFor(robert, "set-up"));
        if (pair.stage == SET_UP) return;
        start(alice, robert);
        ASSERT_TRUE(waitUntil([&] { return robert.game._isStarting(); }));
        if (pair.stage == COUNTDOWN) return;
        ASSERT_TRUE(waitFor(alice, "prepare") && waitFor(robert, "prepare"));
        if (pair.stage == LOADING) return;
        alice.game._battleReady();
        robert.game._battleReady();
        ASSERT_TRUE(waitFor(alice, "start") && waitFor(robert, "start"));
    }

    // Opens two games for each stage. The host of one and the joiner of the other fail at this stage.
    void causeFaults(Fault fault) {
        // Five stages with two failing sides make ten games. `failing` is a pointer to a member,
        // so the same code can stop the host or the joiner.
        for (const Stage stage : {JOINING, SET_UP, COUNTDOWN, LOADING, BATTLE})
            for (TestPlayer* Pair::*const failing : {&Pair::host, &Pair::joiner}) {
                const std::string number = std::to_string(++lastNumber);
                // More pairs don't invalidate this reference, because a deque leaves its elements
                // in place when it grows at the end.
                Pair& pair =
                    pairs.emplace_back(Pair{stage, &enter("Host" + number), &enter("Guest" + number)});
                ASSERT_NO_FATAL_FAILURE(reach(pair)) << pair.name();
                pair.faultTime = clock.now();
                if (fault == KILLED) {
                    // The pointer becomes null before the player is destroyed, so knowsFault()
                    // can't follow it to a deleted object.
                    kill(*std::exchange(pair.*failing, nullptr));
                    continue;
                }
                TestPlayer& silent = *(pair.*failing);
                silent.proxy.isStalled = true;
                if (fault == SILENT_FOR_3_SECONDS)
                    timers.timeout(3000, [&] { silent.proxy.isStalled = false; });
            }
    }
    void checkPairs() {
        // Skips pairs whose fault hasn't happened yet, since a game that is still being set up
        // could look like one that has ended. The time is set once, when both sides know, and may
        // be late by one interval.
        for (Pair& pair : pairs)
            if (pair.faultTime && !pair.noticedTime && pair.knowsFault(pair.host) &&
                pair.knowsFault(pair.joiner))
                pair.noticedTime = clock.now();
    }

    std::deque<Pair> pairs;
    int lastNumber = 10;  // for unique names
    const int checkTimer = timers.interval(50, [this] { checkPairs(); });
};

TEST_F(FaultTest, AConnectionThatFailsForThreeSecondsChangesNothing) {
    ASSERT_NO_FATAL_FAILURE(causeFaults(SILENT_FOR_3_SECONDS));
    for (const Pair& pair : pairs) {
        SCOPED_TRACE(pair.name());
        TestPlayer &alice = *pair.host, &robert = *pair.joiner;
        // Pairs of the first stage hadn't reached the set-up when the connection failed, so their
        // joining must still succeed afterwards.
        ASSERT_TRUE(waitFor(robert, "set-up"));
        alice.game._sendChatMessage("there?");
        robert.game._sendChatMessage("there?");
        EXPECT_TRUE(waitFor(robert, alice.profile._profileName + ": there?"));
        EXPECT_TRUE(waitFor(alice, robert.profile._profileName + ": there?"));
        EXPECT_EQ(pair.noticedTime, 0);
    }
}

struct PermanentFault : FaultTest, testing::WithParamInterface<Fault> {};

TEST_P(PermanentFault, TheOtherPlayerNoticesItWithin15SecondsAndCanPlayAgain) {
    ASSERT_NO_FATAL_FAILURE(causeFaults(GetParam()));
    TestPlayer& another = enter("Another");
    for (const Pair& pair : pairs) {
        SCOPED_TRACE(pair.name());
        // The 20 seconds start here, but the check below measures from the pair's own fault.
        // Earlier pairs may have noticed theirs while later ones were still being set up.
        ASSERT_TRUE(waitUntil([&] { return pair.noticedTime > 0; }, 20));
        EXPECT_LT(pair.noticedTime - pair.faultTime, 15000);
        for (TestPlayer* const player : {pair.host, pair.joiner}) {
            if (!player) continue;
            // Ends the silence, as the player needs a working connection for the next game. The
            // events are cleared so that an old "set-up" can't pass for the new one.
            player->proxy.isStalled = false;
            player->game._leaveGame();
            player->events.clear();
            another.events.clear();
            ASSERT_NO_FATAL_FAILURE(meet(*player, another));
            // Both leave, so that `another` is free for the next survivor. It meets twenty players
            // after SILENT, and ten after KILLED.
            another.game._leaveGame();
            player->game._leaveGame();
        }
    }
}

INSTANTIATE_TEST_SUITE_P(FaultTest, PermanentFault, testing::Values(SILENT, KILLED));

}  // namespace
}  // namespace qor
