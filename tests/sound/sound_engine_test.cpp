#include "sound/sound_engine.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/errors.h"
#include "sound/music_engine.h"

namespace qor {
namespace {

constexpr double LEVEL = 0.01;

// All effects are replaced by a constant signal of one second, so that the tests can calculate from the
// mixer's output how many effects are playing and how loud.
class SoundEngineTest : public testing::Test {
protected:
    SoundEngineTest() {
        const auto constant = [](double level) {
            return std::make_shared<Sound>(
                1, std::vector<int16_t>(Sound::RATE, static_cast<int16_t>(level * 32768)));
        };
        for (const std::string_view id : _getAllSoundNames())
            if (!id.starts_with("_SoundTrack")) sounds.effects[id] = constant(LEVEL);
        sounds.effects["DefaultSound"] = sounds.effects["DefaultMuteSound"] = constant(4 * LEVEL);
        sounds.effects["Upgrade"] = nullptr;  // as if its file were damaged
        engine._setVolume(1);
    }

    void addDifferent(int count) {
        for (const auto& [id, sound] : sounds.effects)
            if (id.starts_with("Fire") || id.starts_with("Destroy"))
                if (count-- > 0) engine._addSound(id);
    }
    void pass(double seconds) {
        std::vector<float> out(2 * static_cast<int>(seconds * Sound::RATE));
        mixer.render(out.data(), static_cast<int>(out.size() / 2));
    }
    // Returns the current volume of the left and right channel. An effect at full volume counts as 1.
    std::pair<double, double> volumes() {
        std::vector<float> out(2 * 1200);
        mixer.render(out.data(), 1200);
        return {out[2398] / LEVEL, out[2399] / LEVEL};
    }
    double totalVolume() { return std::round(volumes().first * 10) / 10; }

    Mixer mixer;
    SoundDictionary sounds;
    SoundEngine engine{&mixer, sounds, {0, 0, 1024, 560}};
};

TEST_F(SoundEngineTest, VolumeAndPanningDependOnThePositionOfTheEffect) {
    struct Case {
        Point at;
        double volume, pan;
    };
    for (const auto& [at, volume, pan] : std::initializer_list<Case>{
             {{512, 280}, 1, 0},
             {{0, 280}, 1, 0},
             {{1030, 280}, 0.94, 0.6},
             {{-6, 280}, 0.94, -0.6},
             {{1080, 280}, 0.44, 0.93},
             {{500, 700}, 1, 0},
             {{512, 5000}, 0.1, 0},
         }) {
        engine._addSound("Radar", at);
        const auto [left, right] = volumes();
        EXPECT_NEAR(left, volume * std::min(1.0, 1 - pan), 0.01) << at.x << ", " << at.y;
        EXPECT_NEAR(right, volume * std::min(1.0, 1 + pan), 0.01) << at.x << ", " << at.y;
        pass(1);
    }
    engine._chageViewSizeAndPlace({1000, 0, 1024, 560});
    engine._addSound("Radar", Point{1512, 280});
    EXPECT_EQ(totalVolume(), 1);
}

TEST_F(SoundEngineTest, OfTwentyEffectsTheOneNearestItsEndIsReplaced) {
    engine._addSound("Radar");
    pass(0.06);
    engine._addSound("Reaktor");
    pass(0.05);
    addDifferent(20);
    EXPECT_EQ(totalVolume(), 20);
    pass(0.65);
    engine._addSound("Heal");  // not played, because less than 80 % of each effect is over
    EXPECT_EQ(totalVolume(), 20);
    pass(0.08);
    engine._addSound("Heal", Point{512, 5000});  // replaces "Radar", the older one
    EXPECT_EQ(totalVolume(), 19.1);
    // If "Radar" hadn't been replaced, it would end now and the volume would fall.
    pass(0.07);
    EXPECT_EQ(totalVolume(), 19.1);
}

TEST_F(SoundEngineTest, ManyEqualEffectsDoNotDrownOutOthers) {
    for (int i = 0; i < 10; ++i) engine._addSound("Fire1_Tank");
    pass(0.05);
    const double column = totalVolume();
    EXPECT_GT(column, 2);
    EXPECT_LT(column, 5);
    engine._addSound("Heal");
    EXPECT_NEAR(totalVolume(), column + 1, 0.01);
    pass(1);
    for (int i = 0; i < 10; ++i) engine._addSound("Fire1_Tank", Point{512, 5000});
    pass(0.05);
    const double distant = totalVolume();
    engine._addSound("Fire1_Tank");  // a near effect is loud even if many distant ones are playing
    pass(0.05);
    EXPECT_GT(totalVolume(), distant + 0.8);
}

TEST_F(SoundEngineTest, UnknownIdsPlayALoudErrorSound) {
    addDifferent(20);
    pass(0.01);
    engine._addSound("Haal");
    EXPECT_EQ(totalVolume(), 19 + 8);
    engine._addSound("_SoundTrack_Fight");  // isn't an effect: plays the error sound again
    EXPECT_EQ(totalVolume(), 19 + 8);
    engine._addSound("Heal");
    EXPECT_EQ(totalVolume(), 19 + 8);
}

TEST_F(SoundEngineTest, SirenIsPlayedEvenIfTooManyEffectsArePlaying) {
    addDifferent(20);
    pass(0.01);
    for (const auto& [id, references] : {std::pair("Heal", 1), {"Gui_sirena", 2}}) {
        engine._addSound(id);
        EXPECT_EQ(sounds.effects.at(id).use_count(), references)
            << id << ": the mixer refers to playing sounds";
    }
}

TEST_F(SoundEngineTest, VolumeAndMuteOnlyAffectNewEffects) {
    engine._setVolume(0.5);
    engine._addSound("Radar");
    engine._mute(true);
    EXPECT_TRUE(engine._mute());
    engine._addSound("Heal");
    EXPECT_EQ(totalVolume(), 0.5);
    engine._mute(false);
    engine._addSound("Heal");
    EXPECT_EQ(totalVolume(), 1);
    engine._mute(true);
    engine._setVolume(0.2);
    EXPECT_FALSE(engine._mute());
    engine._addSound("Reaktor");
    EXPECT_EQ(totalVolume(), 1.2);
}

TEST_F(SoundEngineTest, MissingFilesAndAMissingMixerAreIgnored) {
    for (int i = 0; i < 30; ++i) engine._addSound("Upgrade");
    engine._addSound("Heal");
    EXPECT_EQ(totalVolume(), 1);

    SoundEngine silent(nullptr, sounds, {});
    silent._setVolume(1);
    silent._addSound("Heal");
    MusicEngine music(nullptr, sounds);
    music._playMusic("_SoundTrack_Fight");
    music._setVolume(0.3);
}

class MusicEngineTest : public testing::Test {
protected:
    MusicEngineTest() {
        // Use a short sound of constant volume as music.
        sounds.soundtracks["_SoundTrack_MainMenu"] = "assets/sounds/DefaultSound.ogg";
        sounds.soundtracks["_SoundTrack_Fight"] = "";  // as if its file were damaged
    }

