#include "server/accounts.h"

#include <atomic>
#include <cmath>
#include <fstream>
#include <iterator>
#include <thread>

#include "messages/remoting.h"
#include "online/messages.h"
#include "server/gateway.h"
#include "temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor::tools {
namespace {

struct AccountsTest : testing::Test {
    Messages messages;
    TemporaryFolder folder;
};

TEST_F(AccountsTest, InvalidAndDuplicateRegistrationsAreRefused) {
    RunningServer server(folder.path);
    struct Case {
        const char *name, *password, *email;
        std::vector<std::string> refusals;
    };
    const Case cases[] = {
        {"Alice", "p", "alice@example.org", {}},
        {"aLICE", "p", "other@example.org", {"DuplicateUserName"}},
        {"AIice", "p", "other@example.org", {"DuplicateUserName"}},
        {"robert", "p", "ALICE@example.org", {"DuplicateEmail"}},
        {"alice", "guess", "alice@example.org", {"DuplicateUserName", "DuplicateEmail"}},
        {"Alice", "p", "alice@example.org", {}},  // the response got lost, so the client repeats the request
        {"four", "", "nowhere", {"InvalidUserName", "InvalidPassword", "InvalidEmail"}},
        {"PLAYER2", "p", "computer@example.org", {"InvalidUserName"}},
        {"System", "p", "system@example.org", {"InvalidUserName"}},
        {"pIayer", "p", "player@example.org", {"InvalidUserName"}},
        {"alice' or 1=1", "p", "quote@example.org", {"InvalidUserName"}},
    };
    Network network(server.address());
    Player player(network);
    for (const Case& each : cases) {
        RegisterUserRequest request;
        request.UserName = each.name;
        request.Password = each.password;
        request.Email = each.email;
        const auto response = player.call(REGISTER_USER, request);
        ASSERT_TRUE(response) << player.fault;
        EXPECT_EQ(response->ErrorList, each.refusals) << each.name;
        EXPECT_EQ(response->StatusCode, each.refusals.empty() ? 200 : 400) << each.name;
        EXPECT_EQ(response->Ticket.empty(), !each.refusals.empty()) << each.name;
    }
}

TEST_F(AccountsTest, TicketsStayValidAfterAServerCrash) {
    RunningServer server(folder.path);
    std::string ticket;
    {
        Network network(server.address());
        Player alice(network, "Alice");
        ASSERT_TRUE(alice.registerUser());
        ticket = alice.ticket;
    }
    server.stop(9);
    server.start();

    Network network(server.address());
    Player again(network, "aliCE");
    again.ticket = ticket;
    auto player = again.call(GET_CURRENT_PLAYER);
    ASSERT_TRUE(player);
    EXPECT_EQ(player->ProfileName, "Alice");

    EXPECT_FALSE(again.login("wrong"));
    EXPECT_EQ(again.fault, "invalid username/password");
    EXPECT_FALSE(Player(network, std::string("Alice\0x", 7)).login("secret of Alice"));
    EXPECT_TRUE(again.login("secret of Alice"));
    again.ticket = std::string(64, '0');
    player = again.call(GET_CURRENT_PLAYER);
    ASSERT_TRUE(player);
    EXPECT_EQ(player->StatusCode, 401);

    // Nobody can log in with the contents of the stored files.
    server.stop();
    for (const auto& file : std::filesystem::directory_iterator(folder.path)) {
        if (!file.is_regular_file()) continue;
        std::ifstream stream(file.path(), std::ios::binary);
        const std::string content{std::istreambuf_iterator<char>(stream), {}};
        EXPECT_EQ(content.find(ticket), content.npos) << file.path();
        EXPECT_EQ(content.find("secret of Alice"), content.npos) << file.path();
    }
}

TEST_F(AccountsTest, RepeatedLoginAttemptsAreDelayed) {
    server::Database database("sqlite3://db=" + folder.path + "/tries.db");
    server::Accounts accounts(database);
    const auto wait = [&](const std::string& name, const std::string& address) {
        const auto found = accounts.startLoginAttempt(name, address);
        return found ? static_cast<double>(found->count()) / 1000 : INFINITY;
    };
    for (int i = 0; i < 5; ++i) EXPECT_EQ(wait("alice", "10.0.0.1"), 0);
    EXPECT_NEAR(wait("ALICE", "10.0.0.1"), 5, 1);
    EXPECT_NEAR(wait("alice", "10.0.0.1"), 10, 1);
    for (int i = 0; i < 1000; ++i) wait("alice", "10.0.0.1");
    EXPECT_EQ(wait("robert", "10.0.0.1"), 0);
    for (int i = 0; i < 1000; ++i) wait("alice", "10.0.1." + std::to_string(i % 100));
    EXPECT_EQ(wait("alice", "10.0.0.2"), 0);  // the player herself, from another address
    for (int i = 0; i < 120; ++i) wait("name" + std::to_string(i), "10.0.0.1");
    EXPECT_GT(wait("somebody", "10.0.0.1"), 10);
}

TEST_F(AccountsTest, GuessesFromASharedAddressDontBlockKnownPlayers) {
    server::Database database("sqlite3://db=" + folder.path + "/tries.db");
    server::Accounts accounts(database);
    for (const char* name : {"Alice", "Robert"}) accounts.loginSucceeded(name, "10.0.0.1");
    for (int i = 0; i < 1000; ++i) accounts.startLoginAttempt("nobody" + std::to_string(i), "10.0.0.1");
    EXPECT_FALSE(accounts.startLoginAttempt("Mallory", "10.0.0.1"));
    EXPECT_TRUE(accounts.startLoginAttempt("alice", "10.0.0.1"));
    // A known player can't keep the server busy with logins, or use up other players' login attempts.
    int tries = 0;
    while (tries < 1000 && accounts.startLoginAttempt("Alice", "10.0.0.1"))
        accounts.loginSucceeded("Alice", "10.0.0.1"), ++tries;
    EXPECT_LT(tries, 10);
    EXPECT_TRUE(accounts.startLoginAttempt("Robert", "10.0.0.1"));
}

TEST_F(AccountsTest, RegisteringAgainCountsAsALoginAttempt) {
    server::Database database("sqlite3://db=" + folder.path + "/tries.db");
    server::Gateway gateway(database, folder.path);
    const auto wait = [&](const char* password) {
        const auto request = std::make_shared<RegisterUserRequest>();
        request->UserName = "Alice";
        request->Password = password;
        request->Email = "alice@example.org";
        server::Caller caller{"10.0.0.1"};
        gateway.answer(writeCall(REGISTER_USER.destination, REGISTER_USER.operation, request), caller);
        return caller.delay.count();
    };
    for (int i = 0; i < 8; ++i) EXPECT_EQ(wait("secret"), 0);
    int guesses = 0;
    while (guesses < 50 && wait("guess") == 0) ++guesses;  // on a slow machine, more guesses aren't delayed
    EXPECT_GE(guesses, 5);
    EXPECT_LT(guesses, 50);
    const auto herself = std::make_shared<LoginRequest>();
    herself->Username = "Alice";
    herself->Password = "secret";
    server::Caller caller{"10.0.0.1"};
    const auto answer = gateway.answer(writeCall(LOGIN.destination, LOGIN.operation, herself), caller);
    EXPECT_TRUE(readAnswer(answer)->body.object<LoginResponse>());
}

// A school's pupils share one address, for example.
TEST_F(AccountsTest, SixtyPlayersWithOneAddressCanLogInAtOnce) {
    RunningServer server(folder.path);
    const auto all = [&](const auto& act) {
        std::atomic<int> done = 0;
        std::vector<std::thread> pupils;
        for (int i = 0; i < 60; ++i)
            pupils.emplace_back([&, i] {
                Network network(server.address());
                Player player(network, "pupil" + std::to_string(i));
                done += act(player);
            });
        for (std::thread& pupil : pupils) pupil.join();
        return done.load();
    };
    EXPECT_EQ(all([](Player& player) { return player.registerUser(); }), 60);
    EXPECT_EQ(all([](Player& player) { return player.login("secret of " + player.name); }), 60);
}

}  // namespace
}  // namespace qor::tools
