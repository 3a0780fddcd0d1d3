#pragma once

#include "display/text_field.h"
#include "menu/loading_popup.h"

namespace qor {

class QORMainMenu;

// Base of the panels that the toolbar opens. Each opening creates a new one.
class PopUpScreen : public Container {
public:
    explicit PopUpScreen(QORMainMenu& menu);

protected:
    // The loading animation and the error cover the panel and replace each other.
    void _showLoading();
    void _showError(std::string_view text);
    void _hideLoading();  // also hides the error

    QORMainMenu& m_menu;

private:
    Own<LoadingPopup> m_loading;
    Own<TextField> m_error;
};

Own<PopUpScreen> newNewsPopUp(QORMainMenu& menu);
Own<PopUpScreen> newPlayerProfilePopUp(QORMainMenu& menu);
Own<PopUpScreen> newChatPopUp(QORMainMenu& menu);

}  // namespace qor
