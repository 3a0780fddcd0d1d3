/*
 * Draws a portal's tab by picking one of four pictures and matching the letter's color and
 * position to it.
 */
#include "battle/portals/portal_tab.h"

namespace qor {
namespace {

const std::vector<ButtonImages> LOOKS{{"Portal_Tab_Button_Normal"},
                                      {"Portal_Tab_Button_Ready"},
                                      {"Portal_Tab_Button_Empty_Selected"},
                                      {"Portal_Tab_Button_Ready_Selected"}};
// A selected portal with waiting units gives 2 + 1 = 3, the last look.
constexpr int SELECTED = 2, READY = 1;  // flags; their sum is an index in `LOOKS`
constexpr Point LETTER{12, 3}, SELECTED_LETTER{12, 9};

}  // namespace

PortalTab::PortalTab(int portal) : Button(LOOKS), m_letter(DISPLAY_FONT, 14, 0xCCCCCC) {
    m_letter.setText(portalLetter(portal));
    add(m_letter);
}

void PortalTab::show(bool isSelected, bool isReady) {
    _setState((isSelected ? SELECTED : 0) + (isReady ? READY : 0));
    m_letter.setColor(isSelected ? 0xFFFFFF : 0xCCCCCC);
    // The letter sits 6 pixels lower on the selected pictures.
    addAt(m_letter, isSelected ? SELECTED_LETTER : LETTER);
}

}  // namespace qor
