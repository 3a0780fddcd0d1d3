#include <benchmark/benchmark.h>

#include "stage/gentity.h"
#include "tools/drive/driver.h"

using namespace qor;

namespace {

// The whole screen of a battle with 300 moving units in view.
void frame_screen(benchmark::State& state) {
    constexpr int UNITS = 300;
    Driver driver;
    driver.run("battle camp1lev5 easy");
    Gstage& field = driver.battle().picture._getStage();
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
        driver.picture();
    }
}
BENCHMARK(frame_screen)->Iterations(300)->Unit(benchmark::kMillisecond);

}  // namespace
