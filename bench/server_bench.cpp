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

// What one battle has left behind, for many others: each hundredth is between the same two players.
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

// A server's memory after many battles, without the server.
struct Memory {
    explicit Memory(long count) {
        if (sodium_init() < 0) throw Error("no random numbers");
        registerMessages();
        accounts.registerUser(ALICE, "secret", "alice@example.org");
        accounts.registerUser(ROBERT, "secret", "robert@example.org");
        const std::string first = begin();
        end(first);
        database.transact([&](soci::session& sql) {
            for (const char* copy : COPIES)
                sql << "with recursive numbers(i) as (select 1 union all select i + 1 from numbers where i < "
                    << count << ") insert into "
                    << fmt::format(fmt::runtime(copy), "'copy' || i",
                                   "case when i % 100 = 0 then '' else cast(i % 9973 as text) end"),
                    soci::use(first);
        });
    }
    ~Memory() { std::filesystem::remove_all(folder); }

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
        // She was the first, so she asks again.
        for (const std::string& player : {ALICE, ROBERT, ALICE}) battles.start(player, report);
        return game;
    }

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
        for (const std::string& player : {ALICE, ROBERT}) battles.end(player, report);
    }

    std::string folder = [] {
        std::string path = std::filesystem::temp_directory_path() / "qor-memory-XXXXXX";
        return std::string(mkdtemp(path.data()));
    }();
    Database database{"sqlite3://db=" + folder + "/players.db"};
    Accounts accounts{database};
    Lobby lobby{database};
    Battles battles{database};
};

// The same for all benchmarks with as many battles.
Memory& memoryOf(const benchmark::State& state) {
    static std::map<long, std::unique_ptr<Memory>> memories;
    auto& memory = memories[state.range(0)];
    if (!memory) memory = std::make_unique<Memory>(state.range(0));
    return *memory;
}

void newGame(benchmark::State& state) {
    Memory& memory = memoryOf(state);
    for (auto _ : state) memory.lobby.createGame(ALICE, "Alice's game", 4);
}

void endOfBattle(benchmark::State& state) {
    Memory& memory = memoryOf(state);
    for (auto _ : state) {
        state.PauseTiming();
        const std::string game = memory.begin();
        state.ResumeTiming();
        memory.end(game);
    }
}

void statisticsOfManyBattles(benchmark::State& state) {
    Memory& memory = memoryOf(state);
    for (auto _ : state) benchmark::DoNotOptimize(memory.battles.statistics(ALICE));
}

void lobbyList(benchmark::State& state) {
    Memory& memory = memoryOf(state);
    for (auto _ : state) benchmark::DoNotOptimize(memory.lobby.games());
}

void lobbyListOfManyGames(benchmark::State& state) {
    Memory& memory = memoryOf(state);
    const Time present = now();
    memory.database.transact([&](soci::session& sql) {
        sql << "with recursive numbers(i) as (select 1 union all select i + 1 from numbers where i < 10000)"
               " insert into games select 'open' || i, 'alice', 'game', 4, 1, 1, cast(:now as bigint) - i,"
               " cast(:now2 as bigint) from numbers",
            soci::use(present), soci::use(present);
    });
    for (auto _ : state) benchmark::DoNotOptimize(memory.lobby.games());
    memory.database.transact([](soci::session& sql) { sql << "delete from games where id like 'open%'"; });
}

void afterManyBattles(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(1)->Arg(1000000)->UseRealTime()->Unit(benchmark::kMillisecond);
}
BENCHMARK(newGame)->Apply(afterManyBattles);
BENCHMARK(endOfBattle)->Apply(afterManyBattles);
BENCHMARK(statisticsOfManyBattles)->Apply(afterManyBattles);
BENCHMARK(lobbyList)->Apply(afterManyBattles);
BENCHMARK(lobbyListOfManyGames)->Apply(afterManyBattles);

}  // namespace
}  // namespace qor::server
