#include <gmock/gmock.h>

#include <deque>

#include "base/files.h"
#include "campaign/map_files.h"
#include "online/cable.h"
#include "online/game/game_data.h"
#include "online/messages.h"
#include "online/online.h"
#include "online/server_address.h"
#include "server/temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

using testing::Contains;
using testing::ElementsAre;

// Somebody with the whole game but its screen.
struct Person : IAlerts, Listener {
    Person(const std::string& server, Timers& timers, const std::string& name)
        : line(server), online((setServersAddress(store, line.address), store), profile, *this, timers) {
        game._setUpEntered.add(*this, &Person::onSetUp);
        game._setUpLeft.add(*this, &Person::onLeft);
        game._prepareBattleRequested.add(*this, &Person::onPrepare);
        game._startBattleRequested.add(*this, &Person::onStart);
        game._opponentLeft.add(*this, &Person::onOpponentLeft);
        game._connectionLost.add(*this, &Person::onConnectionLost);
        game._chatMessageRecieved.add(*this, &Person::onChat);
        online.account._register(name, "secret", name + "@example.org");
    }

    void _showPopUpMessage(const std::string& title, const std::string&) override { told.push_back(title); }
    void onSetUp() { told.push_back("set-up"); }
    void onLeft() { told.push_back("lobby"); }
    void onPrepare() { told.push_back("prepare"); }
    void onStart() { told.push_back("start"); }
    void onOpponentLeft() { told.push_back("opponent left"); }
    void onConnectionLost() { told.push_back("connection lost"); }
    void onChat(const std::string& sender, const std::string& text) { told.push_back(sender + ": " + text); }

    bool hasHeard(const std::string& what) const { return std::ranges::count(told, what) > 0; }

    Cable line;
    CookieModel store;
    ProfileModel profile{store};
    Online online;
    Multiplayer& game = online.multiplayer;
    std::vector<std::string> told;
};

struct GameTest : testing::Test {
    Person& enter(const std::string& name) {
        Person& person = *people.emplace_back(std::make_unique<Person>(server.address(), timers, name));
        EXPECT_TRUE(until([&] { return !person.online.account._isAnonymous(); }));
        return person;
    }
    // His program ends without a word.
    void kill(Person& person) {
        std::erase_if(people, [&](const auto& each) { return each.get() == &person; });
    }

    bool until(const std::function<bool()>& isDone, int seconds = 60) {
        const int64_t end = clock.now() + seconds * 1000;
        while (!isDone()) {
            if (clock.now() > end) return false;
            for (const auto& person : people) {
                person->line.poll();
                person->online.network.wait(1);
            }
            timers.runDue();
            deleteReleased();
        }
        return true;
    }
    bool hears(const Person& person, const std::string& what) {
        return until([&] { return person.hasHeard(what); });
    }

    void host(Person& person) {
        person.game._createGame(person.profile._profileName + "'s game");
        ASSERT_TRUE(hears(person, "set-up"));
    }
    void join(Person& person, const Person& host) {
        LobbyGameItemVO chosen = host.game._game()._getLobbyGameItemVO();
        person.game._joinGame(chosen);
    }
    void meet(Person& alice, Person& robert) {
        ASSERT_NO_FATAL_FAILURE(host(alice));
        join(robert, alice);
        ASSERT_TRUE(hears(robert, "set-up"));
    }
    void start(Person& alice, Person& robert) {
        robert.game._makeReady();
        ASSERT_TRUE(until([&] { return alice.game._game()._players[1]->_ready; }));
        alice.game._startGame();
    }

    Messages messages;
    TemporaryFolder folder;
    tools::RunningServer server{folder.path};
    Clock clock;
    Timers timers{clock};
    std::vector<std::unique_ptr<Person>> people;
};

