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
constexpr size_t LONGEST_REPORT = 16 << 10;  // a real one takes less than 2 KB
constexpr int MATCHES_SHOWN = 200;
// What is shown of each is small, whatever its players have sent: all wait while it is read.
constexpr size_t LONGEST_TEXT = 50, MOST_LEVELS = 100;

// What the players of one battle have said so far.
struct Reports {
    template <class Request>
    struct Report {
        std::shared_ptr<Request> request;
        std::string version;
        Time arrived = 0;  // a start: when he was told that the other begins too; 0: he wasn't yet
    };
    template <class Request>
    using ByPlayer = std::map<std::string, Report<Request>>;

    std::string host;
    std::map<std::string, std::string> guests;  // with their names as they spell them
    ByPlayer<SendBattleStartRequest> starts;
    ByPlayer<SendBattleEndRequest> ends;

    // Who went before he was told that it begins, has lost nothing.
    bool hasFought(const std::string& player) const {
        return starts.at(player).arrived > 0 || ends.contains(player);
    }
};

// The player's, else the other's.
template <class Request>
const Reports::Report<Request>* decisive(const Reports::ByPlayer<Request>& reports,
                                         const std::string& player) {
    if (reports.empty()) return nullptr;
    const auto found = reports.find(player);
    return found == reports.end() ? &reports.begin()->second : &found->second;
}

int clamped(long long number) { return static_cast<int>(std::clamp<long long>(number, 0, INT_MAX)); }

int sum(const std::map<std::string, int>& counts) {
    return clamped(std::accumulate(counts.begin(), counts.end(), 0LL, [](long long total, const auto& count) {
        return total + std::max(0, count.second);
    }));
}

BattleRecord recordOf(const SendBattleEndRequest& report, const std::string& player) {
    for (const auto& record : report.BattleRecordList)
        if (record->ProfileName == player) return *record;
    return {};
}

