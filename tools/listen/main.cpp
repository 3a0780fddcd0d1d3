/*
 * Plays a battle faster or slower than real time, as the machine allows, and mixes its sound tick
 * by tick into a WAV file. The battle sends its effects to an EffectCounter, which counts them and
 * passes them to the mixer, where the music already plays. Each tick is followed by a thirtieth of
 * a second of mixed sound. The samples stay in memory until the end, because the header at the
 * front needs their final size.
 */
#include <fmt/format.h>

#include <cmath>
#include <cstring>

#include "base/files.h"
#include "base/log.h"
#include "sound/sound_engine.h"
#include "tools/picture/shown_battle.h"
#include "tools/program.h"

using namespace qor;

namespace {

constexpr const char* USAGE =
    "usage: listen LEVEL DIFFICULTY FILE.wav [--orders FILE | --player NAME] [--at X] [--width PIXELS]\n"
    "              [--from TICK] [--until TICK] [--music PERCENT] [--effects PERCENT]\n"
    "Runs a battle and writes its sound to a file. Effects sound as if the screen began at column X of the\n"
    "map. Prints how often each effect was requested.\n";

// The 44 bytes in front of the samples, copied to the file as they lie in memory. So the order and
// sizes of the fields must stay, and the machine must be little-endian, as the format demands.
struct WaveHeader {
    // The first size leaves out the 8 bytes up to its own end: 44 - 8 = 36. For 4000 bytes of
    // samples it is 4036.
    explicit WaveHeader(uint32_t bytes) : size(36 + bytes), dataSize(bytes) {}

    char riff[4] = {'R', 'I', 'F', 'F'};
    uint32_t size;
    char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    uint32_t formatSize = 16;
    uint16_t format = 1, channels = 2;
    uint32_t rate = Sound::RATE, bytesPerSecond = 4 * Sound::RATE;
    uint16_t bytesPerFrame = 4, bitsPerSample = 16;
    char data[4] = {'d', 'a', 't', 'a'};
    uint32_t dataSize;
};

class EffectCounter : public SoundEngine {
public:
    using SoundEngine::SoundEngine;

    void _addSound(std::string_view id, std::optional<Point> position = {}) override {
        // Counted before the engine decides what to do with the effect, so the numbers show
        // requests, not sounds that were heard.
        ++requestCounts[std::string(id)];
        SoundEngine::_addSound(id, position);
    }

    std::map<std::string, int> requestCounts;
};

int write(const std::vector<std::string>& words) {
    if (words.size() < 3) throw ArgumentError(USAGE);
    ShownBattle::Options options{.level = words[0], .difficulty = words[1]};
    int left = 0, width = 1280, from = 0, until = 1 << 30, musicPercent = 27, effectsPercent = 80;
    readOptions(std::span(words).subspan(3), {{"--orders", &options.orders},
                                              {"--player", &options.player},
                                              {"--at", &left},
                                              {"--width", &width},
                                              {"--from", &from},
                                              {"--until", &until},
                                              {"--music", &musicPercent},
                                              {"--effects", &effectsPercent}});

    screenRandom() = Random();  // with a fixed seed, so that each run gives the same sounds
    const SoundDictionary sounds = _getSoundDictonary(assetsFolder() + "/sounds");
    Mixer mixer;
    // Decode all music now: the game's music engine can't decode as fast as this program needs it.
    if (const auto& music = sounds.soundtracks.at(ExternalSoundDataNames::SOUNDTRACK_FIGHT); !music.empty())
        mixer.play(Sound::read(music), musicPercent / 100.0, 0, 999);
    EffectCounter effects(&mixer, sounds, {double(left), 0, double(width), 560});
    effects._setVolume(effectsPercent / 100.0);
    ShownBattle battle(options, &effects);

    // Leaves room for the header, 22 values of 16 bits, which is filled in after the loop.
    std::vector<int16_t> file(sizeof(WaveHeader) / sizeof(int16_t));
    // Left and right samples alternate. At a rate of 44100, for example, a tick would take 2940
    // values, or 1470 for each side.
    std::vector<float> samples(2 * Sound::RATE / 30);
    float peak = 0;
    while (battle.run().result() == HeadlessBattle::RUNNING && battle.run().ticks() < until) {
        battle.tick();
        deleteReleased();
        mixer.render(samples.data(), static_cast<int>(samples.size() / 2));
        // Earlier ticks are mixed too, but not stored, so that music and effects are at the right
        // place when the recording starts. With --from 30 and --until 60, ticks 31 to 60 are
        // stored, which is one second.
        if (battle.run().ticks() <= from) continue;
        for (const float sample : samples) {
            // The cast cuts off the fraction: 0.5 becomes 16383.
            file.push_back(static_cast<int16_t>(32767 * sample));
            peak = std::max(peak, std::abs(sample));
        }
    }
    const size_t bytes = file.size() * sizeof(int16_t);
    const WaveHeader header(static_cast<uint32_t>(bytes - sizeof(WaveHeader)));
    std::memcpy(file.data(), &header, sizeof header);
    writeFile(words[2], {reinterpret_cast<const char*>(file.data()), bytes});
    // The counts cover the whole run, including the ticks before --from.
    for (const auto& [id, times] : effects.requestCounts) fmt::print("{:6} {}\n", times, id);
    fmt::print("{}: until tick {}, peak {:.2f}\n", words[2], battle.run().ticks(), peak);
    return 0;
}

}  // namespace

int main(int count, char** values) {
    addLogTarget(LogLevel::warn, logToStderr());
    return runProgram(count, values, write);
}
