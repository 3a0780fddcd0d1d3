/*
 * Runs the bar along the top of the menus, where at most one panel is open at a time. Button
 * clicks go through toggle(), which closes the old panel before it makes a new one; m_chosen and
 * m_popUp record what is open. Signals from the account, news, chat and server drive the rest:
 * they enable or disable buttons, set their notifications, or close the panel.
 */
#include "menu/toolbar.h"

#include "menu/main_menu.h"

namespace qor {
namespace {

constexpr int LINE_Y = 7, LINE_HEIGHT = 23;
constexpr uint32_t LINE = 0xFF666666, GROUND = 0xFF171422;  // GROUND is also the colour of the buttons

}  // namespace

ToolbarView::ToolbarView(QORMainMenu& menu)
    : m_menu(menu),
      m_ground(SettingsMaster::_screenWidth, BarButton::HEIGHT, GROUND),
      m_news("News", [this] { toggle(m_news, newNewsPopUp); }),
      m_statistics("Statistics", [this] { toggle(m_statistics, newPlayerProfilePopUp); }),
      m_chat("Chat", [this] { toggle(m_chat, newChatPopUp); }),
      m_login("Log Out", [&menu] {
          Account& account = menu.online.account;
          // The state is read at the click, so the one button serves both to log in and to log
          // off.
          account._isAnonymous() ? menu._showPopup(newLoginPopup(menu)) : account._logOff();
      }) {
    add(m_ground);
    double right = 0;
    for (BarButton* const button : {&m_news, &m_statistics, &m_chat}) {
        addAt(*button, {right, 0});
        right += button->width();
        if (button == &m_chat) break;
        FilledRectangle& line = addOwned(make<FilledRectangle>(1, LINE_HEIGHT, LINE));
        // The line covers the last pixel column of the button before it. With widths of 80 and
        // 100, the second button starts at 80 and its line is at 179.
        line.x = right - 1;
        line.y = LINE_Y;
    }
    addAt(m_login, {SettingsMaster::_screenWidth - m_login.width(), 0});

    Online& online = menu.online;
    online.account._loggedIn.add(*this, &ToolbarView::showWhoPlays);
    online.account._loggedOff.add(*this, &ToolbarView::showWhoPlays);
    online.services._serverIsAway.add(*this, &ToolbarView::onServerAway);
    online.news._onReadyCurrentPage.add(*this, &ToolbarView::showUnreadNews);
    online.lobbyRoom._groupMessage.add(*this, &ToolbarView::countMessage);
    // Sets the initial state directly, without waiting for a signal.
    showWhoPlays();
    showUnreadNews();
}

void ToolbarView::toggle(BarButton& button, MakePopUp make) {
    if (button._getState() == BarButton::STYLE_DISABLED) return;
    // This must be read before _close() clears m_chosen. It makes a second click on the same
    // button close its panel without opening it again.
    const bool wasOpen = m_chosen == &button;
    _close();
    if (wasOpen) return;
    m_chosen = &button;
    button._setState(BarButton::STYLE_SELECTED);
    if (&button == &m_chat) m_chat._setNotifications(m_newMessages = 0);
    m_popUp = make(m_menu);
    addAt(*m_popUp, {0, BarButton::HEIGHT});
}

void ToolbarView::_close() {
    if (m_chosen) m_chosen->_setState(BarButton::STYLE_NORMAL);
    m_chosen = nullptr;
    m_popUp = nullptr;
}

// The chat uses another server, and shows its own errors.
void ToolbarView::onServerAway() {
    if (m_chosen != &m_chat) _close();
}

void ToolbarView::showWhoPlays() {
    const bool isAnonymous = m_menu.online.account._isAnonymous();
    m_login.setText(isAnonymous ? "Log In" : "Log Out");
    if (isAnonymous) {
        _close();
        m_chat._setNotifications(m_newMessages = 0);
    }
    // The button of an open panel keeps its selected style. After a log-off, _close() has already
    // cleared m_chosen, so both buttons become disabled.
    for (BarButton* const button : {&m_statistics, &m_chat})
        if (button != m_chosen)
            button->_setState(isAnonymous ? BarButton::STYLE_DISABLED : BarButton::STYLE_NORMAL);
}

void ToolbarView::showUnreadNews() { m_news._setTwinkle(m_menu.online.news._isUnreadNews()); }

void ToolbarView::countMessage(const GroupMessageVO& message) {
    const bool isOwn = message._nickname == m_menu.profile._profileName;
    // Only new messages from others count, and only while the chat is closed: two of them show 2,
    // and opening the chat resets this to 0.
    if (m_chosen != &m_chat && message._isNew && !isOwn) m_chat._setNotifications(++m_newMessages);
}

}  // namespace qor
