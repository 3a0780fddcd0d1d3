#include "sound/sound_device.h"

#include <SDL.h>

#include <chrono>
#include <semaphore>
#include <thread>

#include "base/log.h"

namespace qor {
namespace {

constexpr Logger logger("sound.SoundDevice");
constexpr std::chrono::seconds PAUSE(3);  // between two looks at the device

void fetch(void* mixer, Uint8* out, int bytes) {
    static_cast<Mixer*>(mixer)->render(reinterpret_cast<float*>(out), bytes / 8);
}

// Where a device was unplugged, or the system's sound has ended.
int SDLCALL hear(void* lost, SDL_Event* event) {
    if (event->type == SDL_AUDIODEVICEREMOVED && !event->adevice.iscapture)
        *static_cast<std::atomic<bool>*>(lost) = true;
    return 0;
}

}  // namespace

// The system's sound may hang, and each call with it. So a thread of its own makes them all, and is left
// behind where it doesn't end.
struct SoundDevice::Line {
    void run();
    void open();
    void lookAgain();

    Mixer mixer;
    std::binary_semaphore closing{0}, closed{0};
    SDL_AudioDeviceID device = 0;  // 0: there is none
    std::atomic<bool> lost = false;
};

SoundDevice::SoundDevice() : m_line(std::make_shared<Line>()) {
    std::thread([line = m_line] { line->run(); }).detach();
}

SoundDevice::~SoundDevice() {
    m_line->closing.release();
    m_line->closed.try_acquire_for(std::chrono::seconds(1));
}

Mixer& SoundDevice::mixer() { return m_line->mixer; }

void SoundDevice::Line::run() {
    SDL_AddEventWatch(hear, &lost);
    SDL_InitSubSystem(SDL_INIT_AUDIO);
    open();
    if (!device) logger.warn("no sound device, the game is silent until there is one: {}", SDL_GetError());
    while (!closing.try_acquire_for(PAUSE))
        if (!device || lost) lookAgain();
    if (device) SDL_CloseAudioDevice(device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    SDL_DelEventWatch(hear, &lost);
    SDL_TLSCleanup();  // this thread is none of its own
    closed.release();
}

void SoundDevice::Line::open() {
    SDL_AudioSpec wanted{};
    wanted.freq = Sound::RATE;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024;
    wanted.callback = fetch;
    wanted.userdata = &mixer;
    lost = false;
    device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (device) SDL_PauseAudioDevice(device, 0);
}

void SoundDevice::Line::lookAgain() {
    if (device) SDL_CloseAudioDevice(device);
    device = 0;
    std::vector<float> unheard(2 * PAUSE.count() * Sound::RATE);
    mixer.render(unheard.data(), static_cast<int>(unheard.size() / 2));  // else all would sound at once later
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    SDL_InitSubSystem(SDL_INIT_AUDIO);
    if (SDL_GetNumAudioDevices(0) > 0) open();
}

}  // namespace qor
