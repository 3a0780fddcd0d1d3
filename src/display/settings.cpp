#include "display/settings.h"

#include "base/config.h"
#include "base/errors.h"
#include "display/stage.h"

namespace qor {
namespace {

std::string_view osOf(std::string_view version) {
    constexpr std::pair<std::string_view, std::string_view> SYSTEMS[] = {
        {"AND", OS::ANDROID},  {"IOS", OS::IOS},      {"QNX", OS::QNX},
        {"WIN", OS::COMPUTER}, {"MAC", OS::COMPUTER}, {"LNX", OS::COMPUTER}};
    for (const auto& [start, os] : SYSTEMS)
        if (version.starts_with(start)) return os;
    return OS::OTHER;
}

unsigned screenTypeOf(unsigned width, unsigned height) {
    if (width == 1024 && height == 768) return ScreenType::_1024x768;
    if (width == 1024 && height == 600) return ScreenType::_1024x600;
    if (width == 1024 && height == 912) return ScreenType::_1024x912;
    if (width == 1280 && (height == 752 || height == 750)) return ScreenType::_1280x752;
    return ScreenType::_invalid;
}

// What differs between the build modes.
struct Mode {
    unsigned mode;
    const char *room, *gateway, *news, *avatars;
    int requestVersion;
    bool catches;
};
constexpr Mode MODES[] = {
    {SettingsMode::LOCAL_DEBUG, "lobby4-dev/room/", "/fluorine/Gateway.aspx", "/news", "/avatars", 4, false},
    {SettingsMode::DEVELOP, "lobby4-dev/room/", "/fluorine/Gateway.aspx", "/news", "/avatars", 4, true},
    {SettingsMode::STAGING, "lobby4/room/", ":8400/Gateway.aspx", "/news-staging", "/avatars-staging", 6,
     true},
    {SettingsMode::PRODUCTION, "lobby4/room/", ":8400/Gateway.aspx", "/news", "/avatars", 6, true},
    {SettingsMode::TESTING, "lobby4-dev/room/", "/fluorine-test/Gateway.aspx", "/news-test", "/avatars-test",
     6, false},
};

void applyMode(unsigned wanted, const Deployment& servers) {
    using S = SettingsMaster;
    for (const Mode& mode : MODES) {
        if (mode.mode != wanted) continue;
        const bool production = wanted == SettingsMode::PRODUCTION;
        S::_flashMediaServerHost = servers.mediaServer;
        S::_flashMediaServerApplication = mode.room;
        S::_fluorineGatewayURL = servers.gateway + mode.gateway;
        S::_newsURL = (production ? servers.newsStorage : servers.testStorage) + mode.news;
        S::_newsListURL = S::_newsURL + "?restype=container&comp=list";
        S::_avatarURL = (production ? servers.avatarStorage : servers.testStorage) + mode.avatars;
        S::_jabberServerHost = servers.chatServer;
        S::_externalMapsXmlUrl = servers.mapList + "/testers/QorMapDefXml.php";
        S::_googleAnalyticsAccount = production ? servers.analyticsAccount : servers.testAnalyticsAccount;
        S::_baseRequestVersion = mode.requestVersion;
        S::_catchUncaughtExceptions = mode.catches;
        S::_showUncaughtExceptions = true;
        return;
    }
    throw ArgumentError("invalid build target");
}

}  // namespace

void SettingsMaster::_init(const Stage& stage, std::string_view version, const Deployment& deployment,
                           unsigned mode) {
    _os = osOf(version);
    _screenWidth = static_cast<unsigned>(stage.stageWidth());
    _screenHeight = static_cast<unsigned>(stage.stageHeight());
    _screenType = screenTypeOf(_screenWidth, _screenHeight);
    applyMode(mode, deployment);
    _frameRate = _os == OS::ANDROID || _os == OS::QNX ? 24 : 30;
    _gameStageShift = {0, _screenHeight < 768 ? 0 : MapConfig::TILE_HEIGHT};
    _cursorShift = _os == OS::COMPUTER ? IntPoint{0, 0} : IntPoint{-20, -7};
    _graphicsQuality = _os == OS::COMPUTER ? "ultra" : "ipad";
    _registrationSource = std::string(version.substr(0, 3)) + "$" + std::string(_mainMenuVersion);
    GameConfig::_setFrameRate(static_cast<int>(_frameRate));
}

}  // namespace qor