    // Returns the peak level of half a second, which is longer than the sound. Repeats this while there is
    // silence, because the decoder may be slow on a busy machine.
    double peak(int maxTries = 50) {
        std::vector<float> out(Sound::RATE);
        double highest = 0;
        for (int tries = 0; tries < maxTries && highest == 0; ++tries) {
            if (tries) std::this_thread::sleep_for(std::chrono::milliseconds(200));
            mixer.render(out.data(), 1000);  // lets changes of volume settle
            mixer.render(out.data(), Sound::RATE / 2);
            for (const float sample : out) highest = std::max<double>(highest, std::abs(sample));
        }
        return highest;
    }

    Mixer mixer;
    SoundDictionary sounds;
    MusicEngine engine{&mixer, sounds};
};

TEST_F(MusicEngineTest, MusicRepeatsAndFollowsVolumeAndMute) {
    engine._playMusic("_SoundTrack_MainMenu");
    const double full = peak();
    EXPECT_GT(full, 0.05);
    engine._setVolume(0.5);
    EXPECT_NEAR(peak(), full / 2, 0.001);

    engine._mute(true);
    EXPECT_EQ(peak(3), 0);
    engine._setVolume(0.25);  // makes the music audible, although _mute() stays true
    EXPECT_TRUE(engine._mute());
    EXPECT_NEAR(peak(), full / 4, 0.001);
    engine._mute(true);
    EXPECT_EQ(peak(3), 0);
    engine._mute(false);
    EXPECT_NEAR(peak(), full / 4, 0.001);

    EXPECT_THROW(engine._playMusic("Radar"), ArgumentError);
    EXPECT_NEAR(peak(), full / 4, 0.001);
    engine._playMusic("_SoundTrack_Fight");
    EXPECT_EQ(peak(3), 0);
}

}  // namespace
}  // namespace qor
