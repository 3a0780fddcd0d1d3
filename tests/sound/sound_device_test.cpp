/*
 * Runs SoundDevice with replaced SDL audio functions. The semaphore is released whenever a device
 * starts, so a test can wait for the next attempt after a failure or a removal.
 */
#include "sound/sound_device.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <semaphore>
#include <thread>

using namespace qor;
using namespace std::chrono_literals;

namespace {

std::atomic<bool> hangs;
std::atomic<int> openCalls;
std::counting_semaphore<> playing{0};

}  // namespace

// These functions replace SDL's. The first attempt to open a device fails.
SDL_AudioDeviceID SDL_OpenAudioDevice(const char*, int, const SDL_AudioSpec*, SDL_AudioSpec*, int) {
    // Far longer than the 30 seconds that the test allows.
    if (hangs) std::this_thread::sleep_for(1h);
    // Returns the old count: first 0, which means failure in SDL, then 1, 2 and so on as device
    // ids.
    return openCalls++;
}
int SDL_GetNumAudioDevices(int) { return 1; }
void SDL_PauseAudioDevice(SDL_AudioDeviceID, int) { playing.release(); }

TEST(SoundDevice, DeviceIsOpenedIfItAppearsLaterOrWasUnplugged) {
    SDL_InitSubSystem(SDL_INIT_EVENTS);  // in the game, the window does this
    SoundDevice device;
    EXPECT_TRUE(playing.try_acquire_for(30s));
    SDL_Event event = {};
    event.type = SDL_AUDIODEVICEREMOVED;
    SDL_PushEvent(&event);
    EXPECT_TRUE(playing.try_acquire_for(30s));
}

TEST(SoundDevice, HangingDeviceDoesNotPreventClosingTheGame) {
    hangs = true;
    const auto start = std::chrono::steady_clock::now();
    { SoundDevice device; }
    EXPECT_LT(std::chrono::steady_clock::now() - start, 30s);
}
