#pragma once

#include <memory>
#include <string>

#include "base/log.h"
#include "campaign/levels.h"

namespace qor {

class Network;

// Reports the game's screens and events to a page view counter on the web, as paths such as "/menu/options".
// Errors are only logged.
class AnalyticsTracker {
public:
    // `counter` is the page view counter's URL, such as "https://example.org/count?p=", to which the reported
    // path is appended. The URL may end with "#" and the fingerprint of a self-signed certificate. If it is
    // empty, nothing is sent. Throws ArgumentError if it is invalid.
    explicit AnalyticsTracker(const std::string& counter = "");
    AnalyticsTracker(AnalyticsTracker&&);
    AnalyticsTracker& operator=(AnalyticsTracker&&);
    ~AnalyticsTracker();

    void _logMenuScreenChanged(const std::string& path) { send(path, LogLevel::error); }
    void _trackPageview(const std::string& path) { send(path, LogLevel::warn); }
    void _trackEvent(const std::string& category, const std::string& action, const std::string& label);
    void _setIsLoggedInState(bool isLoggedIn);
    void _trackSingleplayerStart(const ChosenLevel& level);
    void _trackSingleplayerEnd(const ChosenLevel& level, bool won);
    void _trackMultiplayerStart(int map);
    void _trackMultiplayerEnd(int map, bool won);

    void poll();  // call once a frame

private:
    void sendSettings();
    void send(const std::string& path, LogLevel errorLevel);

    // A separate connection, so that a slow analytics server can't delay the game's other requests.
    std::unique_ptr<Network> m_network;
    std::string m_countPath;
    bool m_hasSentSettings = false;
};

}  // namespace qor
