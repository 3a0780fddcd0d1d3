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

// Who asks.
struct Caller {
    std::string address;
    std::string player = {};            // as he spells his name; empty without a good ticket
    std::chrono::milliseconds wait{0};  // before he gets the answer
};

// Answers what the game asks: one operation for each call. Several threads may ask at once.
class Gateway {
public:
    Gateway(Database& database, const std::string& dataFolder);

    amf::Bytes answer(std::span<const uint8_t> call, Caller& caller);

    // A JPEG file, or nothing.
    amf::Bytes avatar(const std::string& player);

    Accounts& accounts() { return m_accounts; }
    Lobby& lobby() { return m_lobby; }
    Battles& battles() { return m_battles; }

private:
    enum Needs { nothing, version, ticket };
    using Operation = std::function<amf::Value(const amf::Value& request, Caller& caller)>;

    // `handle` is called with the request, the caller and the response, which it fills in.
    template <class Request, class Response, class Handle>
    void add(const Service<Request, Response>& service, Needs needs, Handle handle);
    void addAccounts();
    void addLobby();
    void addBattles();
    void addNotes();

    amf::Bytes answerCall(std::span<const uint8_t> call, Caller& caller);  // throws DataError
    void saveAvatar(const std::string& player, const amf::Bytes& jpeg);
    Battles::Charge chargeReport(const Caller& caller);
    static bool mayDo(Budget& budget, const Caller& caller, double amount = 1);
    bool note(const std::string& file, const Caller& caller, const std::string& line);  // false: too many

    Database& m_database;
    std::string m_dataFolder;
    std::mutex m_notes;
    // Of an address. A replay keeps the database busy, and the others stay in it for weeks.
    Budget m_newPlayers{60, 1.0 / 60}, m_newLogs{100, 1.0 / 60}, m_newGames{300, 0.5}, m_replays{100, 2},
        m_newNotes{20, 1.0 / 600};
    Budget m_pictures{10 << 20, 200}, m_reports{2 << 20, 4000};  // bytes
    Accounts m_accounts{m_database};
    Lobby m_lobby{m_database};
    Battles m_battles{m_database};
    BattleLogs m_logs{m_database};
    News m_news;
    std::map<std::string, Operation, std::less<>> m_operations;  // by "LoginService.Login"
};

}  // namespace qor::server
