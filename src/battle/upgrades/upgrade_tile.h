#pragma once

#include <functional>

#include "display/symbol.h"
#include "world/upgrades/rpg_records.h"

namespace qor {

// A button with the icon of the next upgrade in a series of upgrades.
class UpgradeTile : public Container {
public:
    static constexpr double PITCH = 104;

    explicit UpgradeTile(RpgUpgradeGroup& group);

    void refresh();
    void showRequested();  // call this when the player has ordered the upgrade

    RpgUpgradeGroup& group;
    std::function<void()> tapped;

private:
    void onClick(PointerEvent&) { tapped(); }
    void show(const std::string& icon, bool colored, const char* overlay);

    Own<Clip> m_icon, m_overlay;
};

}  // namespace qor
