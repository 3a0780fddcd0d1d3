#include <benchmark/benchmark.h>

#include "tests/world/full_combat.h"

using namespace qor;

// Measures a tick with 260 units and 200 towers that are all fighting. It should take less than half a
// millisecond.
static void tick_full_combat(benchmark::State& state) {
    FullCombat combat(45);
    for (int i = 0; i < 300; ++i) combat.tick();
    for (auto _ : state) combat.tick();
    if (!combat.allFight()) state.SkipWithError("a unit or tower has no target");
}
BENCHMARK(tick_full_combat)->Unit(benchmark::kMicrosecond);