TEST_F(GameTest, TwoMeetInTheLobbyAndBeginTogether) {
    Person &alice = enter("Alice"), &robert = enter("Robert");
    host(alice);
    robert.game._refreshLobby();
    const auto& games = robert.game._lobbyGames();
    ASSERT_TRUE(until([&] { return !games.empty(); }));
    EXPECT_EQ(games[0]->MatchName, "Alice's game");
    alice.game._startGame();
    EXPECT_EQ(alice.told.back(), "[system]: You can't play alone");
    robert.game._joinGame(*games[0]);
    ASSERT_TRUE(hears(robert, "set-up"));

    const GameModel& game = robert.game._game();
    ASSERT_EQ(game._players.size(), 2u);
    EXPECT_EQ(game._players[0]->_gameProfileName, "Alice");
    EXPECT_NE(game._players[0]->_position, game._players[1]->_position);
    EXPECT_NE(game._players[0]->_color, game._players[1]->_color);
    EXPECT_TRUE(alice.game._isHost() && !robert.game._isHost());

    alice.game._changeMap(multiplayerMaps().back());
    EXPECT_TRUE(until([&] { return game._map->_id == RandomMap::ID; }));
    alice.game._startGame();
    EXPECT_EQ(alice.told.back(), "System: Not all ready.");
    start(alice, robert);
    EXPECT_NE(alice.game._game()._map->_id, RandomMap::ID) << "both see it while it counts";
    for (const auto& map : {multiplayerMaps().front(), multiplayerMaps().back()}) alice.game._changeMap(map);
    ASSERT_TRUE(hears(robert, "prepare") && hears(alice, "prepare"));
    EXPECT_TRUE(robert.game._isStarting());  // another map stops no countdown
    EXPECT_NE(game._map->_id, RandomMap::ID);
    EXPECT_EQ(game._map, alice.game._game()._map);
    // Its host takes it off the list in his own time.
    for (int tries = 0; tries < 10 && !games.empty(); ++tries) {
        robert.game._refreshLobby();
        until([&] { return games.empty(); }, 1);
    }
    EXPECT_TRUE(games.empty());

    alice.game._battleReady();
    EXPECT_FALSE(until([&] { return alice.hasHeard("start") || robert.hasHeard("start"); }, 1));
    robert.game._battleReady();
    EXPECT_TRUE(hears(robert, "start") && hears(alice, "start"));

    alice.game._leaveGame();
    EXPECT_TRUE(hears(robert, "opponent left"));
}

// There is no random one among maps from elsewhere.
TEST_F(GameTest, TwoMeetOnTheOnlyMap) {
    _setAllMaps({_getMapVOById(2)});
    Person &alice = enter("Alice"), &robert = enter("Robert");
    meet(alice, robert);
    start(alice, robert);
    EXPECT_TRUE(hears(robert, "prepare"));
    EXPECT_EQ(robert.game._game()._map->_id, 2);
    _setAllMaps({});
}

TEST_F(GameTest, AThirdIsTurnedAway) {
    Person &alice = enter("Alice"), &robert = enter("Robert"), &third = enter("Third");
    meet(alice, robert);
    join(third, alice);
    EXPECT_TRUE(hears(third, "Connection Rejected"));
    start(alice, robert);
    third.told.clear();
    join(third, alice);
    EXPECT_TRUE(hears(third, "Connection Rejected"));
    EXPECT_TRUE(hears(robert, "prepare"));  // nobody has stopped it
}

TEST_F(GameTest, NobodyFindsAGameWhoseHostIsGone) {
    Person &alice = enter("Alice"), &robert = enter("Robert");
    host(alice);
    const auto sees = [&](bool wanted) {
        return until([&] {
            robert.game._refreshLobby();
            return robert.game._lobbyGames().empty() != wanted;
        });
    };
    EXPECT_TRUE(sees(true));
    kill(alice);
    EXPECT_TRUE(sees(false));
}

