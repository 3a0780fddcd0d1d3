/*
 * Checks that stored values survive older formats, damaged files, several processes and a sudden
 * end of the game. Each test works in a temporary folder and usually writes with one CookieModel
 * and reads with a new one, so that the result comes from the files and not from memory.
 * ProfileModel and OptionsPersistenceModel are placed on top of a store to check progress and
 * options. The last two tests fork: the child writes while the parent reads or kills it.
 */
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
    // Puts bytes into a file without going through the store, replacing what was there. It hides
    // the system call of the same name within the tests.
    static void write(const std::string& path, const std::vector<uint8_t>& bytes) {
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    }
    // The level's number becomes its id, so win(1) is later found as "1".
    static std::shared_ptr<LevelResult> win(int level) {
        return std::make_shared<LevelResult>(std::make_shared<PlayedLevelInfo>(std::to_string(level), "easy"),
                                             true);
    }

    const TemporaryFolder home;
    // Isn't created here. Tests that place files in it before a store has written anything have to
    // create it first.
    const std::string folder = home.path + "/store";
    const std::string oldFile = folder + "/Qor";  // where older versions store all values
};

TEST_F(StoreTest, ValuesOfOlderVersionsAreRead) {
    std::filesystem::create_directories(folder);
    const std::vector<uint8_t> content{0x0C, 0x25, 0,   0,   0,   1, 0, 7,   'd', 'e',
                                       't',  'a',  'i', 'l', 's', 6, 7, 'l', 'o', 'w'};
    write(oldFile, content);
    CookieModel store(folder);
    EXPECT_EQ(store.getCookie("details"), amf::Value("low"));
    // From now on both files have a value for "details", and the newer one must win.
    store.setCookie("details", "high");
    EXPECT_EQ(store.getCookie("details"), amf::Value("high"));
    EXPECT_EQ(readFile(oldFile), content);  // unchanged, because older versions still use it
}

TEST_F(StoreTest, ProgressOfOlderVersionsIsRead) {
    std::filesystem::create_directories(folder);
    // The path of the source is relative, so the tests have to run in the folder that contains
    // tests/.
    std::filesystem::copy_file("tests/store/progress", folder + "/singleplayer:allUsers");
    CookieModel store(folder);
    EXPECT_TRUE(ProfileModel(store)._singleplayerProgress._isDificultyCompleted("camp1lev1", "easy"));
}

TEST_F(StoreTest, UnreadableValueDoesNotAffectOthers) {
    CookieModel store(folder);
    ProfileModel(store)._singleplayerProgress._addResult(win(1), "camp1");
    // Written after the store was created, so the damage can only be noticed when the value is
    // requested.
    write(folder + "/volume", {0x0A, 0x07, 3, 'N', 'e', 'w'});  // an object of an unknown class
    EXPECT_EQ(store.getCookie("volume"), amf::Value(amf::Undefined{}));
    EXPECT_EQ(store.damagedFile(), folder + "/volume.damaged");
    store.setCookie("details", "high");
    // A new store shows that the progress is still in the files, after both the damage and another
    // write.
    CookieModel later(folder);
    EXPECT_TRUE(ProfileModel(later)._singleplayerProgress._isLevelCompleted("1"));
}

// The folder is a symbolic link to itself, so it can't be opened. The same happens if it belongs to another
// user.
TEST_F(StoreTest, InaccessibleFolderIsTreatedAsEmpty) {
    std::filesystem::create_directory_symlink(folder, folder);
    CookieModel store(folder);
    EXPECT_EQ(store.getCookie("details"), amf::Value(amf::Undefined{}));
}

TEST_F(StoreTest, ValidOptionsAreRestoredAndInvalidOptionsAreIgnored) {
    OptionsModel options;
    options._saveSoundEffectsVolume(.5);
    options._saveMusicVolume(.1);
    options._saveMuted(true);
    options._saveGraphicDetails("high");
    CookieModel store(folder);
    OptionsPersistenceModel(store)._keep(options);
    CookieModel later(folder);
    const OptionsModel::Values stored = OptionsPersistenceModel(later)._kept();
    // The comparisons are exact, so the volumes must come back without any rounding.
    EXPECT_EQ(stored.sound._soundEffectsVolume, .5);
    EXPECT_EQ(stored.sound._musicVolume, .1);
    EXPECT_TRUE(stored.sound._muted);
    EXPECT_EQ(stored.details, "high");

    options._saveMusicVolume(1000);
    OptionsPersistenceModel(later)._keep(options);
    // An unusable volume gives .27, not the .1 that was stored before. The same happens below when
    // the whole value has the wrong type.
    EXPECT_EQ(OptionsPersistenceModel(later)._kept().sound._musicVolume, .27);
    later.setCookie("volume", "loud");
    EXPECT_EQ(OptionsPersistenceModel(later)._kept().sound._musicVolume, .27);
}