std::shared_ptr<MatchArchivePlayerVO> archived(const MatchHistoryPlayer& player, const BattleRecord& record) {
    const auto archive = std::make_shared<MatchArchivePlayerVO>();
    archive->Position = shortened(player.Position, LONGEST_TEXT);
    archive->Color = player.Color;
    archive->LevelsReachedTicks = record.LevelsReachedTicks;
    if (archive->LevelsReachedTicks.size() > MOST_LEVELS) archive->LevelsReachedTicks.resize(MOST_LEVELS);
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

// Null where an earlier server has stored it in another form.
template <class Record>
std::shared_ptr<Record> stored(const std::string& text) {
    try {
        return amf::fromBytes<Record>(fromBase64(text));
    } catch (const DataError& error) {
        logger.warn("what was told of a battle is left out: {}", error.what());
        return nullptr;
    }
}

Reports readReports(soci::session& sql, const std::string& game) {
    Reports reports;
    sql << "select host from games where id = :id", soci::into(reports.host), soci::use(game);
    std::string player, spelling, version, body;
    int ending = 0;
    Time arrived = 0;
    forRows((sql.prepare
                 << "select player, spelling from guests join players on name = player where game = :game",
             soci::into(player), soci::into(spelling), soci::use(game)),
            [&] { reports.guests[player] = spelling; });
    forRows((sql.prepare << "select player, ending, version, body, arrived from reports where game = :game",
             soci::into(player), soci::into(ending), soci::into(version), soci::into(body),
             soci::into(arrived), soci::use(game)),
            [&] {
                if (!ending) {
                    if (const auto start = stored<SendBattleStartRequest>(body))
                        reports.starts[player] = {start, version, arrived};
                } else if (const auto end = stored<SendBattleEndRequest>(body)) {
                    for (const auto& record : end->BattleRecordList)
                        record->ProfileName = lowerCase(record->ProfileName);
                    reports.ends[player] = {end, version, arrived};
                }
            });
    return reports;
}

void noteThatNobodyWon(const std::string& game, const std::vector<std::string>& players,
                       const EndReports& reports) {
    std::string text;
    for (const auto& [reporter, report] : reports) {
        text += "; " + reporter + " says:";
        for (const std::string& player : players) {
            const BattleRecord record = recordOf(*report, player);
            text +=
                fmt::format(" {} {} ({})", player, record.IsWinner ? "won" : "didn't win", record.FinishType);
        }
    }
    logger.warn("nobody has won the battle {} of {} and {}{}", game, players[0], players[1], text);
}

// The host and a guest, once both say that they begin. So nobody makes up a battle with somebody who only
// looked in, and nobody undoes one by running away: how it ended, the other may tell alone.
std::vector<std::string> fighters(const Reports& reports) {
    const auto* start = decisive(reports.starts, reports.host);
    std::vector<std::string> players;
    if (!start) return players;
    for (const auto& player : start->request->Players) players.push_back(lowerCase(player->PlayerName));
    const auto hasBegun = [&](const std::string& name) { return reports.starts.contains(name); };
    if (players.size() != 2 || players[0] == players[1] || !std::ranges::all_of(players, hasBegun) ||
        !std::ranges::count(players, reports.host))
        players.clear();
    return players;
}

// The battle as its players tell it; null while nobody has told its end, or one of them hasn't fought.
std::shared_ptr<MatchArchiveVO> judge(Reports reports, const std::vector<std::string>& players,
                                      const std::string& game) {
    const auto* start = decisive(reports.starts, reports.host);
    std::erase_if(reports.ends, [&](const auto& end) { return !std::ranges::count(players, end.first); });
    const auto hasFought = [&](const std::string& player) { return reports.hasFought(player); };
    if (reports.ends.empty() || !std::ranges::all_of(players, hasFought)) return nullptr;

    const auto match = std::make_shared<MatchArchiveVO>();
    match->GameID = game;
    match->MapID = start->request->MapID;
    match->GameSpeed = std::clamp(start->request->GameSpeed, 1, 60);
    Time began = 0, ended = now();
    for (const std::string& player : players) began = std::max(began, reports.starts[player].arrived);
    EndReports told;
    for (const auto& [reporter, report] : reports.ends) {
        told[reporter] = report.request;
        ended = std::min(ended, report.arrived);
    }
    match->TimeStart = std::make_shared<amf::Date>(static_cast<double>(began));
    match->TimeEnd = std::make_shared<amf::Date>(static_cast<double>(ended));
    std::string winner = winnerOf(told);
    if (!std::ranges::count(players, winner)) winner.clear();
    match->IsConfirmed = told.size() == 2 && !winner.empty();
    for (size_t i = 0; i < players.size(); ++i) {
        const auto* teller = decisive(reports.ends, players[i]);
        const BattleRecord record = recordOf(*teller->request, players[i]);
        match->TicksCount = std::max(match->TicksCount, clamped(record.TicksCount));
        const auto player = archived(*start->request->Players[i], record);
        player->ProfileName = reports.guests[players[i]];
        if (players[i] == reports.host) match->HostProfileName = player->ProfileName;
        player->IsWinner = players[i] == winner;
        player->FinishType = winner.empty() ? undefinedFinish : finishedCorrectly;
        if (told.contains(players[i])) player->ClientVersion = shortened(teller->version, LONGEST_TEXT);
        // Who says himself that he has lost hasn't left, though the other may not have heard it.
        if (!winner.empty() && !player->IsWinner && record.FinishType == connectionLost)
            player->FinishType = connectionLost;
        match->MatchArchivePlayerList.push_back(player);
    }
    match->TicksCount = std::min(match->TicksCount, clamped((ended - began) * match->GameSpeed / 1000));
    if (winner.empty()) noteThatNobodyWon(game, players, told);
    return match;
}

// What only the other tells of somebody is shown, but adds nothing to his statistics: it could be made up.
void archive(soci::session& sql, const MatchArchiveVO& match, const Reports& reports) {
    sql << "delete from results where game = :game", soci::use(match.GameID);
    sql << "delete from matches where game = :game", soci::use(match.GameID);
    const std::string text = toBase64(amf::toBytes(match));
    sql << "insert into matches (game, archive) values (:game, :archive)", soci::use(match.GameID),
        soci::use(text);

    const auto& players = match.MatchArchivePlayerList;
    const bool counts = std::ranges::any_of(
        players, [](const auto& player) { return player->FinishType != undefinedFinish; });
    const Time ended = static_cast<Time>(match.TimeEnd->milliseconds);
    const double seconds = static_cast<double>(match.TicksCount) / match.GameSpeed;
    for (const auto& player : players) {
        const std::string name = lowerCase(player->ProfileName);
        const MatchArchivePlayerVO told = reports.ends.contains(name) ? *player : MatchArchivePlayerVO();
        const int won = counts && player->IsWinner;
        const int abandoned = counts && !won && player->FinishType == connectionLost;
        const int lost = counts && !won && !abandoned;
        sql << "insert into results (player, game, won, lost, abandoned, towers_built, units_built,"
               " towers_destroyed, units_destroyed, towers_lost, units_lost, resources, seconds, ended)"
               " values (:a, :b, :c, :d, :e, :f, :g, :h, :i, :j, :k, :l, :m, :n)",
            soci::use(name), soci::use(match.GameID), soci::use(won), soci::use(lost), soci::use(abandoned),
            soci::use(told.TowersCreatedCount), soci::use(told.UnitsCreatedCount),
            soci::use(told.TowersDestroyedCount), soci::use(told.UnitsDestroyedCount),
            soci::use(told.TowersLostCount), soci::use(told.UnitsLostCount), soci::use(told.ResourcesAquired),
            soci::use(seconds), soci::use(ended);
    }
}

}  // namespace

