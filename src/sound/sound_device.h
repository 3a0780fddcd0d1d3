#pragma once

#include <memory>

#include "sound/mixer.h"

namespace qor {

// Plays a mixer's output on the sound card. Without a sound card, the game is silent until one is plugged in.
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
