#include <fmt/format.h>

#include <fstream>

#include "base/log.h"
#include "tools/drive/driver.h"
#include "tools/program.h"

using namespace qor;

namespace {

constexpr const char* USAGE =
    "usage: drive [--window] SCRIPT\n"
    "Plays the game by the lines of a file, unseen and as fast as it can, or in a window: see\n"
    "tools/drive/driver.h. Where a line fails, the screen is kept in drive_failure.png.\n";

int play(const std::vector<std::string>& words) {
    const bool inWindow = !words.empty() && words[0] == "--window";
    if (words.size() != (inWindow ? 2 : 1)) throw ArgumentError(USAGE);
    std::ifstream script(words.back());
    if (!script) throw Error(words.back() + " can't be read");
    Driver driver(inWindow);
    try {
        driver.runScript(script);
    } catch (const Error&) {
        writePng(driver.picture(), "drive_failure.png");
        throw;
    }
    return 0;
}

}  // namespace

int main(int count, char** values) {
    addLogTarget(LogLevel::warn, logToStderr());
    return runProgram(count, values, play);
}
