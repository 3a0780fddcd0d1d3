#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>
#include <vector>

namespace qor {

// A mono or stereo sound at 44.1 kHz. A frame is one sample of each channel.
class Sound {
public:
    static constexpr int RATE = 44100;  // frames per second

    Sound(int channels, std::vector<int16_t> samples);
    virtual ~Sound() = default;

    // Reads a whole Ogg Vorbis file into memory. Throws DataError if the file is missing or has another
    // format.
    static std::shared_ptr<const Sound> read(const std::filesystem::path& oggFile);
    // Opens an Ogg Vorbis file that a background thread decodes while it is playing. The sound can be passed
    // to Mixer::play() only once, and must be played from its start. It may be repeated.
    static std::shared_ptr<const Sound> stream(const std::filesystem::path& oggFile);

    int channels() const { return m_channels; }
    int64_t frames() const { return m_frames; }
    double length() const { return m_frames * 1000.0 / RATE; }   // milliseconds
    const int16_t* samples() const { return m_samples.data(); }  // stereo: left and right samples alternate

    // Returns up to `wanted` frames of samples, starting at `frame`. The span is valid until the next call.
    virtual std::span<const int16_t> next(int64_t frame, int64_t wanted) const;

protected:
    Sound(int channels, int64_t frames, int64_t bufferedFrames);

    const int m_channels;
    const int64_t m_frames;
    std::vector<int16_t> m_samples;
};

// Returns whether an Ogg file exists, is complete and has valid checksums.
bool isSoundFileIntact(const std::filesystem::path& oggFile);

}  // namespace qor
