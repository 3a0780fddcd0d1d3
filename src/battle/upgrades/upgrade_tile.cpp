/*
 * Draws one upgrade group as a tile: refresh() picks icon and overlay from the group's next
 * upgrade, and show() replaces both clips above a permanent background.
 */
#include "battle/upgrades/upgrade_tile.h"

namespace qor {

UpgradeTile::UpgradeTile(RpgUpgradeGroup& shown) : group(shown) {
    handCursor = true;
    childrenPointerEnabled = false;
    click.add(*this, &UpgradeTile::onClick);
    addOwned(makeSymbol("Icon_Empty_Tower_Upgrade_104x104"));
    refresh();
}

void UpgradeTile::refresh() {
    const RpgUpgradeBacis* const next = group._getCurrentUpgrade();
    if (!next)
        show(group.upgrades.back()->iconId, false, "Icon_Full_Upgrade_100x100");
    else
        show(next->iconId, !next->locked, next->locked ? "Icon_Locked_100x100" : nullptr);
}

// Greys the icon without an overlay until refresh() runs. The group must still have a next
// upgrade, because the pointer isn't checked.
void UpgradeTile::showRequested() { show(group._getCurrentUpgrade()->iconId, false, nullptr); }

void UpgradeTile::show(const std::string& icon, bool colored, const char* overlay) {
    m_icon = makeSymbol(icon);
    m_icon->x = m_icon->y = 7;
    if (!colored) m_icon->filter = GREYED_OUT;
    add(*m_icon);
    m_overlay = overlay ? makeSymbol(overlay) : nullptr;
    if (m_overlay) add(*m_overlay);
}

}  // namespace qor
