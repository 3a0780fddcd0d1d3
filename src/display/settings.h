#pragma once

#include <string>
#include <string_view>

#include "base/point.h"

namespace qor {

class Stage;

// The possible build modes; see messages/build_mode.h.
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

// Settings that don't change while the program runs: build options, the device and its screen. Call `_init`
// before anything else is created; tests may call it again.
struct SettingsMaster {
    static constexpr std::string_view _mainMenuVersion = "v0.2.3";
    static constexpr bool _showStats = false;

    static inline std::string_view _os;
    static inline std::string_view _graphicsQuality;  // the default until the player changes it
    static inline std::string _registrationSource;    // sent with every request to the server
    static inline IntPoint _gameStageShift;           // position of the battlefield on the screen
    static constexpr IntPoint _cursorShift{-20, -7};  // from a finger to the build cursor, to keep it visible
    static inline unsigned _frameRate = 0;            // frames per second; a battle may use fewer
    static inline unsigned _screenWidth = 0, _screenHeight = 0;
    static inline unsigned _screenType = ScreenType::_1024x768;

    // The version begins with the platform: "LNX", "WIN", "MAC", "AND", "IOS" or "QNX".
    static void _init(const Stage& stage, std::string_view version = "LNX");
};

// A value for each layout of the screen.
template <class T>
struct PerLayout {
    T on1024x768, on1024x600, on1024x912, on1280x752;

    // Returns the value for the layout that the game uses now.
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

// Names under which the battle's screen and the menus use the settings.
using SettingsGuiTouch = SettingsMaster;
using SettingsMainMenuTouch = SettingsMaster;

}  // namespace qor
