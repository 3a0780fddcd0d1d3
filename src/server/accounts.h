#pragma once

#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "server/database.h"
#include "server/rate_limiter.h"

namespace qor::server {

std::string lowerCase(std::string text);  // changes ASCII letters only; names are compared in this form

// Registration, login and tickets.
class Accounts {
public:
    explicit Accounts(Database& database) : m_database(database) {}

    // Either a ticket or the reasons for a refusal. Both are empty if name and password don't match.
    struct LoginResult {
        std::string ticket;
        std::vector<std::string> refusals;
    };
    LoginResult registerUser(const std::string& name, const std::string& password, const std::string& email);
    LoginResult login(const std::string& name, const std::string& password);

    // Returns the player's name in its original spelling, or an empty string if the ticket isn't valid.
    std::string playerOf(const std::string& ticket);

    // Call before checking a password. Returns how long to delay the response if the password is wrong, or
    // nothing if there were too many attempts.
    std::optional<std::chrono::milliseconds> startLoginAttempt(const std::string& name,
                                                               const std::string& address);
    void loginSucceeded(const std::string& name, const std::string& address);  // doesn't count as an attempt

private:
    std::string issueTicket(soci::session& sql, const std::string& player);
    bool isKnownLogin(const std::string& nameAndAddress);

    Database& m_database;
    RateLimiter m_attemptsPerLogin{5, 0.2};  // key: name@address
    RateLimiter m_attemptsPerName{300, 1};   // key: name; only attempts beyond the first limit
    RateLimiter m_attemptsPerAddress{100, 1};
    // For known logins; only attempts beyond this limit count for the address.
    RateLimiter m_attemptsPerKnownLogin{3, 1.0 / 30};
    RateLimiter m_passwordChecks{300, 3};  // key: address; successful ones too, as each keeps a core busy
    std::mutex m_knownLoginsMutex;
    std::set<std::string> m_knownLogins;  // each name@address that has logged in
};

}  // namespace qor::server
