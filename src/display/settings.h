#pragma once

#include <string>
#include <string_view>

#include "base/point.h"

namespace qor {

class Stage;

// The game's build modes.
struct SettingsMode {
    static constexpr unsigned LOCAL_DEBUG = 1, DEVELOP = 2, STAGING = 3, PRODUCTION = 4, TESTING = 5;
};

// Screen layouts, named after their size in pixels. Screens of any other size use the layout for 1024 x 600.
struct ScreenType {
    static constexpr unsigned _invalid = 0, _1024x768 = 1, _1280x752 = 2, _1024x600 = 3, _1024x912 = 4;
};

struct OS {
    static constexpr std::string_view ANDROID = "Android", IOS = "iOS", QNX = "Blackberry",
                                      COMPUTER = "computer", OTHER = "unknown";
};

// Settings that don't change while the program runs. Call `_init` before anything else is created.
struct SettingsMaster {
    static constexpr std::string_view _mainMenuVersion = "v0.2.3";
    static constexpr bool _showStats = false;

    static inline std::string_view _os;
    static inline std::string_view _graphicsQuality;  // default; the player can change it
    static inline std::string _registrationSource;    // such as "LNX$v0.2.3"; sent with each server request
    static inline IntPoint _gameStageShift;           // position of the battlefield on the screen
    // A building is placed this far from the player's finger, so that the finger doesn't hide it.
    static constexpr IntPoint _cursorShift{-20, -7};
    static inline unsigned _frameRate = 0;  // frames per second: 30, or 24 on Android and QNX
    static inline unsigned _screenWidth = 0, _screenHeight = 0;
    static inline unsigned _screenType = ScreenType::_1024x768;

    // The version begins with the platform: "LNX", "WIN", "MAC", "AND", "IOS" or "QNX".
    static void _init(const Stage& stage, std::string_view version = "LNX");
};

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

// The battle's screen and the menus use these names.
using SettingsGuiTouch = SettingsMaster;
using SettingsMainMenuTouch = SettingsMaster;

}  // namespace qor
