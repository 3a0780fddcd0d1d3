/*
 * Turns what happens in the game into paths and requests each from a page view counter. The
 * tracking methods all end in send, which reports the settings once before the first path. Without
 * a counter address m_network stays null, and then send and poll do nothing. Responses matter only
 * for logging failures.
 */
#include "online/analytics_tracker.h"

#include <sys/utsname.h>

#include <algorithm>

#include "display/settings.h"
#include "online/network.h"

namespace qor {
namespace {

constexpr Logger logger("online.AnalyticsTracker");

constexpr const char *SINGLEPLAYER = "/menu/singleplayer/singleplayer_prepare_to_battle",
                     *MULTIPLAYER = "/menu/multiplayer";

// Slashes are encoded too, so "/menu/options" becomes "%2Fmenu%2Foptions". Text is encoded byte by
// byte: an "é" in UTF-8 becomes "%C3%A9". The unsigned type matters, because std::isalnum is
// undefined for negative values.
std::string percentEncoded(std::string_view text) {
    constexpr std::string_view UNRESERVED = "-_.~";
    std::string encoded;
    for (const unsigned char character : text) {
        const bool isUnreserved =
            (character < 128 && std::isalnum(character)) || UNRESERVED.find(character) != UNRESERVED.npos;
        encoded += isUnreserved ? std::string(1, character) : fmt::format("%{:02X}", character);
    }
    return encoded;
}

std::string pathOf(const ChosenLevel& chosen) {
    return chosen.level.campaignId + "/" + chosen.level.id + "/" + chosen.difficulty.id;
}

const char* outcome(bool won) { return won ? "victory" : "defeat"; }

}  // namespace

AnalyticsTracker::AnalyticsTracker(const std::string& counter) {
    if (counter.empty()) return;
    constexpr std::string_view SCHEME = "https://";
    const size_t path = std::min(counter.find('/', SCHEME.size()), counter.size()),
                 end = std::min(counter.find('#'), counter.size());
    // True if there is no slash after the host, or only one behind the "#".
    if (path >= end)
        throw ArgumentError("'" + counter +
                            "' isn't a page view counter's address, such as https://example.org/count?p=");
    m_network = std::make_unique<Network>(counter.substr(0, path) + counter.substr(end));
    m_countPath = counter.substr(path, end - path);
}

// These are defined here because the header only declares Network, and std::unique_ptr needs the
// complete type to delete it.
AnalyticsTracker::AnalyticsTracker(AnalyticsTracker&&) = default;
AnalyticsTracker& AnalyticsTracker::operator=(AnalyticsTracker&&) = default;
AnalyticsTracker::~AnalyticsTracker() = default;

void AnalyticsTracker::_trackEvent(const std::string& category, const std::string& action,
                                   const std::string& label) {
    // The operating system, for example, is reported as "/event/Capabilities/OS/Linux".
    _trackPageview("/event/" + category + "/" + action + "/" + label);
}

void AnalyticsTracker::_setIsLoggedInState(bool isLoggedIn) {
    _trackPageview(isLoggedIn ? "/visitor/loggedin" : "/visitor/anonymous");
}

void AnalyticsTracker::_trackSingleplayerStart(const ChosenLevel& level) {
    _trackPageview(fmt::format("{}/start/{}", SINGLEPLAYER, pathOf(level)));
}

void AnalyticsTracker::_trackSingleplayerEnd(const ChosenLevel& level, bool won) {
    _trackPageview(fmt::format("{}/{}/{}", SINGLEPLAYER, outcome(won), pathOf(level)));
}

void AnalyticsTracker::_trackMultiplayerStart(int map) {
    _trackPageview(fmt::format("{}/start/{}", MULTIPLAYER, map));
}

void AnalyticsTracker::_trackMultiplayerEnd(int map, bool won) {
    _trackPageview(fmt::format("{}/{}/{}", MULTIPLAYER, outcome(won), map));
}

void AnalyticsTracker::sendSettings() {
    using S = SettingsMaster;
    // The first report is always an anonymous visitor, even if a login triggered it; the login's
    // own path follows.
    _setIsLoggedInState(false);
    _trackEvent("SettingsMaster", "MainMenuVersion", std::string(S::_mainMenuVersion));
    _trackEvent("SettingsMaster", "Framerate", std::to_string(S::_frameRate));
    _trackEvent("SettingsMaster", "GraphicsQuality", std::string(S::_graphicsQuality));
    _trackEvent("SettingsMaster", "ScreenType", std::to_string(S::_screenType));
    // Zeroed, so that the texts are empty if uname fails.
    utsname system = {};
    uname(&system);
    _trackEvent("Capabilities", "OS", system.sysname);
    _trackEvent("Capabilities", "Version", system.release);
    _trackEvent("Capabilities", "CPU", system.machine);
#ifdef __OPTIMIZE__
    // Tells whether the game was compiled with optimization, not whether a debugger is attached.
    _trackEvent("Capabilities", "isDebugger", "false");
#else
    _trackEvent("Capabilities", "isDebugger", "true");
#endif
}

void AnalyticsTracker::send(const std::string& path, LogLevel errorLevel) {
    if (!m_network) return;
    // The flag must be set before sendSettings runs, because its reports call send again and would
    // otherwise recurse without end.
    if (!std::exchange(m_hasSentSettings, true)) sendSettings();
    // The lambda copies the path, which may be gone when the response arrives, and doesn't capture
    // `this`, because the tracker can be moved.
    m_network->get(m_countPath + percentEncoded(path), [path, errorLevel](int status, const amf::Bytes&) {
        if (status >= 200 && status < 300) return;
        const std::string reason = status > 0 ? fmt::format("status {}", status) : "no connection";
        constexpr const char* TEXT = "can't count {}: {}";
        errorLevel == LogLevel::error ? logger.error(TEXT, path, reason) : logger.warn(TEXT, path, reason);
    });
}

void AnalyticsTracker::poll() {
    if (m_network) m_network->poll();
}

}  // namespace qor
