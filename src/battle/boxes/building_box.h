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
    void clean();

    std::function<void(Entity& tower)> built;
    std::function<void()> closed;  // by itself: given up

private:
    void refresh();
    void pauseOrResume();
    void cancel();
    void changed(const std::shared_ptr<IGuiAction>& order);
    void finished(const std::shared_ptr<IGuiAction>& order);
    void cancelled(const std::shared_ptr<IGuiAction>& order);
    bool isMine(const std::shared_ptr<IGuiAction>& order) const { return m_build && order == m_build; }

    BattleGui& m_gui;
    std::shared_ptr<ActionAbstractProduction> m_build;
    bool m_asked = false;  // to pause or to go on; the battle hasn't answered yet
    Button m_pause, m_cancel;
    Own<Clip> m_emptySlot;
};

}  // namespace qor
