#pragma once

#include "tools/drive/legacy/portals_container.h"
#include "tools/drive/legacy/upgrade_center.h"

// Earlier versions of the portal menu, the routes and the upgrade panel. Only the command `legacyBattle` of
// tools/drive uses this folder, so that both can be deleted together.
namespace qor::legacy {

class LegacyPanels : public Container {
public:
    explicit LegacyPanels(BattleGui& gui) : m_portals(gui), m_upgrades(gui) {
        pointerEnabled = false;
        add(m_upgrades);
        add(m_portals);
        gui.pointerBlocked.changed.add(*this, &LegacyPanels::onPointerBlocked);
    }

private:
    void onPointerBlocked(bool isBlocked) { childrenPointerEnabled = !isBlocked; }

    PortalsContainer m_portals;
    UpgradeCenter m_upgrades;
};

}  // namespace qor::legacy