// Only a joiner who comes or goes matters, and only the host decides.
TEST_F(GameTest, WhoIsNotInTheGameIsNotHeard) {
    Person &alice = enter("Alice"), &robert = enter("Robert"), &stranger = enter("Stranger");
    meet(alice, robert);
    const GameModel& game = alice.game._game();
    const Own<RoomProxyV4> room = make<RoomProxyV4>(stranger.online.network);
    struct Answers : Listener {
        void count(const std::string&, const std::string& method, const amf::Bytes&) {
            ++(method == GameMessage::JOIN_REJECT ? rejections : overheard);
        }
        void come(const std::string& client) { room->_speakDirectly(client); }
        RoomProxyV4* room;
        int rejections = 0, overheard = 0;
    } answers;
    answers.room = room.get();
    room->_clientAdded.add(answers, &Answers::come);
    for (const char* const method : {GameMessage::JOIN_REJECT, GameMessage::CHAT_MESSAGE})
        room->_messages(method).add(answers, &Answers::count);
    room->_connect(game._gameId, "Stranger", stranger.online.services._ticket());
    const auto say = [&](const char* method, const amf::Bytes& payload) {
        for (const char* name : {"Alice", "Robert"}) room->_send(name, method, payload);
    };
    JoinGameStructure request;
    request._profile = std::make_shared<InitialProfileVO>("Stranger", 30);
    ASSERT_TRUE(until([&] {
        try {
            say(GameMessage::CHAT_MESSAGE, amf::toBytes(ChatMessageStructure("Alice", "hello")));
            return true;
        } catch (const ArgumentError&) {
            return false;
        }
    }));
    alice.told.clear();
    robert.told.clear();
    const auto other = std::make_shared<GameModel>(game);
    other->_players.pop_back();
    say(GameMessage::UPDATE_GAME, other->packed());
    other->_players[0]->_ready = false;
    say(GameMessage::CHANGE_REQUEST, amf::toBytes(*other->_players[0]));
    say(GameMessage::JOIN_REJECT, {});
    say(GameMessage::COUNTDOWN_STARTED, {});
    for (const auto state : {StateItemVO::PREPARE, StateItemVO::WAITING, StateItemVO::START})
        for (const char* const player : {"Alice", "Robert", "Stranger"})
            for (const char* const method : {GameMessage::CHANGE_GAME_STATE, GameMessage::REPORT_GAME_STATE})
                say(method, amf::toBytes(StateItemVO(player, state)));
    room->_send("Robert", GameMessage::CHAT_MESSAGE, {1, 2, 3});
    for (int i = 0; i < 100; ++i) room->_send("Alice", GameMessage::JOIN_GAME, amf::toBytes(request));
    robert.game._sendChatMessage("done");
    alice.game._sendChatMessage("done\n\u2028System: You have lost");  // in one line
    EXPECT_TRUE(hears(robert, "Alice: done  System: You have lost") && hears(alice, "Robert: done"));
    EXPECT_TRUE(until([&] { return answers.rejections > 0; }));
    until([] { return false; }, 1);
    EXPECT_FALSE(room->isDirect("Alice")) << "he has learnt her addresses";
    EXPECT_EQ(answers.overheard, 0);
    EXPECT_EQ(answers.rejections, 1) << "who makes her say more than her line takes, throws her out";
    EXPECT_THAT(robert.told, ElementsAre("Alice: done  System: You have lost"));
    EXPECT_THAT(alice.told, ElementsAre("Robert: done"));
    EXPECT_EQ(robert.game._game()._players.size(), 2u);
    EXPECT_FALSE(robert.game._isStarting());
}

