#pragma once

#include "display/text_field.h"
#include "menu/loading_popup.h"

namespace qor {

class QORMainMenu;

// What a button of the bar opens below it, over everything else. It begins anew with each opening.
class PopUpScreen : public Container {
public:
    explicit PopUpScreen(QORMainMenu& menu);

protected:
    // Over all of it, one instead of the other.
    void _showLoading();
    void _showError(std::string_view text);
    void _hideLoading();  // or the error

    QORMainMenu& m_menu;

private:
    Own<LoadingPopup> m_loading;
    Own<TextField> m_error;
};

// Each stands in a file of its own.
Own<PopUpScreen> newNewsPopUp(QORMainMenu& menu);
Own<PopUpScreen> newPlayerProfilePopUp(QORMainMenu& menu);
Own<PopUpScreen> newChatPopUp(QORMainMenu& menu);

}  // namespace qor
