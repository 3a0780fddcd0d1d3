#pragma once

#include <memory>
#include <string>

#include "base/log.h"
#include "base/signal.h"

namespace qor {

// Sends log messages to a log viewer over TCP, without blocking. Until the viewer is connected, the latest
// messages are kept.
class SOSLoggingTarget : public Listener {
public:
    // `viewer` is "host" or "host:port". Throws ArgumentError if it is invalid.
    explicit SOSLoggingTarget(const std::string& viewer = "localhost", size_t maxHistory = 20);
    ~SOSLoggingTarget();

    void logEvent(const LogEvent& event);  // may be called from any thread
    void poll();                           // sends the messages; call once a frame

    static void _setId(const std::string& player);  // the player's name for all later log messages

private:
    struct Connection;
    std::unique_ptr<Connection> m_connection;
};

}  // namespace qor
