#include "battle/portals/portal_tab.h"

namespace qor {
namespace {

const std::vector<ButtonImages> LOOKS{{"Portal_Tab_Button_Normal"},
                                      {"Portal_Tab_Button_Ready"},
                                      {"Portal_Tab_Button_Empty_Selected"},
                                      {"Portal_Tab_Button_Ready_Selected"}};
constexpr int CHOSEN = 2, READY = 1;  // add up to a state
constexpr Point LETTER{12, 3}, CHOSEN_LETTER{12, 9};

}  // namespace

PortalTab::PortalTab(int portal) : Button(LOOKS), m_letter(DISPLAY_FONT, 14, 0xCCCCCC) {
    m_letter.setText(portalLetter(portal));
    add(m_letter);
}

void PortalTab::show(bool chosen, bool ready) {
    _setState((chosen ? CHOSEN : 0) + (ready ? READY : 0));
    m_letter.setColor(chosen ? 0xFFFFFF : 0xCCCCCC);
    addAt(m_letter, chosen ? CHOSEN_LETTER : LETTER);
}

}  // namespace qor
