#pragma once

#include <chrono>
#include <functional>

#include "messages/remoting.h"
#include "messages/services.h"
#include "server/accounts.h"
#include "server/battle_logs.h"
#include "server/battles.h"
#include "server/lobby.h"
#include "server/news.h"

namespace qor::server {

// The client that has sent a request.
struct Caller {
    std::string address;
    std::string player = {};             // spelled as at registration; empty without a valid ticket
    std::chrono::milliseconds delay{0};  // how long to wait before sending the response
};

// Handles the requests of clients. May be called from several threads.
class Gateway {
public:
    Gateway(Database& database, const std::string& dataFolder);

    amf::Bytes answer(std::span<const uint8_t> call, Caller& caller);

    // Returns a JPEG file; empty if the player has no avatar.
    amf::Bytes avatar(const std::string& player);

    Accounts& accounts() { return m_accounts; }
    Lobby& lobby() { return m_lobby; }
    Battles& battles() { return m_battles; }

private:
    enum Needs { nothing, version, ticket };
    using Operation = std::function<amf::Value(const amf::Value& request, Caller& caller)>;

    // `handle(request, caller, response)` fills in the response.
    template <class Request, class Response, class Handle>
    void add(const Service<Request, Response>& service, Needs needs, Handle handle);
    void addAccounts();
    void addLobby();
    void addBattles();
    void addLogs();

    amf::Bytes answerCall(std::span<const uint8_t> call, Caller& caller);  // throws DataError
    void saveAvatar(const std::string& player, const amf::Bytes& jpeg);
    Battles::ReportLimit reportLimit(const Caller& caller);
    static bool tryAcquire(RateLimiter& limiter, const Caller& caller, double amount = 1);
    // Returns false if the caller has sent too many log entries.
    bool appendToLog(const std::string& file, const Caller& caller, const std::string& line);

    Database& m_database;
    std::string m_dataFolder;
    std::mutex m_logMutex;
    // Rate limits for each client, for requests that keep the database busy or store data for weeks.
    RateLimiter m_newPlayers{60, 1.0 / 60}, m_newBattleLogs{100, 1.0 / 60}, m_newGames{300, 0.5},
        m_replays{100, 2}, m_newLogEntries{20, 1.0 / 600};
    RateLimiter m_avatarBytes{10 << 20, 200}, m_reportBytes{2 << 20, 4000};  // in bytes and bytes a second
    Accounts m_accounts{m_database};
    Lobby m_lobby{m_database};
    Battles m_battles{m_database};
    BattleLogs m_logs{m_database};
    News m_news;
    std::map<std::string, Operation, std::less<>> m_operations;  // key: "LoginService.Login", for example
};

}  // namespace qor::server
