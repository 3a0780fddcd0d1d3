#pragma once

#include <map>

#include "battle/gui.h"
#include "display/symbol.h"

namespace qor {

// Shows the battlefield at the position of the camera, and tells the panels what the player selects on it.
class Battlefield : public Container {
public:
    explicit Battlefield(BattleGui& gui);

private:
    void onSelected(const std::vector<IUserData>& selected);
    void onCameraMoved(IntPoint corner);
    void onDrawContour(const std::string& transaction, const std::string& picture, IntPoint at);
    void onOrderBegun(const std::shared_ptr<IGuiAction>& order) {
        m_contours.erase(order->_getTransactionId());
    }
    void showHealthOf(const Entity* tower);

    BattleGui& m_gui;
    Gstage& m_field;
    const Entity* m_selectedTower = nullptr;  // its health bar stays visible
    // Outlines of ordered towers, shown until their construction begins. Keys: transaction ids of the orders.
    std::map<std::string, Own<Clip>> m_contours;
};

}  // namespace qor
