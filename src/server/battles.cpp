/*
 * Turns the reports that two players send about a battle into one archived match and a row of
 * results for each player. Reports are kept in the database between calls: start stores a player's
 * report and notes when that player was told of the begin, and end stores another, rebuilds a
 * Reports from the stored rows, evaluates it and archives the outcome. The second end report does
 * so again and replaces the first result. Names are compared in lower case. statistics then sums
 * the rows and returns the latest matches.
 */
#include "server/battles.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <climits>
#include <numeric>

#include "base/log.h"
#include "base/texts.h"
#include "messages/battle_end.h"
#include "messages/encoding.h"
#include "server/accounts.h"
#include "server/lobby.h"

namespace qor::server {
namespace {

constexpr Logger logger("server.Battles");
constexpr size_t LONGEST_REPORT = 16 << 10;  // bytes; an unmodified game sends less than 2 KB
constexpr int MATCHES_SHOWN = 200;
// Limits for what is stored about a player in a battle: the bytes of a text, and the number of
// LevelsReachedTicks. Reading more data would block the database for too long.
constexpr size_t LONGEST_TEXT = 50, MAX_LEVELS = 100;

// What the database holds about one battle. A player can be in starts without being in
// startConfirmedAt: the report has arrived, but Battles::start has only returned false so far.
struct Reports {
    std::string host;
    std::map<std::string, std::string> guests;  // key: name in lower case; value: original spelling
    std::map<std::string, std::shared_ptr<SendBattleStartRequest>> starts;
    std::map<std::string, Time> startConfirmedAt;  // when each player was told that the battle has begun
    EndReports ends;
    Time ended = now();  // when the first report of the battle's end arrived
};

// Brings a reported number into the range 0 to INT_MAX: -5 becomes 0, and 3000000000 becomes
// 2147483647.
int clamped(long long number) { return static_cast<int>(std::clamp<long long>(number, 0, INT_MAX)); }

// Negative counts are taken as 0, so they can't hide others: 5 and -3 give 5, not 2. The total is
// a long long, because several large ints would overflow an int.
int sum(const std::map<std::string, int>& counts) {
    return clamped(std::accumulate(counts.begin(), counts.end(), 0LL, [](long long total, const auto& count) {
        return total + std::max(0, count.second);
    }));
}

// Expects the name in lower case. Returns a default record if the report doesn't mention the
// player.
BattleRecord recordOf(const SendBattleEndRequest& report, const std::string& player) {
    for (const auto& record : report.BattleRecordList)
        if (record->ProfileName == player) return *record;
    return {};
}

// Position and color come from the host's start report, the numbers from an end report. The name,
// winner, finish type and client version are left for evaluate to fill in.
std::shared_ptr<MatchArchivePlayerVO> playerArchive(const MatchHistoryPlayer& player,
                                                    const BattleRecord& record) {
    const auto archive = std::make_shared<MatchArchivePlayerVO>();
    archive->Position = truncateUtf8(player.Position, LONGEST_TEXT);
    archive->Color = player.Color;
    archive->LevelsReachedTicks = record.LevelsReachedTicks;
    // The size is checked first, because resize would fill up a shorter list to 100 entries.
    if (archive->LevelsReachedTicks.size() > MAX_LEVELS) archive->LevelsReachedTicks.resize(MAX_LEVELS);
    archive->LivesLost = clamped(record.LivesLost);
    archive->MaxTowersCount = clamped(record.MaxTowersCount);
    archive->MaxUnitsCount = clamped(record.MaxUnitsCount);
    archive->ResourcesAquired = clamped(record.ResourcesAcquired);
    archive->UnitsCreatedCount = sum(record.UnitsCreated);
    archive->UnitsDestroyedCount = sum(record.EnemyUnitsDestroyed);
    archive->UnitsLostCount = sum(record.MyUnitsDestroyed);
    archive->TowersCreatedCount = sum(record.TowersCreated);
    archive->TowersDestroyedCount = sum(record.EnemyTowersDestroyed);
    archive->TowersLostCount = sum(record.MyTowersDestroyed);
    return archive;
}

// Returns null if an earlier version has stored the record in another format.
template <class Record>
std::shared_ptr<Record> readStored(const std::string& text) {
    try {
        return amf::fromBytes<Record>(fromBase64(text));
    } catch (const DataError& error) {
        logger.warn("a stored battle report is unreadable and was skipped: {}", error.what());
        return nullptr;
    }
}

// A start report that can't be read is left out, so confirmedPlayers then treats the battle as not
// begun.
Reports readReports(soci::session& sql, const std::string& game) {
    Reports reports;
    sql << "select host from games where id = :id", soci::into(reports.host), soci::use(game);
    std::string player, spelling, body;
    int ending = 0;
    Time arrived = 0;
    forRows((sql.prepare
                 << "select player, spelling from guests join players on name = player where game = :game",
             soci::into(player), soci::into(spelling), soci::use(game)),
            [&] { reports.guests[player] = spelling; });
    forRows((sql.prepare << "select player, ending, body, arrived from reports where game = :game",
             soci::into(player), soci::into(ending), soci::into(body), soci::into(arrived), soci::use(game)),
            [&] {
                // ending is 0 for a start and 1 for an end. For a start, arrived stays 0 until
                // Battles::start confirms it to the player, so only a later value counts as a
                // confirmation.
                if (!ending) {
                    if (const auto start = readStored<SendBattleStartRequest>(body))
                        reports.starts[player] = start;
                    if (arrived > 0) reports.startConfirmedAt[player] = arrived;
                } else if (const auto end = readStored<SendBattleEndRequest>(body)) {
                    // recordOf is called with names in lower case, but the report carries them as
                    // the game wrote them.
                    for (const auto& record : end->BattleRecordList)
                        record->ProfileName = lowerCase(record->ProfileName);
                    reports.ends[player] = end;
                    // The earliest arrival counts, so a late second report can't lengthen the
                    // battle.
                    reports.ended = std::min(reports.ended, arrived);
                }
            });
    return reports;
}

void logMissingWinner(const std::string& game, const std::vector<std::string>& players,
                      const EndReports& reports) {
    std::string claims;
    for (const auto& [reporter, report] : reports) {
        claims += "; " + reporter + " says:";
        for (const std::string& player : players) {
            const BattleRecord record = recordOf(*report, player);
            claims +=
                fmt::format(" {} {} ({})", player, record.IsWinner ? "won" : "didn't win", record.FinishType);
        }
    }
    logger.warn("battle {} between {} and {} has no winner{}", game, players[0], players[1], claims);
}

// Returns nothing until both players have reported the start. So a host can't invent a battle against
// somebody who has only visited the room.
std::vector<std::string> confirmedPlayers(const Reports& reports) {
    std::vector<std::string> players;
    const auto hasBegun = [&](const std::string& name) { return reports.starts.contains(name); };
    if (!hasBegun(reports.host)) return players;
    // The host's report decides who plays. Its order is kept, because evaluate pairs players[i]
    // with Players[i] of the same report.
    for (const auto& player : reports.starts.at(reports.host)->Players)
        players.push_back(lowerCase(player->PlayerName));
    // There must be two different players, both with a start report, and one of them the host. A
    // list of "A" and "a" fails, because both names are equal in lower case.
    if (players.size() != 2 || players[0] == players[1] || !std::ranges::all_of(players, hasBegun) ||
        !std::ranges::count(players, reports.host))
        players.clear();
    return players;
}

// Returns null until both players have been told that the battle has begun. One player's report of the end is
// enough, so that nobody can avoid a defeat by leaving.
std::shared_ptr<MatchArchiveVO> evaluate(Reports reports, const std::string& game) {
    const std::vector<std::string> players = confirmedPlayers(reports);
    const auto knowsOfStart = [&](const std::string& player) {
        return reports.startConfirmedAt.contains(player);
    };
    if (players.empty() || !std::ranges::all_of(players, knowsOfStart)) return nullptr;

    const SendBattleStartRequest& start = *reports.starts.at(reports.host);
    const Time began =
        std::max(reports.startConfirmedAt.at(players[0]), reports.startConfirmedAt.at(players[1]));
    const auto match = std::make_shared<MatchArchiveVO>();
    match->GameID = game;
    match->MapID = start.MapID;
    // archive divides by this speed, so it must not be 0.
    match->GameSpeed = std::clamp(start.GameSpeed, 1, 60);
    match->TimeStart = std::make_shared<amf::Date>(static_cast<double>(began));
    match->TimeEnd = std::make_shared<amf::Date>(static_cast<double>(reports.ended));
    std::string winner = winnerOf(reports.ends);
    if (!std::ranges::count(players, winner)) winner.clear();
    match->IsConfirmed = reports.ends.size() == 2 && !winner.empty();
    Time ticks = 0;
    for (size_t i = 0; i < players.size(); ++i) {
        // If a player hasn't reported the end, use the opponent's report.
        const auto own = reports.ends.find(players[i]);
        const bool hasNotReported = own == reports.ends.end();
        // At least one end report must exist here; Battles::end has just stored one. If the player
        // has none, begin() is the opponent's, because storeFirst accepts an end only from
        // somebody whose start was confirmed.
        const SendBattleEndRequest& end = *(hasNotReported ? reports.ends.begin() : own)->second;
        const BattleRecord record = recordOf(end, players[i]);
        // Takes the larger number of the two records; the server's clock limits it below. A battle
        // of 600000 ms at speed 20 gets at most 600000 * 20 / 1000 = 12000 ticks, which archive
        // turns into 600 seconds. If the first end arrived before the second player was told of
        // the start, the limit is negative and clamped makes it 0.
        ticks = std::max<Time>(ticks, record.TicksCount);
        const auto player = playerArchive(*start.Players[i], record);
        player->ProfileName = reports.guests[players[i]];
        if (players[i] == reports.host) match->HostProfileName = player->ProfileName;
        if (!hasNotReported) player->ClientVersion = truncateUtf8(end.V2, LONGEST_TEXT);
        player->IsWinner = players[i] == winner;
        // Without a winner both players stay undefined, which archive reads as no result. With
        // one, both finished correctly unless the loser's record says that the connection was
        // lost.
        player->FinishType = winner.empty() ? undefinedFinish : finishedCorrectly;
        if (!winner.empty() && !player->IsWinner && record.FinishType == connectionLost)
            player->FinishType = connectionLost;
        match->MatchArchivePlayerList.push_back(player);
    }
    // A player could report any number of ticks, so limit it by the server's clock.
    match->TicksCount = clamped(std::min(ticks, (reports.ended - began) * match->GameSpeed / 1000));
    if (winner.empty()) logMissingWinner(game, players, reports.ends);
    return match;
}

// Numbers from the opponent's report don't count in a player's statistics, because the opponent could have
// invented them.
void archive(soci::session& sql, const MatchArchiveVO& match, const EndReports& reports) {
    // Battles::end comes here again when the second report arrives, so the rows of the earlier
    // result must go first. Otherwise old and new rows would collide or count twice.
    sql << "delete from results where game = :game", soci::use(match.GameID);
    sql << "delete from matches where game = :game", soci::use(match.GameID);
    const std::string text = toBase64(amf::toBytes(match));
    sql << "insert into matches (game, archive) values (:game, :archive)", soci::use(match.GameID),
        soci::use(text);

    const auto& players = match.MatchArchivePlayerList;
    const bool hasResult = std::ranges::any_of(
        players, [](const auto& player) { return player->FinishType != undefinedFinish; });
    const Time ended = static_cast<Time>(match.TimeEnd->milliseconds);
    const double seconds = static_cast<double>(match.TicksCount) / match.GameSpeed;
    for (const auto& player : players) {
        const std::string name = lowerCase(player->ProfileName);
        const MatchArchivePlayerVO numbers = reports.contains(name) ? *player : MatchArchivePlayerVO();
        // At most one of the three is 1. If A wins and B lost the connection, A gets won = 1 and B
        // abandoned = 1; if B finished correctly, B gets lost = 1. Without a result all are 0.
        const int won = hasResult && player->IsWinner;
        const int abandoned = hasResult && !won && player->FinishType == connectionLost;
        const int lost = hasResult && !won && !abandoned;
        sql << "insert into results (player, game, won, lost, abandoned, towers_built, units_built,"
               " towers_destroyed, units_destroyed, towers_lost, units_lost, resources, seconds, ended)"
               " values (:a, :b, :c, :d, :e, :f, :g, :h, :i, :j, :k, :l, :m, :n)",
            soci::use(name), soci::use(match.GameID), soci::use(won), soci::use(lost), soci::use(abandoned),
            soci::use(numbers.TowersCreatedCount), soci::use(numbers.UnitsCreatedCount),
            soci::use(numbers.TowersDestroyedCount), soci::use(numbers.UnitsDestroyedCount),
            soci::use(numbers.TowersLostCount), soci::use(numbers.UnitsLostCount),
            soci::use(numbers.ResourcesAquired), soci::use(seconds), soci::use(ended);
    }
}

// Stores a report of a battle's start or end. Returns false if the report is repeated, too long or not
// allowed.
template <class Report>
bool storeFirst(soci::session& sql, const std::string& name, Report report,
                const Battles::ReportLimit& limit) {
    // Players who have entered the game's room can report the start. Players who were told that the battle
    // has begun can report its end.
    constexpr bool isEnd = std::is_same_v<Report, SendBattleEndRequest>;
    // The insertion itself checks whether the sender may report: it selects from this table, so
    // without a fitting row nothing is inserted. Both texts end in a condition, so that more can
    // be appended with "and".
    const char* const who = isEnd ? "reports where ending = 0 and arrived > 0" : "guests where true";
    report.Ticket.clear();
    const amf::Bytes body = amf::toBytes(report);
    if (body.size() > LONGEST_REPORT) return false;
    const std::string text = toBase64(body);
    soci::statement insertion =
        (sql.prepare << "insert into reports (game, player, version, body, ending, arrived)"
                        " select game, player, '', :body, "
                     << isEnd << ", " << (isEnd ? now() : 0) << " from " << who
                     << " and game = :game and player = :player on conflict do nothing",
         soci::use(text), soci::use(report.GameID), soci::use(name));
    insertion.execute(true);
    // No row is affected if the player may not report, or if an earlier report is already stored,
    // as the conflict is ignored.
    const bool isNew = insertion.get_affected_rows() > 0;
    if (isNew && limit) limit(body.size());
    return isNew;
}

}  // namespace

bool Battles::start(const std::string& player, const SendBattleStartRequest& report,
                    const ReportLimit& limit) {
    const std::string name = lowerCase(player), &game = report.GameID;
    const Time time = now();
    return m_database.transact([&](soci::session& sql) {
        // The result doesn't matter here: when a player repeats a report because the opponent's
        // was missing, nothing new is stored, but the check below may now succeed.
        storeFirst(sql, name, report, limit);
        const std::vector<std::string> players = confirmedPlayers(readReports(sql, game));
        if (!std::ranges::count(players, name)) return false;
        sql << "update games set published = 2 where id = :game", soci::use(game);
        sql << "delete from guests where game = :game and player <> :one and player <> :other",
            soci::use(game), soci::use(players[0]), soci::use(players[1]);
        // Only an unconfirmed start has arrived = 0. A repeated call therefore keeps the first
        // time, and an end report of the player stays untouched. The new value also allows the
        // player to report the end.
        sql << "update reports set arrived = :now where game = :game and player = :player and arrived = 0",
            soci::use(time), soci::use(game), soci::use(name);
        return true;
    });
}

void Battles::end(const std::string& player, const SendBattleEndRequest& report, const ReportLimit& limit) {
    const std::string name = lowerCase(player), &game = report.GameID;
    m_database.transact([&](soci::session& sql) {
        if (!storeFirst(sql, name, report, limit)) return;
        const Reports reports = readReports(sql, game);
        const auto match = evaluate(reports, game);
        // The report stays stored. If the opponent is told of the start later, the opponent's own
        // end report leads to the evaluation of both.
        if (!match) return;
        archive(sql, *match, reports.ends);
        if (reports.ends.size() == 2) deleteGames(sql, "id = :game", game);
    });
}

void Battles::endWithoutWinner(const std::string& player, const std::string& game) {
    // This report without records counts as the player's only end report: a real one sent later is
    // ignored, and if a real one has come before, this one is.
    SendBattleEndRequest noWinner;
    noWinner.GameID = game;
    end(player, noWinner);
}

std::shared_ptr<ProfileStatisticsVO> Battles::statistics(const std::string& name) {
    const std::string key = lowerCase(name);
    return m_database.transact([&](soci::session& sql) -> std::shared_ptr<ProfileStatisticsVO> {
        const auto statistics = std::make_shared<ProfileStatisticsVO>();
        sql << "select spelling from players where name = :name", soci::into(statistics->ProfileName),
            soci::use(key);
        if (!sql.got_data()) return nullptr;

        // The loops below use this order both for the columns of the query and for sums.
        const std::pair<const char*, int*> totals[] = {{"won", &statistics->WonBattlesCount},
                                                       {"lost", &statistics->LostBattlesCount},
                                                       {"abandoned", &statistics->LeavedBattlesCount},
                                                       {"towers_built", &statistics->TowersBuilt},
                                                       {"units_built", &statistics->UnitsBuilt},
                                                       {"towers_destroyed", &statistics->TowersDestroyed},
                                                       {"units_destroyed", &statistics->UnitsDestroyed},
                                                       {"towers_lost", &statistics->TowersLost},
                                                       {"units_lost", &statistics->UnitsLost},
                                                       {"resources", &statistics->ResourcesAquired}};
        std::array<long long, std::size(totals)> sums{};
        // In SQL the sum of no rows is null, which coalesce turns into 0, so a player without
        // battles gets zeros. The other sums are read as long long and clamped afterwards, because
        // many battles can exceed an int.
        auto query = (sql.prepare << "select coalesce(sum(seconds), 0.0)", soci::into(statistics->TimeSpent));
        for (size_t i = 0; i < sums.size(); ++i)
            query << ", coalesce(sum(" << totals[i].first << "), 0)", soci::into(sums[i]);
        query << " from results where player = :name", soci::use(key);
        soci::statement(query).execute(true);
        for (size_t i = 0; i < sums.size(); ++i) *totals[i].second = clamped(sums[i]);

        std::string archive;
        // The inner select picks the latest battles before the join, and the outer one sorts
        // again, because a join guarantees no order. Unreadable archives are skipped, so the list
        // can be shorter than the limit.
        forRows((sql.prepare << "select archive from (select game, ended from results where player = :name"
                                " order by ended desc limit "
                             << MATCHES_SHOWN
                             << ") latest join matches on latest.game = matches.game order by ended desc",
                 soci::into(archive), soci::use(key)),
                [&] {
                    if (const auto match = readStored<MatchArchiveVO>(archive))
                        statistics->MatchArchiveList.push_back(match);
                });
        return statistics;
    });
}

}  // namespace qor::server
