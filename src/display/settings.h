#pragma once

#include <string>
#include <string_view>

#include "base/point.h"

namespace qor {

class Stage;

// For whom a build is made: see messages/build_mode.h.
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

// What is fixed for one run: the build's switches, the device and its screen. `_init` fills it once, before
// anything else is made; tests may call it again.
struct SettingsMaster {
    static constexpr std::string_view _mainMenuVersion = "v0.2.3";
    static constexpr bool _showStats = false;

    static inline std::string_view _os;
    static inline std::string_view _graphicsQuality;  // until the player changes it
    static inline std::string _registrationSource;    // sent with every remote request
    static inline IntPoint _gameStageShift;           // of the battle's stage within its view
    static constexpr IntPoint _cursorShift{-20, -7};  // from a finger, which hides it, to the build cursor
    static inline unsigned _frameRate = 0;            // of this device; a battle may run slower
    static inline unsigned _screenWidth = 0, _screenHeight = 0;
    static inline unsigned _screenType = ScreenType::_1024x768;

    // The version begins with the platform: "LNX", "WIN", "MAC", "AND", "IOS" or "QNX".
    static void _init(const Stage& stage, std::string_view version = "LNX");
};

// One thing as it is in each layout of the screen.
template <class T>
struct PerLayout {
    T on1024x768, on1024x600, on1024x912, on1280x752;

    T current() const {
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
