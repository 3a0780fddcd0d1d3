#pragma once

#include <string>
#include <string_view>

#include "base/point.h"

namespace qor {

class Stage;

struct SettingsMode {
    static constexpr unsigned LOCAL_DEBUG = 1, DEVELOP = 2, STAGING = 3, PRODUCTION = 4, TESTING = 5;
};

// The four layouts of the screen. Any other size is treated like 1024 x 600.
struct ScreenType {
    static constexpr unsigned _invalid = 0, _1024x768 = 1, _1280x752 = 2, _1024x600 = 3, _1024x912 = 4;
};

struct OS {
    static constexpr std::string_view ANDROID = "Android", IOS = "iOS", QNX = "Blackberry",
                                      COMPUTER = "computer", OTHER = "unknown";
};

// Where the game's servers stand. By itself everything is on this machine.
struct Deployment {
    std::string gateway = "http://127.0.0.1";      // without port and path
    std::string newsStorage = "http://127.0.0.1";  // for production; the other modes use the test storage
    std::string avatarStorage = "http://127.0.0.1";
    std::string testStorage = "http://127.0.0.1";
    std::string mediaServer = "127.0.0.1";
    std::string chatServer = "127.0.0.1";
    std::string mapList = "http://127.0.0.1";
    std::string analyticsAccount, testAnalyticsAccount;
};

// What is fixed for one run: the build's switches, the servers, the device and its screen. `_init` fills it
// once, before anything else is made; tests may call it again.
struct SettingsMaster {
    static constexpr unsigned _settingsMode = SettingsMode::PRODUCTION;
    static constexpr std::string_view _mainMenuVersion = "v0.2.3";
    static constexpr bool _showStats = false;
    static constexpr bool _useExternalMaps = false;  // the map list is the built-in one

    // Ways and their points follow fingers, not the mouse. Only an option turns it on: a desktop with a touch
    // screen still has its mouse.
    static inline bool _waypoints_touchEventsEnabled = false;
    static inline bool _scrollbar_touchEnabled = false;

    static inline std::string _fluorineGatewayURL;
    static inline std::string _flashMediaServerHost;
    static inline std::string _flashMediaServerApplication;
    static inline std::string _newsURL, _newsListURL;
    static inline std::string _avatarURL;
    static inline std::string _jabberServerHost;
    static inline std::string _externalMapsXmlUrl;
    static inline std::string _googleAnalyticsAccount;
    static inline bool _catchUncaughtExceptions = false;
    static inline bool _showUncaughtExceptions = false;
    static inline int _baseRequestVersion = 0;

    static inline std::string_view _os;
    static inline std::string_view _graphicsQuality;  // until the player changes it
    static inline std::string _registrationSource;    // sent with every remote request
    static inline IntPoint _gameStageShift;           // of the battle's stage within its view
    static inline IntPoint _cursorShift;              // from the pointer to the build cursor: fingers hide it
    static inline unsigned _frameRate = 0;            // of this device; a battle may run slower
    static inline unsigned _screenWidth = 0, _screenHeight = 0;
    static inline unsigned _screenType = ScreenType::_1024x768;

    // The version begins with the platform: "LNX", "WIN", "MAC", "AND", "IOS" or "QNX".
    static void _init(const Stage& stage, std::string_view version = "LNX", const Deployment& deployment = {},
                      unsigned mode = _settingsMode);
};

// One thing as it is in each layout of the screen.
template <class T>
struct PerLayout {
    T on1024x768, on1024x600, on1024x912, on1280x752;

    T here() const {
        switch (SettingsMaster::_screenType) {
            case ScreenType::_1024x768:
                return on1024x768;
            case ScreenType::_1024x912:
                return on1024x912;
            case ScreenType::_1280x752:
                return on1280x752;
            default:
                return on1024x600;
        }
    }
};

// What the battle's screen and the menus read of it.
using SettingsGuiTouch = SettingsMaster;
using SettingsMainMenuTouch = SettingsMaster;

}  // namespace qor
