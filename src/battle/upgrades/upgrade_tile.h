#pragma once

#include <functional>

#include "display/symbol.h"
#include "world/upgrades/rpg_records.h"

namespace qor {

// One group of upgrades: always the one that comes next.
class UpgradeTile : public Container {
public:
    static constexpr double PITCH = 104;

    explicit UpgradeTile(RpgUpgradeGroup& group);

    void refresh();
    void showRequested();  // until the battle answers

    RpgUpgradeGroup& group;
    std::function<void()> tapped;

private:
    void onClick(PointerEvent&) { tapped(); }
    void show(const std::string& icon, bool colored, const char* overlay);

    Own<Clip> m_icon, m_overlay;
};

}  // namespace qor
