#include "battle/coordinator.h"

namespace qor {
namespace {

bool stayTogether(GuiCoordinator::Panel a, GuiCoordinator::Panel b) {
    using C = GuiCoordinator;
    const auto aboutPortals = [](C::Panel panel) {
        return panel == C::CHECKPOINTS || panel == C::PORTAL_CONTAINER;
    };
    return a == b || (aboutPortals(a) && aboutPortals(b));
}

}  // namespace

void GuiCoordinator::ask(Panel panel) const {
    if (m_opened[panel]) _askedClose(panel);
}

void GuiCoordinator::_closeAll() {
    for (const Panel panel : {UPGRADE_CENTER, PORTAL_CONTAINER, INFOBOX, UNITS, TOWERS}) ask(panel);
}

void GuiCoordinator::set(Panel panel, bool opened) {
    if (m_opened[panel] == opened) return;
    m_opened[panel] = opened;
    if (panel == PORTAL_CONTAINER) m_opened[CHECKPOINTS] = opened;  // the routes are shown with it
    if (opened && panel != INSTANT_MESSENGER)
        for (int other = UPGRADE_CENTER; other < INSTANT_MESSENGER; ++other)
            if (!stayTogether(panel, Panel(other))) ask(Panel(other));
    _panelChanged(panel, opened);
}

}  // namespace qor