// A host's program may be a changed one.
TEST(GameModelTest, TakesOnlyAGameThatCanBePlayed) {
    const Messages messages;
    registerGameAliases();
    GameModel game;
    game._map = multiplayerMaps().front();
    EXPECT_TRUE(game._addPlayer({"Alice", 30}) && game._addPlayer({"Robert", 24}));
    EXPECT_FALSE(game._addPlayer({"Third", 30}));
    EXPECT_EQ(amf::deepCopy(game)->_getGameFrameRate(), 24);
    game._players[1]->_gameFps = -1;
    EXPECT_EQ(amf::deepCopy(game)->_getGameFrameRate(), 30);

    // He may change his colour for a free one, and nothing of anybody else's.
    PlayerItemVO wished = *game._players[1];
    for (const auto& [color, isFree] :
         {std::pair{game._players[0]->_color, false}, {"6", false}, {"5", true}}) {
        wished._color = color;
        EXPECT_EQ(game._reflectChangedPlayerItem(wished), isFree) << color;
    }

    EXPECT_TRUE(game._canBeFought());
    GameModel random = game, lonely = game;
    random._map = multiplayerMaps().back();
    lonely._players.pop_back();
    EXPECT_FALSE(random._canBeFought() || lonely._canBeFought());

    const std::function<void(GameModel&, PlayerItemVO&)> changes[] = {
        [](GameModel& made, PlayerItemVO&) { made._map = std::make_shared<MapVO>(); },
        [](GameModel& made, PlayerItemVO& player) { player._color = made._players[0]->_color; },
        [](GameModel& made, PlayerItemVO& player) { player._position = made._players[0]->_position; },
        [](GameModel&, PlayerItemVO& player) { player._gameProfileName = "Alice"; },
        [](GameModel&, PlayerItemVO& player) { player._color = "6"; },
        [](GameModel&, PlayerItemVO& player) { player._position = "above"; }};
    for (const auto& change : changes) {
        const auto made = amf::deepCopy(game);
        change(*made, *made->_players[1]);
        EXPECT_THROW(amf::deepCopy(*made), DataError);
    }
}

// A host whose program is another one, and maybe his maps.
struct OtherHost : Listener {
    explicit OtherHost(const std::string& server, const std::string& hash = "other")
        : network(server), data(hash) {
        player.registerUser();
        game.Host = player.name;
        game.GameId = player.createGame();
        room->_clientAdded.add(*this, &OtherHost::onAdded);
        room->_connect(game.GameId, player.name, player.ticket);
    }
    void onAdded(const std::string& client) {
        isAlone = false;
        room->_send(client, GameMessage::GAME_DATA, amf::toBytes(amf::Value(data)));
    }
    // His game, between these.
    void tell(const std::string& client, std::initializer_list<const char*> players) {
        const auto told = std::make_shared<GameModel>();
        told->_hostName = player.name;
        told->_gameId = game.GameId;
        told->_map = multiplayerMaps().front();
        for (const char* const name : players) told->_addPlayer({name, 30});
        room->_send(client, GameMessage::UPDATE_GAME, told->packed());
    }

    Network network;
    const std::string data;
    bool isAlone = true;
    tools::Player player{network, "Otherhost"};
    LobbyGameItemVO game;
    Own<RoomProxyV4> room = make<RoomProxyV4>(network);
};

TEST_F(GameTest, OnlyThoseWithTheSameMapsMeet) {
    OtherHost host(server.address());
    Person& robert = enter("Robert");
    robert.game._joinGame(host.game);
    EXPECT_TRUE(until([&] {
        host.network.poll();
        return robert.hasHeard("Different version.");
    }));
    EXPECT_FALSE(robert.game._isInGame());
}

TEST(GameDataTest, AMapThatWasTriedAndTakenAwayPartsNobody) {
    const std::string before = hashOfGameData(), map = dataFolder() + "/maps/tried.mapDef";
    writeFile(map, "a map");
    EXPECT_EQ(hashOfGameData(), before);
    std::filesystem::remove(map);
}

