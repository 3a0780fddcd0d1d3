/*
 * Runs game commands through a Driver, from a script file or line by line from the standard input.
 * An error in a script file ends the run with a picture of the screen and the result 2, while the
 * interactive loop prints the error and reads on. As long as the driver is online, that loop plays
 * frames between the lines, so that the game keeps running.
 */
#include <fmt/format.h>
#include <poll.h>
#include <unistd.h>

#include <fstream>
#include <iostream>

#include "base/log.h"
#include "online/external_maps.h"
#include "tools/drive/driver.h"
#include "tools/program.h"

using namespace qor;

namespace {

constexpr const char* USAGE =
    "usage: drive [--window] SCRIPT\n"
    "Plays the game by the commands of a script, which tools/drive/driver.h lists: as fast as\n"
    "possible without a window, or in real time in a window. If a command fails, the screen is saved\n"
    "as drive_failure.png. If SCRIPT is -, reads commands from the standard input, prints a result for\n"
    "each, and continues after a failure.\n";

constexpr int FRAME = 33;  // milliseconds

bool isLineAvailable() {
    pollfd input{STDIN_FILENO, POLLIN, 0};
    // poll() can't see what std::cin has already read ahead, so that buffer is asked first. The
    // end of the input counts as available too: getline() then fails and ends the loop.
    return std::cin.rdbuf()->in_avail() > 0 || poll(&input, 1, FRAME) != 0;
}

// Without a server, the game stands still until the next line is available.
void playInteractively(Driver& driver) {
    std::ios::sync_with_stdio(false);
    for (std::string line;;) {
        while (driver.isOnline() && !isLineAvailable()) driver.frame();
        if (!std::getline(std::cin, line)) return;
        try {
            driver.run(line);
            fmt::print("done: {}\n", line);
        } catch (const std::exception& error) {
            fmt::print("failed: {}: {}\n", line, error.what());
        }
        // Otherwise a program that reads the results through a pipe could wait for one that is
        // still buffered.
        std::fflush(stdout);
    }
}

int play(const std::vector<std::string>& words) {
    const bool inWindow = !words.empty() && words[0] == "--window";
    if (words.size() != (inWindow ? 2 : 1)) throw ArgumentError(USAGE);
    if (*DEFAULT_MAP_LIST) loadExternalMaps(DEFAULT_MAP_LIST);
    Driver driver(inWindow);
    if (words.back() == "-") return playInteractively(driver), 0;
    std::ifstream script(words.back());
    if (!script) throw Error(words.back() + " can't be read");
    try {
        driver.runScript(script);
        return 0;
    } catch (const Error& error) {
        fmt::print(stderr, "{}\n", error.what());
        writePng(driver.screenshot(), "drive_failure.png");
        return 2;
    }
}

}  // namespace

int main(int count, char** values) {
    addLogTarget(LogLevel::warn, logToStderr());
    return runProgram(count, values, play);
}
