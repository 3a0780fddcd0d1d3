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
    void clean();  // follows no tower any more
    Entity* tower() const { return m_tower; }

    std::function<void()> closed;  // by itself: sold or destroyed

private:
    // All that it hears from the present tower.
    class Ear : public Listener {
    public:
        explicit Ear(InfoBoxTower& box) : m_box(box) {}
        void follow(Entity& tower);

    private:
        void number(int) { m_box.refreshNumbers(); }
        void buttons() { m_box.refreshButtons(); }
        InfoBoxTower& m_box;
    };

    void refreshNumbers();
    void refreshMode();  // what depends on the way of firing
    void refreshButtons();

    void levelUp();
    void sell();
    void toggleMode();
    void finished(const std::shared_ptr<IGuiAction>& order);
    void destroyed(Entity& tower);

    BattleGui& m_gui;
    Entity* m_tower = nullptr;
    Ear m_ear{*this};
    std::string m_toggling;  // the order that switches the fire; empty without one
    Button m_levelUp, m_sell, m_mode;
};

}  // namespace qor
