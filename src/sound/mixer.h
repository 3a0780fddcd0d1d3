#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <utility>

#include "sound/sound.h"

namespace qor {

// Mixes all sounds that are playing. The audio thread calls render(), the game's thread all other functions.
// render() never blocks, allocates memory or reads files, because that would interrupt the sound.
class Mixer {
public:
    using Playback = uint32_t;  // identifies a sound that is playing; 0 is none
    static constexpr int MAX_PLAYBACKS = 32;

    // Returns 0 if MAX_PLAYBACKS sounds are already playing. `volume` is a factor, `pan` is between -1 (left)
    // and 1 (right). The sound is repeated `loops` times. A positive `startMilliseconds` skips the beginning
    // of the sound; a negative one delays it.
    Playback play(std::shared_ptr<const Sound> sound, double volume, double pan = 0, int loops = 0,
                  double startMilliseconds = 0);
    void change(Playback playback, double volume, double pan = 0);
    void stop(Playback playback);

    bool isPlaying(Playback playback) const;
    // Returns the milliseconds played so far, not counting earlier repetitions.
    double position(Playback playback) const;

    // Writes two samples for each frame to `out`, left and right, between -1 and 1.
    void render(float* out, int frames);

private:
    static constexpr int CHUNK = 64;  // frames that are mixed at a time
    using Chunk = std::array<float, 2 * CHUNK>;
    enum State { idle, sounding, stopping };

    struct Voice {
        void setVolume(double volume, double pan);
        void addTo(Chunk& mix);

        std::atomic<State> state = idle;
        std::atomic<float> left = 0, right = 0;
        std::atomic<int64_t> position = 0;
        uint32_t id = 0;
        // Released by the game's thread after the playback has ended, because the audio thread must not free
        // memory.
        std::shared_ptr<const Sound> sound;
        int loops = 0;
        // These volumes follow `left` and `right` gradually, to avoid clicking noises.
        float currentLeft = 0, currentRight = 0;
    };

    const Voice* find(Playback playback) const;
    Voice* find(Playback playback) { return const_cast<Voice*>(std::as_const(*this).find(playback)); }
    void mixNext();

    std::array<Voice, MAX_PLAYBACKS> m_voices;
    uint32_t m_started = 0;  // number of playbacks so far

    // The volume limiter works one chunk ahead, so that it can lower the volume before a loud sound.
    Chunk m_ready{}, m_next{};
    int m_rendered = 2 * CHUNK;  // number of samples in m_ready that render() has already returned
    float m_gain = 1;            // factor by which the limiter currently multiplies samples
    float m_maxGain = 1;         // highest m_gain at which m_next doesn't clip
};

}  // namespace qor
