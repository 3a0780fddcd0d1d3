#include <fmt/format.h>
#include <signal.h>

#include <atomic>
#include <chrono>
#include <deque>
#include <fstream>
#include <latch>
#include <random>
#include <set>
#include <thread>

#include "messages/build_mode.h"
#include "messages/connection.h"
#include "messages/refusals.h"
#include "messages/remoting.h"
#include "online/messages.h"
#include "online/server_address.h"
#include "server/web.h"
#include "temporary_folder.h"
#include "tools/server_load/connection.h"
#include "tools/server_load/player.h"

namespace qor::tools {
namespace {

struct Raw : Connection {
    explicit Raw(const RunningServer& server) : Raw(portOf(server)) {}
    explicit Raw(uint16_t port) : Connection(port) { encrypt(); }
    static uint16_t portOf(const RunningServer& server) {
        return static_cast<uint16_t>(std::stoi(ServerAddress(server.address()).port));
    }
    // Returns the HTTP status, such as "200", or an empty string if the server has closed the connection.
    std::string answer() {
        const std::string all = receive();
        return all.substr(std::min(all.size(), std::size("HTTP/1.1")), 3);
    }
};

struct AttacksTest : testing::Test {
    AttacksTest() {
        signal(SIGPIPE, SIG_IGN);  // the server closes connections after invalid requests
        EXPECT_TRUE(alice.registerUser());
    }

