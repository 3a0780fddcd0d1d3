#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>

#include "base/files.h"
#include "server/temporary_folder.h"
#include "store/cookies.h"
#include "store/options.h"
#include "store/profile.h"

namespace qor {
namespace {

struct StoreTest : testing::Test {
    static void write(const std::string& path, const std::vector<uint8_t>& bytes) {
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    }
    static std::shared_ptr<LevelResult> win(int level) {
        return std::make_shared<LevelResult>(std::make_shared<PlayedLevelInfo>(std::to_string(level), "easy"),
                                             true);
    }

    const TemporaryFolder home;
    const std::string folder = home.path + "/store";
    const std::string former = folder + "/Qor";
};

TEST_F(StoreTest, FindsWhatFormerVersionsKept) {
    std::filesystem::create_directories(folder);
    const std::vector<uint8_t> content{0x0C, 0x25, 0,   0,   0,   1, 0, 7,   'd', 'e',
                                       't',  'a',  'i', 'l', 's', 6, 7, 'l', 'o', 'w'};
    write(former, content);
    CookieModel store(folder);
    EXPECT_EQ(store.getCookie("details"), amf::Value("low"));
    store.setCookie("details", "high");
    EXPECT_EQ(store.getCookie("details"), amf::Value("high"));
    EXPECT_EQ(readFile(former), content);  // which they go on with
}

TEST_F(StoreTest, WhatWasWonWithFormerVersionsStaysWon) {
    std::filesystem::create_directories(folder);
    std::filesystem::copy_file("tests/store/progress", folder + "/singleplayer:allUsers");
    CookieModel store(folder);
    EXPECT_TRUE(ProfileModel(store)._singleplayerProgress._isDificultyCompleted("camp1lev1", "easy"));
}

// A later version may keep what this one doesn't know.
TEST_F(StoreTest, AValueThatCantBeReadCostsNoOther) {
    CookieModel store(folder);
    ProfileModel(store)._singleplayerProgress._addResult(win(1), "camp1");
    write(folder + "/volume", {0x0A, 0x07, 3, 'N', 'e', 'w'});
    EXPECT_EQ(store.getCookie("volume"), amf::Value(amf::Undefined{}));
    EXPECT_EQ(store.damagedFile(), folder + "/volume.damaged");
    store.setCookie("details", "high");
    CookieModel later(folder);
    EXPECT_TRUE(ProfileModel(later)._singleplayerProgress._isLevelCompleted("1"));
}

// It may belong to somebody else. A link to itself can't be entered either.
TEST_F(StoreTest, AFolderThatCantBeEnteredKeepsNobodyFromPlaying) {
    std::filesystem::create_directory_symlink(folder, folder);
    CookieModel store(folder);
    EXPECT_EQ(store.getCookie("details"), amf::Value(amf::Undefined{}));
}

TEST_F(StoreTest, OptionsComeBackAndNonsenseDoesNot) {
    OptionsModel options;
    options._saveSoundEffectsVolume(.5);
    options._saveMusicVolume(.1);
    options._saveMuted(true);
    options._saveGraphicDetails("high");
    CookieModel store(folder);
    OptionsPersistenceModel(store)._keep(options);
    CookieModel later(folder);
    const OptionsModel::Values kept = OptionsPersistenceModel(later)._kept();
    EXPECT_EQ(kept.sound._soundEffectsVolume, .5);
    EXPECT_EQ(kept.sound._musicVolume, .1);
    EXPECT_TRUE(kept.sound._muted);
    EXPECT_EQ(kept.details, "high");

    options._saveMusicVolume(1000);
    OptionsPersistenceModel(later)._keep(options);
    EXPECT_EQ(OptionsPersistenceModel(later)._kept().sound._musicVolume, .27);
    later.setCookie("volume", "loud");
    EXPECT_EQ(OptionsPersistenceModel(later)._kept().sound._musicVolume, .27);
}

// A disk may damage the file: then the state before is there, and the file lies aside.
TEST_F(StoreTest, CutAtAnyLengthItFindsTheStateBefore) {
    const std::string file = folder + "/details";
    CookieModel store(folder);
    store.setCookie("details", "low");
    const std::vector<uint8_t> before = readFile(file);
    store.setCookie("details", "high");
    const std::vector<uint8_t> whole = readFile(file);
    for (size_t size = 0; size < whole.size(); ++size) {
        const std::vector<uint8_t> cut(whole.begin(), whole.begin() + size);
        write(file, cut);
        write(file + ".old", before);
        CookieModel later(folder);
        ASSERT_EQ(later.getCookie("details"), amf::Value("low")) << size;
        ASSERT_EQ(readFile(later.damagedFile()), cut);
    }
}

TEST_F(StoreTest, TwoProgramsLoseNothingOfEachOther) {
    CookieModel one(folder), other(folder);
    ProfileModel first(one), second(other);
    first._singleplayerProgress._addResult(win(1), "camp1");
    other.setCookie("details", "low");
    second._singleplayerProgress._addResult(win(2), "camp1");
    CookieModel later(folder);
    const ProfileModel all(later);
    EXPECT_TRUE(all._singleplayerProgress._isLevelCompleted("1"));
    EXPECT_TRUE(all._singleplayerProgress._isLevelCompleted("2"));
    EXPECT_EQ(later.getCookie("details"), amf::Value("low"));
}

TEST_F(StoreTest, IsReadWhileAnotherProgramWrites) {
    CookieModel reader(folder);
    reader.setCookie("count", 0);
    const pid_t writer = fork();
    if (writer == 0) {
        CookieModel store(folder);
        for (int i = 1; i <= 200; ++i) store.setCookie("count", i);
        _exit(0);
    }
    int last = 0;
    while (waitpid(writer, nullptr, WNOHANG) == 0) {
        const int count = reader.getCookie("count").toInt();
        ASSERT_GE(count, last);
        last = count;
    }
    EXPECT_EQ(reader.damagedFile(), "");
    EXPECT_EQ(reader.getCookie("count"), amf::Value(200));
}

// What was told as won is there, and at most the one result more that was just being kept.
TEST_F(StoreTest, KilledAtAnyMomentItKeepsWhatWasWon) {
    for (int round = 0; round < 50; ++round) {
        std::filesystem::remove_all(folder);
        int told[2];
        ASSERT_EQ(pipe(told), 0);
        const pid_t player = fork();
        if (player == 0) {
            CookieModel store(folder);
            ProfileModel profile(store);
            for (int level = 0;; ++level) {
                profile._singleplayerProgress._addResult(win(level), "camp1");
                if (::write(told[1], "", 1) != 1) _exit(1);
            }
        }
        close(told[1]);
        char byte;
        size_t won = static_cast<size_t>(read(told[0], &byte, 1));
        usleep(static_cast<useconds_t>(round * 37 % 200));
        kill(player, SIGKILL);
        waitpid(player, nullptr, 0);
        while (read(told[0], &byte, 1) == 1) ++won;
        close(told[0]);

        CookieModel store(folder);
        const size_t kept = ProfileModel(store)._singleplayerProgress._getAllResults().size();
        ASSERT_TRUE(kept == won || kept == won + 1) << kept << " of " << won;
        ASSERT_EQ(store.damagedFile(), "");
    }
}

}  // namespace
}  // namespace qor
