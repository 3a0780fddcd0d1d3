#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <thread>
#include <vector>

namespace qor {

// A sound in memory: one or two channels at 44.1 kHz. What is already decoded can play while the rest is
// still to come.
class Sound {
public:
    static constexpr int RATE = 44100;

    Sound(int channels, const std::vector<int16_t>& samples);

    static std::shared_ptr<const Sound> read(const std::filesystem::path& oggFile);
    // Returns at once and decodes in the background: for music.
    static std::shared_ptr<const Sound> stream(const std::filesystem::path& oggFile);

    int channels() const { return m_channels; }
    int64_t frames() const { return m_frames; }
    double length() const { return m_frames * 1000.0 / RATE; }                 // milliseconds
    const int16_t* samples() const { return m_samples.get(); }                 // channels side by side
    int64_t ready() const { return m_ready.load(std::memory_order_acquire); }  // frames decoded so far

private:
    struct OggFile;
    Sound(int channels, int64_t frames);
    static std::shared_ptr<Sound> prepare(OggFile& file, const std::filesystem::path& name);
    void decode(OggFile& file, const std::stop_token& stop);

    int m_channels;
    int64_t m_frames;
    std::unique_ptr<int16_t[]> m_samples;
    std::atomic<int64_t> m_ready = 0;
    std::jthread m_decoder;
};

// Whether an Ogg file is there and undamaged, by the checksums of all its pages.
bool isSoundFileIntact(const std::filesystem::path& oggFile);

}  // namespace qor
