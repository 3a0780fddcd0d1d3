#include "server/database.h"

#include <fmt/format.h>

#include <set>

namespace qor::server {
namespace {

struct Table {
    std::string name;
    std::vector<std::string> columns;
};

// Names stand here in lower case, except where the column is called `spelling`. All times are of type Time. A
// column that is new here comes into earlier servers' tables too: it needs a default.
const Table TABLES[] = {
    {"players",
     {"name varchar(25) primary key", "spelling varchar(25) not null", "email varchar(254) not null unique",
      "password text not null",
      "refusal text not null default ''",  // why he may not log in, such as "Banned:who:reason"
      "since bigint not null"}},
    {"tickets", {"hash varchar(64) primary key", "player varchar(25) not null", "expires bigint not null"}},
    {"avatars", {"player varchar(25) primary key", "jpeg text not null"}},
    {"games",
     {"id varchar(32) primary key", "host varchar(25) not null", "title text not null",
      "map integer not null", "players integer not null", "published integer not null",
      "since bigint not null", "heard bigint not null"}},
    // Who was in a game's room: nobody else can have fought there.
    {"guests", {"game varchar(32) not null", "player varchar(25) not null", "primary key (game, player)"}},
    // What each player of a battle said of its start and its end, as long as one of them can add something.
    // `arrived` of a start: when he was told that the other begins too, or 0. `version` stands in the body.
    {"reports",
     {"game varchar(32) not null", "player varchar(25) not null", "ending integer not null",
      "version text not null", "body text not null", "arrived bigint not null",
      "primary key (game, player, ending)"}},
    // What the reports of a battle come to, for each of its players.
    {"results",
     {"player varchar(25) not null", "game varchar(32) not null", "won integer not null",
      "lost integer not null", "abandoned integer not null", "towers_built integer not null",
      "units_built integer not null", "towers_destroyed integer not null", "units_destroyed integer not null",
      "towers_lost integer not null", "units_lost integer not null", "resources integer not null",
      "seconds double precision not null", "ended bigint not null", "primary key (player, game)"}},
    {"matches", {"game varchar(32) primary key", "archive text not null"}},
    // Battles that can be seen again: what they were made of, and their orders.
    {"logs",
     {"id varchar(32) primary key", "player varchar(25) not null", "model text not null",
      "since bigint not null"}},
    {"operations",
     {"log varchar(32) not null", "number integer not null", "operation text not null",
      "primary key (log, number)"}},
};

constexpr const char* UPKEEP[] = {
    "create index if not exists players_looks on players (replace(name, 'i', 'l'))",
    "create index if not exists tickets_expires on tickets (expires)",
    "create index if not exists games_heard on games (heard)",
    // Most games are closed: what looks for the others never meets them.
    "create index if not exists games_unclosed on games (host) where published < 2",
    "create index if not exists games_published on games (since desc, id) where published = 1",
    "drop index if exists games_host",
    "delete from reports where game not in (select id from games)",  // servers once kept them for ever
    "create index if not exists results_game on results (game)",
    "create index if not exists logs_player on logs (player)",
};

void prepare(soci::session& sql, const Table& table) {
    sql << fmt::format("create table if not exists {} ({})", table.name, fmt::join(table.columns, ", "));
    const char* const ask = sql.get_backend_name() == "sqlite3"
                                ? "select name from pragma_table_info(:name)"
                                : "select column_name from information_schema.columns"
                                  " where table_schema = current_schema() and table_name = :name";
    const soci::rowset<std::string> columns = (sql.prepare << ask, soci::use(table.name));
    std::set<std::string> there(columns.begin(), columns.end());
    there.insert("primary");  // no column: a key of several
    for (const std::string& column : table.columns)
        if (!there.contains(column.substr(0, column.find(' '))))
            sql << "alter table " << table.name << " add column " << column;
}

// A database whose machine fell silent is given up soon, not after a quarter of an hour. What the address
// says itself counts.
std::string withPatience(std::string address) {
    constexpr std::string_view SHARED = "postgresql://";
    if (address.starts_with(SHARED))
        address.insert(SHARED.size(), "connect_timeout=5 tcp_user_timeout=10000 ");
    return address;
}

}  // namespace

Database::Database(const std::string& address)
    : m_session(withPatience(address)), m_isShared(m_session.get_backend_name() != "sqlite3") {
    if (m_isShared) {
        reconnect();
    } else {
        // A journal beside the file, synced with each transaction: killed or without power, nothing is lost.
        std::string mode;
        m_session << "pragma journal_mode = wal", soci::into(mode);
        m_session << "pragma synchronous = full";
    }
    transact([](soci::session& sql) {
        for (const Table& table : TABLES) prepare(sql, table);
        for (const char* statement : UPKEEP) sql << statement;
    });
}

void Database::reconnect() {
    m_session.reconnect();
    m_session << "set session characteristics as transaction isolation level serializable";
    m_session << "set client_min_messages = error";
}

}  // namespace qor::server
