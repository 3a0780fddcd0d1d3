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

// Plays effects by id, for the battle, its screen and the menus. As it is, it is silent.
class ISoundEngine {
public:
    virtual ~ISoundEngine() = default;

    virtual void _mute(bool /*muted*/) {}
    virtual bool _mute() const { return false; }
    // At a position of the battlefield it is heard from there, without one from everywhere.
    virtual void _addSound(std::string_view /*id*/, std::optional<Point> /*position*/ = {}) {}
    // The visible part of the battlefield.
    virtual void _chageViewSizeAndPlace(const Rectangle& /*view*/) {}
    virtual void _setVolume(double /*from 0 to 1*/) {}
};

struct SoundConfig {
    static constexpr int TOTAL_USED_CHANNEL = 20;                // effects held at once
    static constexpr double CRITICAL_LOW_TIME = 0.8;             // played so far, an effect may be displaced
    static constexpr double MINIMUM_SOUND_VOLUME = 0.1;          // however far away
    static constexpr double MINIMUM_CHANEL_SOUND_VOLUME = 0.93;  // however far to one side
    // Effects grow softer over so many pixels beyond the circle around the view's centre that is as wide as
    // the view, and move to one side over so many beside it.
    static constexpr double MUTE_VOLUME_LENGTH = 100, MUTE_CHANNEL_LENGTH = 10;
};

class SoundEngine : public ISoundEngine {
public:
    // Without a mixer all is silent. So it is until the volume is set.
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
        bool urgent;  // must be noticed: the siren of a lost life, and the sound of unknown ids
    };

    double amongItsLike(const Sound& sound, double volume) const;
    bool makeRoom(bool urgent);
    double distanceVolume(Point position) const;
    double panning(Point position) const;

    Mixer* m_output;
    const SoundDictionary& m_sounds;
    Rectangle m_view;
    double m_volume = 0;
    double m_mutedVolume = 0;  // to which unmuting returns
    bool m_muted = false;
    std::vector<Effect> m_held;  // in the order of their start
    std::minstd_rand m_dice;
};

}  // namespace qor
