#include "battle/boxes/info_boxes.h"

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

// Units have no box, nor have towers that the enemy builds: a tower's box stays open then.
void InfoBoxes::selected(const IUserData& object) {
    const auto build = std::dynamic_pointer_cast<ActionAbstractProduction>(object.building);
    if (build && m_gui.isMine(*object.entity)) {
        m_building.show(build);
        open(m_building);
    } else if (build || !object.entity->isTower()) {
        if (m_building.visible) close();
    } else {
        showTower(*object.entity);
        if (m_gui.isMine(*object.entity)) m_gui.sounds._addSound("Mode_switch");
    }
}

void InfoBoxes::showTower(Entity& tower) {
    m_tower.clean();
    m_tower.show(tower);
    open(m_tower);
}

void InfoBoxes::open(InfoBox& box) {
    if (&box == &m_tower)
        m_building.clean();
    else
        m_tower.clean();
    m_tower.visible = &box == &m_tower;
    m_building.visible = &box == &m_building;
    m_gui.panels._opened(GuiCoordinator::INFOBOX);
}

void InfoBoxes::close() {
    m_tower.clean();
    m_building.clean();
    m_tower.visible = m_building.visible = false;
    m_gui.panels._closed(GuiCoordinator::INFOBOX);
}

void InfoBoxes::onAskedClose(GuiCoordinator::Panel panel) {
    if (panel == GuiCoordinator::INFOBOX) close();
}

}  // namespace qor
