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
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) m_device = open();
    if (m_device)
        SDL_PauseAudioDevice(m_device, 0);
    else
        logger.warn("no sound device, the game is silent: {}", SDL_GetError());
}

uint32_t SoundDevice::open() {
    SDL_AudioSpec wanted{};
    wanted.freq = Sound::RATE;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024;
    wanted.callback = fetch;
    wanted.userdata = &m_mixer;
    return SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
}

void SoundDevice::replaceLost() {
    if (!m_device || SDL_GetAudioDeviceStatus(m_device) != SDL_AUDIO_STOPPED) return;
    const uint32_t next = open();  // silent until the lost one fetches no more
    if (!next) return;
    SDL_CloseAudioDevice(m_device);
    m_device = next;
    SDL_PauseAudioDevice(m_device, 0);
}

SoundDevice::~SoundDevice() {
    if (m_device) SDL_CloseAudioDevice(m_device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

}  // namespace qor
