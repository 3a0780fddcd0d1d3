/*
 * Plays sounds with known samples through a Mixer and checks the rendered output against
 * calculated values or limits. The helpers build the sounds and return interleaved left and right
 * samples. Output lags by LIMITER_DELAY frames, so tests that compare single frames render these
 * first or skip them when indexing. The replaced allocation operators feed a counter with which
 * the last test checks the audio thread.
 */
#include "sound/mixer.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <new>
#include <thread>

namespace {
// One counter per thread, so that the audio thread's count leaves out what the main thread
// allocates at the same time.
thread_local int allocations = 0;
}

// Count memory allocations. All operators are replaced and none is inlined, because g++ and the sanitizers
// would report mismatched functions otherwise.
[[gnu::noinline]] void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    ++allocations;
    return std::malloc(size);
}
[[gnu::noinline]] void* operator new(std::size_t size) {
    // Goes through the nothrow version, so that the request is counted once and comes from malloc,
    // as the free() in operator delete requires.
    if (void* memory = operator new(size, std::nothrow)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace qor {
namespace {

constexpr int LIMITER_DELAY = 64;  // frames

// Returns a sound in which each sample is greater by 1 than the sample before.
std::shared_ptr<const Sound> ramp(int frames, int channels = 1) {
    std::vector<int16_t> samples;
    // With two channels, the values run across both: frame 0 holds 100 and 101, frame 1 holds 102
    // and 103.
    for (int i = 0; i < frames * channels; ++i) samples.push_back(static_cast<int16_t>(100 + i));
    return std::make_shared<Sound>(channels, samples);
}

std::shared_ptr<const Sound> constant(int16_t value, int frames) {
    return std::make_shared<Sound>(1, std::vector<int16_t>(frames, value));
}

std::vector<float> render(Mixer& mixer, int frames) {
    std::vector<float> out(2 * frames);
    mixer.render(out.data(), frames);
    return out;
}

TEST(Mixer, RepeatedSoundHasExactLengthAndVolume) {
    Mixer mixer;
    const double start = 10 * 1000.0 / Sound::RATE + 0.001;  // at the tenth frame
    const Mixer::Playback playback = mixer.play(ramp(100), 0.5, 0.5, 2, start);
    render(mixer, LIMITER_DELAY);
    EXPECT_NEAR(mixer.position(playback), 74 * 1000.0 / Sound::RATE, 0.001);

    const std::vector<float> out = render(mixer, 400);
    for (int i = 0; i < 400; ++i) {
        // Two repeats make 300 frames in all, of which the start skips 10, leaving 290. At i = 0
        // the sample is 110; at i = 90 the second pass begins with 100.
        const float expected = i < 290 ? (100 + (i + 10) % 100) / 32768.0f * 0.5f : 0;
        // The sound is panned halfway to the right, so the left channel has half the volume.
        ASSERT_FLOAT_EQ(out[2 * i], expected * 0.5f) << i;
        ASSERT_FLOAT_EQ(out[2 * i + 1], expected) << i;
    }
    EXPECT_FALSE(mixer.isPlaying(playback));
}

TEST(Mixer, NegativeStartTimeDelaysTheSound) {
    Mixer mixer;
    // The sound is due after 150 silent frames: its first sample, 100, at i = 150 and its last,
    // 199, at i = 249.
    mixer.play(ramp(100), 1, 0, 0, -(150 * 1000.0 / Sound::RATE + 0.001));
    const std::vector<float> out = render(mixer, LIMITER_DELAY + 300);
    for (int i = 0; i < 300; ++i)
        ASSERT_FLOAT_EQ(out[2 * (LIMITER_DELAY + i)], i >= 150 && i < 250 ? (100 + i - 150) / 32768.0f : 0)
            << i;
}

TEST(Mixer, ChannelsOfStereoSoundsAreNotMixed) {
    Mixer mixer;
    mixer.play(ramp(50, 2), 1);
    const std::vector<float> out = render(mixer, LIMITER_DELAY + 50);
    for (int i = 0; i < 100; ++i) ASSERT_FLOAT_EQ(out[2 * LIMITER_DELAY + i], (100 + i) / 32768.0f);
}

TEST(Mixer, ChangingAndStoppingASoundDoesNotClick) {
    Mixer mixer;
    const Mixer::Playback playback = mixer.play(constant(16000, Sound::RATE), 1);
    std::vector<float> out = render(mixer, 1000);
    const auto add = [&](const std::vector<float>& more) { out.insert(out.end(), more.begin(), more.end()); };
    mixer.change(playback, 0.25, -1);
    add(render(mixer, 1000));
    EXPECT_NEAR(out[out.size() - 2], 0.25 * 16000 / 32768, 1e-5);
    EXPECT_EQ(out.back(), 0);
    mixer.stop(playback);
    // This is false at once, although the sound still has to fade out in the next render.
    EXPECT_FALSE(mixer.isPlaying(playback));
    add(render(mixer, 1000));
    EXPECT_EQ(out[out.size() - 2], 0);
    // Compares neighbouring samples of the same channel. The loop begins one frame after the sound
    // does, because the onset from silence to about 0.49 is itself a jump.
    for (size_t i = 2 * LIMITER_DELAY + 2; i < out.size(); ++i)
        ASSERT_LT(std::abs(out[i] - out[i - 2]), 0.002) << i;
}

TEST(Mixer, LimiterPreventsClippingAndRestoresTheVolume) {
    Mixer mixer;
    mixer.play(constant(3000, 2 * Sound::RATE), 1);
    render(mixer, 1000);
    // Unlimited, the sum would be 603000 / 32768, about 18 times full scale. These sounds end
    // after 5000 frames, while the quiet one plays on for the last check.
    for (int i = 0; i < 20; ++i) mixer.play(constant(30000, 5000), 1);
    float highest = 0;
    for (const float sample : render(mixer, 6000)) highest = std::max(highest, std::abs(sample));
    EXPECT_GT(highest, 0.9f);
    EXPECT_LE(highest, 0.981f);
    EXPECT_NEAR(render(mixer, Sound::RATE).back(), 3000 / 32768.0, 1e-5);
}

TEST(Mixer, EndedPlaybacksAreReplacedAndTheirSoundsReleased) {
    Mixer mixer;
    const std::shared_ptr<const Sound> sound = ramp(500);
    for (int i = 0; i < Mixer::MAX_PLAYBACKS; ++i) EXPECT_NE(mixer.play(sound, 1), 0u);
    EXPECT_EQ(mixer.play(sound, 1), 0u);
    render(mixer, 1000);
    EXPECT_NE(mixer.play(ramp(1), 1), 0u);
    EXPECT_EQ(sound.use_count(), 1);
}

// With the thread sanitizer, this test also finds data races.
TEST(Mixer, RenderingInAnotherThreadAllocatesNoMemory) {
    Mixer mixer;
    std::atomic<bool> done = false;
    int allocated = -1;
    std::thread audioThread([&] {
        std::vector<float> out(2 * 300);
        // Reset after the buffer exists, so that only the calls of render() are counted.
        allocations = 0;
        while (!done) mixer.render(out.data(), 300);
        allocated = allocations;
    });
    const std::shared_ptr<const Sound> sound = ramp(5000);
    for (int i = 0; i < 20000; ++i) {
        const Mixer::Playback playback = mixer.play(i % 3 ? sound : ramp(40), 0.1, 0, i % 4);
        mixer.change(playback, 0.2, 0.5);
        if (i % 2) mixer.stop(playback);
    }
    done = true;
    audioThread.join();
    EXPECT_EQ(allocated, 0);
    // The longest playbacks have 5000 frames and 3 repeats, so this is enough to end them all.
    render(mixer, 4 * 5000 + 1000);
    EXPECT_NE(mixer.play(ramp(1), 1), 0u);
    EXPECT_EQ(sound.use_count(), 1);
}

}  // namespace
}  // namespace qor
