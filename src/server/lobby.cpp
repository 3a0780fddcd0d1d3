/*
 * Keeps the hosted games in the database, lists them for the lobby and decides who may enter their
 * rooms. A game is created unpublished, and its host's calls then publish it, keep it alive or
 * close it; once closed, it never opens again. `enterRoom` records each player it admits as a
 * guest, which lets them return after closing and is what `isExcluded` checks.
 */
#include "server/lobby.h"

#include "base/texts.h"
#include "messages/encoding.h"
#include "server/accounts.h"

namespace qor::server {
namespace {

// This is three intervals, so one or two lost calls don't remove a game from the list.
constexpr Time HOST_TIMEOUT = 135 * 1000;  // hosts call stillAlive every 45 s
// Games are kept for reports of their battles, which can arrive weeks later.
constexpr Time RETENTION = 60LL * 24 * 3600 * 1000;
constexpr size_t LONGEST_TITLE = 100;

// The column `published` is 0 until the game appears in the lobby, 1 while it is there, and 2 afterwards.
// With 2, only players who have been in the game's room can enter it.
constexpr const char *PUBLISH = ", published = 1", *CLOSE = ", published = 2";

}  // namespace

void Lobby::closePublishedGames() {
    if (m_database.isShared()) return;  // the games may be open on another server
    m_database.transact(
        [](soci::session& sql) { sql << "update games set published = 2 where published = 1"; });
}

std::string Lobby::createGame(const std::string& host, const std::string& title, int map) {
    // The id is made outside the transaction, so a repeated transaction inserts the same one.
    const std::string id = randomId(16), owner = lowerCase(host), name = truncateUtf8(title, LONGEST_TITLE);
    const Time time = now(), oldest = time - RETENTION;
    return m_database.transact([&](soci::session& sql) {
        deleteGames(sql, "heard < :oldest", oldest);
        // Closes the host's earlier game, published or not, so that each host has at most one open
        // game.
        sql << "update games set published = 2 where host = :host and published < 2", soci::use(owner);
        sql << "insert into games (id, host, title, map, players, published, since, heard)"
               " values (:id, :host, :title, :map, 1, 0, :now, :now2)",
            soci::use(id), soci::use(owner), soci::use(name), soci::use(map), soci::use(time),
            soci::use(time);
        return id;
    });
}

// `change` becomes part of the SQL text, so pass only constants, never input. If the game is
// closed, unknown or has another host, nothing matches and the call has no effect.
void Lobby::updateOpenGame(const std::string& host, const std::string& game, const char* change) {
    const std::string owner = lowerCase(host);
    const Time time = now();
    m_database.transact([&](soci::session& sql) {
        sql << "update games set heard = :now" << change
            << " where id = :id and host = :host and published < 2",
            soci::use(time), soci::use(game), soci::use(owner);
    });
}

void Lobby::publish(const std::string& host, const std::string& game) { updateOpenGame(host, game, PUBLISH); }
void Lobby::unpublish(const std::string& host, const std::string& game) { updateOpenGame(host, game, CLOSE); }
void Lobby::stillAlive(const std::string& host, const std::string& game) { updateOpenGame(host, game, ""); }

// Never publishes the game: an update may arrive after the host has removed it from the lobby.
void Lobby::update(const std::string& host, const LobbyGameItemVO& game) {
    // Unlike `updateOpenGame`, this also matches closed games, and so renews `heard`, which
    // postpones their deletion.
    const std::string owner = lowerCase(host), name = truncateUtf8(game.MatchName, LONGEST_TITLE);
    const Time time = now();
    m_database.transact([&](soci::session& sql) {
        sql << "update games set heard = :now, title = :title, map = :map, players = :players"
               " where id = :id and host = :host",
            soci::use(time), soci::use(name), soci::use(game.MapId), soci::use(game.PlayersCount),
            soci::use(game.GameId), soci::use(owner);
    });
}

std::vector<std::shared_ptr<LobbyGameItemVO>> Lobby::games() {
    // A silent game is only left out of the list, not closed, so it reappears once its host is
    // heard again.
    const Time silent = now() - HOST_TIMEOUT;
    return m_database.transact([&](soci::session& sql) {
        // Declared inside the transaction, so that a repeated one starts with an empty list
        // instead of adding the games twice.
        std::vector<std::shared_ptr<LobbyGameItemVO>> games;
        LobbyGameItemVO game;
        game.IsPublished = true;
        forRows((sql.prepare
                     << "select id, spelling, title, map, players from games join players on name = host"
                        " where published = 1 and heard > :silent order by games.since desc, id limit 500",
                 soci::into(game.GameId), soci::into(game.Host), soci::into(game.MatchName),
                 soci::into(game.MapId), soci::into(game.PlayersCount), soci::use(silent)),
                [&] { games.push_back(std::make_shared<LobbyGameItemVO>(game)); });
        return games;
    });
}

bool Lobby::enterRoom(const std::string& player, const std::string& game) {
    const std::string guest = lowerCase(player);
    return m_database.transact([&](soci::session& sql) {
        int open = 0;
        // For a closed game, the count is 1 for its host and earlier guests and 0 for others. An
        // unknown id gives 0 for everybody.
        sql << "select count(*) from games where id = :id and (published < 2 or host = :host"
               " or exists (select 1 from guests where game = id and player = :player))",
            soci::into(open), soci::use(game), soci::use(guest), soci::use(guest);
        // The host is recorded as a guest too. Entering again would violate the primary key, hence
        // `on conflict do nothing`.
        if (open)
            sql << "insert into guests (game, player) values (:game, :player) on conflict do nothing",
                soci::use(game), soci::use(guest);
        return open > 0;
    });
}

// True only if the game exists and the player has never entered it. This isn't the opposite of
// `enterRoom`: for an unknown game, both return false.
bool Lobby::isExcluded(const std::string& player, const std::string& game) {
    const std::string guest = lowerCase(player);
    return m_database.transact([&](soci::session& sql) {
        int count = 0;
        sql << "select count(*) from games where id = :id"
               " and not exists (select 1 from guests where game = id and player = :player)",
            soci::into(count), soci::use(game), soci::use(guest);
        return count > 0;
    });
}

}  // namespace qor::server
