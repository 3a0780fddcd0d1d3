#include <fmt/format.h>

#include <fstream>

#include "base/log.h"
#include "tools/drive/driver.h"
#include "tools/program.h"

using namespace qor;

namespace {

constexpr const char* USAGE =
    "usage: drive SCRIPT\n"
    "Plays the game without a window, by the lines of a file: see tools/drive/driver.h. Where one fails, "
    "the\n"
    "screen is kept in drive_failure.png.\n";

int play(const std::vector<std::string>& words) {
    if (words.size() != 1) throw ArgumentError(USAGE);
    std::ifstream script(words[0]);
    if (!script) throw Error(words[0] + " can't be read");
    Driver driver;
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
