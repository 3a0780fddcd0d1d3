#include "online/services.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/amf/queue.h"
#include "base/files.h"
#include "messages/remoting.h"
#include "online/account.h"
#include "online/fake_server.h"
#include "online/messages.h"
#include "online/requests_queue.h"
#include "server/temporary_folder.h"
#include "store/requests_queue_item.h"
#include "tools/server_load/player.h"

namespace qor {
namespace {

struct Alerts : IAlerts {
    void _showPopUpMessage(const std::string& title, const std::string& text) override {
        shown += title + " " + text + "\n";
    }
    std::string shown;
};

struct Caller : Listener {
    explicit Caller(const std::string& server) : network(server) {}
    template <class Response>
    void resultReceived(const ServiceResult<Response>& result) {
        code = result.code;
    }
    template <class Request, class Response>
    ResultCode call(const Service<Request, Response>& service) {
        code.reset();
        services._invoke(service, Request(), *this, &Caller::resultReceived<Response>);
        EXPECT_FALSE(code) << "the result must come in a later frame";
        for (int tries = 0; !code && tries < 500; ++tries) network.wait(20);
        return code.value();
    }
    Network network;
    Alerts alerts;
    WebServices services{network, alerts};
    std::optional<ResultCode> code;
};

constexpr const char* SERVER_UNAVAILABLE =
    "Network error. Lobby is offline, possibly due to maintenance. Try again later.\n";

TEST(WebServicesTest, EachNetworkErrorHasItsResultCodeAndAlert) {
    const Messages messages;
    const struct {
        const char* response;
        ResultCode code;
    } cases[] = {
        {"", ResultCode::serverUnavailable},
        {"Who are you?\r\n\r\n", ResultCode::serverUnavailable},
        {"HTTP/1.1 502 Bad Gateway\r\nContent-Length: 0\r\n\r\n", ResultCode::serverUnavailable},
        {"HTTP/1.1 200 OK\r\nContent-Length: 7\r\n\r\nWelcome", ResultCode::lobbyOffline},
    };
    for (const auto& [response, code] : cases) {
        FakeServer server(response);
        Caller caller(server.address);
        if (!*response) caller.network.setResponseTimeout(std::chrono::milliseconds(300));
        EXPECT_EQ(caller.call(SEND_BATTLE_END), code) << response;
        EXPECT_EQ(caller.alerts.shown, "") << response;
        EXPECT_EQ(caller.call(GET_NEWS), code) << response;
        EXPECT_EQ(caller.alerts.shown, SERVER_UNAVAILABLE) << response;
    }
    Caller noServer("https://localhost:1/#00");  // the port is closed
    EXPECT_EQ(noServer.call(GET_NEWS), ResultCode::serverUnavailable);
    EXPECT_EQ(noServer.alerts.shown, SERVER_UNAVAILABLE);
    Caller offline("https://255.255.255.255/#00");  // unreachable
    EXPECT_EQ(offline.call(GET_NEWS), ResultCode::networkOffline);
    EXPECT_EQ(offline.alerts.shown, "Network error Connect to Internet\n");
}

struct AccountTest : testing::Test, Listener {
    AccountTest() {
        account._loggedIn.add(*this, &AccountTest::loggedIn);
        account._refused.add(*this, &AccountTest::refused);
    }
    void loggedIn() { result = "welcome " + profile._profileName; }
    void refused(const Account::Refusal& refusal) {
        result = refusal.fault;
        for (const std::string& reason : refusal.reasons) result += reason + " ";
    }
    std::string waitForResult() {
        result.clear();
        for (int tries = 0; result.empty() && tries < 500; ++tries) caller.network.wait(20);
        return result;
    }

