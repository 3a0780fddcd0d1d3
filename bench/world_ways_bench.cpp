/*
 * Times path searches on a large field and the ticks of a crowded battle. Both search benchmarks
 * let a Field send 300 requests and then tick the controller once. The first builds a new
 * controller for each round, while the second keeps one that was already given the same requests
 * before the timing began. The battle benchmark sets up its armies before the timed loop.
 */
#include <benchmark/benchmark.h>

#include "tests/world/battle_fixture.h"

namespace {

using namespace qor;

constexpr int WIDTH = 79, HEIGHT = 16;

struct Seeker : IPathRequester {
    GridPoint _getPathfindingPoint() override { return goal; }
    void _pathfindingFound(const std::vector<GridPoint>& way) override {
        benchmark::DoNotOptimize(way.data());
    }
    GridPoint from, goal;
};

// A large battle after 100 towers: units all over the field, half of them on their way to either end.
struct Field {
    Field() {
        map._generateDefaultMapy(WIDTH, HEIGHT);
        // A cell that isn't walkable is drawn again without being counted, so the loop ends only
        // after 100 placements. Drawing from columns 2 to 76 keeps columns 0, 1, 77 and 78 free of
        // these towers.
        for (int towers = 0; towers < 100;) {
            GridTileDefinition& tile = *map.tileAt(cell(2, WIDTH - 3));
            if (!tile._isWalkable()) continue;
            tile._ocupate();
            ++towers;
        }
        for (size_t i = 0; i < seekers.size(); ++i) {
            do seekers[i].from = cell(0, WIDTH - 1);
            while (!map.tileAt(seekers[i].from)->_isWalkable());
            seekers[i].goal = {i % 2 == 0 ? WIDTH - 1 : 0, 7};
        }
    }
    GridPoint cell(int left, int right) {
        return {random.between(left, right), random.between(0, HEIGHT - 1)};
    }
    void ask(PathfindingControler& ways) {
        for (Seeker& seeker : seekers) ways._findPathToWaypointAsynch(seeker, seeker.from);
        ways._tickPathfindingControler();
    }

    Random random;
    MapDefinition map;
    std::vector<Seeker> seekers{300};
};

void ways_300_searched(benchmark::State& state) {
    Field field;
    for (auto _ : state) {
        // Creating and destroying the controller stays outside the measured time.
        state.PauseTiming();
        auto ways = std::make_unique<PathfindingControler>(field.map);
        state.ResumeTiming();
        field.ask(*ways);
        state.PauseTiming();
        ways.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(ways_300_searched)->Unit(benchmark::kMillisecond);

void ways_300_cached(benchmark::State& state) {
    Field field;
    PathfindingControler ways(field.map);
    field.ask(ways);
    for (auto _ : state) field.ask(ways);
}
BENCHMARK(ways_300_cached)->Unit(benchmark::kMillisecond);

// Both sides' armies go up and down the field, around ten towers.
void tick_260_walking(benchmark::State& state) {
    SmallBattle battle({towerType("Wall", 1), unitType("Tank", 1, 3000)});
    for (int i = 0; i < 10; ++i) battle.tower(*battle.left, "Wall", {5 + 2 * i, 1 + i * 3 % 8});
    for (int i = 0; i < 260; ++i) {
        std::vector<GridPoint> way;
        // Each unit starts at the end opposite its first waypoint: unit 0 stands at {28, 0} and
        // walks to {1, 0}, then {28, 1}, {1, 2} and so on.
        for (int leg = i; leg < i + 300; ++leg) way.push_back({leg % 2 == 0 ? 1 : 28, leg % 10});
        battle.unit(i % 2 == 0 ? *battle.left : *battle.right, "Tank", {i % 2 == 0 ? 28 : 1, i % 10}, way);
        battle.tick(3);
    }
    for (auto _ : state) battle.tick();
}
BENCHMARK(tick_260_walking)->Unit(benchmark::kMillisecond);

}  // namespace
