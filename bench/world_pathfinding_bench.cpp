/*
 * Measures the search for paths and the walking along them. Field gives 300 seekers a start and a
 * goal on a map of 79 by 16 tiles. One benchmark asks a new controller in each iteration, the
 * other asks the same one again and again after a first round that isn't measured. A third one
 * ticks a whole battle whose units get their waypoints in advance.
 */
#include <benchmark/benchmark.h>

#include "tests/world/battle_fixture.h"

namespace {

using namespace qor;

constexpr int WIDTH = 79, HEIGHT = 16;

// Tells the controller the goal and receives the path, which is only kept from being optimized
// away.
struct Seeker : IPathRequester {
    GridPoint _getPathfindingPoint() override { return goal; }
    void _pathfindingFound(const std::vector<GridPoint>& path) override {
        benchmark::DoNotOptimize(path.data());
    }
    GridPoint from, goal;
};

// A map with 100 towers and 300 units at random positions. Half of the units are looking for a path to the
// right end of the map, the others to the left end.
struct Field {
    Field() {
        map._generateDefaultMapy(WIDTH, HEIGHT);
        // Counts only the towers that found a free tile, so that there are exactly 100. They stay
        // out of the two columns at each end, where the goals are.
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
    // Hands in a request for each seeker first and then ticks the controller once for all of them.
    void findPaths(PathfindingControler& pathfinding) {
        for (Seeker& seeker : seekers) pathfinding._findPathToWaypointAsynch(seeker, seeker.from);
        pathfinding._tickPathfindingControler();
    }

    Random random;
    MapDefinition map;
    std::vector<Seeker> seekers{300};
};

void paths_300_searched(benchmark::State& state) {
    Field field;
    for (auto _ : state) {
        // A new controller has no paths from earlier iterations. Its creation and deletion aren't
        // timed.
        state.PauseTiming();
        auto pathfinding = std::make_unique<PathfindingControler>(field.map);
        state.ResumeTiming();
        field.findPaths(*pathfinding);
        state.PauseTiming();
        pathfinding.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(paths_300_searched)->Unit(benchmark::kMillisecond);

void paths_300_cached(benchmark::State& state) {
    Field field;
    PathfindingControler pathfinding(field.map);
    field.findPaths(pathfinding);
    for (auto _ : state) field.findPaths(pathfinding);
}
BENCHMARK(paths_300_cached)->Unit(benchmark::kMillisecond);

// Measures a tick with 260 units of both sides, which walk back and forth around ten towers.
void tick_260_walking(benchmark::State& state) {
    SmallBattle battle({towerType("Wall", 1), unitType("Tank", 1, 3000)});
    for (int i = 0; i < 10; ++i) battle.tower(*battle.left, "Wall", {5 + 2 * i, 1 + i * 3 % 8});
    for (int i = 0; i < 260; ++i) {
        std::vector<GridPoint> path;
        // Unit 0 starts at (28, 0) and gets the points (1, 0), (28, 1), (1, 2) and so on. The
        // first point is always on the side opposite to the start.
        for (int leg = i; leg < i + 300; ++leg) path.push_back({leg % 2 == 0 ? 1 : 28, leg % 10});
        battle.unit(i % 2 == 0 ? *battle.left : *battle.right, "Tank", {i % 2 == 0 ? 28 : 1, i % 10}, path);
        battle.tick(3);
    }
    for (auto _ : state) battle.tick();
}
BENCHMARK(tick_260_walking)->Unit(benchmark::kMillisecond);

}  // namespace
