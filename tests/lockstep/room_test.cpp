#include "lockstep/room.h"

#include <gtest/gtest.h>

#include "base/log.h"

namespace qor {
namespace {

TEST(RoomTest, SaysWhatNobodyWaitsFor) {
    std::string log;
    addLogTarget(LogLevel::warn, [&](const LogEvent& event) { log = event.text; });
    EmptyRoom room;
    room._messageReceived("Alice", "_markCallback", {});
    removeLogTargets();
    EXPECT_EQ(log, "nobody waits for _markCallback, which Alice has sent");
}

}  // namespace
}  // namespace qor
