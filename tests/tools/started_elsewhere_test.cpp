/*
 * Draws the same picture from the current folder and from the root folder and expects equal files,
 * so the program must find its own files wherever it is started.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "base/files.h"

TEST(Programs, FindTheirFilesFromWhereverTheyAreStarted) {
    namespace fs = std::filesystem;
    const std::string program = qor::programBeside("picture");
    const fs::path folder = fs::temp_directory_path() / "qor_started_elsewhere";
    fs::create_directories(folder);
    const auto draw = [&](const fs::path& from, const char* name) {
        // Fontconfig's leaks are of no interest.
        const std::string command = "cd '" + from.string() + "' && ASAN_OPTIONS=detect_leaks=0 '" + program +
                                    "' camp1lev5 normal 1 " + (folder / name).string() + " > /dev/null";
        EXPECT_EQ(std::system(command.c_str()), 0);
        return qor::readFile((folder / name).string());
    };
    EXPECT_EQ(draw(fs::current_path(), "here.png"), draw("/", "elsewhere.png"));
    fs::remove_all(folder);
}
