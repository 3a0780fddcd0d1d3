#pragma once

#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "server/budget.h"
#include "server/database.h"

namespace qor::server {

std::string lowerCase(std::string text);  // of ASCII letters; names are compared so

// Who may do what under which name.
class Accounts {
public:
    explicit Accounts(Database& database) : m_database(database) {}

    // A ticket, or the reasons against it.
    struct Admission {
        std::string ticket;
        std::vector<std::string> refusals;
    };
    Admission registerUser(const std::string& name, const std::string& password, const std::string& email);
    // Neither ticket nor reasons: name and password don't fit.
    Admission login(const std::string& name, const std::string& password);

    // The player whose ticket it is, as he spelled his name; empty when it is nobody's.
    std::string playerOf(const std::string& ticket);

    // Before a password is looked at: how long the answer waits if it is wrong. Nothing: there were too many.
    std::optional<std::chrono::milliseconds> mayTry(const std::string& name, const std::string& address);
    void hasLoggedIn(const std::string& name, const std::string& address);  // it was none of a stranger

private:
    std::string issueTicket(soci::session& sql, const std::string& player);
    bool isKnown(const std::string& here);

    Database& m_database;
    Budget m_triesAtName{5, 0.2};       // from one address
    Budget m_triesOfStrangers{300, 1};  // at one name from all addresses, beyond those
    Budget m_triesOfAddress{100, 1};
    Budget m_triesOfKnown{3, 1.0 / 30};  // of who has logged in there; his address's count only after them
    Budget m_passwords{300, 3};          // of an address, the right ones too: each keeps a core busy
    std::mutex m_knowing;
    std::set<std::string> m_known;  // who has logged in where, as name@address
};

}  // namespace qor::server
