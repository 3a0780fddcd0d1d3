#pragma once

#include "battle/boxes/info_box.h"
#include "battle/gui.h"
#include "gui/button.h"

namespace qor {

// Tells of a tower, and follows it through its upgrades. One's own can be raised, sold, and switched to
// another way of firing.
class InfoBoxTower : public InfoBox {
public:
    explicit InfoBoxTower(BattleGui& gui);

    void show(Entity& tower);
    void clean();  // and hides

    std::function<void()> closed;  // by itself: the tower is gone, or about to

private:
    void follow();  // in each frame
    void refresh();
    std::string about() const;
    std::string aboutRise() const;

    void onLeave(PointerEvent&) { m_pointed = nullptr; }
    void levelUp();
    void sell();
    void toggleMode();

    BattleGui& m_gui;
    Entity* m_tower = nullptr;
    Button m_levelUp, m_sell, m_mode;
    const Button* m_pointed = nullptr;
};

}  // namespace qor
