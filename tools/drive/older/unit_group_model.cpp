/*
 * Keeps one production order under way and later requests in a queue. begin() sends an order with
 * a new transaction id; reports with this id first bring the action, needed for progress and
 * cancelling, and later its end, which starts the next request. A cancelled unit makes room for
 * the next in the same way.
 */
#include "tools/drive/older/unit_group_model.h"

#include <algorithm>

#include "lockstep/orders.h"
#include "world/config/entity_factory.h"

namespace qor::older {

UnitFactoryGroupModel::UnitFactoryGroupModel(BattleGui& gui) : m_gui(gui) {
    gui.reports._guiNotifActionFirstRound.add(*this, &UnitFactoryGroupModel::_makeFirstRound);
    gui.reports._guiNotifActionFinished.add(*this, &UnitFactoryGroupModel::_makeFinish);
    gui.reports._guiNotifActionCanceled.add(*this, &UnitFactoryGroupModel::_makeFinish);
}

void UnitFactoryGroupModel::_askUnitBuild(const BaseEntityFactory& kind) {
    if (!kind._canBeOrdered()) return;
    m_made ? m_buffer.push_back(&kind) : begin(kind);
}

void UnitFactoryGroupModel::_takeBack(const BaseEntityFactory& kind) {
    // The search runs backwards to find the latest request: if A, B, A wait, taking back A leaves
    // A, B. A unit under way can be cancelled only once its action is known.
    const auto last = std::find(m_buffer.rbegin(), m_buffer.rend(), &kind);
    if (last != m_buffer.rend())
        m_buffer.erase(std::next(last).base());
    else if (m_made == &kind && m_action)
        m_gui.order(OperationProduceCancel(m_action->_getTxID()));
}

std::optional<int> UnitFactoryGroupModel::progressOf(const BaseEntityFactory& kind) const {
    return m_made == &kind && m_action ? std::optional(m_action->_progress()) : std::nullopt;
}

void UnitFactoryGroupModel::begin(const BaseEntityFactory& kind) {
    m_made = &kind;
    m_transaction = m_gui.newTransactionId();
    m_gui.order(OperationProduceUnit(m_gui.player._getOwner(), kind, m_transaction));
}

bool UnitFactoryGroupModel::_isMyTransaction(const Action& action) const {
    return m_made && action->_getTransactionId() == m_transaction;
}

void UnitFactoryGroupModel::_makeFirstRound(const Action& action) {
    if (_isMyTransaction(action)) m_action = action;
}

void UnitFactoryGroupModel::_makeFinish(const Action& action) {
    if (!_isMyTransaction(action)) return;
    // Must be cleared before begin() sets it again. With an empty queue it stays null, so the next
    // request starts at once.
    m_made = nullptr;
    m_action = nullptr;
    if (m_buffer.empty()) return;
    const BaseEntityFactory& next = *m_buffer.front();
    m_buffer.pop_front();
    begin(next);
}

}  // namespace qor::older
