/*
 * Measures how long the software renderer takes for a screen of 1280 by 752 pixels in three
 * situations: a thousand moving pictures, the same pictures at rest, and the mix of a battle. A
 * fourth benchmark gives the thousand pictures to SDL. The positions come from placeX and placeY,
 * which depend only on a picture's index and the frame, so both renderers get the same places.
 */
#include <SDL.h>
#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

#include "display/bitmap.h"
#include "display/software_renderer.h"

using namespace qor;

namespace {

constexpr int WIDTH = 1280, HEIGHT = 752, COUNT = 1000, SIZE = 64;

// Returns a picture of a ball with a soft edge. Like most pictures, it has opaque, translucent and
// transparent pixels.
std::shared_ptr<BitmapData> ball(int size = SIZE) {
    auto bitmap = std::make_shared<BitmapData>(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            const double radius = std::hypot(x - size / 2 + 0.5, y - size / 2 + 0.5);
            // The alpha falls by 24 per pixel of distance and is limited to 0 to 255. With size
            // 64, everything within 21.375 pixels of the centre is opaque, a radius of 30 gives
            // (32 - 30) * 24 = 48, and from 32 on nothing is visible.
            const uint32_t alpha = static_cast<uint32_t>(std::clamp((size / 2 - radius) * 24, 0.0, 255.0));
            bitmap->setPixel(x, y, alpha << 24 | x * 255 / size << 16 | y * 255 / size << 8 | 128);
        }
    return bitmap;
}

// The remainder keeps a picture of SIZE pixels inside the screen. Picture 10 in frame 1 is at
// (1310 + 3) % 1216 = 97.
int placeX(int i, int frame) { return (i * 131 + frame * 3) % (WIDTH - SIZE); }
int placeY(int i, int frame) { return (i * 71 + frame * 2) % (HEIGHT - SIZE); }

struct Scene {
    // The screen is built from the stage, so the stage must be declared first. The pictures are
    // declared last and therefore destroyed first.
    Stage stage{WIDTH, HEIGHT};
    SoftwareRenderer screen{stage};
    std::vector<std::unique_ptr<Bitmap>> pictures;
    Scene() {
        const auto pixels = ball();
        for (int i = 0; i < COUNT; ++i) {
            pictures.push_back(std::make_unique<Bitmap>(pixels));
            stage.add(*pictures.back());
        }
        move(0);
    }
    void move(int frame) {
        for (int i = 0; i < COUNT; ++i) {
            pictures[i]->x = placeX(i, frame);
            pictures[i]->y = placeY(i, frame);
        }
    }
};

void display_1000(benchmark::State& state) {
    Scene scene;
    int frame = 0;
    for (auto _ : state) {
        scene.move(++frame);
        scene.screen.draw();
    }
}
BENCHMARK(display_1000)->Unit(benchmark::kMillisecond);

void display_idle(benchmark::State& state) {
    Scene scene;
    // The first draw has to paint everything, so it stays outside the measured loop. After it, a
    // draw must return false.
    scene.screen.draw();
    for (auto _ : state)
        if (scene.screen.draw()) state.SkipWithError("something changed");
}
BENCHMARK(display_idle)->Unit(benchmark::kMillisecond);

// Draws as much as a large battle: the ground, 300 units and 60 towers of three layers each, and 100 effects.
// Half of the effects use additive blending.
void display_battle(benchmark::State& state) {
    Stage stage(WIDTH, HEIGHT);
    SoftwareRenderer screen(stage);
    const auto ground = std::make_shared<BitmapData>(560, 560, 0xFF405040);
    const auto unit = ball(34), tower = ball(60), effect = ball(64);
    std::vector<std::unique_ptr<Bitmap>> pictures;
    const auto add = [&](const std::shared_ptr<BitmapData>& pixels, int count) {
        for (int i = 0; i < count; ++i) {
            pictures.push_back(std::make_unique<Bitmap>(pixels));
            stage.add(*pictures.back());
        }
    };
    add(ground, 6);
    // Three columns and two rows of 560 pixels cover 1680 by 1120, more than the screen. Picture 4
    // is at (560, 560).
    for (int i = 0; i < 6; ++i) {
        pictures[i]->x = i % 3 * 560;
        pictures[i]->y = i / 3 * 560;
    }
    add(unit, 300 * 3);
    add(tower, 60 * 3);
    add(effect, 100);
    // The effects were added last, so they are the last 100 of the 1186 pictures.
    for (size_t i = pictures.size() - 100; i < pictures.size(); ++i) {
        pictures[i]->alpha = 0.8;
        if (i % 2) pictures[i]->blend = Blend::add;
    }
    int frame = 0;
    for (auto _ : state) {
        ++frame;
        for (size_t i = 6; i < pictures.size(); ++i) {
            pictures[i]->x = placeX(static_cast<int>(i), frame);
            pictures[i]->y = placeY(static_cast<int>(i), frame);
        }
        screen.draw();
    }
}
BENCHMARK(display_battle)->Unit(benchmark::kMillisecond);

// Draws the same pictures as display_1000 by SDL's software renderer, for comparison.
void sdl_1000(benchmark::State& state) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, WIDTH, HEIGHT, 32, SDL_PIXELFORMAT_ARGB8888);
    SDL_Renderer* renderer = SDL_CreateSoftwareRenderer(surface);
    SDL_Texture* texture =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, SIZE, SIZE);
    const auto pixels = ball();
    SDL_UpdateTexture(texture, nullptr, pixels->row(0), SIZE * 4);
    SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
    int frame = 0;
    for (auto _ : state) {
        ++frame;
        SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
        SDL_RenderClear(renderer);
        for (int i = 0; i < COUNT; ++i) {
            const SDL_Rect to = {placeX(i, frame), placeY(i, frame), SIZE, SIZE};
            SDL_RenderCopy(renderer, texture, nullptr, &to);
        }
        SDL_RenderPresent(renderer);
    }
    // The renderer draws into the surface, so the surface must be freed after it.
    SDL_DestroyTexture(texture);
    SDL_DestroyRenderer(renderer);
    SDL_FreeSurface(surface);
}
BENCHMARK(sdl_1000)->Unit(benchmark::kMillisecond);

}  // namespace
