#pragma once

#include <string_view>

#include "sound/mixer.h"
#include "sound/sound_dictionary.h"

namespace qor {

// Plays one soundtrack at a time. Nothing is played if `output` is null.
class MusicEngine {
public:
    MusicEngine(Mixer* output, const SoundDictionary& sounds) : m_output(output), m_sounds(sounds) {}

    // Stops the current soundtrack and starts another. Throws ArgumentError if the id is unknown.
    void _playMusic(std::string_view id);
    void _setVolume(double volume);  // makes muted music audible, but `_mute()` still returns true
    void _mute(bool muted);
    bool _mute() const { return m_muted; }

private:
    void apply(double volume);

    Mixer* m_output;
    const SoundDictionary& m_sounds;
    Mixer::Playback m_playing = 0;
    double m_volume = 1;
    double m_mutedVolume = 1;  // the volume to restore when the music is unmuted
    bool m_muted = false;
};

}  // namespace qor
