#include "online/services.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/amf/queue.h"
#include "base/files.h"
#include "messages/remoting.h"
#include "online/account.h"
#include "online/crooked_server.h"
#include "online/messages.h"
#include "online/requests_queue.h"
#include "server/temporary_folder.h"
#include "store/requests_queue_item.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

struct Screen : IAlerts {
    void _showPopUpMessage(const std::string& title, const std::string& text) override {
        shown += title + " " + text + "\n";
    }
    std::string shown;
};

struct Caller : Listener {
    explicit Caller(const std::string& server) : network(server) {}
    template <class Response>
    void answered(const Answer<Response>& answer) {
        end = answer.end;
    }
    template <class Request, class Response>
    End call(const Service<Request, Response>& service) {
        end.reset();
        services._invoke(service, Request(), *this, &Caller::answered<Response>);
        EXPECT_FALSE(end) << "answered at once";
        for (int tries = 0; !end && tries < 500; ++tries) network.wait(20);
        return end.value();
    }
    Network network;
    Screen screen;
    WebServices services{network, screen};
    std::optional<End> end;
};

constexpr const char* SERVER_IS_AWAY =
    "Network error. Lobby is offline, possibly due to maintenance. Try again later.\n";

TEST(WebServicesTest, AlwaysSayWhatIsWrongWithTheServer) {
    const Messages messages;
    const struct {
        const char* answer;
        End end;
    } cases[] = {
        {"", End::serverAway},
        {"Who are you?\r\n\r\n", End::serverAway},
        {"HTTP/1.1 502 Bad Gateway\r\nContent-Length: 0\r\n\r\n", End::serverAway},
        {"HTTP/1.1 200 OK\r\nContent-Length: 7\r\n\r\nWelcome", End::lobbyOffline},
    };
    for (const auto& [answer, end] : cases) {
        CrookedServer server(answer);
        Caller caller(server.address);
        if (!*answer) caller.network.setAnswerTime(std::chrono::milliseconds(300));
        EXPECT_EQ(caller.call(SEND_BATTLE_END), end) << answer;
        EXPECT_EQ(caller.screen.shown, "") << answer;
        EXPECT_EQ(caller.call(GET_NEWS), end) << answer;
        EXPECT_EQ(caller.screen.shown, SERVER_IS_AWAY) << answer;
    }
    Caller alone("https://localhost:1/#00");  // where nobody listens
    EXPECT_EQ(alone.call(GET_NEWS), End::serverAway);
    EXPECT_EQ(alone.screen.shown, SERVER_IS_AWAY);
    Caller offline("https://255.255.255.255/#00");  // where no way leads
    EXPECT_EQ(offline.call(GET_NEWS), End::networkOffline);
    EXPECT_EQ(offline.screen.shown, "Network error Connect to Internet\n");
}

struct AccountTest : testing::Test, Listener {
    AccountTest() {
        account._loggedIn.add(*this, &AccountTest::loggedIn);
        account._refused.add(*this, &AccountTest::refused);
    }
    void loggedIn() { heard = "welcome " + profile._profileName; }
    void refused(const Account::Refusal& refusal) {
        heard = refusal.fault;
        for (const std::string& reason : refusal.reasons) heard += reason + " ";
    }
    std::string wait() {
        heard.clear();
        for (int tries = 0; heard.empty() && tries < 500; ++tries) caller.network.wait(20);
        return heard;
    }

    Messages messages;
    TemporaryFolder folder;
    tools::RunningServer server{folder.path};
    Caller caller{server.address()};
    CookieModel store;
    ProfileModel profile{store};
    AnalyticsTracker tracker;
    Account account{caller.services, tracker, profile, store};
    std::string heard;
};

TEST_F(AccountTest, PlayersComeAndGo) {
    EXPECT_EQ(caller.call(CREATE_GAME), End::notAuthenticated);
    EXPECT_EQ(caller.screen.shown, "Session Timed Out Your session timed out. Please Log In\n");

    account._register("Alice", "secret", "alice@example.org");
    EXPECT_EQ(wait(), "welcome Alice");
    EXPECT_EQ(caller.call(CREATE_GAME), End::done);
    account._setInBattle(true);
    account._logOff();
    EXPECT_EQ(profile._profileName, "Alice") << "he has become another in the middle of a battle";
    account._setInBattle(false);
    EXPECT_EQ(profile._profileName, "player");
    EXPECT_EQ(caller.call(CREATE_GAME), End::notAuthenticated);
    caller.screen.shown.clear();
    EXPECT_EQ(caller.call(GET_LOBBY_GAMES), End::notAuthenticated);
    EXPECT_NE(caller.screen.shown, "") << "an empty lobby";

    account._register("alice", "secret", "somebody@example.org");
    EXPECT_EQ(wait(), "DuplicateUserName ");
    account._login("Alice", "guess");
    EXPECT_EQ(wait(), "invalid username/password");
    EXPECT_TRUE(account._isAnonymous());
}

