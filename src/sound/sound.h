#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>
#include <vector>

namespace qor {

// A sound of one or two channels at 44.1 kHz, in memory.
class Sound {
public:
    static constexpr int RATE = 44100;

    Sound(int channels, std::vector<int16_t> samples);
    virtual ~Sound() = default;

    static std::shared_ptr<const Sound> read(const std::filesystem::path& oggFile);
    // For music: only the next seconds are in memory, decoded in the background while it plays, round after
    // round. One playback can have it, from its beginning.
    static std::shared_ptr<const Sound> stream(const std::filesystem::path& oggFile);

    int channels() const { return m_channels; }
    int64_t frames() const { return m_frames; }
    double length() const { return m_frames * 1000.0 / RATE; }   // milliseconds
    const int16_t* samples() const { return m_samples.data(); }  // channels side by side

    // For who plays it: samples from a frame on, for at most as many frames as wanted. They may be fewer, and
    // stay until the next call.
    virtual std::span<const int16_t> next(int64_t frame, int64_t wanted) const;

protected:
    Sound(int channels, int64_t frames, int64_t inMemory);

    const int m_channels;
    const int64_t m_frames;
    std::vector<int16_t> m_samples;
};

// Whether an Ogg file is there and undamaged, by the checksums of all its pages.
bool isSoundFileIntact(const std::filesystem::path& oggFile);

}  // namespace qor
