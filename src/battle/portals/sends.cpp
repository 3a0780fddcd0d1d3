/*
 * Tracks units that were ordered out but are still allocated to a portal, so that they can't be
 * ordered twice. send() stores a record and issues an order with the same transaction id. When an
 * order with that id begins, onOrderBegun() drops the record and releases its units. Both steps
 * emit `changed`.
 */
#include "battle/portals/sends.h"

#include <algorithm>

#include "lockstep/orders.h"
#include "world/config/entity_factory.h"

namespace qor {

PortalSends::PortalSends(BattleGui& gui) : m_gui(gui) {
    gui.notifier._guiNotifActionFirstRound.add(*this, &PortalSends::onOrderBegun);
}

int PortalSends::waiting(int portal, const std::string& factory) const {
    // With 5 units allocated and a pending send of 3, 2 are waiting. If the allocation falls to 2
    // meanwhile, the result is 0, not -1.
    int count = m_gui.portalUnits(factory)._allocated(portal);
    for (const Send& send : m_pending)
        for (const auto& [kind, sent] : send.units)
            if (send.portal == portal && kind == factory) count -= sent;
    return std::max(0, count);
}

UnitAmounts PortalSends::waiting(int portal) const {
    UnitAmounts units;
    for (const auto& kind : m_gui.player._getUnitFactories())
        units.emplace_back(kind->_getFactoryName(), waiting(portal, kind->_getFactoryName()));
    return units;
}

bool PortalSends::isReady(int portal) const {
    const UnitAmounts units = waiting(portal);
    return std::any_of(units.begin(), units.end(), [](const auto& kind) { return kind.second > 0; });
}

bool PortalSends::send(int portal, const std::vector<GridPoint>& cells) {
    if (!isReady(portal)) return false;
    // waiting() runs before the new record joins m_pending, so the record doesn't subtract its own
    // units.
    const Send& sent = m_pending.emplace_back(Send{m_gui.newTransactionId(), portal, waiting(portal)});
    m_gui.order(OperationPortalSend(m_gui.player._getOwner(), portal, sent.units,
                                    routeThrough(*m_gui.player._getPortals()[portal], cells),
                                    sent.transaction));
    changed();
    return true;
}

void PortalSends::onOrderBegun(const std::shared_ptr<IGuiAction>& order) {
    const auto sent = std::ranges::find(m_pending, order->_getTransactionId(), &Send::transaction);
    if (sent == m_pending.end()) return;
    // Moved out first, because erase() ends the life of the record, whose units are still needed
    // below.
    const Send gone = std::move(*sent);
    m_pending.erase(sent);
    for (const auto& [kind, count] : gone.units) m_gui.portalUnits(kind)._release(gone.portal, count);
    changed();
}

}  // namespace qor
