#pragma once

#include "battle/boxes/info_box.h"
#include "battle/gui.h"
#include "gui/button.h"

namespace qor {

// Tells of a tower, and follows it through its upgrades. One's own can be raised, sold, and switched to
// another way of firing; of the enemy's one learns only what it is.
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

    // What the tower has been told to do, until it is done: its buttons wait for that, and while it only
    // switches its mode, just the one for it.
    struct Ordered {
        const Entity* tower;
        const Button* button;
        std::string transaction;
    };
    std::string ordered(const Button& button);
    void done(const std::shared_ptr<IGuiAction>& order);
    bool canRise() const;
    const Button* leavesBy() const;
    bool canSell() const { return !leavesBy(); }
    bool canSwitch() const;

    BattleGui& m_gui;
    Entity* m_tower = nullptr;
    Button m_levelUp, m_sell, m_mode;
    const Button* m_pointed = nullptr;
    std::vector<Ordered> m_ordered;
};

}  // namespace qor
