#include "server/lobby.h"

#include "base/texts.h"
#include "messages/encoding.h"
#include "server/accounts.h"

namespace qor::server {
namespace {

constexpr Time SILENCE = 135 * 1000;              // hosts speak up every 45 s
constexpr Time MEMORY = 60LL * 24 * 3600 * 1000;  // reports of a battle may come late
constexpr size_t LONGEST_TITLE = 100;

// A game is `published` 0 while its host prepares it, 1 in the lobby and 2 afterwards: then only those who
// were in its room come back to it.
constexpr const char *PUBLISH = ", published = 1", *CLOSE = ", published = 2";

}  // namespace

// Those of other servers that share the database go on.
void Lobby::roomsAreGone() {
    if (m_database.isShared()) return;
    m_database.transact(
        [](soci::session& sql) { sql << "update games set published = 2 where published = 1"; });
}

std::string Lobby::createGame(const std::string& host, const std::string& title, int map) {
    const std::string id = randomId(16), owner = lowerCase(host), name = shortened(title, LONGEST_TITLE);
    const Time present = now(), forgotten = present - MEMORY;
    return m_database.transact([&](soci::session& sql) {
        forgetGames(sql, "heard < :forgotten", forgotten);
        sql << "update games set published = 2 where host = :host and published < 2", soci::use(owner);
        sql << "insert into games (id, host, title, map, players, published, since, heard)"
               " values (:id, :host, :title, :map, 1, 0, :now, :now2)",
            soci::use(id), soci::use(owner), soci::use(name), soci::use(map), soci::use(present),
            soci::use(present);
        return id;
    });
}

void Lobby::set(const std::string& host, const std::string& game, const char* change) {
    const std::string owner = lowerCase(host);
    const Time present = now();
    m_database.transact([&](soci::session& sql) {
        sql << "update games set heard = :now" << change
            << " where id = :id and host = :host and published < 2",
            soci::use(present), soci::use(game), soci::use(owner);
    });
}

void Lobby::publish(const std::string& host, const std::string& game) { set(host, game, PUBLISH); }
void Lobby::unpublish(const std::string& host, const std::string& game) { set(host, game, CLOSE); }
void Lobby::stillAlive(const std::string& host, const std::string& game) { set(host, game, ""); }

// Never publishes: an update may come after the host has taken his game from the lobby.
void Lobby::update(const std::string& host, const LobbyGameItemVO& game) {
    const std::string owner = lowerCase(host), name = shortened(game.MatchName, LONGEST_TITLE);
    const Time present = now();
    m_database.transact([&](soci::session& sql) {
        sql << "update games set heard = :now, title = :title, map = :map, players = :players"
               " where id = :id and host = :host",
            soci::use(present), soci::use(name), soci::use(game.MapId), soci::use(game.PlayersCount),
            soci::use(game.GameId), soci::use(owner);
    });
}

std::vector<std::shared_ptr<LobbyGameItemVO>> Lobby::games() {
    const Time silent = now() - SILENCE;
    return m_database.transact([&](soci::session& sql) {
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
        sql << "select count(*) from games where id = :id and (published < 2 or host = :host"
               " or exists (select 1 from guests where game = id and player = :player))",
            soci::into(open), soci::use(game), soci::use(guest), soci::use(guest);
        if (open)
            sql << "insert into guests (game, player) values (:game, :player) on conflict do nothing",
                soci::use(game), soci::use(guest);
        return open > 0;
    });
}

bool Lobby::isStranger(const std::string& player, const std::string& game) {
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
