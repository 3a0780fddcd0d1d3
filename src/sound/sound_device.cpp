#include "sound/sound_device.h"

#include <SDL.h>

#include "base/log.h"

namespace qor {
namespace {

constexpr Logger logger("sound.SoundDevice");

void fetch(void* mixer, Uint8* out, int bytes) {
    static_cast<Mixer*>(mixer)->render(reinterpret_cast<float*>(out), bytes / 8);
}

}  // namespace

SoundDevice::SoundDevice() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
        SDL_AudioSpec wanted{};
        wanted.freq = Sound::RATE;
        wanted.format = AUDIO_F32SYS;
        wanted.channels = 2;
        wanted.samples = 1024;
        wanted.callback = fetch;
        wanted.userdata = &m_mixer;
        m_device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    }
    if (m_device)
        SDL_PauseAudioDevice(m_device, 0);
    else
        logger.warn("no sound device, the game is silent: {}", SDL_GetError());
}

SoundDevice::~SoundDevice() {
    if (m_device) SDL_CloseAudioDevice(m_device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

}  // namespace qor
