#include "battle/boxes/building_box.h"

#include "lockstep/orders.h"
#include "world/config/entity_factory.h"

namespace qor {
namespace {

enum Look { PAUSE, CONTINUE, WAITS };

}  // namespace

InfoBoxMyBuildingObject::InfoBoxMyBuildingObject(BattleGui& gui)
    : InfoBox(true),
      m_gui(gui),
      m_pause({{"Button_Pause_Up", {}, "Button_Pause_Down"},
               {"Button_Continue_Up", {}, "Button_Continue_Down"},
               {"Button_Continue_Disabled"}},
              [this] { pauseOrResume(); }),
      m_cancel({{"Button_Cancel_Up", {}, "Button_Cancel_Down"}}, [this] { cancel(); }),
      m_emptySlot(symbol("Button_Mode_Empty")) {
    m_pause.x = m_cancel.x = 400;
    m_pause.y = 32;
    m_cancel.y = m_emptySlot->y = 114;
    add(m_pause);
    add(m_cancel);
    add(*m_emptySlot);
    gui.reports._guiNotifActionPaused.add(*this, &InfoBoxMyBuildingObject::changed);
    gui.reports._guiNotifActionResumed.add(*this, &InfoBoxMyBuildingObject::changed);
    gui.reports._guiNotifActionFinished.add(*this, &InfoBoxMyBuildingObject::finished);
    gui.reports._guiNotifActionCanceled.add(*this, &InfoBoxMyBuildingObject::cancelled);
}

void InfoBoxMyBuildingObject::show(std::shared_ptr<ActionAbstractProduction> build) {
    clean();
    m_build = std::move(build);
    m_asked = false;
    m_build->_progressChanged.add(*this, &InfoBoxMyBuildingObject::refresh);
    const BaseEntityFactory& type = m_build->_getEntity()._getParentFactory();
    _textTitle(type._getProductionInfo().entityName);
    _setIcon(type._getSettings().gui->controlPanelIconId);
    refresh();
}

void InfoBoxMyBuildingObject::clean() {
    if (m_build) m_build->_progressChanged.remove(*this, &InfoBoxMyBuildingObject::refresh);
    m_build = nullptr;
}

void InfoBoxMyBuildingObject::refresh() {
    _setProgress(m_build->_progress());
    m_pause._setState(m_asked ? WAITS : m_build->_status() == IGuiAction::PAUSED ? CONTINUE : PAUSE);
}

void InfoBoxMyBuildingObject::pauseOrResume() {
    if (m_asked) return;
    const int number = m_build->_getTxID();
    if (m_build->_status() == IGuiAction::PAUSED)
        m_gui.order(OperationProduceResume(number));
    else
        m_gui.order(OperationProducePause(number));
    m_asked = true;
    refresh();
}

void InfoBoxMyBuildingObject::cancel() {
    m_gui.order(OperationProduceCancel(m_build->_getTxID()));
    closed();
}

void InfoBoxMyBuildingObject::changed(const std::shared_ptr<IGuiAction>& order) {
    if (!isMine(order)) return;
    m_asked = false;
    refresh();
}

void InfoBoxMyBuildingObject::finished(const std::shared_ptr<IGuiAction>& order) {
    if (isMine(order)) built(m_build->_getEntity());
}

void InfoBoxMyBuildingObject::cancelled(const std::shared_ptr<IGuiAction>& order) {
    if (isMine(order)) closed();
}

}  // namespace qor
