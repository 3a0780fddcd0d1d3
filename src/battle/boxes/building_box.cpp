/*
 * Follows one production at a time: show() selects it, a per-frame update redraws it, and clean()
 * lets go of it. Clicks only send orders, so the box learns the outcome of a pause or resume by
 * watching the production's status. Until that status changes, the button stays disabled.
 */
#include "battle/boxes/building_box.h"

#include "lockstep/orders.h"
#include "world/config/entity_factory.h"

namespace qor {
namespace {

// The order must match the list of button pictures given to m_pause in the constructor.
enum PauseButtonState { PAUSE, CONTINUE, DISABLED };

}  // namespace

InfoBoxMyBuildingObject::InfoBoxMyBuildingObject(BattleGui& gui)
    : InfoBox(true),
      m_gui(gui),
      m_pause({{"Button_Pause_Up", {}, "Button_Pause_Down"},
               {"Button_Continue_Up", {}, "Button_Continue_Down"},
               {"Button_Continue_Disabled"}},
              [this] { pauseOrResume(); }),
      m_cancel({{"Button_Cancel_Up", {}, "Button_Cancel_Down"}}, [this] { cancel(); }) {
    addAt(m_pause, {400, 32});
    addAt(m_cancel, {400, 114});
    addOwnedAt(makeSymbol("Button_Mode_Empty"), {0, 114});
    gui.stage._onEnterFrame.add(*this, &InfoBoxMyBuildingObject::update);
}

void InfoBoxMyBuildingObject::show(std::shared_ptr<ActionAbstractProduction> build) {
    m_build = std::move(build);
    // A pending order belongs to the tower shown before.
    m_statusBeforeOrder.reset();
    visible = true;
    const BaseEntityFactory& type = m_build->_getEntity()._getParentFactory();
    _textTitle(type._getProductionInfo().entityName);
    _setIcon(type._getSettings().gui->controlPanelIconId);
    refresh();
}

void InfoBoxMyBuildingObject::clean() {
    visible = false;
    m_build = nullptr;
}

// Nothing here forgets the tower after `built` or `closed`, so their handlers must call clean() or
// show(), or they are called again in the next frame.
void InfoBoxMyBuildingObject::update() {
    if (!m_build) return;
    if (Entity& tower = m_build->_getEntity(); tower._getFirstTick() > 0)
        built(tower);
    else if (m_build->_status() == IGuiAction::CANCELED)
        closed();
    else
        refresh();
}

void InfoBoxMyBuildingObject::refresh() {
    const IGuiAction::Status status = m_build->_status();
    // After a click on a paused tower, for example, the button stays disabled until the status is
    // no longer PAUSED.
    if (status != m_statusBeforeOrder) m_statusBeforeOrder.reset();
    _setProgress(m_build->_progress());
    m_pause._setState(m_statusBeforeOrder ? DISABLED : status == IGuiAction::PAUSED ? CONTINUE : PAUSE);
}

void InfoBoxMyBuildingObject::pauseOrResume() {
    // Ignores further clicks while an order is pending, so that it isn't sent twice.
    if (m_statusBeforeOrder) return;
    m_statusBeforeOrder = m_build->_status();
    const int number = m_build->_getTxID();
    if (m_statusBeforeOrder == IGuiAction::PAUSED)
        m_gui.order(OperationProduceResume(number));
    else
        m_gui.order(OperationProducePause(number));
    refresh();
}

void InfoBoxMyBuildingObject::cancel() {
    m_gui.order(OperationProduceCancel(m_build->_getTxID()));
    // Reports the end at once instead of waiting for the status CANCELED.
    closed();
}

}  // namespace qor