    Messages messages;
    TemporaryFolder folder;
    RunningServer server{folder.path};
    Network network{server.address()};
    Player alice{network, "Alice"}, robert{network, "Robert"};
};

std::string post(const std::string& body, const std::string& length) {
    return "POST " + buildMode().gateway + " HTTP/1.1\r\nHost: x\r\nContent-Length: " + length + "\r\n\r\n" +
           body;
}

TEST_F(AttacksTest, InvalidRequestsAreRefused) {
    const auto text = [](const amf::Bytes& bytes) { return std::string(bytes.begin(), bytes.end()); };
    const std::string good = text(writeCall("LoginService", "Login", std::make_shared<LoginRequest>()));
    const std::string wrongRequest =
        text(writeCall("LoginService", "Login", std::make_shared<ExceptionVO>()));
    const auto sized = [](const std::string& body) { return post(body, std::to_string(body.size())); };
    struct Case {
        const char* what;
        std::string sent, answer;
    };
    const Case cases[] = {
        {"a valid request", sized(good), "200"},
        {"half a request", sized(good.substr(0, good.size() / 2)), "200"},
        {"a request of the wrong type", sized(wrongRequest), "200"},
        {"a body in another format", sized("hello"), "200"},
        {"an empty body", sized(""), "200"},
        {"a length of 10 GB", post("", "10000000000"), "400"},
        {"a negative length", post("", "-1"), "400"},
        {"endless headers", "GET / HTTP/1.1\r\nX: " + std::string(100000, 'x'), "400"},
        {"a path with invalid characters", "GET " + buildMode().avatars + "\xFF.jpg HTTP/1.1\r\n\r\n", "400"},
        {"another protocol", "EHLO example.org\r\n\r\n", "400"},
        {"a room without a ticket",
         "GET " + buildMode().rooms +
             "x/ HTTP/1.1\r\nHost: x\r\nUpgrade: websocket\r\nConnection: upgrade\r\n"
             "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n",
         "401"},
    };
    for (const Case& each : cases) {
        Raw raw(server);
        raw.send(each.sent);
        EXPECT_EQ(raw.answer(), each.answer) << each.what;
    }
    EXPECT_TRUE(alice.login("secret of Alice"));
}

// The server can't read the messages of old clients if their format has changed.
TEST_F(AttacksTest, OldClientsAreToldToUpdate) {
    GetNewsRequest request;
    request.V = PROTOCOL_VERSION - 1;
    EXPECT_FALSE(robert.call(GET_NEWS, request));
    EXPECT_EQ(robert.fault, TOO_OLD);

    amf::Bytes call =
        writeCall("LobbyService2", "GetProfileStatistics", std::make_shared<GetProfileStatisticsRequest>());
    call.resize(call.size() - 2);
    std::string fault;
    network.post(buildMode().gateway, call, [&](int, const amf::Bytes& answer) {
        fault = std::dynamic_pointer_cast<ErrorMessage>(readAnswer(answer))->faultString;
    });
    EXPECT_TRUE(robert.waitFor([&] { return fault == TOO_OLD; }));
}

// Rate limits use the client address that a trusted proxy adds to the request. Clients can invent others, and
// can use any address of their own IPv6 network.
TEST_F(AttacksTest, InventedForwardedAddressesDontEvadeRateLimits) {
    int tries = 0;
    const auto tryFrom = [&](const RunningServer& asked, const std::string& addresses) {
        LoginRequest login;
        login.Username = fmt::format("nobody{}", ++tries);
        const amf::Bytes call = writeCall("LoginService", "Login", std::make_shared<LoginRequest>(login));
        std::string request = post(std::string(call.begin(), call.end()), std::to_string(call.size()));
        request.insert(request.find("Content-"), addresses);
        const auto start = std::chrono::steady_clock::now();
        Raw raw(asked);
        raw.send(request);
        EXPECT_EQ(raw.answer(), "200");
        return std::chrono::steady_clock::now() - start;
    };
    const auto longestFrom = [&](const RunningServer& asked, const char* addresses) {
        std::chrono::steady_clock::duration longest{0};
        for (int i = 0; i < 200 && longest < std::chrono::seconds(1); ++i)  // slow machines need more tries
            longest = std::max(longest, tryFrom(asked, fmt::format(fmt::runtime(addresses), i)));
        return longest;
    };
    const RunningServer hidden(folder.path, {"--proxy", "127.0.0.1"});
    EXPECT_GE(longestFrom(hidden,
                          "X-Forwarded-For: 10.0.0.{0}\r\n"
                          "X-Forwarded-For: 10.0.1.{0}, 2001:db8::{0}\r\n"),
              std::chrono::seconds(1));
    EXPECT_LT(tryFrom(hidden, "X-Forwarded-For: 10.1.1.2\r\n"), std::chrono::seconds(1));
    // This server trusts no proxy, not even on its own machine.
    EXPECT_GE(longestFrom(server, "X-Forwarded-For: 10.0.0.{0}\r\n"), std::chrono::seconds(1));
}

// A reported player could try to hide the report among many others.
TEST_F(AttacksTest, FloodedLogsStaySmallAndKeepTheirOldestEntries) {
    const std::string reports = folder.path + "/reported players.log", crashes = folder.path + "/crashes.log";
    std::ofstream(reports) << "the oldest\n";
    ReportUserRequest report;
    report.Reason = std::string(60000, 'x');
    for (int i = 0; i < 100; ++i) alice.call(REPORT_USER, report);
    EXPECT_EQ(alice.fault, TOO_MANY_TRIES);
    EXPECT_LT(std::filesystem::file_size(reports), 30000u);

    CrashReportRequest crash;
    crash.UncaughtException = std::make_shared<ExceptionVO>();
    crash.UncaughtException->CallStack = report.Reason;
    for (int i = 0; i < 100; ++i) robert.call(CRASH_REPORT, crash);
    EXPECT_LT(std::filesystem::file_size(crashes), 400000u);

    std::filesystem::resize_file(reports, 11 << 20);  // a full file takes no more entries
    Network elsewhere(server.address(), "127.0.0.2");
    Player carol(elsewhere, "Carol");
    EXPECT_TRUE(carol.registerUser() && carol.call(REPORT_USER));
    EXPECT_EQ(std::filesystem::file_size(reports), 11u << 20);
}

// One address opens as many idle connections as it can in three seconds.
TEST_F(AttacksTest, FloodOfConnectionsIsLimitedAndDoesntBlockOtherAddresses) {
    std::atomic<bool> isOver = false;
    std::thread others([&] {
        Network elsewhere(server.address(), "127.0.0.2");
        Player visitor(elsewhere);
        while (!isOver) {
            ASSERT_TRUE(visitor.call(GET_NEWS));
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    });

    const auto port = Raw::portOf(server);
    const auto isGone = [](const auto& connection) { return connection->isClosedByPeer(); };
    std::vector<std::unique_ptr<Connection>> open;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(3);
    while (std::chrono::steady_clock::now() < end) {
        if (open.size() < 500)
            open.push_back(std::make_unique<Connection>(port, "127.0.0.3"));
        else
            std::erase_if(open, isGone);
    }
    for (int tries = 0; open.size() > 100 && tries < 200; ++tries) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        std::erase_if(open, isGone);
    }
    EXPECT_LE(open.size(), 100u);
    isOver = true;
    others.join();
}

// Clients behind the same router share one address.
TEST_F(AttacksTest, HoldingAllConnectionsOfAnAddressDoesntBlockItsOtherClients) {
    const auto port = Raw::portOf(server);
    std::vector<std::unique_ptr<Connection>> silent;
    for (int i = 0; i < 100; ++i) silent.push_back(std::make_unique<Connection>(port));
    std::atomic<bool> isOver = false;
    std::thread neighbour([&] {
        for (; !isOver; std::this_thread::sleep_for(std::chrono::milliseconds(10))) {
            const auto gone =
                std::ranges::find_if(silent, [](const auto& one) { return one->isClosedByPeer(); });
            if (gone != silent.end()) *gone = std::make_unique<Connection>(port);
        }
    });
    for (int i = 0; i < 50; ++i) {
        Network way(server.address());
        Player again(way, "Alice");
        again.ticket = alice.ticket;
        EXPECT_TRUE(again.call(GET_LOBBY_GAMES)) << again.fault;
    }
    isOver = true;
    neighbour.join();
}

TEST_F(AttacksTest, ClientsThatDontReadLargeResponsesAreDisconnected) {
    if (std::getenv("QOR_SERVER")) GTEST_SKIP() << "a proxy tells nobody that he was let go before he reads";
    for (int i = 10; i < 25; ++i) {
        std::ofstream(fmt::format("{}/news/2026-02-{}.txt", folder.path, i)) << "Title\nText\n";
        std::ofstream(fmt::format("{}/news/2026-02-{}.jpg", folder.path, i)) << std::string(1 << 20, 'x');
    }
    const auto all = std::make_shared<GetNewsRequest>();
    all->Limit = 15;
    const amf::Bytes call = writeCall(GET_NEWS.destination, GET_NEWS.operation, all);
    std::string request = post({call.begin(), call.end()}, std::to_string(call.size()));
    request.insert(request.find("Content-"), "X-Forwarded-For: 10.0.0.1\r\n");
    const RunningServer hidden(folder.path, {"--proxy", "127.0.0.1"});
    for (const RunningServer* asked : {&std::as_const(server), &hidden}) {
        const Raw neighbour(*asked);
        std::deque<Raw> deaf;
        for (int i = 0; i < 20; ++i) deaf.emplace_back(*asked).send(request);
        const auto open = [&] {
            return std::ranges::count_if(deaf, [](const Raw& one) { return !one.isClosedByPeer(); });
        };
        for (int tries = 0; open() > 3 && tries < 100; ++tries)
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        EXPECT_LE(open(), 3);
        EXPECT_FALSE(neighbour.isClosedByPeer());
    }
    Player reader(network);
    const auto answer = reader.call(GET_NEWS, *all);
    ASSERT_TRUE(answer) << reader.fault;
    EXPECT_EQ(answer->NewsList.size(), 15u);
}

TEST_F(AttacksTest, SlowRequestsTimeOut) {
    server::Database database("sqlite3://db=" + folder.path + "/others.db");
    server::Gateway gateway(database, folder.path);
    server::Web web({.port = 0,
                     .certificate = server::ownCertificate(folder.path),
                     .requestTime = std::chrono::seconds(1)},
                    gateway);
    std::thread running([&] { web.run(); });
    Raw slow(web.port());
    const auto start = std::chrono::steady_clock::now();
    for (const char letter : post("", "100")) {
        if (slow.isClosedByPeer()) break;
        slow.send({letter});
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    EXPECT_TRUE(slow.isClosedByPeer());
    EXPECT_GT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(900));
    raise(SIGTERM);
    running.join();
}

TEST_F(AttacksTest, InvalidRoomCallsDisconnectTheirSender) {
    ASSERT_TRUE(alice.enter(alice.createGame()));
    alice.room->_send("REQUEST_FORMAT_DISK", {});
    EXPECT_TRUE(alice.waitFor([&] { return !alice.room->_isConnected(); }));
    ASSERT_TRUE(alice.enter(alice.createGame()));
    alice.room->_send("REQUEST_RELAY_CALLBACK", {"Alice"});
    EXPECT_TRUE(alice.waitFor([&] { return !alice.room->_isConnected(); }));
}

// The server pings this member each time another connection wants to replace it.
TEST_F(AttacksTest, MemberWhoNeverReadsDoesntBlockOthers) {
    const std::string game = alice.createGame();
    Raw deaf(server);
    deaf.send("GET " + buildMode().rooms + game +
              "/ HTTP/1.1\r\nHost: x\r\nUpgrade: websocket\r\nConnection: upgrade\r\n"
              "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nAuthorization: " +
              writeCredentials("Alice", alice.ticket) + "\r\n\r\n");
    EXPECT_EQ(deaf.answer(), "101");
    const std::string head("\x82\x8A\0\0\0\0", 6), emptyAnswer(10, '\0');

    const auto noise = std::make_shared<amf::ByteArray>(amf::Bytes(60000));
    std::vector<std::unique_ptr<Player>> crowd;
    for (int i = 0; i < 40; ++i) {
        const Player& one = *crowd.emplace_back(std::make_unique<Player>(network, fmt::format("crowd{}", i)));
        ASSERT_TRUE(crowd.back()->registerUser() && crowd.back()->enter(game));
        for (int k = 0; k < 2; ++k) one.room->_send("REQUEST_RELAY_CALLBACK", {one.name, "Alice", noise});
        deaf.send(head + emptyAnswer);
    }
    ASSERT_TRUE(robert.registerUser() && robert.enter(game));
    bool isAnswered = false;
    robert.room->_send("REQUEST_ACK_CALLBACK", {"Robert", "Alice", 1});
    robert.room->_send("REQUEST_USERLIST_CALLBACK", {}, [&](const amf::Value&) { isAnswered = true; });
    EXPECT_TRUE(robert.waitFor([&] { return isAnswered; }));
    std::deque<NetConnection2> others;
    for (int i = 0; i < 3; ++i)
        others.emplace_back(network)._connect(buildMode().rooms + game + "/", "Alice", alice.ticket);
    EXPECT_TRUE(robert.waitFor([&] {
        deaf.send(head + emptyAnswer);
        return std::ranges::any_of(others, &NetConnection2::_isConnected);
    }));
}

// Kills the server at random moments.
TEST_F(AttacksTest, AcknowledgedDataSurvivesAServerCrash) {
    ASSERT_TRUE(robert.registerUser());
    for (int round = 0; round < 5; ++round) {
        std::vector<std::string> registered, fought;
        std::latch busy(2);  // both threads have finished or failed once
        std::thread newcomers([&, address = server.address()] {
            Network way(address, fmt::format("127.0.2.{}", round + 1));
            for (int i = 0;; ++i) {
                Player player(way, fmt::format("round{}x{}", round, i));
                const bool isIn = player.registerUser();
                if (i == 0) busy.count_down();
                if (!isIn) return;
                registered.push_back(player.ticket);
            }
        });
        std::thread fighters([&, address = server.address()] {
            Network way(address);
            for (int i = 0;; ++i) {
                Player host(way, "Alice"), guest(way, "Robert");
                host.ticket = alice.ticket;
                guest.ticket = robert.ticket;
                const std::string game = host.createGame();
                const bool isOver =
                    !game.empty() && host.enter(game) && guest.enter(game) &&
                    host.reportStart(game, "Alice", "Robert") && guest.reportStart(game, "Alice", "Robert") &&
                    host.reportStart(game, "Alice", "Robert") && guest.reportEnd(game, "Alice", "Robert");
                if (i == 0) busy.count_down();
                if (!isOver) return;
                fought.push_back(game);
            }
        });
        busy.wait();
        std::this_thread::sleep_for(std::chrono::milliseconds(std::random_device()() % 500));
        server.stop(9);
        newcomers.join();
        fighters.join();
        server.start();

        Network back(server.address());
        for (const std::string& ticket : registered) {
            Player player(back);
            player.ticket = ticket;
            const auto answer = player.call(GET_CURRENT_PLAYER);
            ASSERT_TRUE(answer) << player.fault;
            EXPECT_EQ(answer->StatusCode, 200);
        }
        Player reader(back);
        reader.ticket = alice.ticket;
        GetProfileStatisticsRequest request;
        request.ProfileName = "Alice";
        const auto answer = reader.call(GET_STATISTICS, request);
        ASSERT_TRUE(answer) << reader.fault;
        std::set<std::string> known;
        for (const auto& match : answer->ProfileStatistics->MatchArchiveList) known.insert(match->GameID);
        for (const std::string& game : fought) EXPECT_TRUE(known.contains(game));
        EXPECT_FALSE(registered.empty() || fought.empty());
    }
}

}  // namespace
}  // namespace qor::tools
