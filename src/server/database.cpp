#include "server/database.h"

#include <fmt/format.h>

#include <set>

namespace qor::server {
namespace {

struct Table {
    std::string name;
    std::vector<std::string> columns;
};

// Players' names are stored in lower case, except in columns called `spelling`. Times are of type Time. New
// columns need a default value, because they are added to existing tables too.
const Table TABLES[] = {
    {"players",
     {"name varchar(25) primary key", "spelling varchar(25) not null", "email varchar(254) not null unique",
      "password text not null",
      "refusal text not null default ''",  // why the player can't log in, such as "Banned:who:reason"
      "since bigint not null"}},
    {"tickets", {"hash varchar(64) primary key", "player varchar(25) not null", "expires bigint not null"}},
    {"avatars", {"player varchar(25) primary key", "jpeg text not null"}},
    {"games",
     {"id varchar(32) primary key", "host varchar(25) not null", "title text not null",
      "map integer not null", "players integer not null", "published integer not null",
      "since bigint not null", "heard bigint not null"}},
    // Players who have entered a game's room, and so can report its battle.
    {"guests", {"game varchar(32) not null", "player varchar(25) not null", "primary key (game, player)"}},
    // Reports of a battle's start (`ending` is 0) and end (`ending` is 1), stored until both players have
    // reported the end. `arrived`: when the report of the end arrived; for the start, when the player was
    // told that the battle has begun, or 0 before that. `version` isn't used any more.
    {"reports",
     {"game varchar(32) not null", "player varchar(25) not null", "ending integer not null",
      "version text not null", "body text not null", "arrived bigint not null",
      "primary key (game, player, ending)"}},
    {"results",
     {"player varchar(25) not null", "game varchar(32) not null", "won integer not null",
      "lost integer not null", "abandoned integer not null", "towers_built integer not null",
      "units_built integer not null", "towers_destroyed integer not null", "units_destroyed integer not null",
      "towers_lost integer not null", "units_lost integer not null", "resources integer not null",
      "seconds double precision not null", "ended bigint not null", "primary key (player, game)"}},
    {"matches", {"game varchar(32) primary key", "archive text not null"}},
    // Recorded battles and their orders.
    {"logs",
     {"id varchar(32) primary key", "player varchar(25) not null", "model text not null",
      "since bigint not null"}},
    {"operations",
     {"log varchar(32) not null", "number integer not null", "operation text not null",
      "primary key (log, number)"}},
};

constexpr const char* STARTUP_STATEMENTS[] = {
    "create index if not exists players_looks on players (replace(name, 'i', 'l'))",
    "create index if not exists tickets_expires on tickets (expires)",
    "create index if not exists games_heard on games (heard)",
    // Partial indexes, because most games are closed.
    "create index if not exists games_unclosed on games (host) where published < 2",
    "create index if not exists games_published on games (since desc, id) where published = 1",
    "drop index if exists games_host",
    "delete from reports where game not in (select id from games)",  // left over from earlier versions
    "create index if not exists results_game on results (game)",
    "create index if not exists logs_player on logs (player)",
};

void createTable(soci::session& sql, const Table& table) {
    sql << fmt::format("create table if not exists {} ({})", table.name, fmt::join(table.columns, ", "));
    const char* const query = sql.get_backend_name() == "sqlite3"
                                  ? "select name from pragma_table_info(:name)"
                                  : "select column_name from information_schema.columns"
                                    " where table_schema = current_schema() and table_name = :name";
    const soci::rowset<std::string> columns = (sql.prepare << query, soci::use(table.name));
    std::set<std::string> existing(columns.begin(), columns.end());
    existing.insert("primary");  // "primary key (...)" isn't a column
    for (const std::string& column : table.columns)
        if (!existing.contains(column.substr(0, column.find(' '))))
            sql << "alter table " << table.name << " add column " << column;
}

// Without these timeouts, it takes 15 minutes to notice a lost connection. Timeouts that `address` already
// contains take precedence.
std::string withTimeouts(std::string address) {
    constexpr std::string_view SHARED = "postgresql://";
    if (address.starts_with(SHARED))
        address.insert(SHARED.size(), "connect_timeout=5 tcp_user_timeout=10000 ");
    return address;
}

}  // namespace

Database::Database(const std::string& address)
    : m_session(withTimeouts(address)), m_isShared(m_session.get_backend_name() != "sqlite3") {
    if (m_isShared) {
        reconnect();
    } else {
        // Sync the log after each transaction, so that nothing is lost in a power failure.
        std::string mode;
        m_session << "pragma journal_mode = wal", soci::into(mode);
        m_session << "pragma synchronous = full";
    }
    transact([](soci::session& sql) {
        for (const Table& table : TABLES) createTable(sql, table);
        for (const char* statement : STARTUP_STATEMENTS) sql << statement;
    });
}

void Database::reconnect() {
    m_session.reconnect();
    m_session << "set session characteristics as transaction isolation level serializable";
    m_session << "set client_min_messages = error";
}

}  // namespace qor::server
