#include "menu/toolbar.h"

#include "menu/main_menu.h"

namespace qor {
namespace {

constexpr int HEIGHT = 35, CAPTION_SIZE = 14, BESIDE_CAPTION = 45;
constexpr int LINE_Y = 7, LINE_HEIGHT = 23;
constexpr uint32_t LINE = 0xFF666666;

}  // namespace

ToolbarView::ToolbarView(QORMainMenu& menu)
    : m_menu(menu), m_ground(SettingsMaster::_screenWidth, HEIGHT, 0xFF000000) {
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
    next(addButton("News", [&menu] { menu.showLobbyOffline(); }), true);
    // For those who have logged in.
    CustomButton &statistics = addButton("Statistics", {}), &chat = addButton("Chat", {});
    next(statistics, true);
    next(chat, false);
    statistics._setState(CustomButton::STYLE_DISABLED);
    chat._setState(CustomButton::STYLE_DISABLED);

    Account& account = menu.online.account;
    m_login = &addButton("Log Out", [&menu, &account] {
        account._isAnonymous() ? menu._showPopup(newLoginPopup(menu)) : account._logOff();
    });
    m_login->x = SettingsMaster::_screenWidth - m_login->width();
    account._loggedIn.add(*this, &ToolbarView::showWhoPlays);
    account._loggedOff.add(*this, &ToolbarView::showWhoPlays);
    showWhoPlays();
}

void ToolbarView::showWhoPlays() {
    m_login->setText(m_menu.online.account._isAnonymous() ? "Log In" : "Log Out");
}

CustomButton& ToolbarView::addButton(const char* caption, std::function<void()> onClick) {
    TextField text(DISPLAY_FONT, CAPTION_SIZE);
    text.setText(caption);
    const int width = static_cast<int>(text.textWidth()) + BESIDE_CAPTION;
    return keep(make<CustomButton>(caption, width, HEIGHT, std::move(onClick)));
}

}  // namespace qor
