#pragma once

#include <memory>
#include <string>

#include "base/log.h"
#include "campaign/levels.h"

namespace qor {

class Network;

// Tells a counter of page views what is seen of the game, as paths such as "/menu/options". Whatever goes
// wrong with it is logged and disturbs nobody.
class AnalyticsTracker {
public:
    // Asks for `counter` with each path behind it: "https://example.org/count?p=". Like a game's server it
    // may end with "#" and the fingerprint of its own certificate. Any other text: ArgumentError. Without one
    // nothing leaves this machine.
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

    void poll();  // once a frame

private:
    void introduce();
    void send(const std::string& path, LogLevel failure);

    std::unique_ptr<Network> m_network;  // its own: a dead counter holds nothing else up
    std::string m_page;
    bool m_isKnown = false;
};

}  // namespace qor
