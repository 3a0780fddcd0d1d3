/*
 * Runs the picture program as a separate process to check that its result doesn't depend on the
 * current folder or on write access to the build folder, and that it names a missing folder and
 * fails.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "base/files.h"
#include "server/temporary_folder.h"

TEST(Programs, StartInAnyFolderAndWithReadOnlyFiles) {
    const qor::TemporaryFolder folder;
    const std::string build = "'" + qor::programPath("..") + "'", file = folder.path + "/picture.png";
    const auto draw = [&](const std::string& commandPrefix) {
        // Ignore memory leaks of Fontconfig.
        const std::string command = commandPrefix + " env ASAN_OPTIONS=detect_leaks=0 " + build +
                                    "/bin/picture camp1lev5 normal 1 " + file + " > /dev/null";
        EXPECT_EQ(std::system(command.c_str()), 0);
        return qor::readFile(file);
    };
    const auto here = draw("");
    EXPECT_EQ(here, draw("cd / &&"));
    if (std::system("unshare -rm true") != 0) GTEST_SKIP() << "Mounting is not allowed on this machine.";
    // The shell gets the build folder as $0 and the drawing command as $@. It mounts the folder on
    // itself, read-only and only in its own namespace, and then runs the command.
    EXPECT_EQ(here, draw("unshare -rm sh -c 'mount --bind -o ro \"$0\" \"$0\" && exec \"$@\"' " + build));
}

TEST(Programs, MissingAssetsAreReportedAtTheStart) {
    const qor::TemporaryFolder folder;
    const std::string program = folder.path + "/bin/picture", output = folder.path + "/output";
    std::filesystem::create_directory(folder.path + "/bin");
    std::filesystem::copy_file(qor::programPath("picture"), program);
    // With data linked beside bin, assets is the one folder left to complain about.
    std::filesystem::create_symlink(qor::dataFolder(), folder.path + "/data");
    EXPECT_NE(std::system((program + " camp1lev5 normal 1 /dev/null 2> " + output).c_str()), 0);
    EXPECT_EQ(qor::readTextFile(output), folder.path + "/assets is missing\n");
}
