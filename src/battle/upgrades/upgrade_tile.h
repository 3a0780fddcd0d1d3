#pragma once

#include <functional>

#include "display/symbol.h"
#include "world/upgrades/rpg_records.h"

namespace qor {

// Shows the next upgrade of a group.
class UpgradeTile : public Container {
public:
    static constexpr double PITCH = 104;

    explicit UpgradeTile(RpgUpgradeGroup& group);

    void refresh();
    void showRequested();  // call when the upgrade was ordered

    RpgUpgradeGroup& group;
    std::function<void()> tapped;

private:
    void onClick(PointerEvent&) { tapped(); }
    void show(const std::string& icon, bool colored, const char* overlay);

    Own<Clip> m_icon, m_overlay;
};

}  // namespace qor
