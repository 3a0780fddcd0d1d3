#pragma once

#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "server/database.h"
#include "server/rate_limiter.h"

namespace qor::server {

std::string lowerCase(std::string text);  // ASCII letters only; for comparing player names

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

    // Call before checking a password. Returns the delay of the response if the password is wrong, or nothing
    // after too many attempts.
    std::optional<std::chrono::milliseconds> startLoginAttempt(const std::string& name,
                                                               const std::string& address);
    // Call after a successful login, so that it doesn't count as a login attempt.
    void loginSucceeded(const std::string& name, const std::string& address);

private:
    std::string issueTicket(soci::session& sql, const std::string& player);
    bool isKnownLogin(const std::string& nameAndAddress);

    Database& m_database;
    RateLimiter m_attemptsPerLogin{5, 0.2};  // key: player name + "@" + client address
    // Key: player name. Counts only the attempts that m_attemptsPerLogin delays.
    RateLimiter m_attemptsPerName{300, 1};
    RateLimiter m_attemptsPerAddress{100, 1};  // key: client address
    // For players who have logged in from the same address before. Attempts within this limit don't count
    // towards m_attemptsPerAddress and m_passwordChecks.
    RateLimiter m_attemptsPerKnownLogin{3, 1.0 / 30};
    // Key: client address. Limits successful logins too, because each password check keeps a core busy.
    RateLimiter m_passwordChecks{300, 3};
    std::mutex m_knownLoginsMutex;
    std::set<std::string> m_knownLogins;  // player name + "@" + client address
};

}  // namespace qor::server
