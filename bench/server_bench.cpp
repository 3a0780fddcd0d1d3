/*
 * Measures the server's lobby and battle functions on an SQLite database that holds few or very
 * many battles. FilledDatabase takes one battle through the real functions and then multiplies its
 * rows with SQL. databaseFor keeps one such database per size, and the benchmarks share it, so
 * games that one of them adds can still be there for the next. The filling happens before the
 * measured loops.
 */
#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <sodium.h>

#include <filesystem>

#include "server/accounts.h"
#include "server/battles.h"
#include "server/lobby.h"

namespace qor::server {
namespace {

const std::string ALICE = "Alice", ROBERT = "Robert";

// SQL statements that copy the rows of one battle to simulate many others. Every hundredth copy has the same
// two players.
constexpr const char* COPIES[] = {
    "games select {0}, host || {1}, title, map, players, published, since - i, heard - i from games, numbers"
    " where id = :game",
    "guests select {0}, player || {1} from guests, numbers where game = :game",
    "reports select {0}, player || {1}, ending, version, body, arrived - i from reports, numbers"
    " where game = :game",
    "results select player || {1}, {0}, won, lost, abandoned, towers_built, units_built, towers_destroyed,"
    " units_destroyed, towers_lost, units_lost, resources, seconds, ended - i from results, numbers"
    " where game = :game",
    "matches select {0}, archive from matches, numbers where game = :game",
};

// The server's database after `count` battles, without a running server.
struct FilledDatabase {
    explicit FilledDatabase(long count) {
        // sodium_init returns 1 if the library is ready already, as for a second database, so only
        // negative results are errors.
        if (sodium_init() < 0) throw Error("libsodium can't be initialized");
        registerMessages();
        accounts.registerUser(ALICE, "secret", "alice@example.org");
        accounts.registerUser(ROBERT, "secret", "robert@example.org");
        const std::string first = begin();
        end(first);
        // All copies are made in one transaction. The numbers run from 1 to count, and {0} and {1}
        // in each statement become the new id of the game and an addition to the player's name.
        // Number 100 gives the game copy100 with Alice and Robert, number 101 the game copy101
        // with Alice101 and Robert101. After a million copies, Alice has 10001 battles, including
        // the first.
        database.transact([&](soci::session& sql) {
            for (const char* copy : COPIES)
                sql << "with recursive numbers(i) as (select 1 union all select i + 1 from numbers where i < "
                    << count << ") insert into "
                    << fmt::format(fmt::runtime(copy), "'copy' || i",
                                   "case when i % 100 = 0 then '' else cast(i % 9973 as text) end"),
                    soci::use(first);
        });
    }
    ~FilledDatabase() { std::filesystem::remove_all(folder); }

    // Takes a game from its creation to the start of its battle and returns its id, which end()
    // needs.
    std::string begin() {
        const std::string game = lobby.createGame(ALICE, "Alice's game", 4);
        lobby.publish(ALICE, game);
        for (const std::string& player : {ALICE, ROBERT}) lobby.enterRoom(player, game);
        lobby.unpublish(ALICE, game);
        SendBattleStartRequest report;
        report.GameID = game;
        report.HostID = ALICE;
        report.GameSpeed = 30;
        for (const std::string& player : {ALICE, ROBERT}) {
            report.Players.push_back(std::make_shared<MatchHistoryPlayer>());
            report.Players.back()->PlayerName = player;
        }
        // Alice repeats her report, because the first one came before Robert's.
        for (const std::string& player : {ALICE, ROBERT, ALICE}) battles.start(player, report);
        return game;
    }

