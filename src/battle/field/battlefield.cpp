/*
 * Turns selections on the stage into signals for the panels, and moves the stage when the minimap
 * reports a new camera position. It also keeps the outline of each ordered tower in a map until
 * the first round of that order, when the transaction id finds the entry to erase.
 */
#include "battle/field/battlefield.h"

#include "world/entities/entity.h"

namespace qor {

Battlefield::Battlefield(BattleGui& gui) : m_gui(gui), m_field(gui.view._getStage()) {
    add(m_field);
    m_field._selectedIUserData.add(*this, &Battlefield::onSelected);
    gui._minimapPositionChanged.add(*this, &Battlefield::onCameraMoved);
    gui._gStageDrawContour.add(*this, &Battlefield::onDrawContour);
    gui.notifier._guiNotifActionFirstRound.add(*this, &Battlefield::onOrderBegun);
}

void Battlefield::onSelected(const std::vector<IUserData>& selected) {
    showHealthOf(nullptr);
    // A selection of several objects emits neither signal: it only takes the health bar away from
    // the tower selected before.
    if (selected.empty()) m_gui._gstageNothingSelected();
    if (selected.size() != 1) return;
    const IUserData& object = selected.front();
    m_gui._gstageSomethingSelected(object);
    // The entity is read only if `build` isn't set.
    if (!object.build && object.entity->isTower()) showHealthOf(object.entity);
}

// Keeps the health bar of `tower` visible, instead of the previously selected tower's. `tower` may be null.
void Battlefield::showHealthOf(const Entity* tower) {
    const auto show = [this](const Entity* of, HealthBar::Mode mode) {
        if (GEntity* const picture = of ? m_gui.view._getGEntity(*of) : nullptr)
            picture->_setHealthBarView(mode);
    };
    // The old tower is reset before the new one is set, so a tower that is passed twice in a row
    // ends with its bar on.
    show(std::exchange(m_selectedTower, tower), HealthBar::AUTOMATIC);
    show(tower, HealthBar::PERNAMENT_ON);
}

void Battlefield::onCameraMoved(IntPoint corner) {
    m_field.moveTo(corner);
    const auto [width, height] = BattleGui::viewSize();
    // The field moves against the camera: a field at x = -300 means that the view begins at 300.
    m_gui.sounds._chageViewSizeAndPlace({-m_field.x, -m_field.y, double(width), double(height)});
}

void Battlefield::onDrawContour(const std::string& transaction, const std::string& picture, IntPoint at) {
    Own<Clip>& contour = m_contours[transaction] = makeSymbol(picture);
    contour->moveTo(at);
    m_field._addGraphicsContainerToStage(*contour, UNIT_EARTH);
}

}  // namespace qor
