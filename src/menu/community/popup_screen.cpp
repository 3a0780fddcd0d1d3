/*
 * Gives the toolbar's panels a dark, partly transparent ground and a place for either a loading
 * animation or an error, which replace each other because both show methods start with
 * _hideLoading().
 */
#include "menu/community/popup_screen.h"

#include "display/settings.h"

namespace qor {

PopUpScreen::PopUpScreen(QORMainMenu& menu) : m_menu(menu) { addOwned(make<FilledRectangle>(0xE0000000)); }

void PopUpScreen::_showLoading() {
    _hideLoading();
    m_loading = make<LoadingPopup>();
    add(*m_loading);
}

void PopUpScreen::_showError(std::string_view text) {
    _hideLoading();
    m_error = make<TextField>(DISPLAY_FONT, 18, 0xFFFFFF);
    m_error->setText(text);
    addAt(*m_error, {std::trunc((SettingsMaster::_screenWidth - m_error->width()) / 2),
                     std::trunc((SettingsMaster::_screenHeight - m_error->height()) / 2)});
}

void PopUpScreen::_hideLoading() {
    // Harmless if neither is shown, so subclasses can call it at any time.
    m_loading = nullptr;
    m_error = nullptr;
}

}  // namespace qor
