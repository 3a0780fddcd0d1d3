#pragma once

#include "battle/boxes/info_box.h"
#include "battle/gui.h"
#include "gui/button.h"
#include "world/orders/production.h"

namespace qor {

// Shows the progress of a tower under construction, with buttons to pause and cancel it.
class InfoBoxMyBuildingObject : public InfoBox {
public:
    explicit InfoBoxMyBuildingObject(BattleGui& gui);

    void show(std::shared_ptr<ActionAbstractProduction> build);
    void clean();  // hides the box and forgets the tower

    std::function<void(Entity& tower)> built;
    std::function<void()> closed;  // called when the tower's construction was cancelled

private:
    void update();  // called in each frame
    void refresh();
    void pauseOrResume();
    void cancel();

    BattleGui& m_gui;
    std::shared_ptr<ActionAbstractProduction> m_build;
    // Empty unless an order to pause or continue the construction is pending.
    std::optional<IGuiAction::Status> m_statusBeforeOrder;
    Button m_pause, m_cancel;
};

}  // namespace qor
