#pragma once

#include "tools/drive/older/portals_container.h"
#include "tools/drive/older/upgrade_center.h"

// The portals' menu, the ways and the upgrades as they once were, for battles whose screen offers no portals
// of its own. Only tools/drive knows this folder: whoever doesn't want it deletes it, with the lines there
// and its test.
namespace qor::older {

class OlderScreen : public Container {
public:
    explicit OlderScreen(BattleGui& gui) : m_portals(gui), m_upgrades(gui) {
        pointerEnabled = false;
        add(m_upgrades);
        add(m_portals);
        gui.deaf.changed.add(*this, &OlderScreen::onDeaf);
    }

private:
    void onDeaf(bool deaf) { childrenPointerEnabled = !deaf; }

    PortalsContainer m_portals;
    UpgradeCenter m_upgrades;
};

}  // namespace qor::older
