/*
 * Checks the game's sound files for length, loudness, peaks and clicks, and how the loading code
 * streams music and treats damaged files. The loudness tests pass each sound to measure(), which
 * filters every channel and adds up its energy, and compare the result with limits() or with a
 * track's own target. The files are found by a relative path, so the tests must run in the folder
 * that contains assets.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <fstream>
#include <map>
#include <numbers>
#include <thread>

#include "base/log.h"
#include "sound/sound_dictionary.h"

namespace qor {
namespace {

const std::filesystem::path FOLDER = "assets/sounds";

// Filters a signal so that its energy corresponds to the perceived loudness (K-weighting): a high shelf
// filter, then a high-pass filter.
class LoudnessFilter {
public:
    // The filters remember earlier samples, so each channel needs its own object and must pass its
    // samples in order.
    double filter(double sample) { return m_highPass.filter(m_shelf.filter(sample)); }

private:
    struct Filter {
        double b0, b1, b2, a1, a2, z1 = 0, z2 = 0;
        double filter(double x) {
            const double y = b0 * x + z1;
            // Needs the old z2, so it must come before the line that replaces z2.
            z1 = b1 * x - a1 * y + z2;
            z2 = b2 * x - a2 * y;
            return y;
        }
    };
    // Leaves low frequencies unchanged and multiplies high ones by gain, an amplitude factor:
    // 1.585 is about 4 dB. The coefficients are divided by a0, so Filter needs no a0 of its own.
    static Filter shelf(double k, double gain, double q) {
        const double middle = std::pow(gain, 0.4997), a0 = 1 + k / q + k * k;
        return {(gain + middle * k / q + k * k) / a0, 2 * (k * k - gain) / a0,
                (gain - middle * k / q + k * k) / a0, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
    }
    static Filter highPass(double k, double q) {
        const double a0 = 1 + k / q + k * k;
        return {1 / a0, -2 / a0, 1 / a0, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
    }
    // Corrects the shift of frequencies that comes with turning an analog filter into a digital
    // one. The frequency must be below half the sample rate.
    static double warp(double frequency) { return std::tan(std::numbers::pi * frequency / Sound::RATE); }

    Filter m_shelf = shelf(warp(1682), 1.585, 0.707);
    Filter m_highPass = highPass(warp(38), 0.5);
};

struct Measure {
    double peak = 0;
    double maxLoudness = -99;      // of the loudest fifth of a second, in dB relative to full scale
    double averageLoudness = -99;  // of the whole sound, in dB relative to full scale
};

Measure measure(const Sound& sound) {
    Measure found;
    // The extra fifth of a second stays zero, so the window in the second loop can slide past the
    // end of the sound. The channels' energies are added, not averaged: two equal channels count
    // as 3 dB louder than one.
    std::vector<double> energy(sound.frames() + Sound::RATE / 5);
    for (int channel = 0; channel < sound.channels(); ++channel) {
        LoudnessFilter filter;
        for (int64_t i = 0; i < sound.frames(); ++i) {
            const double sample = sound.samples()[i * sound.channels() + channel] / 32768.0;
            found.peak = std::max(found.peak, std::abs(sample));
            energy[i] += std::pow(filter.filter(sample), 2);
        }
    }
    double window = 0, sum = 0, highest = 0;
    for (size_t i = 0; i < energy.size(); ++i) {
        sum += energy[i];
        // A running sum of the last fifth of a second: the newest value comes in and the one that
        // is now too old goes out.
        window += energy[i] - (i >= Sound::RATE / 5 ? energy[i - Sound::RATE / 5] : 0);
        highest = std::max(highest, window);
    }
    // The divisor is the full window even for shorter sounds, so a steady sound of 0.05 s measures
    // 6 dB lower than one of 0.2 s. Adding 1e-12 avoids the logarithm of zero and gives silence
    // -120 dB, which the limits of "DefaultMuteSound" include.
    found.maxLoudness = 10 * std::log10(highest / (Sound::RATE / 5) + 1e-12);
    found.averageLoudness = 10 * std::log10(sum / static_cast<double>(sound.frames()) + 1e-12);
    return found;
}

struct Limits {
    double minLength, maxLength;      // seconds
    double minLoudness, maxLoudness;  // dB relative to full scale
};

// Battle sounds have similar loudness, so that large explosions don't drown out small shots. Sounds that
// repeat all the time are much quieter.
Limits limits(std::string_view id) {
    static const std::map<std::string_view, Limits> special = {
        {"DefaultMuteSound", {0.1, 0.1, -121, -90}},
        {"Radar", {0.5, 1, -34, -30}},
        {"Reaktor", {2.5, 3.4, -34, -30}},
        {"Zakladna_1", {3, 8, -34, -30}},
        {"Zakladna_2", {3, 8, -34, -30}},
        {"Tazba_surovin", {3, 8, -34, -30}},
        {"Parez_tazenie", {0.5, 1.2, -34, -29}},
        {"Otocka_1", {0.25, 0.35, -34, -30}},
        {"Otocka_2", {0.25, 0.35, -34, -30}},
        {"Gui_prijem_surovin", {0.02, 0.1, -39, -36}},
        {"MainMenu_RollOver_bigButton", {0.02, 0.1, -35, -31}},
        {"Victory_screen", {2, 4, -20, -16}},
        {"Fail_screen", {2, 4, -20, -16}},
    };
    const auto found = special.find(id);
    if (found != special.end()) return found->second;
    if (id.starts_with("Fire") || id.starts_with("Destroy")) return {0.2, 1.2, -24, -15.5};
    return {0.1, 1.2, -28.5, -16};
}

TEST(SoundFiles, EffectsHaveValidLengthAndLoudness) {
    const SoundDictionary sounds = _getSoundDictonary(FOLDER);
    EXPECT_EQ(sounds.effects.size(), 83u);
    for (const auto& [id, sound] : sounds.effects) {
        ASSERT_TRUE(sound) << id;
        const Limits allowed = limits(id);
        const Measure found = measure(*sound);
        EXPECT_EQ(sound->channels(), 1) << id;
        EXPECT_GE(sound->length(), 1000 * allowed.minLength) << id;
        EXPECT_LE(sound->length(), 1000 * allowed.maxLength) << id;
        EXPECT_GE(found.maxLoudness, allowed.minLoudness) << id;
        EXPECT_LE(found.maxLoudness, allowed.maxLoudness) << id;
        EXPECT_LE(found.peak, 0.65) << id;
        // Effects have one channel, so the last frame is also the last sample. At most 32 of 32768
        // is about 0.1% of full scale.
        EXPECT_LT(std::abs(sound->samples()[sound->frames() - 1]), 33) << id << " ends with a click";
    }
}

// The 20 sounds start within one second and play at the default volume.
TEST(SoundFiles, TwentyBattleSoundsTogetherDoNotClip) {
    const SoundDictionary sounds = _getSoundDictonary(FOLDER);
    std::vector<const Sound*> battle;
    for (const auto& [id, sound] : sounds.effects)
        if (id.starts_with("Fire") || id.starts_with("Destroy")) battle.push_back(sound.get());
    for (size_t first = 0; first < battle.size(); ++first) {
        // The last sound starts after 0.95 s and may last 1.2 s, so three seconds leave room to
        // spare.
        std::vector<double> mix(3 * Sound::RATE);
        for (int i = 0; i < 20; ++i) {
            // Steps of 7 mix sounds from all over the list. The 20 sounds differ if there are at
            // least 20 and their number isn't a multiple of 7.
            const Sound& sound = *battle[(first + i * 7) % battle.size()];
            for (int64_t at = 0; at < sound.frames(); ++at)
                mix[i * Sound::RATE / 20 + at] += 0.8 * sound.samples()[at] / 32768.0;
        }
        double peak = 0;
        for (const double sample : mix) peak = std::max(peak, std::abs(sample));
        EXPECT_LT(peak, 1) << "first sound: " << first;
    }
}

TEST(SoundFiles, SoundtracksRepeatWithoutAudibleGap) {
    struct Track {
        // 24500 frames per beat at 108 beats per minute are 44100 frames per second, so these
        // lengths depend on the sample rate. 34816 is rounded from 34815.8.
        int bar;  // length of a bar in frames
        double loudness;
    };
    // The battle's soundtrack is louder, because it must be audible among the battle's sounds.
    const std::map<std::string_view, Track> tracks = {
        {"_SoundTrack_Fight", {4 * 24500, -13}},      // 108 beats per minute
        {"_SoundTrack_MainMenu", {4 * 34816, -15}}};  // 76 beats per minute
    const SoundDictionary sounds = _getSoundDictonary(FOLDER);
    for (const auto& [id, track] : tracks) {
        const std::shared_ptr<const Sound> music = Sound::read(sounds.soundtracks.at(id));
        const Measure found = measure(*music);
        EXPECT_EQ(music->channels(), 2) << id;
        EXPECT_GE(music->length(), 90'000) << id;
        EXPECT_LE(music->length(), 240'000) << id;
        EXPECT_NEAR(found.averageLoudness, track.loudness, 1) << id;
        EXPECT_LE(found.peak, 0.9) << id;

        // The track must consist of whole bars. The step from its last to its first sample must not be much
        // greater than the steps before, or there would be a click.
        EXPECT_EQ(music->frames() % track.bar, 0) << id;
        for (int channel = 0; channel < 2; ++channel) {
            const auto sample = [&](int64_t frame) { return music->samples()[2 * frame + channel]; };
            const int64_t last = music->frames() - 1;
            int maxStep = 0;
            // If the greatest of the last 1000 steps is 200, the jump back to the start may be up
            // to 300.
            for (int64_t i = last - 1000; i < last; ++i)
                maxStep = std::max(maxStep, std::abs(sample(i + 1) - sample(i)));
            EXPECT_LE(std::abs(sample(0) - sample(last)), 1.5 * maxStep) << id;
        }
    }
}

TEST(SoundFiles, StreamedMusicRepeatsExactly) {
    const auto whole = Sound::read(FOLDER / "Radar.ogg"), music = Sound::stream(FOLDER / "Radar.ogg");
    const int channels = whole->channels();
    int64_t at = 0;
    // "Radar" lasts at most one second, so four seconds repeat it at least four times.
    for (int64_t left = 4 * Sound::RATE; left > 0;) {  // more than the decoder's buffer can hold
        // May return fewer than 1000 frames, or none while the decoder is behind; then the loop
        // yields and asks again. A span must not reach beyond the end of the file, because the
        // comparison would read past the samples of whole.
        const std::span<const int16_t> samples = music->next(at, 1000);
        ASSERT_TRUE(std::equal(samples.begin(), samples.end(), whole->samples() + at * channels)) << left;
        const auto frames = static_cast<int64_t>(samples.size()) / channels;
        left -= frames;
        at = (at + frames) % whole->frames();
        if (frames == 0) std::this_thread::yield();
    }
}

TEST(SoundFiles, MissingAndDamagedFilesAreLoggedOnce) {
    const std::filesystem::path folder = testing::TempDir() + "qor_sounds";
    std::filesystem::remove_all(folder);
    std::filesystem::copy(FOLDER, folder);
    std::filesystem::remove(folder / "Radar.ogg");
    std::filesystem::resize_file(folder / "Heal.ogg", 3000);
    std::filesystem::resize_file(folder / "Upgrade.ogg", 0);
    // Opening for both reading and writing keeps the existing content, so only seven bytes change.
    std::fstream(folder / "_SoundTrack_Fight.ogg", std::ios::in | std::ios::out | std::ios::binary)
        .seekp(1'000'000)
        .write("damaged", 7);

    std::vector<std::string> log;
    addLogTarget(LogLevel::warn, [&](const LogEvent& event) { log.emplace_back(event.text); });
    const SoundDictionary sounds = _getSoundDictonary(folder);
    removeLogTargets();
    // The checks below need no files: the effects are already loaded, and the soundtracks are only
    // compared as paths.
    std::filesystem::remove_all(folder);

    // One warning for each of the four files that were removed or damaged. Their ids stay in the
    // dictionary, so at() finds them.
    EXPECT_EQ(log.size(), 4u);
    for (const char* id : {"Radar", "Heal", "Upgrade"}) EXPECT_FALSE(sounds.effects.at(id)) << id;
    EXPECT_TRUE(sounds.effects.at("Zakaz"));
    EXPECT_EQ(sounds.soundtracks.at("_SoundTrack_Fight"), "");
    EXPECT_NE(sounds.soundtracks.at("_SoundTrack_MainMenu"), "");
}

}  // namespace
}  // namespace qor