bool Battles::start(const std::string& player, SendBattleStartRequest report) {
    report.Ticket.clear();  // it would be stored
    return store(player, report.GameID, false, report.V2, amf::toBytes(report));
}

void Battles::end(const std::string& player, SendBattleEndRequest report) {
    report.Ticket.clear();
    store(player, report.GameID, true, report.V2, amf::toBytes(report));
}

void Battles::breakOff(const std::string& player, const std::string& game) {
    SendBattleEndRequest nobodyWon;
    nobodyWon.GameID = game;
    end(player, nobodyWon);
}

// True when he fights in it.
bool Battles::store(const std::string& player, const std::string& game, bool ending,
                    const std::string& version, const amf::Bytes& body) {
    if (body.size() > LONGEST_REPORT) return false;
    const std::string name = lowerCase(player), text = toBase64(body);
    const int kind = ending;
    const Time present = now(), arrived = ending ? present : 0;
    return m_database.transact([&](soci::session& sql) {
        // Who was in its room may begin it, and who has begun it may end it.
        int wasThere = 0;
        sql << "select count(*) from " << (ending ? "reports" : "guests")
            << " where game = :game and player = :player",
            soci::into(wasThere), soci::use(game), soci::use(name);
        if (!wasThere) return false;
        sql << "insert into reports (game, player, ending, version, body, arrived) values"
               " (:game, :player, :ending, :version, :body, :arrived) on conflict do nothing",
            soci::use(game), soci::use(name), soci::use(kind), soci::use(version), soci::use(text),
            soci::use(arrived);
        const Reports reports = readReports(sql, game);
        const std::vector<std::string> players = fighters(reports);
        if (players.empty()) return false;
        sql << "update games set published = 2 where id = :game", soci::use(game);
        sql << "delete from guests where game = :game and player <> :one and player <> :other",
            soci::use(game), soci::use(players[0]), soci::use(players[1]);
        const bool fights = std::ranges::count(players, name) > 0;
        if (fights && !ending)  // the answer tells him
            sql << "update reports set arrived = :now where game = :game and player = :player and arrived = "
                   "0",
                soci::use(present), soci::use(game), soci::use(name);
        const auto match = judge(readReports(sql, game), players, game);
        if (!match) return fights;
        archive(sql, *match, reports);
        const auto hasEnded = [&](const std::string& fighter) { return reports.ends.contains(fighter); };
        if (std::ranges::all_of(players, hasEnded)) forgetGames(sql, "id = :game", game);
        return fights;
    });
}

std::shared_ptr<ProfileStatisticsVO> Battles::statistics(const std::string& name) {
    const std::string key = lowerCase(name);
    return m_database.transact([&](soci::session& sql) -> std::shared_ptr<ProfileStatisticsVO> {
        const auto statistics = std::make_shared<ProfileStatisticsVO>();
        sql << "select spelling from players where name = :name", soci::into(statistics->ProfileName),
            soci::use(key);
        if (!sql.got_data()) return nullptr;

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
        auto query = (sql.prepare << "select coalesce(sum(seconds), 0.0)", soci::into(statistics->TimeSpent));
        for (size_t i = 0; i < sums.size(); ++i)
            query << ", coalesce(sum(" << totals[i].first << "), 0)", soci::into(sums[i]);
        query << " from results where player = :name", soci::use(key);
        soci::statement(query).execute(true);
        for (size_t i = 0; i < sums.size(); ++i) *totals[i].second = clamped(sums[i]);

        std::string archive;
        forRows((sql.prepare << "select archive from (select game, ended from results where player = :name"
                                " order by ended desc limit "
                             << MATCHES_SHOWN
                             << ") latest join matches on latest.game = matches.game order by ended desc",
                 soci::into(archive), soci::use(key)),
                [&] {
                    if (const auto match = stored<MatchArchiveVO>(archive))
                        statistics->MatchArchiveList.push_back(match);
                });
        return statistics;
    });
}

}  // namespace qor::server
