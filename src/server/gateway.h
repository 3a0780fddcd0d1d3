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
    std::string player = {};             // in its original spelling; empty without a valid ticket
    std::chrono::milliseconds delay{0};  // before the response is sent
};

// Handles the requests of games. May be called from several threads.
class Gateway {
public:
    Gateway(Database& database, const std::string& dataFolder);

    amf::Bytes answer(std::span<const uint8_t> call, Caller& caller);

    // Returns a JPEG file, or nothing.
    amf::Bytes avatar(const std::string& player);

    Accounts& accounts() { return m_accounts; }
    Lobby& lobby() { return m_lobby; }
    Battles& battles() { return m_battles; }

private:
    enum Needs { nothing, version, ticket };
    using Operation = std::function<amf::Value(const amf::Value& request, Caller& caller)>;

    // `handle` gets the request, the caller and the response, which it fills in.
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
    // Returns false if the caller has sent too many entries.
    bool appendToLog(const std::string& file, const Caller& caller, const std::string& line);

    Database& m_database;
    std::string m_dataFolder;
    std::mutex m_logMutex;
    // By client address. Replays keep the database busy, and the others are stored for weeks.
    RateLimiter m_newPlayers{60, 1.0 / 60}, m_newBattleLogs{100, 1.0 / 60}, m_newGames{300, 0.5},
        m_replays{100, 2}, m_newLogEntries{20, 1.0 / 600};
    RateLimiter m_avatarBytes{10 << 20, 200}, m_reportBytes{2 << 20, 4000};  // bytes
    Accounts m_accounts{m_database};
    Lobby m_lobby{m_database};
    Battles m_battles{m_database};
    BattleLogs m_logs{m_database};
    News m_news;
    std::map<std::string, Operation, std::less<>> m_operations;  // by names such as "LoginService.Login"
};

}  // namespace qor::server