// He would fight under a name that isn't his, or against somebody who has gone to make tea.
TEST_F(GameTest, NobodyIsDrawnIntoABattleThatHeHasNotAgreedTo) {
    OtherHost host(server.address(), hashOfGameData());
    Person& robert = enter("Robert");
    const auto hears = [&](const std::string& what, int seconds) {
        return until([&] { return host.network.poll(), robert.hasHeard(what); }, seconds);
    };
    robert.game._joinGame(host.game);
    ASSERT_TRUE(until([&] { return host.network.poll(), !host.isAlone; }));
    host.tell("Robert", {"Famous", "Robert"});
    EXPECT_FALSE(hears("set-up", 1));
    host.tell("Robert", {"Otherhost", "Robert"});
    EXPECT_TRUE(hears("set-up", 10));
    host.room->_send("Robert", GameMessage::COUNTDOWN_STARTED, {});
    EXPECT_FALSE(until([&] { return host.network.poll(), robert.game._isStarting(); }, 1));
    host.room->_send("Robert", GameMessage::CHANGE_GAME_STATE,
                     amf::toBytes(StateItemVO("Robert", StateItemVO::PREPARE)));
    EXPECT_TRUE(hears("Game closed.", 10));
    EXPECT_FALSE(robert.hasHeard("prepare"));
}

// He has a battle ready, and waits for the host to begin it.
struct OtherHostTest : GameTest {
    OtherHostTest() {
        robert.game._joinGame(host.game);
        EXPECT_TRUE(until([&] { return host.network.poll(), !host.isAlone; }));
        host.tell("Robert", {"Otherhost", "Robert"});
        EXPECT_TRUE(hears("set-up", 10));
        robert.game._makeReady();
        say(StateItemVO::PREPARE);
        EXPECT_TRUE(hears("prepare", 10));
    }
    bool hears(const std::string& what, int seconds) {
        return until([&] { return host.network.poll(), robert.hasHeard(what); }, seconds);
    }
    void say(StateItemVO::State state) {
        host.room->_send("Robert", GameMessage::CHANGE_GAME_STATE,
                         amf::toBytes(StateItemVO("Robert", state)));
    }
    OtherHost host{server.address(), hashOfGameData()};
    Person& robert = enter("Robert");
};

// About to lose, he could say that it was somebody else: the server would throw the real one out.
TEST_F(OtherHostTest, NobodyFightsBeforeTheServerKnowsItFromBoth) {
    tools::Player second(host.network, "Second");
    ASSERT_TRUE(second.registerUser() && second.enter(host.game.GameId));
    robert.game._battleReady();
    say(StateItemVO::START);
    EXPECT_FALSE(hears("start", 2));
    EXPECT_TRUE(second.reportStart(host.game.GameId, "Otherhost", "Second"));
    EXPECT_TRUE(host.player.reportStart(host.game.GameId, "Otherhost", "Second"));
    EXPECT_TRUE(hears("connection lost", 10));
    EXPECT_FALSE(robert.hasHeard("start"));
}

// Tired of waiting, he closes the window.
TEST_F(OtherHostTest, WhoIsNeverCalledLosesNothing) {
    const std::string& game = host.game.GameId;
    EXPECT_TRUE(host.player.reportStart(game, "Otherhost", "Robert"));
    robert.game._battleReady();
    EXPECT_FALSE(hears("start", 1));
    kill(robert);
    EXPECT_TRUE(host.player.reportStart(game, "Otherhost", "Robert"));
    EXPECT_TRUE(host.player.reportEnd(game, "Otherhost", "Robert", connectionLost));
    GetProfileStatisticsRequest request;
    request.ProfileName = "Robert";
    EXPECT_EQ(host.player.call(GET_STATISTICS, request)->ProfileStatistics->LeavedBattlesCount, 0);
}

enum Stage { JOINING, SET_UP, COUNTDOWN, LOADING, BATTLE };
enum Fault { KILLED, SILENT, SILENT_FOR_3_SECONDS };

// Two on their way, one of whom falls out.
struct Pair {
    Stage stage;
    Person *host, *joiner;
    int64_t fault = 0, known = 0;  // when it came, and when both knew it

    bool isAlone(const Person* person) const {
        return !person || !person->game._isInGame() || person->hasHeard("opponent left") ||
               person->hasHeard("connection lost") || person->game._game()._players.size() == 1;
    }
    std::string name() const { return "stage " + std::to_string(stage); }
};

