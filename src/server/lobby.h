#pragma once

#include "messages/messages.h"
#include "server/database.h"

namespace qor::server {

// Lets go of games, and of all that was only kept until their players have reported everything. `which` is a
// condition with one value.
template <class Value>
void forgetGames(soci::session& sql, const char* which, const Value& value) {
    for (const char* table : {"reports", "guests"})
        sql << "delete from " << table << " where game in (select id from games where " << which << ")",
            soci::use(value);
    sql << "delete from games where " << which, soci::use(value);
}

// The games that wait for a second player. Each knows its host, and only he changes it. Players are given as
// they spell their names.
class Lobby {
public:
    explicit Lobby(Database& database) : m_database(database) {}

    void roomsAreGone();  // with the server that ran before
    std::string createGame(const std::string& host, const std::string& title, int map);  // its id
    void publish(const std::string& host, const std::string& game);
    void unpublish(const std::string& host, const std::string& game);
    void stillAlive(const std::string& host, const std::string& game);
    void update(const std::string& host, const LobbyGameItemVO& game);
    std::vector<std::shared_ptr<LobbyGameItemVO>> games();

    // False when there is no such game, or none any more.
    bool enterRoom(const std::string& player, const std::string& game);
    // True of who has entered, once the battle has begun without him.
    bool isStranger(const std::string& player, const std::string& game);

private:
    void set(const std::string& host, const std::string& game, const char* change);

    Database& m_database;
};

}  // namespace qor::server
