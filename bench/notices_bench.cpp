#include <benchmark/benchmark.h>

#include "tools/drive/driver.h"

using namespace qor;

namespace {

// Measures a frame of a paused battle. If the argument is 1, the displayed amount of gold changes in each
// frame.
void notices_frame(benchmark::State& state) {
    Driver driver;
    driver.run("battle camp1lev1 easy");
    driver.game().battle()->_stopEngine();
    driver.run("wait 60");
    double amount = 1000;
    for (auto _ : state) {
        if (state.range(0)) driver.battle().player._getResourceLogic()._addGold(amount = -amount);
        driver.frame();
        driver.screenshot();
    }
}
BENCHMARK(notices_frame)->ArgName("counting")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
