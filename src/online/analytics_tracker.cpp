#include "online/analytics_tracker.h"

#include <sys/utsname.h>

#include <algorithm>

#include "display/settings.h"
#include "online/network.h"

namespace qor {
namespace {

constexpr Logger logger("online.AnalyticsTracker");

constexpr const char *PREPARED_BATTLE = "/menu/singleplayer/singleplayer_prepare_to_battle",
                     *BETWEEN_PEOPLE = "/menu/multiplayer";

std::string percentEncoded(std::string_view text) {
    constexpr std::string_view PLAIN = "-_.~";
    std::string encoded;
    for (const unsigned char letter : text) {
        const bool isPlain = (letter < 128 && std::isalnum(letter)) || PLAIN.find(letter) != PLAIN.npos;
        encoded += isPlain ? std::string(1, letter) : fmt::format("%{:02X}", letter);
    }
    return encoded;
}

std::string nameOf(const ChosenLevel& chosen) {
    return chosen.level.campaignId + "/" + chosen.level.id + "/" + chosen.difficulty.id;
}

const char* outcome(bool won) { return won ? "victory" : "defeat"; }

}  // namespace

AnalyticsTracker::AnalyticsTracker(const std::string& counter) {
    if (counter.empty()) return;
    constexpr std::string_view SCHEME = "https://";
    const size_t page = std::min(counter.find('/', SCHEME.size()), counter.size()),
                 end = std::min(counter.find('#'), counter.size());
    if (page >= end)
        throw ArgumentError("'" + counter +
                            "' is no counter's address, such as https://example.org/count?p=");
    m_network = std::make_unique<Network>(counter.substr(0, page) + counter.substr(end));
    m_page = counter.substr(page, end - page);
}

AnalyticsTracker::AnalyticsTracker(AnalyticsTracker&&) = default;
AnalyticsTracker& AnalyticsTracker::operator=(AnalyticsTracker&&) = default;
AnalyticsTracker::~AnalyticsTracker() = default;

void AnalyticsTracker::_trackEvent(const std::string& category, const std::string& action,
                                   const std::string& label) {
    _trackPageview("/event/" + category + "/" + action + "/" + label);
}

void AnalyticsTracker::_setIsLoggedInState(bool isLoggedIn) {
    _trackPageview(isLoggedIn ? "/visitor/loggedin" : "/visitor/anonymous");
}

void AnalyticsTracker::_trackSingleplayerStart(const ChosenLevel& level) {
    _trackPageview(fmt::format("{}/start/{}", PREPARED_BATTLE, nameOf(level)));
}

void AnalyticsTracker::_trackSingleplayerEnd(const ChosenLevel& level, bool won) {
    _trackPageview(fmt::format("{}/{}/{}", PREPARED_BATTLE, outcome(won), nameOf(level)));
}

void AnalyticsTracker::_trackMultiplayerStart(int map) {
    _trackPageview(fmt::format("{}/start/{}", BETWEEN_PEOPLE, map));
}

void AnalyticsTracker::_trackMultiplayerEnd(int map, bool won) {
    _trackPageview(fmt::format("{}/{}/{}", BETWEEN_PEOPLE, outcome(won), map));
}

void AnalyticsTracker::introduce() {
    using S = SettingsMaster;
    _setIsLoggedInState(false);
    _trackEvent("SettingsMaster", "MainMenuVersion", std::string(S::_mainMenuVersion));
    _trackEvent("SettingsMaster", "Framerate", std::to_string(S::_frameRate));
    _trackEvent("SettingsMaster", "GraphicsQuality", std::string(S::_graphicsQuality));
    _trackEvent("SettingsMaster", "ScreenType", std::to_string(S::_screenType));
    utsname system = {};
    uname(&system);
    _trackEvent("Capabilities", "OS", system.sysname);
    _trackEvent("Capabilities", "Version", system.release);
    _trackEvent("Capabilities", "CPU", system.machine);
#ifdef __OPTIMIZE__
    _trackEvent("Capabilities", "isDebugger", "false");
#else
    _trackEvent("Capabilities", "isDebugger", "true");
#endif
}

void AnalyticsTracker::send(const std::string& path, LogLevel failure) {
    if (!m_network) return;
    if (!std::exchange(m_isKnown, true)) introduce();
    m_network->get(m_page + percentEncoded(path), [path, failure](int status, const amf::Bytes&) {
        if (status >= 200 && status < 300) return;
        const std::string reason =
            status > 0 ? fmt::format("it answers {}", status) : "there is no connection";
        constexpr const char* TEXT = "the counter missed {}: {}";
        failure == LogLevel::error ? logger.error(TEXT, path, reason) : logger.warn(TEXT, path, reason);
    });
}

void AnalyticsTracker::poll() {
    if (m_network) m_network->poll();
}

}  // namespace qor
