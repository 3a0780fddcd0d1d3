#pragma once

#include "messages/messages.h"
#include "server/database.h"

namespace qor::server {

// Deletes games with their guests and reports. `condition` is an SQL condition with `value` as its only
// parameter.
template <class Value>
void deleteGames(soci::session& sql, const char* condition, const Value& value) {
    for (const char* table : {"reports", "guests"})
        sql << "delete from " << table << " where game in (select id from games where " << condition << ")",
            soci::use(value);
    sql << "delete from games where " << condition, soci::use(value);
}

// Games that wait for a second player. Only the host can change a game.
class Lobby {
public:
    explicit Lobby(Database& database) : m_database(database) {}

    void closePublishedGames();  // call when the server starts: its old rooms are gone
    std::string createGame(const std::string& host, const std::string& title, int map);  // returns its id
    void publish(const std::string& host, const std::string& game);
    void unpublish(const std::string& host, const std::string& game);
    void stillAlive(const std::string& host, const std::string& game);
    void update(const std::string& host, const LobbyGameItemVO& game);
    std::vector<std::shared_ptr<LobbyGameItemVO>> games();

    // Returns false if the game doesn't exist, or is closed for this player.
    bool enterRoom(const std::string& player, const std::string& game);
    // Returns true if the battle has begun without this player.
    bool isExcluded(const std::string& player, const std::string& game);

private:
    void updateOpenGame(const std::string& host, const std::string& game, const char* change);

    Database& m_database;
};

}  // namespace qor::server
