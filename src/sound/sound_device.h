#pragma once

#include <cstdint>

#include "sound/mixer.h"

namespace qor {

// The sound card, playing what its mixer gives. On a machine without one the game runs silently.
class SoundDevice {
public:
    SoundDevice();
    ~SoundDevice();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;

    Mixer* mixer() { return m_device ? &m_mixer : nullptr; }

    // Where it was unplugged, or the system's sound began anew, the sound goes on over what is there now.
    void replaceLost();

private:
    uint32_t open();  // 0: there is none

    Mixer m_mixer;
    uint32_t m_device = 0;
};

}  // namespace qor
