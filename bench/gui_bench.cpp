#include <benchmark/benchmark.h>

#include "display/memory_screen.h"
#include "display/tween.h"
#include "gui/menu_button.h"

using namespace qor;

namespace {

// A full screen of buttons and texts at which nobody touches anything.
void gui_idle(benchmark::State& state) {
    Stage stage(1280, 752);
    for (int i = 0; i < 100; ++i) {
        auto& button = stage.keep(make<MenuButton>(SMALL_BUTTON, "Play"));
        button.x = i % 10 * 120;
        button.y = i / 10 * 70;
        auto& text = stage.keep(make<TextField>());
        text.setText("A text beside it");
        text.x = button.x;
        text.y = button.y + 50;
    }
    stage.input.move({640, 300});
    MemoryScreen screen(stage);
    const auto frame = [&] {
        stage.frame();
        stepTweens();
        stage.input.frame();
        return screen.draw();
    };
    for (int i = 0; i < 10; ++i) frame();
    for (auto _ : state)
        if (frame()) state.SkipWithError("something changed");
}
BENCHMARK(gui_idle)->Unit(benchmark::kMillisecond);

}  // namespace
