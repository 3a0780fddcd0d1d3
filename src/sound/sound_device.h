#pragma once

#include <memory>

#include "sound/mixer.h"

namespace qor {

// The sound card, playing what its mixer gives. The game runs silently while there is none, and sounds as
// soon as one comes; also where it was unplugged, or the system's sound began anew.
class SoundDevice {
public:
    SoundDevice();
    ~SoundDevice();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;

    Mixer& mixer();

private:
    struct Line;
    std::shared_ptr<Line> m_line;
};

}  // namespace qor
