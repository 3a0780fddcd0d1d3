/*
 * Checks that the memory use is logged as a warning only after a large block has been allocated.
 */
#include "base/memory.h"

#include <gmock/gmock.h>

#include <vector>

#include "base/log.h"

using namespace qor;

TEST(Memory, WarningIsLoggedOnlyAboveTheLimit) {
    std::string log;
    addLogTarget(LogLevel::warn, [&log](const LogEvent& event) { log += event.text; });
    _logSystemMemory("before");
    EXPECT_EQ(log, "");
    // 220 MB filled with ones, so that the memory is really in use; it has to live until the
    // second call.
    const std::vector<char> large(220 << 20, 1);
    _logSystemMemory("after");
    EXPECT_THAT(log, testing::MatchesRegex("privateMemory 2[0-9]+ MB, totalMemory [0-9]+ MB, "
                                           "freeMemory [0-9]+ MB \\(after\\)"));
    removeLogTargets();
}
