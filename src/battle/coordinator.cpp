/*
 * Routes each opening and closing of a panel through `set`, which announces only real changes.
 * Panels aren't closed here directly: they are asked to, and report back through `_closed`.
 */
#include "battle/coordinator.h"

#include <utility>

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

void GuiCoordinator::_hide(bool hidden) {
    if (std::exchange(m_hidden, hidden) != hidden) _hiddenChanged(hidden);
}

void GuiCoordinator::set(Panel panel, bool opened) {
    if (opened) _hide(false);
    if (m_opened[panel] == opened) return;
    // Set before any signal about this panel, so listeners already read the new state.
    m_opened[panel] = opened;
    if (opened && panel < INSTANT_MESSENGER) _closeAll(panel);
    _panelChanged(panel, opened);
}

}  // namespace qor
