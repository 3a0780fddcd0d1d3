#include "menu/toolbar.h"

#include "display/settings.h"

namespace qor {
namespace {

constexpr int HEIGHT = 35, CAPTION_SIZE = 14, BESIDE_CAPTION = 45;
constexpr int LINE_Y = 7, LINE_HEIGHT = 23;
constexpr uint32_t LINE = 0xFF666666;

}  // namespace

ToolbarView::ToolbarView(std::function<void()> lobbyNeeded)
    : m_ground(SettingsMaster::_screenWidth, HEIGHT, 0xFF000000) {
    add(m_ground);
    double right = 0;
    const auto next = [&](CustomButton& button, bool line) {
        button.x = right;
        right += button.width();
        if (!line) return;
        Box& separator = keep(make<Box>(1, LINE_HEIGHT, LINE));
        separator.x = right - 1;
        separator.y = LINE_Y;
    };
    next(addButton("News", lobbyNeeded), true);
    // For those who have logged in.
    CustomButton &statistics = addButton("Statistics", {}), &chat = addButton("Chat", {});
    next(statistics, true);
    next(chat, false);
    statistics._setState(CustomButton::STYLE_DISABLED);
    chat._setState(CustomButton::STYLE_DISABLED);

    CustomButton& login = addButton("Log In", lobbyNeeded);
    login.x = SettingsMaster::_screenWidth - login.width();
}

CustomButton& ToolbarView::addButton(const char* caption, std::function<void()> onClick) {
    TextField text(DISPLAY_FONT, CAPTION_SIZE);
    text.setText(caption);
    const int width = static_cast<int>(text.textWidth()) + BESIDE_CAPTION;
    return keep(make<CustomButton>(caption, width, HEIGHT, std::move(onClick)));
}

}  // namespace qor
