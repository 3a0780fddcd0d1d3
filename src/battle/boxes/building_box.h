#pragma once

#include "battle/boxes/info_box.h"
#include "battle/gui.h"
#include "gui/button.h"
#include "world/orders/production.h"

namespace qor {

// Tells how far one of the player's towers is that is being built. It can be paused and given up.
class InfoBoxMyBuildingObject : public InfoBox {
public:
    explicit InfoBoxMyBuildingObject(BattleGui& gui);

    void show(std::shared_ptr<ActionAbstractProduction> build);
    void clean();  // and hides

    std::function<void(Entity& tower)> built;
    std::function<void()> closed;  // by itself: given up

private:
    void follow();  // in each frame
    void refresh();
    void pauseOrResume();
    void cancel();

    BattleGui& m_gui;
    std::shared_ptr<ActionAbstractProduction> m_build;
    std::optional<IGuiAction::Status> m_toChange;  // an order to pause or to go on is on its way
    Button m_pause, m_cancel;
};

}  // namespace qor
