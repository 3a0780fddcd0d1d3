#include <benchmark/benchmark.h>

#include "tools/drive/driver.h"

using namespace qor;

namespace {

// The pointer crosses a battlefield full of units and towers, which stand still: alone, and with a tower to
// place. The difference is what the cursor costs.
void cursor_moving(benchmark::State& state) {
    Driver driver;
    driver.play({"layout 1280x752", "battle camp1lev4 normal", "orders tests/tools/wins/camp1lev4_normal.txt",
                 "wait 12800"});
    BattleGui& gui = driver.battle();
    if (state.range(0)) gui._cursorActivationRequired(*gui.player._getTowerFactories().front());
    driver.game().battle()->_stopEngine();
    int way = 0;
    for (auto _ : state) {
        way += 12;
        driver.stage().input.move({200.0 + way % 700, 100.0 + way / 3 % 400});
        driver.frame();
        driver.picture();
    }
}
BENCHMARK(cursor_moving)->Arg(false)->Arg(true)->Iterations(500)->Unit(benchmark::kMillisecond);

}  // namespace