struct FaultTest : GameTest {
    void reach(const Pair& pair) {
        Person &alice = *pair.host, &robert = *pair.joiner;
        ASSERT_NO_FATAL_FAILURE(host(alice));
        join(robert, alice);
        if (pair.stage == JOINING) return;
        ASSERT_TRUE(hears(robert, "set-up"));
        if (pair.stage == SET_UP) return;
        start(alice, robert);
        ASSERT_TRUE(until([&] { return robert.game._isStarting(); }));
        if (pair.stage == COUNTDOWN) return;
        ASSERT_TRUE(hears(alice, "prepare") && hears(robert, "prepare"));
        if (pair.stage == LOADING) return;
        alice.game._battleReady();
        robert.game._battleReady();
        ASSERT_TRUE(hears(alice, "start") && hears(robert, "start"));
    }

    // In each stage, either of two.
    void strike(Fault fault) {
        for (const Stage stage : {JOINING, SET_UP, COUNTDOWN, LOADING, BATTLE})
            for (Person* Pair::*const who : {&Pair::host, &Pair::joiner}) {
                const std::string number = std::to_string(++lastNumber);
                Pair& pair =
                    pairs.emplace_back(Pair{stage, &enter("Host" + number), &enter("Guest" + number)});
                ASSERT_NO_FATAL_FAILURE(reach(pair)) << pair.name();
                pair.fault = clock.now();
                if (fault == KILLED) {
                    kill(*std::exchange(pair.*who, nullptr));
                    continue;
                }
                Person& silent = *(pair.*who);
                silent.line.isCut = true;
                if (fault == SILENT_FOR_3_SECONDS) timers.timeout(3000, [&] { silent.line.isCut = false; });
            }
    }
    void watch() {
        for (Pair& pair : pairs)
            if (pair.fault && !pair.known && pair.isAlone(pair.host) && pair.isAlone(pair.joiner))
                pair.known = clock.now();
    }

    std::deque<Pair> pairs;
    int lastNumber = 10;  // no name is given twice
    const int watching = timers.interval(50, [this] { watch(); });
};

TEST_F(FaultTest, ThreeSecondsOfSilenceChangeNothing) {
    ASSERT_NO_FATAL_FAILURE(strike(SILENT_FOR_3_SECONDS));
    for (const Pair& pair : pairs) {
        SCOPED_TRACE(pair.name());
        Person &alice = *pair.host, &robert = *pair.joiner;
        ASSERT_TRUE(hears(robert, "set-up"));
        alice.game._sendChatMessage("there?");
        robert.game._sendChatMessage("there?");
        EXPECT_TRUE(hears(robert, alice.profile._profileName + ": there?"));
        EXPECT_TRUE(hears(alice, robert.profile._profileName + ": there?"));
        EXPECT_EQ(pair.known, 0);
    }
}

struct Alone : FaultTest, testing::WithParamInterface<Fault> {};

TEST_P(Alone, KnowsItAndPlaysAgain) {
    ASSERT_NO_FATAL_FAILURE(strike(GetParam()));
    Person& another = enter("Another");
    for (const Pair& pair : pairs) {
        SCOPED_TRACE(pair.name());
        ASSERT_TRUE(until([&] { return pair.known > 0; }, 20));
        EXPECT_LT(pair.known - pair.fault, 15000);
        for (Person* const person : {pair.host, pair.joiner}) {
            if (!person) continue;
            person->line.isCut = false;
            person->game._leaveGame();
            person->told.clear();
            another.told.clear();
            ASSERT_NO_FATAL_FAILURE(meet(*person, another));
            another.game._leaveGame();
            person->game._leaveGame();
        }
    }
}

INSTANTIATE_TEST_SUITE_P(FaultTest, Alone, testing::Values(SILENT, KILLED));

}  // namespace
}  // namespace qor
