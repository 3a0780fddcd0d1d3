#pragma once

#include <optional>
#include <random>
#include <string_view>
#include <vector>

#include "base/geometry.h"
#include "base/point.h"
#include "sound/mixer.h"
#include "sound/sound_dictionary.h"

namespace qor {

// Plays sound effects by id. This base class plays nothing.
class ISoundEngine {
public:
    virtual ~ISoundEngine() = default;

    virtual void _mute(bool /*muted*/) {}
    virtual bool _mute() const { return false; }
    // Plays an effect. If it has a position on the battlefield, its volume and panning depend on its distance
    // from the visible area.
    virtual void _addSound(std::string_view /*id*/, std::optional<Point> /*position*/ = {}) {}
    // Sets the visible area of the battlefield.
    virtual void _chageViewSizeAndPlace(const Rectangle& /*view*/) {}
    virtual void _setVolume(double /*from 0 to 1*/) {}
};

struct SoundConfig {
    static constexpr int TOTAL_USED_CHANNEL = 20;  // effects that can play at the same time
    // Once this fraction of an effect has been played, a new effect may replace it.
    static constexpr double CRITICAL_LOW_TIME = 0.8;
    static constexpr double MINIMUM_SOUND_VOLUME = 0.1;  // volume of the most distant effects
    // The maximum stereo panning. 1 would silence one side completely.
    static constexpr double MINIMUM_CHANEL_SOUND_VOLUME = 0.93;
    // Approximate distances from the visible area of the battlefield, in pixels, at which effects reach their
    // lowest volume and strongest panning.
    static constexpr double MUTE_VOLUME_LENGTH = 100, MUTE_CHANNEL_LENGTH = 10;
};

class SoundEngine : public ISoundEngine {
public:
    // If `output` is null, nothing is played. The volume is 0 until _setVolume() is called.
    SoundEngine(Mixer* output, const SoundDictionary& sounds, const Rectangle& view);

    void _mute(bool muted) override;
    bool _mute() const override { return m_muted; }
    void _addSound(std::string_view id, std::optional<Point> position = {}) override;
    void _chageViewSizeAndPlace(const Rectangle& view) override;
    void _setVolume(double volume) override;

private:
    struct Effect {
        Mixer::Playback playback;
        const Sound* sound;
        double volume;
        bool urgent;  // true for the siren after losing a life, and the default sound for unknown ids
    };

    double volumeAmongSameSounds(const Sound& sound, double volume) const;
    bool makeRoom(bool urgent);
    double distanceVolume(Point position) const;
    double panning(Point position) const;

    Mixer* m_output;
    const SoundDictionary& m_sounds;
    Rectangle m_view;
    double m_volume = 0;
    double m_mutedVolume = 0;  // the volume to restore when effects are unmuted
    bool m_muted = false;
    std::vector<Effect> m_playing;  // oldest first
    std::minstd_rand m_random;
};

}  // namespace qor
