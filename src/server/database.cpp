#include "server/database.h"

namespace qor::server {
namespace {

// Names stand here in lower case, except where the column is called `spelling`. All times are of type Time.
constexpr const char* TABLES[] = {
    // `refusal`: why he may not log in, such as "Banned:who:reason"; empty for most
    "create table if not exists players (name varchar(25) primary key, spelling varchar(25) not null,"
    " email varchar(254) not null unique, password text not null, refusal text not null, since bigint not "
    "null)",

    "create index if not exists players_looks on players (replace(name, 'i', 'l'))",

    "create table if not exists tickets (hash varchar(64) primary key, player varchar(25) not null,"
    " expires bigint not null)",
    "create index if not exists tickets_expires on tickets (expires)",

    "create table if not exists avatars (player varchar(25) primary key, jpeg text not null)",

    "create table if not exists games (id varchar(32) primary key, host varchar(25) not null,"
    " title text not null, map integer not null, players integer not null, published integer not null,"
    " since bigint not null, heard bigint not null)",
    "create index if not exists games_heard on games (heard)",
    // Most games are closed: what looks for the others never meets them.
    "create index if not exists games_unclosed on games (host) where published < 2",
    "create index if not exists games_published on games (since desc, id) where published = 1",
    "drop index if exists games_host",

    // Who was in a game's room: nobody else can have fought there.
    "create table if not exists guests (game varchar(32) not null, player varchar(25) not null,"
    " primary key (game, player))",

    // What each player of a battle said of its start and its end, as long as one of them can add something.
    "create table if not exists reports (game varchar(32) not null, player varchar(25) not null,"
    " ending integer not null, version text not null, body text not null, arrived bigint not null,"
    " primary key (game, player, ending))",
    "delete from reports where game not in (select id from games)",  // servers once kept them for ever

    // What the reports of a battle come to, for each of its players.
    "create table if not exists results (player varchar(25) not null, game varchar(32) not null,"
    " won integer not null, lost integer not null, abandoned integer not null, towers_built integer not null,"
    " units_built integer not null, towers_destroyed integer not null, units_destroyed integer not null,"
    " towers_lost integer not null, units_lost integer not null, resources integer not null,"
    " seconds double precision not null, ended bigint not null, primary key (player, game))",
    "create index if not exists results_game on results (game)",
    "create table if not exists matches (game varchar(32) primary key, archive text not null)",

    // Battles that can be seen again: what they were made of, and their orders.
    "create table if not exists logs (id varchar(32) primary key, player varchar(25) not null,"
    " model text not null, since bigint not null)",
    "create index if not exists logs_player on logs (player)",
    "create table if not exists operations (log varchar(32) not null, number integer not null,"
    " operation text not null, primary key (log, number))",
};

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
        for (const char* table : TABLES) sql << table;
    });
}

void Database::reconnect() {
    m_session.reconnect();
    m_session << "set session characteristics as transaction isolation level serializable";
    m_session << "set client_min_messages = error";
}

}  // namespace qor::server
