/*
 * Measures frames of the user interface without a whole game. Both benchmarks run the steps of a
 * frame by hand: the stage, the tweens, the input and then the drawing. One keeps everything still
 * and reports an error if a draw finds a change, the other turns the wheel in each frame.
 */
#include <benchmark/benchmark.h>

#include "display/software_renderer.h"
#include "display/tween.h"
#include "gui/lists/item_slider.h"
#include "gui/menu_button.h"

using namespace qor;

namespace {

// Measures a frame of a screen full of buttons and texts while the player does nothing.
void gui_idle(benchmark::State& state) {
    Stage stage(1280, 752);
    for (int i = 0; i < 100; ++i) {
        auto& button = stage.addOwned(make<MenuButton>(SMALL_BUTTON, "Play"));
        button.x = i % 10 * 120;
        button.y = i / 10 * 70;
        auto& text = stage.addOwned(make<TextField>());
        text.setText("A text beside it");
        text.x = button.x;
        text.y = button.y + 50;
    }
    stage.input.move({640, 300});
    SoftwareRenderer screen(stage);
    const auto frame = [&] {
        stage.enterFrame();
        stepTweens();
        stage.input.frame();
        return screen.draw();
    };
    // Ten frames are run first, so that the first drawing and what it sets off are neither
    // measured nor taken for a change.
    for (int i = 0; i < 10; ++i) frame();
    for (auto _ : state)
        if (frame()) state.SkipWithError("something changed");
}
BENCHMARK(gui_idle)->Unit(benchmark::kMillisecond);

struct Row : GItemLineRenderer {
    explicit Row(int item) {
        addOwned(make<FilledRectangle>(824, 49, 0x77000000));
        for (int i = 0; i < 3; ++i)
            addText("Game of player " + std::to_string(item), 15, {20.0 + 300 * i, 10}, 280);
    }
};

// Measures a frame while a list scrolls. It has a thousand rows of three texts each.
void list_scrolling(benchmark::State& state) {
    Stage stage(1024, 768);
    GItemSlider list(
        824, 335, 50, [](int item) { return make<Row>(item); }, true);
    list._setItems(1000);
    stage.add(list);
    stage.input.move({400, 200});
    SoftwareRenderer screen(stage);
    int direction = 1;
    for (auto _ : state) {
        // The list ends at 1000 rows * 50 pixels - 335 visible pixels = 49665. The direction turns
        // there and at 0, so that the scrolling can go on for as many frames as the benchmark
        // needs.
        if (list.offset() == 0) direction = 1;
        if (list.offset() == 1000 * 50 - 335) direction = -1;
        stage.input.wheel(direction * 0.2);
        stage.enterFrame();
        stepTweens();
        stage.input.frame();
        deleteReleased();
        screen.draw();
    }
}
BENCHMARK(list_scrolling)->Unit(benchmark::kMillisecond);

}  // namespace
