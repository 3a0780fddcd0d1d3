#pragma once

#include <string_view>

#include "sound/mixer.h"
#include "sound/sound_dictionary.h"

namespace qor {

// One soundtrack at a time, with a volume and a mute of its own. Without a mixer all is silent.
class MusicEngine {
public:
    MusicEngine(Mixer* output, const SoundDictionary& sounds) : m_output(output), m_sounds(sounds) {}

    // From its beginning, a thousand times; the one before is cut off. Muted, it runs unheard.
    void _playMusic(std::string_view id);
    void _setVolume(double volume);  // heard even while muted
    void _mute(bool muted);
    bool _mute() const { return m_muted; }

private:
    void apply(double volume);

    Mixer* m_output;
    const SoundDictionary& m_sounds;
    Mixer::Playback m_playing = 0;
    double m_volume = 1;
    double m_mutedVolume = 1;  // to which unmuting returns
    bool m_muted = false;
};

}  // namespace qor
