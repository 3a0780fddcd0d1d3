#include <SDL.h>
#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

#include "display/bitmap.h"
#include "display/memory_screen.h"

using namespace qor;

namespace {

constexpr int WIDTH = 1280, HEIGHT = 752, COUNT = 1000, SIZE = 64;

// A ball with a soft edge: opaque, half transparent and empty pixels, as most pictures have.
std::shared_ptr<BitmapData> ball() {
    auto bitmap = std::make_shared<BitmapData>(SIZE, SIZE);
    const auto pixels = bitmap->lock();
    for (int y = 0; y < SIZE; ++y)
        for (int x = 0; x < SIZE; ++x) {
            const double far = std::hypot(x - SIZE / 2 + 0.5, y - SIZE / 2 + 0.5);
            const uint32_t alpha = static_cast<uint32_t>(std::clamp((SIZE / 2 - far) * 24, 0.0, 255.0));
            pixels[y * SIZE + x] = alpha << 24 | x * 4 << 16 | y * 4 << 8 | 128;
        }
    bitmap->unlock();
    return bitmap;
}

int placeX(int i, int frame) { return (i * 131 + frame * 3) % (WIDTH - SIZE); }
int placeY(int i, int frame) { return (i * 71 + frame * 2) % (HEIGHT - SIZE); }

struct Scene {
    Stage stage{WIDTH, HEIGHT};
    MemoryScreen screen{stage};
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
    scene.screen.draw();
    for (auto _ : state)
        if (scene.screen.draw()) state.SkipWithError("something changed");
}
BENCHMARK(display_idle)->Unit(benchmark::kMillisecond);

// The yardstick: the same copies by SDL's own software renderer.
void sdl_1000(benchmark::State& state) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, WIDTH, HEIGHT, 32, SDL_PIXELFORMAT_ARGB8888);
    SDL_Renderer* renderer = SDL_CreateSoftwareRenderer(surface);
    SDL_Texture* texture =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, SIZE, SIZE);
    const auto pixels = ball();
    SDL_UpdateTexture(texture, nullptr, pixels->lock().data(), SIZE * 4);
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
    SDL_DestroyTexture(texture);
    SDL_DestroyRenderer(renderer);
    SDL_FreeSurface(surface);
}
BENCHMARK(sdl_1000)->Unit(benchmark::kMillisecond);

}  // namespace
