/*
 * Measures two things in the whole game, which the driver runs: frames with many units on the
 * battlefield, and the wait from the choice of a level to its battle. The first benchmark lets the
 * library take the time. The second adds up the times of its frames and reports the sum itself.
 */
#include <benchmark/benchmark.h>

#include <chrono>

#include "stage/gentity.h"
#include "tools/drive/driver.h"

using namespace qor;

namespace {

// Draws the whole screen of a battle with 300 visible moving units.
void frame_screen(benchmark::State& state) {
    constexpr int UNITS = 300;
    Driver driver;
    driver.run("battle camp1lev5 easy");
    Gstage& field = driver.battle().view._getStage();
    // Unit 1 is at (151, 101) in frame 10. The remainders keep x below 1024 and y from 20 to 539.
    const auto placeOf = [](int i, int frame) {
        return IntPoint{(i * 131 + frame * 2) % 1024, 20 + (i * 71 + frame) % 520};
    };
    std::vector<std::unique_ptr<GEntity>> units;
    for (int i = 0; i < UNITS; ++i)
        units.push_back(std::make_unique<GEntity>(
            field, i % 2 ? "GEntity_Light_Level1" : "GEntity_Heavy_Level1", "1", placeOf(i, 0), IUserData{}));
    int frame = 0;
    for (auto _ : state) {
        ++frame;
        for (int i = 0; i < UNITS; ++i) {
            units[i]->_setPosition(placeOf(i, frame));
            units[i]->_update();
        }
        driver.frame();
        driver.screenshot();
    }
}
BENCHMARK(frame_screen)->Iterations(300)->Unit(benchmark::kMillisecond);

// Measures how long the player waits for a battle to start. Each frame counts as at least 1/30 second, as in
// the real game.
void click_to_battle(benchmark::State& state) {
    using Seconds = std::chrono::duration<double>;
    Driver driver;
    driver.run("waitFor \"Practice\" 60");
    for (auto _ : state) {
        double waited = 0;
        driver.game()._playLevel("camp1lev1", "normal");
        while (!driver.game().battle() || !driver.game().battle()->gui()) {
            const auto begin = std::chrono::steady_clock::now();
            driver.frame();
            driver.screenshot();
            // A frame of 5 ms is counted as 33.3 ms, while one of 50 ms keeps its full length.
            waited += std::max(1.0 / 30, Seconds(std::chrono::steady_clock::now() - begin).count());
        }
        state.SetIterationTime(waited);
        // The battle must be gone before the next iteration, because the loop above ends as soon
        // as it finds a battle with its gui.
        driver.game().battle()->_battleDisposeRequested();
        driver.run("wait 2");
    }
}
BENCHMARK(click_to_battle)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
