#include "battle/coordinator.h"

namespace qor {

bool GuiCoordinator::_closeAll(Panel but) {
    bool any = false;
    for (int panel = 0; panel < INSTANT_MESSENGER; ++panel)
        if (m_opened[panel] && panel != but) {
            _askedClose(Panel(panel));
            any = true;
        }
    return any;
}

void GuiCoordinator::set(Panel panel, bool opened) {
    if (m_opened[panel] == opened) return;
    m_opened[panel] = opened;
    if (opened && panel != INSTANT_MESSENGER) _closeAll(panel);
    _panelChanged(panel, opened);
}

}  // namespace qor
