#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <utility>

#include "sound/sound.h"

namespace qor {

// Adds up all that sounds. The game starts, changes and stops playbacks; the sound card's thread fetches the
// mix, and so do tests and tools that want it in memory. The two sides share atomics only: fetching never
// waits, allocates or reads a file.
class Mixer {
public:
    using Playback = uint32_t;  // 0 is none
    static constexpr int PLACES = 32;

    // Volume 1 is the sound as it was made; pan runs from -1 (left) to 1. After its end it goes back to its
    // beginning `loops` times. A start before 0 is a delay. Gives 0 when all places are taken.
    Playback play(std::shared_ptr<const Sound> sound, double volume, double pan = 0, int loops = 0,
                  double startMilliseconds = 0);
    void change(Playback playback, double volume, double pan = 0);
    void stop(Playback playback);

    bool playing(Playback playback) const;
    double position(Playback playback) const;  // milliseconds since it last began

    // The next frames, left and right side by side, never beyond 1.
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
        std::shared_ptr<const Sound> sound;  // the game's side drops it, after the playback's end
        int loops = 0;
        float heardLeft = 0, heardRight = 0;  // follow the wanted volume gently
    };

    const Voice* find(Playback playback) const;
    Voice* find(Playback playback) { return const_cast<Voice*>(std::as_const(*this).find(playback)); }
    void mixNext();

    std::array<Voice, PLACES> m_voices;
    uint32_t m_started = 0;

    // The limiter looks one chunk ahead: it is already down when a peak arrives.
    Chunk m_ready{}, m_coming{};
    int m_given = 2 * CHUNK;
    float m_gain = 1, m_allowed = 1;
};

}  // namespace qor
