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

private:
    Mixer m_mixer;
    uint32_t m_device = 0;
};

}  // namespace qor
