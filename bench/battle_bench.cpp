#include <benchmark/benchmark.h>

#include <chrono>

#include "tools/drive/driver.h"

using namespace qor;

namespace {

enum Dragged { nothing, tower, routePoint };

// Moves the pointer over a paused battle that is full of units and towers. The argument says what the pointer
// drags: nothing, a tower to be built, or a point of a route.
void cursor_moving(benchmark::State& state) {
    Driver driver;
    driver.play({"layout 1280x752", "battle camp1lev5 normal", "orders tests/tools/wins/camp1lev5_normal.txt",
                 "wait 6000"});
    BattleGui& gui = driver.battle();
    if (state.range(0) == tower) gui._cursorActivationRequired(*gui.player._getTowerFactories().front());
    if (state.range(0) == routePoint)
        driver.play({"click Portal_Button_Normal", "wait 20", "keydown CONTROL", "press cell 15 8"});
    driver.game().battle()->_stopEngine();
    int distance = 0;
    for (auto _ : state) {
        distance += 12;
        driver.stage().input.move({200.0 + distance % 700, 100.0 + distance / 3 % 400});
        driver.frame();
        driver.screenshot();
    }
}
BENCHMARK(cursor_moving)->DenseRange(nothing, routePoint)->Iterations(500)->Unit(benchmark::kMillisecond);

// Reports the average and the longest frame, because players notice a single slow frame.
void measureFrames(benchmark::State& state, Driver& driver) {
    double longest = 0;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        driver.frame();
        driver.screenshot();
        const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
        longest = std::max(longest, taken.count());
    }
    state.counters["longest_ms"] = longest;
}

// Measures the frames of a battle in the fifth practice level.
void battle_frames(benchmark::State& state) {
    Driver driver;
    driver.play(
        {"layout 1280x752", "battle camp1lev5 normal", "orders tests/tools/wins/camp1lev5_normal.txt"});
    measureFrames(state, driver);
}
BENCHMARK(battle_frames)->Iterations(10'000)->Unit(benchmark::kMillisecond);

// Measures the frames between the click on "Play" and the start of the battle.
void loading_frames(benchmark::State& state) {
    Driver driver;
    driver.play({"layout 1280x752", "waitFor \"Practice\" 30"});
    driver.game()._playLevel("camp1lev1", "normal");
    measureFrames(state, driver);
}
BENCHMARK(loading_frames)->Iterations(40)->Unit(benchmark::kMillisecond);

}  // namespace