// Reports of battles reach the server after it was away and the game was closed.
TEST(RequestsQueueTest, NothingGetsLost) {
    const Messages messages;
    TemporaryFolder folder, players;
    Clock clock(Clock::manual);
    Timers timers(clock);
    const auto pass = [&](Caller& caller, const auto& isDone) {
        for (int tries = 0; !isDone() && tries < 20; ++tries) {
            clock.advance(5000);
            timers.runDue();
            for (int i = 0; i < 20 && !isDone(); ++i) caller.network.wait(20);
        }
    };
    SendBattleEndRequest first, second;
    first.GameID = "first";
    second.GameID = "second";
    {
        CookieModel store(players.path);
        Caller away("https://localhost:1/#00");
        RequestsQueueModel queue(away.services, store, timers);
        queue._offer(first);
        queue._offer(second);
        const auto written = [&] {
            return std::filesystem::last_write_time(players.path + "/requestsQueue");
        };
        const auto offered = written();
        int rounds = 0;
        pass(away, [&] { return ++rounds > 100; });
        EXPECT_EQ(queue._size(), 2u);
        EXPECT_EQ(away.screen.shown, "");
        EXPECT_EQ(written(), offered) << "the disk is kept busy for as long as there is no server";
    }
    CookieModel store(players.path);
    tools::RunningServer server(folder.path);
    Caller caller(server.address());
    RequestsQueueModel queue(caller.services, store, timers);
    EXPECT_EQ(queue._size(), 2u);
    pass(caller, [&] { return queue._size() == 0; });
    EXPECT_EQ(queue._size(), 0u);
    EXPECT_EQ(RequestsQueueModel(caller.services, store, timers)._size(), 0u);
}

TEST(RequestsQueueTest, ARefusedReportKeepsNoOtherBack) {
    const Messages messages;
    const auto refusal = std::make_shared<AcknowledgeMessage>();
    const auto response = std::make_shared<SendBattleEndResponse>();
    response->StatusCode = 400;
    refusal->body = response;
    const amf::Bytes body = writeAnswer("/1", refusal);
    CrookedServer server("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
                         std::string(body.begin(), body.end()));
    Caller caller(server.address);
    Clock clock(Clock::manual);
    Timers timers(clock);
    CookieModel store;
    RequestsQueueModel queue(caller.services, store, timers);
    for (const char* game : {"first", "second"}) {
        SendBattleEndRequest report;
        report.GameID = game;
        queue._offer(report);
    }
    for (int tries = 0; tries < 100 && server.heard().size() < 2; ++tries) {
        clock.advance(5000);
        timers.runDue();
        caller.network.wait(20);
    }
    ASSERT_GE(server.heard().size(), 2u);
    EXPECT_NE(server.heard()[1].find("second"), std::string::npos);
    EXPECT_EQ(queue._size(), 2u);
}

TEST(RequestsQueueTest, ReportsNameTheVersionThatMadeThem) {
    const Messages messages;
    Clock clock(Clock::manual);
    Timers timers(clock);
    CookieModel store;
    Caller away("https://localhost:1/#00");
    SettingsMaster::_registrationSource = "LNX$old";
    RequestsQueueModel(away.services, store, timers)._offer(SendBattleEndRequest());

    SettingsMaster::_registrationSource = "LNX$new";
    CrookedServer server("");
    Caller caller(server.address);
    const RequestsQueueModel queue(caller.services, store, timers);
    for (int tries = 0; tries < 100 && server.heard().empty(); ++tries) {
        clock.advance(5000);
        timers.runDue();
        caller.network.wait(20);
    }
    ASSERT_FALSE(server.heard().empty());
    EXPECT_NE(server.heard()[0].find("LNX$old"), std::string::npos);
}

// They keep everything in one file, in which no value can be read before those in front of it.
TEST(RequestsQueueTest, IsTakenOverFromFormerVersions) {
    const TemporaryFolder players;
    CookieModel store(players.path);  // knows the records
    const auto item = std::make_shared<RequestsQueueItem>();
    item->request = std::make_shared<SendBattleEndRequest>();
    Queue queue;
    queue._offer(item);
    amf::Output content;
    content.writeInt(2);
    for (const auto& [key, value] : {std::pair("requestsQueue", amf::toBytes(queue)),
                                     std::pair("details", amf::toBytes(amf::Value("low")))}) {
        content.writeText(key);
        content.writeRaw(value.data(), value.size());
    }
    const amf::Bytes file = amf::toBytes(amf::ByteArray(content.take()));
    writeFile(players.path + "/Qor", {reinterpret_cast<const char*>(file.data()), file.size()});

    EXPECT_EQ(store.getCookie("details"), amf::Value("low"));
    Clock clock(Clock::manual);
    Timers timers(clock);
    Caller away("https://localhost:1/#00");
    EXPECT_EQ(RequestsQueueModel(away.services, store, timers)._size(), 1u);
    EXPECT_EQ(store.damagedFile(), "");
}

// Both windows of one player keep what they have to tell.
TEST(RequestsQueueTest, TwoWindowsShareTheStore) {
    const Messages messages;
    Clock clock(Clock::manual);
    Timers timers(clock);
    CookieModel store;
    Caller away("https://localhost:1/#00");
    RequestsQueueModel first(away.services, store, timers), second(away.services, store, timers);
    for (RequestsQueueModel* const window : {&first, &second, &first}) window->_offer(SendBattleEndRequest());
    EXPECT_EQ(RequestsQueueModel(away.services, store, timers)._size(), 3u);
}

// A text that is cut in the middle of a letter can't be read again, nor anything that is kept beside it.
TEST(RequestsQueueTest, LongErrorsSpoilNothing) {
    const Messages messages;
    Clock clock(Clock::manual);
    Timers timers(clock);
    CookieModel store;
    Caller away("https://localhost:1/#00");
    CrashReportRequest report;
    report.UncaughtException = std::make_shared<ExceptionVO>();
    report.UncaughtException->Message = " ";
    while (report.UncaughtException->Message.size() < 10000) report.UncaughtException->Message += "ü";
    RequestsQueueModel(away.services, store, timers)._offer(report);
    EXPECT_EQ(RequestsQueueModel(away.services, store, timers)._size(), 1u);
}

}  // namespace
}  // namespace qor
