#pragma once

#include <string>
#include <vector>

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

    // How long to wait with the answer to a login from this address, or a registration, which has no name
    // yet. Where it is longer than the longest, the try isn't even looked at.
    std::chrono::milliseconds wait(const std::string& name, const std::string& address);
    static constexpr std::chrono::seconds longestWait{15};

private:
    std::string issueTicket(soci::session& sql, const std::string& player);

    Database& m_database;
};

}  // namespace qor::server