    // Ends a battle with the records of both players, in which Alice wins. Each record counts 4 *
    // 30 = 120 units and 4 * 8 = 32 towers as created, and as many as destroyed on either side.
    void end(const std::string& game) {
        SendBattleEndRequest report;
        report.GameID = game;
        for (const std::string& player : {ALICE, ROBERT}) {
            const auto record = std::make_shared<BattleRecord>();
            record->ProfileName = player;
            record->IsWinner = player == ALICE;
            record->FinishType = finishedCorrectly;
            record->TicksCount = 20000;
            record->LevelsReachedTicks = {100, 3000, 6000, 9000};
            for (const char* unit : {"LightLevel1", "MediumLevel1", "HeavyLevel1", "AirLevel1"})
                for (auto* counts :
                     {&record->UnitsCreated, &record->EnemyUnitsDestroyed, &record->MyUnitsDestroyed})
                    (*counts)[std::string("UnitFactory") + unit] = 30;
            for (const char* tower : {"MetalLevel1", "NoMetalLevel1Continual", "Parez", "AntiAirLevel1"})
                for (auto* counts :
                     {&record->TowersCreated, &record->EnemyTowersDestroyed, &record->MyTowersDestroyed})
                    (*counts)[std::string("TowerFactory") + tower] = 8;
            report.BattleRecordList.push_back(record);
        }
        // Both players send the same report, which contains both records.
        for (const std::string& player : {ALICE, ROBERT}) battles.end(player, report);
    }

    // The order of these members matters: the path of the database needs the folder, and the other
    // three are built on the database.
    std::string folder = [] {
        std::string path = std::filesystem::temp_directory_path() / "qor-database-XXXXXX";
        return std::string(mkdtemp(path.data()));
    }();
    Database database{"sqlite3://db=" + folder + "/players.db"};
    Accounts accounts{database};
    Lobby lobby{database};
    Battles battles{database};
};

// Returns a database with as many battles as the benchmark's argument says. Benchmarks share it.
FilledDatabase& databaseFor(const benchmark::State& state) {
    // The map is static, because the library may call a benchmark function several times to find
    // the number of iterations, and a million battles would otherwise be copied each time.
    static std::map<long, std::unique_ptr<FilledDatabase>> databases;
    auto& filled = databases[state.range(0)];
    if (!filled) filled = std::make_unique<FilledDatabase>(state.range(0));
    return *filled;
}

void newGame(benchmark::State& state) {
    FilledDatabase& filled = databaseFor(state);
    for (auto _ : state) filled.lobby.createGame(ALICE, "Alice's game", 4);
}

void endOfBattle(benchmark::State& state) {
    FilledDatabase& filled = databaseFor(state);
    for (auto _ : state) {
        // Only the end is measured, but each iteration needs a battle of its own that has begun.
        state.PauseTiming();
        const std::string game = filled.begin();
        state.ResumeTiming();
        filled.end(game);
    }
}

void statisticsOfManyBattles(benchmark::State& state) {
    FilledDatabase& filled = databaseFor(state);
    for (auto _ : state) benchmark::DoNotOptimize(filled.battles.statistics(ALICE));
}

void lobbyList(benchmark::State& state) {
    FilledDatabase& filled = databaseFor(state);
    for (auto _ : state) benchmark::DoNotOptimize(filled.lobby.games());
}

void lobbyListOfManyGames(benchmark::State& state) {
    FilledDatabase& filled = databaseFor(state);
    const Time present = now();
    filled.database.transact([&](soci::session& sql) {
        // Adds 10000 games, open1 to open10000, each marked as published. The statement names no
        // columns, so the values must follow their order in the table.
        sql << "with recursive numbers(i) as (select 1 union all select i + 1 from numbers where i < 10000)"
               " insert into games select 'open' || i, 'alice', 'game', 4, 1, 1, cast(:now as bigint) - i,"
               " cast(:now2 as bigint) from numbers",
            soci::use(present), soci::use(present);
    });
    for (auto _ : state) benchmark::DoNotOptimize(filled.lobby.games());
    // The database is shared, and another call of this benchmark inserts the same ids, so the
    // games must go.
    filled.database.transact([](soci::session& sql) { sql << "delete from games where id like 'open%'"; });
}

void afterManyBattles(benchmark::internal::Benchmark* benchmark) {
    // Real time also counts the waiting for the disk, which CPU time leaves out.
    benchmark->Arg(1)->Arg(1000000)->UseRealTime()->Unit(benchmark::kMillisecond);
}
BENCHMARK(newGame)->Apply(afterManyBattles);
BENCHMARK(endOfBattle)->Apply(afterManyBattles);
BENCHMARK(statisticsOfManyBattles)->Apply(afterManyBattles);
BENCHMARK(lobbyList)->Apply(afterManyBattles);
BENCHMARK(lobbyListOfManyGames)->Apply(afterManyBattles);

}  // namespace
}  // namespace qor::server
