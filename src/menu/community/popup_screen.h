#pragma once

#include "display/text_field.h"
#include "menu/loading_popup.h"

namespace qor {

class QORMainMenu;

// Base class of the panels that the toolbar opens. A panel that closes is destroyed.
class PopUpScreen : public Container {
public:
    explicit PopUpScreen(QORMainMenu& menu);

protected:
    // Hides the error, if there is one, and shows a loading animation.
    void _showLoading();
    void _showError(std::string_view text);
    void _hideLoading();  // hides the loading animation or the error

    QORMainMenu& m_menu;

private:
    Own<LoadingPopup> m_loading;
    Own<TextField> m_error;
};

Own<PopUpScreen> newNewsPopUp(QORMainMenu& menu);
Own<PopUpScreen> newPlayerProfilePopUp(QORMainMenu& menu);
Own<PopUpScreen> newChatPopUp(QORMainMenu& menu);

}  // namespace qor
