#pragma once

#include "tools/drive/legacy/portals_container.h"
#include "tools/drive/legacy/upgrade_center.h"

// The portals' menu, the ways and the upgrades as they once were, for battles whose screen offers no portals
// of its own. Only tools/drive knows this folder: whoever doesn't want it deletes it, with the lines there
// and its test.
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
