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
    "Writes what a player hears of a battle who sees the battlefield from X on, and tells how often each\n"
    "effect was asked for.\n";

// How a WAVE file begins.
struct WaveHead {
    explicit WaveHead(uint32_t bytes) : size(36 + bytes), dataSize(bytes) {}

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

class CountedEffects : public SoundEngine {
public:
    using SoundEngine::SoundEngine;

    void _addSound(std::string_view id, std::optional<Point> position = {}) override {
        ++asked[std::string(id)];
        SoundEngine::_addSound(id, position);
    }

    std::map<std::string, int> asked;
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

    screenDice() = Random();  // the same sounds at each call
    const SoundDictionary sounds = _getSoundDictonary(assetsFolder() + "/sounds");
    Mixer mixer;
    // Not by way of the music engine, which decodes while it plays: here it would be overtaken.
    if (const auto& music = sounds.soundtracks.at(ExternalSoundDataNames::SOUNDTRACK_FIGHT); !music.empty())
        mixer.play(Sound::read(music), musicPercent / 100.0, 0, 999);
    CountedEffects effects(&mixer, sounds, {double(left), 0, double(width), 560});
    effects._setVolume(effectsPercent / 100.0);
    ShownBattle battle(options, &effects);

    std::vector<int16_t> file(sizeof(WaveHead) / sizeof(int16_t));
    std::vector<float> heard(2 * Sound::RATE / 30);
    float peak = 0;
    while (battle.run().result() == HeadlessBattle::RUNNING && battle.run().ticks() < until) {
        battle.tick();
        deleteReleased();
        mixer.render(heard.data(), static_cast<int>(heard.size() / 2));
        if (battle.run().ticks() <= from) continue;
        for (const float sample : heard) {
            file.push_back(static_cast<int16_t>(32767 * sample));
            peak = std::max(peak, std::abs(sample));
        }
    }
    const size_t bytes = file.size() * sizeof(int16_t);
    const WaveHead head(static_cast<uint32_t>(bytes - sizeof(WaveHead)));
    std::memcpy(file.data(), &head, sizeof head);
    writeFile(words[2], {reinterpret_cast<const char*>(file.data()), bytes});
    for (const auto& [id, times] : effects.asked) fmt::print("{:6} {}\n", times, id);
    fmt::print("{}: until tick {}, peak {:.2f}\n", words[2], battle.run().ticks(), peak);
    return 0;
}

}  // namespace

int main(int count, char** values) {
    addLogTarget(LogLevel::warn, logToStderr());
    return runProgram(count, values, write);
}
