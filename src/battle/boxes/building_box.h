#pragma once

#include "battle/boxes/info_box.h"
#include "battle/gui.h"
#include "gui/button.h"
#include "world/orders/production.h"

namespace qor {

// Shows the progress of a tower that the player is building, and can pause or cancel it.
class InfoBoxMyBuildingObject : public InfoBox {
public:
    explicit InfoBoxMyBuildingObject(BattleGui& gui);

    void show(std::shared_ptr<ActionAbstractProduction> build);
    void clean();  // also hides the box

    std::function<void(Entity& tower)> built;
    std::function<void()> closed;  // called when the tower was cancelled

private:
    void update();  // called in each frame
    void refresh();
    void pauseOrResume();
    void cancel();

    BattleGui& m_gui;
    std::shared_ptr<ActionAbstractProduction> m_build;
    // Set while an order to pause or continue is pending.
    std::optional<IGuiAction::Status> m_statusBeforeOrder;
    Button m_pause, m_cancel;
};

}  // namespace qor
