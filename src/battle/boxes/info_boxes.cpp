/*
 * Switches between a box for finished towers and one for the player's own towers under
 * construction. `selected` picks the box and reports the panel as open; a deselection, a request
 * from the coordinator and a box's own `closed` callback all end in `close`, which cleans both
 * boxes.
 */
#include "battle/boxes/info_boxes.h"

#include "sound/sound_names.h"
#include "world/entities/entity.h"

namespace qor {

InfoBoxes::InfoBoxes(BattleGui& gui) : m_gui(gui), m_tower(gui), m_building(gui) {
    m_tower.visible = m_building.visible = false;
    add(m_tower);
    add(m_building);
    m_tower.closed = m_building.closed = [this] { close(); };
    m_building.built = [this](Entity& tower) { showTower(tower); };
    gui._gstageSomethingSelected.add(*this, &InfoBoxes::selected);
    gui._gstageNothingSelected.add(*this, &InfoBoxes::close);
    gui.panels._askedClose.add(*this, &InfoBoxes::onAskedClose);
}

// Units and unfinished enemy towers have no info box. Selecting them leaves a finished tower's box open.
void InfoBoxes::selected(const IUserData& object) {
    const auto build = std::dynamic_pointer_cast<ActionAbstractProduction>(object.build);
    if (build && m_gui.isMine(*object.entity)) {
        m_tower.clean();
        m_building.show(build);
    } else if (build || !object.entity->isTower()) {
        if (m_building.visible) close();
        return;
    } else {
        showTower(*object.entity);
    }
    // Reached only after a box was shown. If the panel already counts as open, this merely makes
    // hidden panels reappear.
    m_gui.panels._opened(GuiCoordinator::INFOBOX);
}

void InfoBoxes::showTower(Entity& tower) {
    m_building.clean();
    // Needed even when one tower replaces another: it hides the range of the player's previous
    // tower, which `show` wouldn't do for an enemy tower.
    m_tower.clean();
    m_tower.show(tower);
    if (m_gui.isMine(tower)) m_gui.sounds._addSound(ExternalSoundDataNames::GUI_SELECT_ENTITY);
}

void InfoBoxes::close() {
    m_tower.clean();
    m_building.clean();
    m_gui.panels._closed(GuiCoordinator::INFOBOX);
}

void InfoBoxes::onAskedClose(GuiCoordinator::Panel panel) {
    if (panel == GuiCoordinator::INFOBOX) close();
}

}  // namespace qor
