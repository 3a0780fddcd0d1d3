#pragma once

#include <map>

#include "battle/gui.h"
#include "display/symbol.h"

namespace qor {

// The battlefield under the player's hand: tells the panels what he selects, and stands where
// the camera looks. Towers that were ordered show as shades until they are begun.
class Battlefield : public Container {
public:
    explicit Battlefield(BattleGui& gui);

private:
    void onSelected(const std::vector<IUserData>& selected);
    void onCameraMoved(IntPoint corner);
    void onDrawContour(const std::string& transaction, const std::string& picture, IntPoint at);
    void onBegun(const std::shared_ptr<IGuiAction>& order) { m_contours.erase(order->_getTransactionId()); }
    void showHealthOf(const Entity* tower);

    BattleGui& m_gui;
    Gstage& m_field;
    const Entity* m_selectedTower = nullptr;      // its health stays visible
    std::map<std::string, Own<Clip>> m_contours;  // by their orders' transactions
};

}  // namespace qor
