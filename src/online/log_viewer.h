#pragma once

#include <memory>
#include <string>

#include "base/log.h"
#include "base/signal.h"

namespace qor {

// Sends all that is logged to a viewer of log lines, which listens at an address that somebody has given. The
// game never waits for it: until it is there, and when it isn't, the latest events are kept.
class SOSLoggingTarget : public Listener {
public:
    // "host:port", or the host alone. Throws ArgumentError for what can't be one.
    explicit SOSLoggingTarget(const std::string& viewer = "localhost", size_t maxHistory = 20);
    ~SOSLoggingTarget();

    void logEvent(const LogEvent& event);  // from any thread
    void poll();                           // once a frame: lines leave in here

    static void _setId(const std::string& player);  // who says so, from now on

private:
    struct Line;
    std::unique_ptr<Line> m_line;
};

}  // namespace qor
