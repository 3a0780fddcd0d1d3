/*
 * Derives the program's global settings from the stage's size and the version's first letters. The
 * order in _init() matters: the layout and the battlefield's shift need the screen size, while the
 * frame rate and graphics quality need the system.
 */
#include "display/settings.h"

#include "base/config.h"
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

// Sizes must match exactly, except that 1280 x 750 shares the layout of 1280 x 752. A screen of
// 1280 x 768, for example, gives _invalid.
unsigned screenTypeOf(unsigned width, unsigned height) {
    if (width == 1024 && height == 768) return ScreenType::_1024x768;
    if (width == 1024 && height == 600) return ScreenType::_1024x600;
    if (width == 1024 && height == 912) return ScreenType::_1024x912;
    if (width == 1280 && (height == 752 || height == 750)) return ScreenType::_1280x752;
    return ScreenType::_invalid;
}

}  // namespace

void SettingsMaster::_init(const Stage& stage, std::string_view version) {
    _os = osOf(version);
    _screenWidth = static_cast<unsigned>(stage.stageWidth());
    _screenHeight = static_cast<unsigned>(stage.stageHeight());
    _screenType = screenTypeOf(_screenWidth, _screenHeight);
    _frameRate = _os == OS::ANDROID || _os == OS::QNX ? 24 : 30;
    // From a height of 768 on, the battlefield starts one tile further down; on a screen 600 or
    // 752 pixels high it starts at the top edge.
    _gameStageShift = {0, _screenHeight < 768 ? 0 : MapConfig::TILE_HEIGHT};
    _graphicsQuality = _os == OS::COMPUTER ? "ultra" : "ipad";
    _registrationSource = std::string(version.substr(0, 3)) + "$" + std::string(_mainMenuVersion);
    GameConfig::_setFrameRate(static_cast<int>(_frameRate));
}

}  // namespace qor