TEST_F(StoreTest, PreviousValueIsReadIfTheFileIsTruncated) {
    const std::string file = folder + "/details";
    CookieModel store(folder);
    store.setCookie("details", "low");
    const std::vector<uint8_t> previous = readFile(file);
    store.setCookie("details", "high");
    const std::vector<uint8_t> whole = readFile(file);
    // Tries each length from 0 to one byte less than the whole file; the complete file would
    // rightly give "high".
    for (size_t size = 0; size < whole.size(); ++size) {
        const std::vector<uint8_t> truncated(whole.begin(), whole.begin() + size);
        write(file, truncated);
        // Both files are written again in each round, so that no round depends on what the
        // previous one did to them.
        write(file + ".old", previous);
        CookieModel later(folder);
        ASSERT_EQ(later.getCookie("details"), amf::Value("low")) << size;
        ASSERT_EQ(readFile(later.damagedFile()), truncated);
    }
}

TEST_F(StoreTest, ResultsOfTwoProcessesAreBothStored) {
    CookieModel one(folder), other(folder);
    // Both profiles exist before either stores a result. The second doesn't know about level 1, so
    // storing level 2 must add to the file's content instead of replacing it.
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

TEST_F(StoreTest, ValueCanBeReadWhileAnotherProcessWritesIt) {
    CookieModel reader(folder);
    reader.setCookie("count", 0);
    const pid_t writer = fork();
    if (writer == 0) {
        CookieModel store(folder);
        for (int i = 1; i <= 200; ++i) store.setCookie("count", i);
        // Skips the destructors of the child's copies; `home` would otherwise delete the folder
        // that the parent is still using.
        _exit(0);
    }
    int last = 0;
    // Returns 0 as long as the child is running. Once the loop ends, the child has written its
    // last value, 200.
    while (waitpid(writer, nullptr, WNOHANG) == 0) {
        const int count = reader.getCookie("count").toInt();
        // The child only counts up, so a smaller number would mean that a read found an old,
        // missing or partial value.
        ASSERT_GE(count, last);
        last = count;
    }
    EXPECT_EQ(reader.damagedFile(), "");
    EXPECT_EQ(reader.getCookie("count"), amf::Value(200));
}

// A child process adds results, and reports each through a pipe once it is stored. When the process is
// killed, all reported results must exist, and at most one more.
TEST_F(StoreTest, KillingTheGameLosesNoStoredResult) {
    for (int round = 0; round < 50; ++round) {
        std::filesystem::remove_all(folder);
        int reports[2];
        ASSERT_EQ(pipe(reports), 0);
        const pid_t player = fork();
        if (player == 0) {
            CookieModel store(folder);
            ProfileModel profile(store);
            for (int level = 0;; ++level) {
                profile._singleplayerProgress._addResult(win(level), "camp1");
                // Reports only after the result is stored; the other order could report a result
                // that a kill then prevents. The :: is needed because StoreTest::write hides the
                // system call.
                if (::write(reports[1], "", 1) != 1) _exit(1);
            }
        }
        // Without this the parent would itself keep the pipe open for writing, and the last loop
        // of reads would never see its end.
        close(reports[1]);
        char byte;
        // Waits for the first report, so the kill hits a child that is busy storing results and
        // not one that is still starting.
        size_t won = static_cast<size_t>(read(reports[0], &byte, 1));
        // Spreads the kills over different moments of a write: 0, 37, 74, 111, 148, 185, 22
        // microseconds and so on. No delay occurs twice in 50 rounds.
        usleep(static_cast<useconds_t>(round * 37 % 200));
        kill(player, SIGKILL);
        // The child must be gone before the remaining reports are counted, so that the number is
        // final.
        waitpid(player, nullptr, 0);
        while (read(reports[0], &byte, 1) == 1) ++won;
        close(reports[0]);

        CookieModel store(folder);
        const size_t stored = ProfileModel(store)._singleplayerProgress._getAllResults().size();
        // One more is stored than reported if the kill came between storing and reporting.
        ASSERT_TRUE(stored == won || stored == won + 1) << stored << " of " << won;
        ASSERT_EQ(store.damagedFile(), "");
    }
}

}  // namespace
}  // namespace qor
