#include "sound/sound_device.h"

#include <SDL.h>

#include <chrono>
#include <semaphore>
#include <thread>

#include "base/log.h"

namespace qor {
namespace {

constexpr Logger logger("sound.SoundDevice");
constexpr std::chrono::seconds CHECK_INTERVAL(3);

void renderAudio(void* mixer, Uint8* out, int bytes) {
    static_cast<Mixer*>(mixer)->render(reinterpret_cast<float*>(out), bytes / 8);
}

// Sets the flag `lost` when the sound card is unplugged or the system's sound server ends.
int SDLCALL onEvent(void* lost, SDL_Event* event) {
    if (event->type == SDL_AUDIODEVICEREMOVED && !event->adevice.iscapture)
        *static_cast<std::atomic<bool>*>(lost) = true;
    return 0;
}

}  // namespace

// A thread that makes all calls to SDL's sound functions, because they can hang. If the thread doesn't end in
// time, the program ends without it.
struct SoundDevice::Worker {
    void run();
    void open();
    void reopen();

    Mixer mixer;
    std::binary_semaphore closing{0}, closed{0};
    SDL_AudioDeviceID device = 0;  // 0 if no device is open
    std::atomic<bool> lost = false;
};

SoundDevice::SoundDevice() : m_worker(std::make_shared<Worker>()) {
    std::thread([worker = m_worker] { worker->run(); }).detach();
}

SoundDevice::~SoundDevice() {
    m_worker->closing.release();
    m_worker->closed.try_acquire_for(std::chrono::seconds(1));
}

Mixer& SoundDevice::mixer() { return m_worker->mixer; }

void SoundDevice::Worker::run() {
    SDL_AddEventWatch(onEvent, &lost);
    SDL_InitSubSystem(SDL_INIT_AUDIO);
    open();
    if (!device) logger.warn("no sound device found, retrying every 3 seconds: {}", SDL_GetError());
    while (!closing.try_acquire_for(CHECK_INTERVAL))
        if (!device || lost) reopen();
    if (device) SDL_CloseAudioDevice(device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    SDL_DelEventWatch(onEvent, &lost);
    SDL_TLSCleanup();  // SDL only does this for threads that it has created
    closed.release();
}

void SoundDevice::Worker::open() {
    SDL_AudioSpec wanted{};
    wanted.freq = Sound::RATE;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024;
    wanted.callback = renderAudio;
    wanted.userdata = &mixer;
    lost = false;
    device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (device) SDL_PauseAudioDevice(device, 0);
}

void SoundDevice::Worker::reopen() {
    if (device) SDL_CloseAudioDevice(device);
    device = 0;
    // Discard the sound of the last 3 seconds, else all waiting sounds would start together once there is a
    // sound card.
    std::vector<float> skipped(2 * CHECK_INTERVAL.count() * Sound::RATE);
    mixer.render(skipped.data(), static_cast<int>(skipped.size() / 2));
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    SDL_InitSubSystem(SDL_INIT_AUDIO);
    if (SDL_GetNumAudioDevices(0) > 0) open();
}

}  // namespace qor