    Messages messages;
    TemporaryFolder folder;
    tools::RunningServer server{folder.path};
    Caller caller{server.address()};
    CookieModel store;
    ProfileModel profile{store};
    AnalyticsTracker tracker;
    Account account{caller.services, tracker, profile, store};
    std::string result;
};

TEST_F(AccountTest, PlayersRegisterLogInAndLogOff) {
    EXPECT_EQ(caller.call(CREATE_GAME), ResultCode::notAuthenticated);
    EXPECT_EQ(caller.alerts.shown, "Session Timed Out Your session timed out. Please Log In\n");

    account._register("Alice", "secret", "alice@example.org");
    EXPECT_EQ(waitForResult(), "welcome Alice");
    EXPECT_EQ(caller.call(CREATE_GAME), ResultCode::success);
    account._setInBattle(true);
    account._logOff();
    EXPECT_EQ(profile._profileName, "Alice") << "the player must not change during a battle";
    account._setInBattle(false);
    EXPECT_EQ(profile._profileName, "player");
    EXPECT_EQ(caller.call(CREATE_GAME), ResultCode::notAuthenticated);
    caller.alerts.shown.clear();
    EXPECT_EQ(caller.call(GET_LOBBY_GAMES), ResultCode::notAuthenticated);
    EXPECT_NE(caller.alerts.shown, "") << "else the lobby would seem to be empty";

    account._register("alice", "secret", "somebody@example.org");
    EXPECT_EQ(waitForResult(), "DuplicateUserName ");
    account._login("Alice", "guess");
    EXPECT_EQ(waitForResult(), "invalid username/password");
    EXPECT_TRUE(account._isAnonymous());
}

TEST(RequestsQueueTest, ReportsReachTheServerEvenAfterTheGameWasClosed) {
    const Messages messages;
    TemporaryFolder folder, players;
    Clock clock(Clock::manual);
    Timers timers(clock);
    const auto run = [&](Caller& caller, const auto& isDone) {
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
        const auto writeTime = [&] {
            return std::filesystem::last_write_time(players.path + "/requestsQueue");
        };
        const auto firstWriteTime = writeTime();
        int rounds = 0;
        run(away, [&] { return ++rounds > 100; });
        EXPECT_EQ(queue._size(), 2u);
        EXPECT_EQ(away.alerts.shown, "");
        EXPECT_EQ(writeTime(), firstWriteTime) << "failed requests must not rewrite the file";
    }
    CookieModel store(players.path);
    tools::RunningServer server(folder.path);
    Caller caller(server.address());
    RequestsQueueModel queue(caller.services, store, timers);
    EXPECT_EQ(queue._size(), 2u);
    run(caller, [&] { return queue._size() == 0; });
    EXPECT_EQ(queue._size(), 0u);
    EXPECT_EQ(RequestsQueueModel(caller.services, store, timers)._size(), 0u);
}

TEST(RequestsQueueTest, ARefusedReportDoesntBlockLaterOnes) {
    const Messages messages;
    const auto refusal = std::make_shared<AcknowledgeMessage>();
    const auto response = std::make_shared<SendBattleEndResponse>();
    response->StatusCode = 400;
    refusal->body = response;
    const amf::Bytes body = writeAnswer("/1", refusal);
    FakeServer server("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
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
    for (int tries = 0; tries < 100 && server.requests().size() < 2; ++tries) {
        clock.advance(5000);
        timers.runDue();
        caller.network.wait(20);
    }
    ASSERT_GE(server.requests().size(), 2u);
    EXPECT_NE(server.requests()[1].find("second"), std::string::npos);
    EXPECT_EQ(queue._size(), 2u);
}

TEST(RequestsQueueTest, ReportsContainTheVersionThatCreatedThem) {
    const Messages messages;
    Clock clock(Clock::manual);
    Timers timers(clock);
    CookieModel store;
    Caller away("https://localhost:1/#00");
    SettingsMaster::_registrationSource = "LNX$old";
    RequestsQueueModel(away.services, store, timers)._offer(SendBattleEndRequest());

    SettingsMaster::_registrationSource = "LNX$new";
    FakeServer server("");
    Caller caller(server.address);
    const RequestsQueueModel queue(caller.services, store, timers);
    for (int tries = 0; tries < 100 && server.requests().empty(); ++tries) {
        clock.advance(5000);
        timers.runDue();
        caller.network.wait(20);
    }
    ASSERT_FALSE(server.requests().empty());
    EXPECT_NE(server.requests()[0].find("LNX$old"), std::string::npos);
}

// Old versions store all settings in one file, which can only be read if the types of all values are known.
TEST(RequestsQueueTest, QueuesOfOldVersionsAreRead) {
    const TemporaryFolder players;
    CookieModel store(players.path);  // also registers the types of stored values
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

TEST(RequestsQueueTest, ReportsOfTwoWindowsAreAllStored) {
    const Messages messages;
    Clock clock(Clock::manual);
    Timers timers(clock);
    CookieModel store;
    Caller away("https://localhost:1/#00");
    RequestsQueueModel first(away.services, store, timers), second(away.services, store, timers);
    for (RequestsQueueModel* const window : {&first, &second, &first}) window->_offer(SendBattleEndRequest());
    EXPECT_EQ(RequestsQueueModel(away.services, store, timers)._size(), 3u);
}

// A text that is cut within a UTF-8 character would make the stored queue unreadable.
TEST(RequestsQueueTest, LongErrorTextsAreCutBetweenCharacters) {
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
