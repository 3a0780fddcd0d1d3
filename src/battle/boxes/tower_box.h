#pragma once

#include "battle/boxes/info_box.h"
#include "battle/gui.h"
#include "gui/button.h"

namespace qor {

// Describes the selected tower, with buttons to upgrade it, sell it and switch its fire mode. For an enemy
// tower, shows only the type.
class InfoBoxTower : public InfoBox {
public:
    explicit InfoBoxTower(BattleGui& gui);

    void show(Entity& tower);
    void clean();  // hides the box and forgets the tower

    std::function<void()> closed;  // called when the tower was destroyed or sold

private:
    void update();  // called in each frame
    void refresh();
    std::string description() const;
    std::string describeUpgrade() const;

    void onLeave(PointerEvent&) { m_pointed = nullptr; }
    void levelUp();
    void sell();
    void toggleMode();

    // A pending order to sell a tower, upgrade it or switch its fire mode.
    struct PendingOrder {
        const Entity* tower;
        const Button* button;
        std::string transaction;
    };
    std::string addOrder(const Button& button);
    void onOrderEnded(const std::shared_ptr<IGuiAction>& order);
    bool canUpgrade() const;
    const Button* removingButton() const;
    bool canSell() const { return !removingButton(); }
    bool canSwitch() const;

    BattleGui& m_gui;
    Entity* m_tower = nullptr;
    Button m_levelUp, m_sell, m_mode;
    const Button* m_pointed = nullptr;
    std::vector<PendingOrder> m_orders;
};

}  // namespace qor
