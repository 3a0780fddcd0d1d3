#pragma once

#include "menu/community/bar_button.h"
#include "menu/community/popup_screen.h"

namespace qor {

struct GroupMessageVO;

// The bar along the top of the menus. Each button opens a panel below it.
class ToolbarView : public Container {
public:
    explicit ToolbarView(QORMainMenu& menu);

    void _close();

private:
    using MakePopUp = Own<PopUpScreen> (*)(QORMainMenu&);
    void toggle(BarButton& button, MakePopUp make);
    void onServerAway();

    void showWhoPlays();
    void showUnreadNews();
    void countMessage(const GroupMessageVO&);

    QORMainMenu& m_menu;
    FilledRectangle m_ground;
    BarButton m_news, m_statistics, m_chat, m_login;
    BarButton* m_chosen = nullptr;
    Own<PopUpScreen> m_popUp;
    int m_newMessages = 0;
};

}  // namespace qor
