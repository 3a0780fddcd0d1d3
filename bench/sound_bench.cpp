/*
 * Measures the mixer on generated samples, in blocks of 1024 frames with two values each, until at
 * least a second is filled.
 */
#include <benchmark/benchmark.h>

#include "sound/mixer.h"

// Mixes one second of sound with 20 effects and music.
static void mixer_busy(benchmark::State& state) {
    const auto noise = [](int channels, int seconds) {
        std::vector<int16_t> samples(channels * seconds * qor::Sound::RATE);
        // The cast keeps the low 16 bits, so the samples jump across the whole range: sample 5 is
        // 39595 - 65536 = -25941.
        for (size_t i = 0; i < samples.size(); ++i) samples[i] = static_cast<int16_t>(i * 7919);
        return std::make_shared<qor::Sound>(channels, samples);
    };
    const auto effect = noise(1, 1), music = noise(2, 10);
    qor::Mixer mixer;
    mixer.play(music, 0.27, 0, 1 << 30);
    for (int i = 0; i < 20; ++i) mixer.play(effect, 0.8, i * 0.04, 1 << 30);
    std::vector<float> out(2 * 1024);
    for (auto _ : state)
        for (int frames = 0; frames < qor::Sound::RATE; frames += 1024) mixer.render(out.data(), 1024);
}
BENCHMARK(mixer_busy)->Unit(benchmark::kMillisecond);
