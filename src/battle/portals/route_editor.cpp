/*
 * Builds one route for each of the player's portals but opens at most one, the route at index
 * m_opened, and only while m_shown is set. The setters of these two values open and close routes
 * to keep it so. Shift acts on the opened route, while a changed join mode goes to all routes, so
 * it still holds when another one is opened.
 */
#include "battle/portals/route_editor.h"

namespace qor {

CheckpointControlerV2::CheckpointControlerV2(BattleGui& gui) : m_gui(gui) {
    name = "checkpointControler";
    pointerEnabled = false;
    for (const auto& portal : gui.player._getPortals()) {
        const int id = portal->_getId();
        m_routes.push_back(make<Route>(gui, *portal));
        m_routes.back()->startTapped = [this, id] { startTapped(id); };
        add(*m_routes.back());
    }
    gui.view._getStage()._addGraphicsContainerToStage(*this, CHECKPOINT);
    gui.stage._keyDown.add(*this, &CheckpointControlerV2::onKeyDown);
    gui.stage._keyUp.add(*this, &CheckpointControlerV2::onKeyUp);
    gui.panels._hiddenChanged.add(*this, &CheckpointControlerV2::onHidden);
    gui.notifier._guiNotifMapDefChanged.add(*this, &CheckpointControlerV2::onMapChanged);
}

void CheckpointControlerV2::_setWaysAreShown(bool shown) {
    m_shown = shown;
    m_routes[m_opened]->_open(shown);
}

void CheckpointControlerV2::_setOpenedWay(int portal) {
    if (m_opened == portal) return;
    m_routes[m_opened]->_open(false);
    m_opened = portal;
    m_routes[m_opened]->_open(m_shown);
}

void CheckpointControlerV2::onKeyDown(KeyEvent& event) {
    // While the player types a message, Shift and Control belong to the text.
    if (m_gui.panels._isOpened(GuiCoordinator::INSTANT_MESSENGER)) return;
    if (!m_shown) return;
    if (event.code == Key::SHIFT) m_routes[m_opened]->_removeAllCheckpoint();
    if (event.code == Key::CONTROL) joinToLast(true);
}

void CheckpointControlerV2::onKeyUp(KeyEvent& event) {
    // Works even while the messenger is open or the routes are hidden, so releasing Control there
    // can't leave the mode on.
    if (event.code == Key::CONTROL) joinToLast(false);
}

void CheckpointControlerV2::joinToLast(bool toLast) {
    for (const auto& route : m_routes) route->_setModeJoinToLast(toLast);
}

}  // namespace qor
