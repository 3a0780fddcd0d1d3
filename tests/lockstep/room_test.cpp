/*
 * Checks that a room without a listener doesn't drop a message silently but logs a warning with
 * the callback's and sender's names.
 */
#include "lockstep/room.h"

#include <gtest/gtest.h>

#include "base/log.h"

namespace qor {
namespace {

TEST(RoomTest, AMessageWithoutAListenerIsLogged) {
    std::string log;
    addLogTarget(LogLevel::warn, [&](const LogEvent& event) { log = event.text; });
    EmptyRoom room;
    room._messageReceived("Alice", "_markCallback", {});
    // The target refers to the local `log`, so it has to go before the test returns.
    removeLogTargets();
    EXPECT_EQ(log, "no listener for _markCallback, sent by Alice");
}

}  // namespace
}  // namespace qor
