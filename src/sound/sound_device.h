#pragma once

#include <memory>

#include "sound/mixer.h"

namespace qor {

// Plays the output of a mixer on the sound card. If there is no sound card, or it is unplugged, the game
// continues silently until a sound card is available.
class SoundDevice {
public:
    SoundDevice();
    ~SoundDevice();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;

    Mixer& mixer();

private:
    struct Worker;
    std::shared_ptr<Worker> m_worker;
};

}  // namespace qor
